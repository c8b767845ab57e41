namespace Vantrel.Core;

/// <summary>A value that tells its listeners when it really changes.</summary>
[LuaApi]
public sealed class PropValue<T>(T initialValue) : IEventSource<Action<T, T>>
{
    private readonly T _initialValue = initialValue;
    private T _value = initialValue;

    public PropValue() : this(default!) { }

    /// <summary>Raised with the old and the new value. Listeners are called in the order of their subscription.</summary>
    public event Action<T, T>? OnValueChanged;

    /// <summary>Calls the listener with the old and the new value at each change. A script's listener is removed when the script ends.</summary>
    public void AddListener(Action<T, T> listener)
    {
        OnValueChanged += listener;
        if (LuaFunction.IsScript(listener))
            LuaOwner.RegisterCleanup((this, listener), () => OnValueChanged -= listener);
    }

    public void RemoveListener(Action<T, T> listener)
    {
        OnValueChanged -= listener;
        if (LuaFunction.IsScript(listener))
            LuaOwner.RemoveCleanup((this, listener));
    }

    public T Get() => _value;

    public void Set(T value)
    {
        if (EqualityComparer<T>.Default.Equals(_value, value))
            return;

        T old = _value;
        _value = value;
        OnValueChanged?.Invoke(old, value);
    }

    /// <summary>Restores the initial value without an event, and removes the listeners: its owner returns to a pool.</summary>
    [NotForLua]
    public void Reset()
    {
        OnValueChanged = null;
        _value = _initialValue;
    }
}
