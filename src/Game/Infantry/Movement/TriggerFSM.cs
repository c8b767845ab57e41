namespace Vantrel.Core.FPS;

/// <summary>One possible change of state: on any of its triggers, if all its conditions hold.</summary>
public sealed class FsmTransition<TState, TTrigger>(TState target) where TState : struct where TTrigger : struct
{
    private readonly List<TTrigger> _triggers = [];
    private readonly List<Func<bool>> _conditions = [];
    private bool _anyTrigger;

    public TState TargetState { get; } = target;

    /// <summary>Global transitions with a higher priority are tried first.</summary>
    public int Priority { get; private set; }

    public FsmTransition<TState, TTrigger> On(params ReadOnlySpan<TTrigger> triggers)
    {
        _triggers.AddRange(triggers);
        return this;
    }

    public FsmTransition<TState, TTrigger> OnAny()
    {
        _anyTrigger = true;
        return this;
    }

    /// <summary>Conditions are evaluated in order, up to the first that fails: one may have side effects.</summary>
    public FsmTransition<TState, TTrigger> If(Func<bool> condition)
    {
        _conditions.Add(condition);
        return this;
    }

    public FsmTransition<TState, TTrigger> WithPriority(int priority)
    {
        Priority = priority;
        return this;
    }

    internal bool Matches(TTrigger trigger) => _anyTrigger || _triggers.Contains(trigger);

    internal bool CheckConditions() => _conditions.TrueForAll(static holds => holds());
}

public sealed class FsmState<TState, TTrigger>(TState id) where TState : struct where TTrigger : struct
{
    public TState Id { get; } = id;

    /// <summary>Called on entry, with the previous state.</summary>
    public Action<TState>? EnterAction { get; set; }

    /// <summary>Called on exit, with the next state.</summary>
    public Action<TState>? ExitAction { get; set; }

    /// <summary>The transitions out of this state, in the order in which they are tried.</summary>
    public List<FsmTransition<TState, TTrigger>> Transitions { get; } = [];

    public FsmTransition<TState, TTrigger> TransitionTo(TState target)
    {
        Transitions.Add(new FsmTransition<TState, TTrigger>(target));
        return Transitions[^1];
    }
}

/// <summary>A state machine driven by triggers. A trigger that is fired while another is handled has to wait.</summary>
public sealed class TriggerFSM<TState, TTrigger> where TState : struct where TTrigger : struct
{
    private readonly Dictionary<TState, FsmState<TState, TTrigger>> _states = [];
    private readonly List<FsmTransition<TState, TTrigger>> _globalTransitions = [];
    private readonly Queue<TTrigger> _deferredTriggers = [];
    private bool _isFiring;

    /// <summary>Raised with the old state, the new one, and the trigger.</summary>
    public event Action<TState, TState, TTrigger>? OnStateChanged;

    public FsmState<TState, TTrigger>? Current { get; private set; }
    public TState CurrentStateId => Started.Id;
    public TState PreviousStateId { get; private set; }

    private FsmState<TState, TTrigger> Started => Current ?? throw new InvalidOperationException("The state machine has not been started.");

    public FsmState<TState, TTrigger> AddState(TState id) => _states[id] = new FsmState<TState, TTrigger>(id);

    public FsmState<TState, TTrigger>? GetState(TState id) => _states.GetValueOrDefault(id);

    /// <summary>Adds a transition that is tried in every state, before the state's own ones.</summary>
    public FsmTransition<TState, TTrigger> AddGlobalTransition(TState target)
    {
        _globalTransitions.Add(new FsmTransition<TState, TTrigger>(target));
        return _globalTransitions[^1];
    }

    public void Start(TState initialState)
    {
        Current = _states[initialState];
        PreviousStateId = initialState;
        Current.EnterAction?.Invoke(initialState);
        ProcessDeferredTriggers();
    }

    /// <summary>True if a transition was taken, or if the trigger has to wait.</summary>
    public bool Fire(TTrigger trigger)
    {
        if (_isFiring)
        {
            _deferredTriggers.Enqueue(trigger);
            return true;
        }

        _isFiring = true;
        try
        {
            bool isTaken = TryFire(trigger);
            ProcessDeferredTriggers();
            return isTaken;
        }
        finally
        {
            _isFiring = false;
        }
    }

    /// <summary>Changes at once, whatever the transitions say.</summary>
    public void JumpTo(TState targetState, TTrigger trigger) => SwitchTo(targetState, trigger);

    private bool TryFire(TTrigger trigger)
    {
        // Sorted only here, because a transition gets its priority after it was added.
        _globalTransitions.Sort(static (a, b) => b.Priority.CompareTo(a.Priority));
        return TryTransition(_globalTransitions, trigger) || TryTransition(Started.Transitions, trigger);
    }

    private bool TryTransition(List<FsmTransition<TState, TTrigger>> transitions, TTrigger trigger)
    {
        foreach (FsmTransition<TState, TTrigger> transition in transitions)
        {
            if (!transition.Matches(trigger) || !transition.CheckConditions())
                continue;

            SwitchTo(transition.TargetState, trigger);
            return true;
        }

        return false;
    }

    private void ProcessDeferredTriggers()
    {
        while (_deferredTriggers.TryDequeue(out TTrigger trigger))
            TryFire(trigger);
    }

    private void SwitchTo(TState targetId, TTrigger trigger)
    {
        if (GetState(targetId) is not { } target)
            return;

        TState from = Started.Id;
        Started.ExitAction?.Invoke(targetId);
        (PreviousStateId, Current) = (from, target);
        target.EnterAction?.Invoke(from);
        OnStateChanged?.Invoke(from, targetId, trigger);
    }
}
