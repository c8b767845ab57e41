/*
 * Polls the camera director on each quarter tick and writes the shot name and the mode to the view
 * when they differ from what was last shown. The mode and shot buttons act on the director and
 * then call Refresh, so the result appears without waiting for the next tick.
 */
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Exit button, and the camera controls: automatic direction, or switching shots by hand.</summary>
public sealed class OBControlComponent : OBUIComponent, IQuarterTickable
{
    private string? _shownShotName;
    /// <summary>
    /// Null equals neither true nor false, so the next refresh that finds a director applies the
    /// mode in full.
    /// </summary>
    private bool? _appliedIsAuto;

    /// <summary>Makes the next refresh update the button's text.</summary>
    public override void BindL10n() => _appliedIsAuto = null;

    public override void AddListeners()
    {
        base.AddListeners();
        view.ExitOBButton.Click += OnExitOB;
        view.ModeToggleButton.Click += OnModeToggle;
        view.ShotPrevButton.Click += OnShotPrev;
        view.ShotNextButton.Click += OnShotNext;
    }

    public void QuarterTick(float interval) => Refresh();

    private void Refresh()
    {
        if (ctrl.Director is not { } director)
            return;

        // Stands before the mode check, whose early return would otherwise skip a new shot name
        // while the mode stays the same.
        if (director.CurrentShotName != _shownShotName)
            view.ShotNameLabel.Text = _shownShotName = director.CurrentShotName;
        if (director.IsAutoMode == _appliedIsAuto)
            return;

        bool isAuto = director.IsAutoMode;
        _appliedIsAuto = isAuto;
        view.ModeToggleButton.Content = LocalizationManager.Get(isAuto ? "ObserverAuto" : "ObserverManual");
        view.ModeToggleButton.Classes.Set("ob-mode-manual", !isAuto);
        view.ShotPrevButton.IsVisible = view.ShotNextButton.IsVisible = !isAuto;
    }

    private void OnExitOB(object? sender, RoutedEventArgs e) => ctrl.OnExitRequested?.Invoke();

    private void OnModeToggle(object? sender, RoutedEventArgs e)
    {
        ctrl.Director?.SetAutoMode(!ctrl.Director.IsAutoMode);
        Refresh();
    }

    private void OnShotPrev(object? sender, RoutedEventArgs e) => CycleShot(-1);
    private void OnShotNext(object? sender, RoutedEventArgs e) => CycleShot(1);

    private void CycleShot(int direction)
    {
        // Shots are switched by hand in manual mode alone; Refresh also hides both buttons in
        // automatic mode.
        if (ctrl.Director is { IsAutoMode: false } director)
            director.CycleShot(direction);
        Refresh();
    }
}
