using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A mode with capture zones that has no screen of its own to mark them.</summary>
public interface ICaptureZoneMarkerMode;

/// <summary>A ring over each capture zone, in the modes that ask for it.</summary>
public sealed class GameModeZoneMarkerXmlComponent : GameModeXmlComponent, IQuarterTickable, ILateUpdatable
{
    private readonly CaptureZoneMarkerLayer _markerLayer = new();

    /// <summary>A replay has its controls where a vehicle has its displays.</summary>
    private static bool HasDisplaysBelow => GameModeManager.Instance.ReplayPlaybackControl is not null || LocalPlayerController.HasPossessedPawn && !LocalPlayerController.IsLookingAway;

    public override void OnActivate() => Rebuild();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<RefreshCaptureFlagEvent>(_ => Rebuild());
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _markerLayer.Clear();
    }

    public void QuarterTick(float interval) => _markerLayer.RefreshStatus(GameDataManager.PlayerTeam, HudColors.Neutral);

    public void LateUpdate(float dt)
    {
        view.ZoneMarkerLayer.IsVisible = _markerLayer.Markers.Count > 0 && CaptureZoneMarkerLayer.ShouldShow;
        if (view.ZoneMarkerLayer.IsVisible)
            _markerLayer.UpdatePositions(HasDisplaysBelow);
    }

    private void Rebuild()
    {
        if (GameModeManager.Instance.GetGameMode() is not ICaptureZoneMarkerMode)
            return;

        _markerLayer.Build(view.ZoneMarkerLayer, RootUI.GetTemplate("tpl-gm-zone-item")!, HudColors.Neutral, onZoneClicked: null);
        QuarterTick(0);
    }
}
