using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>The labels and buttons around a scope. The first label in a button is its caption; another one may show its key.</summary>
public interface IRadarControlView
{
    Control Root { get; }
    TextBlock ModeLabel { get; }
    TextBlock SignalLabel { get; }
    TextBlock RangeLabel { get; }
    TextBlock InfoLabel { get; }
    Button RadarToggleButton { get; }
    Button RadarModeButton { get; }
    Button RadarRangeButton { get; }
    Button RadarLockButton { get; }
    Button RadarSelectButton { get; }
    Button ChaffButton { get; }
    Button RadarSignalButton { get; }
    Button RadarACMButton { get; }
}

/// <summary>Connects the buttons of a radar's frame to the radar, and shows its state. Does not write the texts in every frame.</summary>
public abstract class BaseRadarStatusComponent : UIChildComponent, IUpdatable
{
    private readonly List<(Button Button, Action Work)> _controls = [];
    private (ERadarWorkMode Mode, bool IsLocked, ERadarSignalMode Signal, float Range, int Chaff)? _shown;
    private (ERadarWorkMode Mode, int Count, int Distance)? _shownStrip;

    public BaseRadarSystem? Radar { get; private set; }

    protected abstract IRadarControlView RadarView { get; }
    protected virtual string BtnHotkeyClass => "g-radar-hotkey";
    protected virtual string BtnActiveClass => "g-radar-btn--active";

    public override void OnActivate()
    {
        base.OnActivate();
        if ((Radar = GetRadarSystem()) is not { } radar)
            return;

        IRadarControlView view = RadarView;
        GameControl.RadarActions keys = InputActionManager.Instance.gameControl.Radar;
        AddControl(view.RadarToggleButton, keys.RadarToggle, radar.Toggle);
        AddControl(view.RadarModeButton, keys.RadarSwitchMode, radar.SwitchWorkMode);
        AddControl(view.RadarRangeButton, keys.RadarCycleRange, radar.CycleDisplayRange);
        AddControl(view.RadarLockButton, keys.RadarLock, radar.LockTarget);
        AddControl(view.RadarSelectButton, keys.RadarSelectTarget, radar.CycleSelectTarget);
        AddControl(view.ChaffButton, keys.ChaffDeploy, OnChaffDeploy);
        AddControl(view.RadarSignalButton, keys.RadarSwitchSignal, radar.SwitchSignalMode);
        AddControl(view.RadarACMButton, keys.RadarACM, radar.SetACM);
        view.RadarSignalButton.IsVisible = radar.CanSwitchSignal;
        view.RadarACMButton.IsVisible = radar.HasACM;
    }

    public override void BindL10n() => (_shown, _shownStrip) = (null, null);

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((Button button, _) in _controls)
            Listen(() => button.Click += HandleClick, () => button.Click -= HandleClick);
    }

    public void Update(float dt)
    {
        if (Radar is not { } radar)
            return;

        RadarContact? locked = radar.WorkMode == ERadarWorkMode.TRK ? radar.LockedTarget : null;
        var strip = (radar.WorkMode, radar.Contacts.Count, Distance: locked is null ? -1 : IntMath.Round(locked.distance));
        if (strip != _shownStrip && RadarView is IRadarChromeView frame)
            frame.StripLabel.Text = BuildStripText(strip.WorkMode, locked is not null, strip.Count, strip.Distance);
        _shownStrip = strip;

        var state = (radar.WorkMode, locked is not null, radar.SignalMode, radar.DisplayRange, radar.ChaffRemaining);
        if (state != _shown)
            ShowSettings(radar, RadarView, locked is not null);
        _shown = state;
        if (radar.IsActive)
            UpdateInfoLabel(RadarView, radar.WorkMode);
    }

    protected abstract BaseRadarSystem? GetRadarSystem();
    protected virtual string FormatRange(float range) => RadarPainter.FormatDistance(range);
    protected virtual void UpdateInfoLabel(IRadarControlView view, ERadarWorkMode mode) { }
    protected virtual void OnChaffDeploy() => Radar!.DeployChaff();

    protected virtual string BuildStripText(ERadarWorkMode mode, bool locked, int contactCount, int lockDistance) =>
        mode == ERadarWorkMode.Off ? NameOf(mode) : locked ? $"TRK · {RadarPainter.FormatDistance(lockDistance)}" : $"{mode} · {contactCount} trk";

    private static string NameOf(ERadarWorkMode mode) => mode == ERadarWorkMode.Off ? LocalizationManager.Get("RadarOffLabel") : mode.ToString();
    private static IEnumerable<TextBlock> LabelsOf(Button button) => button.GetLogicalDescendants().OfType<TextBlock>();

    private void AddControl(Button button, InputAction key, Action work)
    {
        _controls.Add((button, work));
        if (LabelsOf(button).FirstOrDefault(label => label.Classes.Contains(BtnHotkeyClass)) is { } sign)
            KeyPrompts.Bind(sign, () => sign.Text = InputActionManager.IsTouchScreen() ? "" : KeyHint.Of(key));
    }

    private void HandleClick(object? sender, RoutedEventArgs e) => _controls.Find(control => control.Button == sender).Work();

    private void ShowSettings(BaseRadarSystem radar, IRadarControlView view, bool isLocked)
    {
        view.ModeLabel.Text = NameOf(radar.WorkMode);
        view.SignalLabel.Text = radar.SignalMode.ToString().ToUpperInvariant();
        view.RangeLabel.Text = FormatRange(radar.DisplayRange);
        LabelsOf(view.ChaffButton).First().Text = $"{LocalizationManager.Get("RadarChaffLabel")} {radar.ChaffRemaining}";
        view.RadarToggleButton.Classes.Set(BtnActiveClass, radar.IsActive);
        view.RadarACMButton.Classes.Set(BtnActiveClass, radar.WorkMode == ERadarWorkMode.ACM);
        view.RadarLockButton.Classes.Set(BtnActiveClass, isLocked);
    }
}
