/*
 * Shows a countdown from its event until its end time, then hides the overlay and calls the
 * event's callback. The quarter tick does the counting, so the end is noticed at the first tick
 * after it.
 */
namespace Vantrel.Core;

/// <summary>Countdown to an event that the mode has announced.</summary>
public sealed class GameModeCountDownXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    /// <summary>In game time; null without a countdown.</summary>
    private float? _endsAt;

    private Action? _callback;
    /// <summary>
    /// The number on the label, kept to skip equal writes. The start value matches no real
    /// countdown.
    /// </summary>
    private int _appliedCountDown = int.MinValue;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ModeCountDownEvent>(OnCountDown);
    }

    public void QuarterTick(float interval)
    {
        if (_endsAt is not { } end)
            return;

        if (GameTime.Now < end)
        {
            // Rounded to the nearest second: 2.6 left shows 3, and 0.4 already shows 0.
            ShowSeconds((int)MathF.Round(end - GameTime.Now));
            return;
        }

        // Cleared before the callback runs, so that a countdown started by the callback is not
        // wiped out.
        _endsAt = null;
        view.CountdownOverlay.IsVisible = false;
        _callback?.Invoke();
    }

    /// <summary>Replaces a running countdown, whose callback is then never called.</summary>
    private void OnCountDown(ModeCountDownEvent start)
    {
        view.CountdownOverlay.IsVisible = true;
        ShowSeconds(start.CountDown);
        view.CountdownTitleLabel.Text = LocalizationManager.Get(start.CountDownTitle);
        view.CountdownDescLabel.Text = LocalizationManager.Get(start.CountDownDescription);
        (_endsAt, _callback) = (GameTime.Now + start.CountDown, start.Callback);
    }

    private void ShowSeconds(int seconds)
    {
        if (seconds == _appliedCountDown)
            return;

        _appliedCountDown = seconds;
        view.CountdownTimerLabel.Text = StringManager.Instance.GetString(seconds);
    }
}
