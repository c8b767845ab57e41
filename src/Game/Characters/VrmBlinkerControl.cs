/*
 * Steps through idle, closing, closed and opening, and writes the blink weight to the face on each
 * Tick. The expression control is only asked whether it is busy; while it is, the blink is
 * suppressed.
 */
namespace Vantrel.Core;

/// <summary>Blinks every one to three seconds, except while the face shows something else.</summary>
public sealed class VrmBlinkerControl
{
    /// <summary>
    /// Scaled by 0.2 to 0.6, which gives waits of 1 to 3 seconds.
    /// </summary>
    private const float Interval = 5;

    /// <summary>Seconds in which the eyes close, stay shut, and open.</summary>
    private const float CloseSeconds = 0.1f, ClosingTime = 0.06f, OpeningSeconds = 0.03f;

    private readonly VrmInstance _expression;
    private readonly VrmExpressionControl _expressionControl;
    private BlinkState _state;
    private float _nextBlinkTime, _timer;

    public VrmBlinkerControl(VrmInstance expression, VrmExpressionControl expressionControl)
    {
        (_expression, _expressionControl) = (expression, expressionControl);
        ScheduleNextBlink();
    }

    public enum BlinkState { Idle = 0, Closing = 1, Closed = 2, Opening = 3 }

    public void ScheduleNextBlink() => _nextBlinkTime = GameTime.Now + Interval * Rand.Cosmetic.Range(0.2f, 0.6f);

    public void Tick(float dt)
    {
        // State and timer stand still here, so an interrupted blink resumes where it stopped. The
        // next blink time is absolute and may pass meanwhile.
        if (_expressionControl.IsBusy())
        {
            _expression.SetWeight(ExpressionKey.Blink, 0);
            return;
        }

        _timer += dt;
        (float weight, bool isOver, BlinkState next) = _state switch
        {
            BlinkState.Idle => (0, GameTime.Now >= _nextBlinkTime, BlinkState.Closing),
            BlinkState.Closing => (_timer / CloseSeconds, _timer >= CloseSeconds, BlinkState.Closed),
            BlinkState.Closed => (1, _timer >= ClosingTime, BlinkState.Opening),
            _ => (1 - _timer / OpeningSeconds, _timer >= OpeningSeconds, BlinkState.Idle)
        };
        // Closing for 0.05 of 0.1 seconds gives 0.5; a late frame at 0.12 would give 1.2 without
        // the clamp.
        _expression.SetWeight(ExpressionKey.Blink, Math.Clamp(weight, 0, 1));
        if (!isOver)
            return;

        (_state, _timer) = (next, 0);
        if (next == BlinkState.Idle)
            ScheduleNextBlink();
    }
}
