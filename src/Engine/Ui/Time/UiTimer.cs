namespace Vantrel.Engine;

/// <summary>Something that an element will do later, once or again and again.</summary>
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

    /// <summary>Counts anew, also if it was paused or has run already.</summary>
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
