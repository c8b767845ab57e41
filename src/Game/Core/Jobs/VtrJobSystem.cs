namespace Vantrel.Core;

/// <summary>
/// Does the same work for many components of one kind at once, on all cores: it begins with the frame and ends with it. The
/// data lie in arrays in the order of <see cref="components"/>.
/// </summary>
/// <typeparam name="T">What registers here, as <c>VtrJobSystem&lt;T&gt;.Instance</c>.</typeparam>
public abstract class VtrJobSystem<T> : IManager<VtrJobSystem<T>> where T : class
{
    private bool _isSubscribed;

    protected List<T> components { get; } = [];

    /// <summary>So many may register; a system that can have more raises it in <see cref="TryAllocateExtraSpace"/>.</summary>
    protected int MaxInstanceCount { get; set; } = 256;

    /// <returns>False if there is no room. Then the component must do without.</returns>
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

    /// <summary>The component has changed so much that its data must be made anew.</summary>
    public void ReregisterComponent(T component)
    {
        UnRegisterComponent(component);
        RegisterComponent(component);
    }

    /// <summary>Back to the start: the vehicles of the battle are going.</summary>
    public virtual void Clear() { }

    protected virtual void TryAllocateExtraSpace() { }

    /// <summary>Makes the arrays and subscribes to the runners.</summary>
    protected abstract void InitializeJob();

    /// <summary>Copies in what the jobs need and starts them.</summary>
    protected abstract void ScheduleJob();

    /// <summary>Waits for the jobs and hands out their results. Also called before anything changes in the arrays.</summary>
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
