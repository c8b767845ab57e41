using Vantrel.Core;
using Vantrel.Core.MapWorkshop;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>A player in the map workshop. Each test must end without an error in the log.</summary>
public abstract class MapScreenTests : IDisposable
{
    internal MapHome Home { get; } = new();
    protected HeadlessGame Game => Home.Game;
    protected static MapWorkshopMainWindow_ViewBinding View => PlayerHands.OpenView<MapWorkshopMainWindow_ViewBinding>();
    protected static MapWorkshopSelectionUIComponent Selection => PlayerHands.Part<MapWorkshopSelectionUIComponent>();

    public virtual void Dispose()
    {
        GC.SuppressFinalize(this);
        Home.EndWithoutErrors(Game);
    }
}
