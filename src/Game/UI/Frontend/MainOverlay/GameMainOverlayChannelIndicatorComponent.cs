using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Dot that shows the build's distribution channel in screenshots: blue for the App Store, grey for all others.</summary>
public sealed class GameMainOverlayChannelIndicatorComponent : GameMainOverlayComponent
{
    public override void OnActivate() => view.ChannelIndicator.Fill = Brush.Parse(GameDataManager.isAppStore ? "#007AFF" : "#888888");
}
