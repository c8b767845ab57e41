namespace Vantrel.Core;

/// <summary>A value that tells its listeners when it really changes.</summary>
[LuaApi]
public sealed class PropValue<T>(T initialValue) : IEventSource<Action<T, T>>
{
    private readonly T _initialValue = initialValue;
    private T _value = initialValue;

    public PropValue() : this(default!) { }

    /// <summary>Called with the old and the new value, in the order of subscription.</summary>
    public event Action<T, T>? OnValueChanged;

    /// <summary>Calls back with the old and the new value; one of a script until the script ends.</summary>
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

    /// <summary>Back to the first value, silently and without listeners: its owner goes back to a pool.</summary>
    [NotForLua]
    public void Reset()
    {
        OnValueChanged = null;
        _value = _initialValue;
    }
}
