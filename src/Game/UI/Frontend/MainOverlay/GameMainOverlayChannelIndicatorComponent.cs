using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>A dot that tells on every screenshot where the build came from: blue from the App Store, grey from anywhere else.</summary>
public sealed class GameMainOverlayChannelIndicatorComponent : GameMainOverlayComponent
{
    public override void OnActivate() => view.ChannelIndicator.Fill = Brush.Parse(GameDataManager.isAppStore ? "#007AFF" : "#888888");
}
