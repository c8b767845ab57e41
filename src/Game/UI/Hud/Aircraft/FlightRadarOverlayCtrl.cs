using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The radar of an aircraft: a square scope that looks ahead, the dial of its warning receiver, and its buttons.</summary>
public sealed class FlightRadarOverlayCtrl : FloatingOverlayCtrl
{
    public FlightRadarSystem? RadarSystem { get; private set; }

    public override string GetLoadPath() => "flightradar_ui.udoc";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(FlightRadar_ViewBinding);

    public void Setup(FlightRadarSystem radar)
    {
        BeginFrame("FlightRadar");
        RadarSystem = radar;
        AddChild<FlightRadarDisplayComponent>();
        AddChild<FlightRadarRWRComponent>();
        AddChild<FlightRadarStatusComponent>();
    }
}

public sealed class FlightRadar_ViewBinding : RadarOverlay_ViewBinding
{
    public ScopeCanvas RadarCanvas = null!, RWRCanvas = null!;
    public Control RadarContainer = null!, ACMOverlay = null!;
    public TextBlock FlightStripLabel = null!;

    public override TextBlock StripLabel => FlightStripLabel;
}

/// <summary>One of the two displays in the frame. Neither is repainted while the frame is folded.</summary>
public abstract class FlightRadarComponent : BaseRadarDisplayComponent
{
    protected FlightRadar_ViewBinding View => (FlightRadar_ViewBinding)RootUI.ViewResource;
    protected override bool IsDisplayVisible => View.Body.IsVisible;

    protected override BaseRadarSystem? ResolveRadar() => ((FlightRadarOverlayCtrl)RootUI).RadarSystem;

    /// <summary>Triangle wave: rises from 0 to 1 in this time, and falls again in the same time.</summary>
    protected static float Blink(float seconds) => 1 - MathF.Abs(GameTime.Now / seconds % 2 - 1);
}

public sealed class FlightRadarStatusComponent : BaseRadarStatusComponent
{
    private (ERadarWorkMode Mode, int Tracks)? _shownInfo;

    protected override IRadarControlView RadarView => (IRadarControlView)RootUI.ViewResource;

    protected override BaseRadarSystem? GetRadarSystem() => ((FlightRadarOverlayCtrl)RootUI).RadarSystem;

    protected override void UpdateInfoLabel(IRadarControlView view, ERadarWorkMode mode)
    {
        (ERadarWorkMode, int Tracks) info = (mode, mode == ERadarWorkMode.TWS ? Radar!.Contacts.Count : 0);
        if (info == _shownInfo)
            return;

        _shownInfo = info;
        view.InfoLabel.Text = mode switch
        {
            ERadarWorkMode.TWS => $"{info.Tracks}T",
            ERadarWorkMode.ACM or ERadarWorkMode.TRK => $"{mode}",
            _ => $"{2 * Radar!.SearchAzimuthHalfAngle:F0}° x {2 * Radar.SearchElevationHalfAngle:F0}°"
        };
    }
}
