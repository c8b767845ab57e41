namespace Vantrel.Core.FPS;

/// <summary>A momentary action of a soldier. It happens unless the check refuses.</summary>
public sealed class ArmyAttempt
{
    private TryerDelegate? _tryer;
    private Action? _listeners;

    /// <summary>Game time of the last successful attempt that had listeners.</summary>
    public float LastExecutionTime { get; private set; }

    public void SetTryer(TryerDelegate? tryer) => _tryer = tryer;
    public void AddListener(Action listener) => _listeners += listener;
    public void RemoveListener(Action listener) => _listeners -= listener;

    public bool Try()
    {
        if (_tryer is not null && !_tryer())
            return false;

        if (_listeners is not null)
        {
            _listeners();
            LastExecutionTime = GameTime.Now;
        }

        return true;
    }
}

/// <summary>An attempt with an argument. It happens only if the check agrees.</summary>
public sealed class Attempt<T>
{
    private GenericTryerDelegate? _tryer;
    private Action<T>? _listeners;

    public delegate bool GenericTryerDelegate(T argument);

    public void SetTryer(GenericTryerDelegate? tryer) => _tryer = tryer;
    public void AddListener(Action<T> listener) => _listeners += listener;
    public void RemoveListener(Action<T> listener) => _listeners -= listener;

    public bool Try(T argument)
    {
        if (_tryer?.Invoke(argument) != true)
            return false;

        _listeners?.Invoke(argument);
        return true;
    }
}

/// <summary>An attempt with two arguments. It happens only if the check agrees.</summary>
public sealed class Attempt<T1, T2>
{
    private GenericTryerDelegate? _tryer;
    private Action<T1, T2>? _listeners;

    public delegate bool GenericTryerDelegate(T1 first, T2 second);

    public void SetTryer(GenericTryerDelegate? tryer) => _tryer = tryer;
    public void AddListener(Action<T1, T2> listener) => _listeners += listener;
    public void RemoveListener(Action<T1, T2> listener) => _listeners -= listener;

    public bool Try(T1 first, T2 second)
    {
        if (_tryer?.Invoke(first, second) != true)
            return false;

        _listeners?.Invoke(first, second);
        return true;
    }
}
