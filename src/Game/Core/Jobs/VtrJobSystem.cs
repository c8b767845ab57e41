namespace Vantrel.Core;

/// <summary>
/// Base class of job systems: processes all components of one type together, within a frame. The data is stored in arrays, in the
/// order of <see cref="components"/>.
/// </summary>
/// <typeparam name="T">The type of the components. Each type has its own system.</typeparam>
public abstract class VtrJobSystem<T> : IManager<VtrJobSystem<T>> where T : class
{
    private bool _isSubscribed;

    protected List<T> components { get; } = [];

    /// <summary>Maximum number of components. A system that can have more raises it in <see cref="TryAllocateExtraSpace"/>.</summary>
    protected int MaxInstanceCount { get; set; } = 256;

    /// <returns>False if the arrays are full. The component is then not processed.</returns>
    public virtual bool RegisterComponent(T component)
    {
        CompleteJob();
        if (components.Count >= MaxInstanceCount)
            TryAllocateExtraSpace();
        if (components.Count >= MaxInstanceCount)
        {
            GameLog.Error(LogModule.System, $"VtrJobSystem count error: instance count is larger than {MaxInstanceCount}");
            return false;
        }

        components.Add(component);
        return true;
    }

    public virtual void UnRegisterComponent(T component)
    {
        CompleteJob();
        components.Remove(component);
    }

    /// <summary>Removes a component and adds it again, so that its data is created anew.</summary>
    public void ReregisterComponent(T component)
    {
        UnRegisterComponent(component);
        RegisterComponent(component);
    }

    /// <summary>Removes all components, if the derived class supports that.</summary>
    public virtual void Clear() { }

    protected virtual void TryAllocateExtraSpace() { }

    /// <summary>Subscribes to the runners.</summary>
    protected abstract void InitializeJob();

    /// <summary>Copies the input data and starts the jobs.</summary>
    protected abstract void ScheduleJob();

    /// <summary>Waits for the jobs and passes on their results. Also called before the arrays change.</summary>
    protected abstract void CompleteJob();
    protected abstract void DisposeJob();

    protected void SubscribeRunners()
    {
        if (_isSubscribed)
            return;

        JobScheduleRunner.Instance.OnSchedule += ScheduleJob;
        JobCompleteRunner.Instance.OnComplete += CompleteJob;
        _isSubscribed = true;
    }

    protected void UnsubscribeRunners()
    {
        if (!_isSubscribed)
            return;

        if (JobScheduleRunner.IsValid)
            JobScheduleRunner.Instance.OnSchedule -= ScheduleJob;
        if (JobCompleteRunner.IsValid)
            JobCompleteRunner.Instance.OnComplete -= CompleteJob;
        _isSubscribed = false;
    }

    protected override void OnFirstFrame() => InitializeJob();

    protected override void OnRemoved()
    {
        CompleteJob();
        DisposeJob();
        base.OnRemoved();
    }
}
