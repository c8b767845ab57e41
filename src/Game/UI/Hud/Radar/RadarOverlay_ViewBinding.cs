using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Common elements of all radar frames: the header, the figures around the scope, and the buttons below it.</summary>
public abstract class RadarOverlay_ViewBinding : UdocUIViewResource, IRadarChromeView, IRadarControlView
{
    public Control Wrapper = null!, HeaderBar = null!, Body = null!, Root = null!, TRKOverlay = null!;
    public TextBlock ModeLabel = null!, SignalLabel = null!, RangeLabel = null!, InfoLabel = null!;
    public TextBlock TRKRangeLabel = null!, TRKVcLabel = null!, TRKAspectLabel = null!;
    public Button CollapseButton = null!, RadarToggleButton = null!, RadarLockButton = null!, RadarSelectButton = null!, RadarModeButton = null!;
    public Button RadarRangeButton = null!, ChaffButton = null!, SignalModeButton = null!, ACMButton = null!;

    private (int Distance, int ClosingSpeed, int Aspect)? _shownLock;

    public abstract TextBlock StripLabel { get; }

    Control IRadarChromeView.Wrapper => Wrapper;
    Control IRadarChromeView.HeaderBar => HeaderBar;
    Button IRadarChromeView.CollapseButton => CollapseButton;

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

    /// <summary>
    /// Shows range, closing speed and aspect of the locked target, or hides them if there is none. A text is written only when its number
    /// changes.
    /// </summary>
    public void ShowLockFigures(RadarContact? locked)
    {
        TRKOverlay.IsVisible = locked is not null;
        if (locked is null)
            return;

        var figures = (Distance: IntMath.Round(locked.distance), ClosingSpeed: IntMath.Round(-locked.radialSpeed), Aspect: locked.aspect < 0 ? -1 : IntMath.Round(locked.aspect));
        if (figures.Distance != _shownLock?.Distance)
            TRKRangeLabel.Text = RadarPainter.FormatDistance(figures.Distance);
        if (figures.ClosingSpeed != _shownLock?.ClosingSpeed)
            TRKVcLabel.Text = $"{figures.ClosingSpeed}m/s";
        if (figures.Aspect != _shownLock?.Aspect)
            TRKAspectLabel.Text = RadarPainter.FormatAspect(figures.Aspect);
        _shownLock = figures;
    }
}
