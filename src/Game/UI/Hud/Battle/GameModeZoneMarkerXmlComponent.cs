using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Marker interface for modes in which the battle HUD shows a ring over each capture zone.</summary>
public interface ICaptureZoneMarkerMode;

/// <summary>A ring over each capture zone, in modes that implement <see cref="ICaptureZoneMarkerMode"/>.</summary>
public sealed class GameModeZoneMarkerXmlComponent : GameModeXmlComponent, IQuarterTickable, ILateUpdatable
{
    private readonly CaptureZoneMarkerLayer _markerLayer = new();

    /// <summary>Whether markers must avoid the vehicle's HUD or, in a replay, the playback controls.</summary>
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
