/*
 * Ties the playback document to its code: the controller names the markup, the order, the band and
 * the view type, and on activation adds a single child that holds the behaviour. That child
 * reaches the bound elements through the view, by way of the common base class for playback parts.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The controls of a replay while it is played.</summary>
public sealed class ReplayPlaybackXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "replayplayback_ui.udoc";
    public override int GetUIOrder() => 4;
    public override Type GetViewType() => typeof(ReplayPlaybackOverlay_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<ReplayPlaybackControlXmlComponent>();
}

/// <summary>A part of the playback controls.</summary>
public abstract class ReplayPlaybackXmlComponent : UIChildComponent<ReplayPlaybackXmlCtrl, ReplayPlaybackOverlay_ViewBinding>;

/// <summary>
/// The fields are null until the view is bound, although their types say otherwise, so they must
/// not be read before that.
/// </summary>
public sealed class ReplayPlaybackOverlay_ViewBinding : UdocUIViewResource
{
    public Control ReplaySceneView = null!;
    public Control ControlDockContainer = null!;
    public TextBlock ReplayStateLabel = null!;
    public Control VehicleSectionContainer = null!;
    public Button PreviousVehicleButton = null!;
    public Icon VehicleThumbnailImage = null!;
    public TextBlock VehicleNameLabel = null!;
    public Button NextVehicleButton = null!;
    public TextBlock CameraModeLabel = null!;
    public Button RecordedCameraButton = null!;
    public Button FollowCameraButton = null!;
    public Button FreeCameraButton = null!;
    public Button CollapseButton = null!;
    public TextBlock CurrentTimeLabel = null!;
    public Control TimelineTrack = null!;
    public Control TimelineFill = null!;
    public Control TimelineHandle = null!;
    public TextBlock ScrubTimeLabel = null!;
    public TextBlock TotalTimeLabel = null!;
    public Button DecreaseSpeedButton = null!;
    public TextBlock SpeedLabel = null!;
    public Button PlayPauseButton = null!;
    public Button IncreaseSpeedButton = null!;
    /// <summary>
    /// A host panel: PreActivate of the playback component clones a shared template into it, so the
    /// elements inside have no fields here. CameraTuneCard is filled in the same way.
    /// </summary>
    public Panel MobileCameraCluster = null!;
    public Button ReplayCameraTuneButton = null!;
    /// <summary>
    /// Hidden and shown together with ReplayCameraTuneButton: both need a connected camera other
    /// than the recorded view.
    /// </summary>
    public Control TouchSwitch = null!;
    public Toggle ReplayMobileModeToggle = null!;
    public Panel CameraTuneCard = null!;
}
