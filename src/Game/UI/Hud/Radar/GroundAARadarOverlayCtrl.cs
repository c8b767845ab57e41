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
}

public sealed class GroundAARadar_ViewBinding : RadarOverlay_ViewBinding
{
    public ScopeCanvas RadarStaticCanvas = null!, RadarSweepCanvas = null!, RadarContactCanvas = null!;
    public TextBlock RadarStripLabel = null!;

    public override TextBlock StripLabel => RadarStripLabel;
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
