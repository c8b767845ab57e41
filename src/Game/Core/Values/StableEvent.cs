namespace Vantrel.Core;

/// <summary>
/// An event that survives its listeners: one that fails is logged and the others still run, and listeners may come and go
/// while it is raised. Who joins is called from the next time on. Not to be raised from one of its own listeners.
/// </summary>
public sealed class StableEvent
{
    private readonly List<Action> _listeners = [];
    private readonly List<Action> _called = [];

    public int Count => _listeners.Count;

    public void AddListener(Action listener) => _listeners.Add(listener);
    public void RemoveListener(Action listener) => _listeners.Remove(listener);

    public void Invoke()
    {
        _called.Clear();
        _called.AddRange(_listeners);
        foreach (Action listener in _called)
        {
            try
            {
                listener();
            }
            catch (Exception e)
            {
                StableEventLog.Report(e);
            }
        }
    }
}

/// <inheritdoc cref="StableEvent"/>
public sealed class StableEvent<T>
{
    private readonly List<Action<T>> _listeners = [];
    private readonly List<Action<T>> _called = [];

    public int Count => _listeners.Count;

    public void AddListener(Action<T> listener) => _listeners.Add(listener);
    public void RemoveListener(Action<T> listener) => _listeners.Remove(listener);

    public void Invoke(T argument)
    {
        _called.Clear();
        _called.AddRange(_listeners);
        foreach (Action<T> listener in _called)
        {
            try
            {
                listener(argument);
            }
            catch (Exception e)
            {
                StableEventLog.Report(e);
            }
        }
    }
}

internal static class StableEventLog
{
    public static void Report(Exception e) =>
        GameLog.Error(LogModule.System, "Error invoking listener: " + e.Message + e.StackTrace);
}
