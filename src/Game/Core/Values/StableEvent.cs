namespace Vantrel.Core;

/// <summary>
/// An event. If a listener fails, the error is logged and the other listeners still run. Listeners can be added and removed while the event
/// is raised; new ones are called from the next time on. A listener may raise the event again.
/// </summary>
[LuaApi]
public class StableEvent : StableEventBase<Action>
{
    public void Invoke() => Call(0, static (listener, _) => listener());
}

/// <inheritdoc cref="StableEvent"/>
[LuaApi]
public class StableEvent<T> : StableEventBase<Action<T>>
{
    public void Invoke(T argument) => Call(argument, static (listener, argument) => listener(argument));
}

/// <inheritdoc cref="StableEvent"/>
[LuaApi]
public class StableEvent<T1, T2> : StableEventBase<Action<T1, T2>>
{
    public void Invoke(T1 first, T2 second) =>
        Call((first, second), static (listener, arguments) => listener(arguments.first, arguments.second));
}

/// <inheritdoc cref="StableEvent"/>
[LuaApi]
public class StableEvent<T1, T2, T3> : StableEventBase<Action<T1, T2, T3>>
{
    public void Invoke(T1 first, T2 second, T3 third) =>
        Call((first, second, third), static (listener, arguments) => listener(arguments.first, arguments.second, arguments.third));
}

/// <inheritdoc cref="StableEvent"/>
[LuaApi]
public class StableEvent<T1, T2, T3, T4> : StableEventBase<Action<T1, T2, T3, T4>>
{
    public void Invoke(T1 first, T2 second, T3 third, T4 fourth) =>
        Call((first, second, third, fourth), static (listener, arguments) => listener(arguments.first, arguments.second, arguments.third, arguments.fourth));
}

/// <summary>The listeners of a <see cref="StableEvent"/>, in the order in which they came.</summary>
[LuaApi]
public abstract class StableEventBase<TListener> : IEventSource<TListener> where TListener : System.Delegate
{
    private readonly List<TListener> _listeners = [];
    private List<TListener>? _called = [];

    public int Count => _listeners.Count;

    public void AddListener(TListener listener)
    {
        _listeners.Add(listener);
        if (LuaFunction.IsScript(listener))
            LuaOwner.RegisterCleanup((this, listener), () => _listeners.Remove(listener));
    }

    public void RemoveListener(TListener listener)
    {
        _listeners.Remove(listener);
        if (LuaFunction.IsScript(listener))
            LuaOwner.RemoveCleanup((this, listener));
    }

    /// <summary>
    /// Removes all listeners of scripts. Called when the event's owner ends: scripts that live on would keep owner and event in memory.
    /// </summary>
    internal void RemoveScripts()
    {
        foreach (TListener listener in _listeners.FindAll(static listener => LuaFunction.IsScript(listener)))
            RemoveListener(listener);
    }

    [NotForLua]
    public void RemoveAllListeners() => _listeners.Clear();

    protected void Call<T>(T argument, Action<TListener, T> call)
    {
        // Call the listeners from a copy of the list, which is reused. Only an event that is raised within itself needs a second copy.
        List<TListener> called = _called ?? [];
        _called = null;
        called.AddRange(_listeners);
        foreach (TListener listener in called)
        {
            try
            {
                call(listener, argument);
            }
            catch (Exception e)
            {
                GameLog.ErrorWithCause(LogModule.System, "Error invoking listener: " + e.Message + e.StackTrace, e);
            }
        }

        called.Clear();
        _called = called;
    }
}
