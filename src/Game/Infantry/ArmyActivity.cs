namespace Vantrel.Core.FPS;

/// <summary>Returns whether an action is allowed.</summary>
public delegate bool TryerDelegate();

/// <summary>Something that a soldier does for a while: walking, aiming, reloading. Listeners hear only of real starts and stops.</summary>
public sealed class ArmyActivity
{
    private TryerDelegate? _startTryers;
    private TryerDelegate? _stopTryers;
    private Action? _onStart;
    private Action? _onStop;

    public bool Active { get; private set; }

    /// <summary>Game times of the last start and the last stop.</summary>
    public float StartTime { get; private set; }
    public float EndTime { get; private set; }

    /// <summary>Replaces the previous checks. The delegate may combine several.</summary>
    public void AddStartTryer(TryerDelegate tryer) => _startTryers = tryer;

    /// <inheritdoc cref="AddStartTryer"/>
    public void AddStopTryer(TryerDelegate tryer) => _stopTryers = tryer;

    public void AddStartListener(Action listener) => _onStart += listener;
    public void RemoveStartListener(Action listener) => _onStart -= listener;
    public void AddStopListener(Action listener) => _onStop += listener;
    public void RemoveStopListener(Action listener) => _onStop -= listener;

    /// <summary>Starts the activity if it has checks and all of them agree. False if it does not start.</summary>
    public bool TryStart()
    {
        if (Active)
            return false;

        if (_startTryers is null)
            GameLog.Error(LogModule.Battle, "[Activity] - You tried to start an activity which has no tryer (if no one checks if the activity can start, it won't start).");
        if (!AllAgree(_startTryers))
            return false;

        ForceStart();
        return true;
    }

    /// <summary>Stops the activity if it has checks and all of them agree. False if it does not stop.</summary>
    public bool TryStop()
    {
        if (!Active || !AllAgree(_stopTryers))
            return false;

        ForceStop();
        return true;
    }

    public void ForceStart()
    {
        if (Active)
            return;

        (Active, StartTime) = (true, GameTime.Now);
        _onStart?.Invoke();
    }

    public void ForceStop()
    {
        if (!Active)
            return;

        (Active, EndTime) = (false, GameTime.Now);
        _onStop?.Invoke();
    }

    private static bool AllAgree(TryerDelegate? tryers)
    {
        foreach (TryerDelegate tryer in System.Delegate.EnumerateInvocationList(tryers))
        {
            if (!tryer())
                return false;
        }

        return tryers is not null;
    }
}
