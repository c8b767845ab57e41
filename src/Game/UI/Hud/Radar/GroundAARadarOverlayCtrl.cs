using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The radar of a vehicle that fights aircraft: a round scope with north at the top, and its buttons.</summary>
public sealed class GroundAARadarOverlayCtrl : FloatingOverlayCtrl
{
    public BaseRadarSystem? RadarSystem { get; private set; }

    public override string GetLoadPath() => "groundaaradar_ui.udoc";
    public override int GetUIOrder() => 13;
    public override Type GetViewType() => typeof(GroundAARadar_ViewBinding);

    public void Setup(BaseRadarSystem radar)
    {
        BeginFrame("GroundAARadar");
        RadarSystem = radar;
        AddChild<GroundAARadarDisplayComponent>();
        AddChild<GroundAARadarStatusComponent>();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        RadarSystem = null;
    }
}

public sealed class GroundAARadar_ViewBinding : UdocUIViewResource, IRadarChromeView, IRadarControlView
{
    public Control Wrapper = null!, HeaderBar = null!, Body = null!, Root = null!, TRKOverlay = null!;
    public ScopeCanvas RadarStaticCanvas = null!, RadarSweepCanvas = null!, RadarContactCanvas = null!;
    public TextBlock RadarStripLabel = null!, ModeLabel = null!, SignalLabel = null!, RangeLabel = null!, InfoLabel = null!;
    public TextBlock TRKRangeLabel = null!, TRKVcLabel = null!, TRKAspectLabel = null!;
    public Button CollapseButton = null!, RadarToggleButton = null!, RadarLockButton = null!, RadarSelectButton = null!, RadarModeButton = null!;
    public Button RadarRangeButton = null!, ChaffButton = null!, SignalModeButton = null!, ACMButton = null!;

    Control IRadarChromeView.Wrapper => Wrapper;
    Control IRadarChromeView.HeaderBar => HeaderBar;
    Button IRadarChromeView.CollapseButton => CollapseButton;
    TextBlock IRadarChromeView.StripLabel => RadarStripLabel;
    Control IRadarControlView.Root => Root;
    TextBlock IRadarControlView.ModeLabel => ModeLabel;
    TextBlock IRadarControlView.SignalLabel => SignalLabel;
    TextBlock IRadarControlView.RangeLabel => RangeLabel;
    TextBlock IRadarControlView.InfoLabel => InfoLabel;
    Button IRadarControlView.RadarToggleButton => RadarToggleButton;
    Button IRadarControlView.RadarModeButton => RadarModeButton;
    Button IRadarControlView.RadarRangeButton => RadarRangeButton;
    Button IRadarControlView.RadarLockButton => RadarLockButton;
    Button IRadarControlView.RadarSelectButton => RadarSelectButton;
    Button IRadarControlView.ChaffButton => ChaffButton;
    Button IRadarControlView.RadarSignalButton => SignalModeButton;
    Button IRadarControlView.RadarACMButton => ACMButton;
}

public sealed class GroundAARadarStatusComponent : BaseRadarStatusComponent
{
    protected override IRadarControlView RadarView => (IRadarControlView)RootUI.ViewResource;

    public override void OnActivate()
    {
        base.OnActivate();
        if (Radar is GroundAARadarSystem { AAData: var data })
            RadarView.InfoLabel.Text = $"{(data.isFullRotation ? 360 : 2 * data.searchAzimuthHalfAngle):F0}° x {2 * data.searchElevationHalfAngle:F0}°";
    }

    protected override BaseRadarSystem? GetRadarSystem() => ((GroundAARadarOverlayCtrl)RootUI).RadarSystem;
}
