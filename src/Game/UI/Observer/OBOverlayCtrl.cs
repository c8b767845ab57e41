using Avalonia.Controls;
using Vantrel.Core.OB;

namespace Vantrel.Core;

/// <summary>Overlay for spectating a battle: the teams, the current target, and the camera controls.</summary>
public sealed class OBOverlayCtrl : UIGameComponent
{
    /// <summary>The unit that the camera follows; null for none.</summary>
    public BaseInitSystem? CurrentTarget { get; set; }
    public OBCameraDirector? Director { get; set; }
    public Action? OnExitRequested { get; set; }

    public override string GetLoadPath() => "oboverlay_ui.udoc";

    /// <summary>Above the nameplates, which would otherwise cover the lists.</summary>
    public override int GetUIOrder() => 20;
    public override Type GetViewType() => typeof(AutoOBOverlay_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate()
    {
        AddChild<OBTeamListComponent>();
        AddChild<OBTargetInfoComponent>();
        AddChild<OBNameTagComponent>();
        AddChild<OBKillFeedComponent>();
        AddChild<OBControlComponent>();
    }
}

/// <summary>Part of the spectator overlay. Other assemblies can add their own when it opens.</summary>
public abstract class OBUIComponent : UIChildComponent<OBOverlayCtrl, AutoOBOverlay_ViewBinding>;

public sealed class AutoOBOverlay_ViewBinding : UdocUIViewResource
{
    public Control TopBar = null!;
    public TextBlock RedScoreLabel = null!;
    public TextBlock BlueScoreLabel = null!;
    public TextBlock RoomInfoLabel = null!;
    public Control LeftPanel = null!;
    public TextBlock LeftTeamHeader = null!;
    public Panel LeftTeamList = null!;
    public Control RightPanel = null!;
    public TextBlock RightTeamHeader = null!;
    public Panel RightTeamList = null!;
    public Control ControlBar = null!;
    public Button ExitOBButton = null!;
    public Button ShotPrevButton = null!;
    public Button ShotNextButton = null!;
    public TextBlock ShotNameLabel = null!;
    public Button ModeToggleButton = null!;
    public Control BottomPanel = null!;
    public TextBlock TargetName = null!;
    public Panel AmmoList = null!;
    public Control BulletStatsContainer = null!;
    public TextBlock StatTNTLabel = null!;
    public TextBlock StatMassLabel = null!;
    public TextBlock StatFuseDelayLabel = null!;
    public TextBlock StatFuseSensLabel = null!;
    public Panel KillFeedContainer = null!;
}
