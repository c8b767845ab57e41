namespace Vantrel.Engine;

/// <summary>A timer of an element, which calls an action once or repeatedly.</summary>
public sealed class UiTimer
{
    private readonly ElementTimers _owner;
    private readonly float? _interval;
    private readonly Action _action;
    private float _left;

    internal UiTimer(ElementTimers owner, float? interval, Action action)
    {
        _owner = owner;
        _interval = interval;
        _action = action;
    }

    public void Pause() => _owner.Remove(this);

    /// <summary>Starts the timer anew, even if it was paused or has already run.</summary>
    public void Restart(float milliseconds)
    {
        _left = milliseconds;
        _owner.Add(this);
    }

    internal void Pass(float milliseconds)
    {
        _left -= milliseconds;
        if (_left > 0)
            return;

        if (_interval is { } interval)
            _left = MathF.Max(0, _left + interval);
        else
            _owner.Remove(this);

        try
        {
            _action();
        }
        catch (Exception e)
        {
            UiToolkit.ReportFailure(e);
        }
    }
}
