namespace Vantrel.Core;

/// <summary>Work on a vehicle that takes time and is done at its end: cut short, it was for nothing.</summary>
public abstract class TimedModuleBuff : IBuffCaster, IDurationRecycleBuffCaster
{
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }

    public string GetBuffDisplayName() => LocalizationManager.Get(GetType().Name);

    public virtual void ApplyBuff(IBuffReceiver receiver) { }

    public virtual void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        if (!isInterrupt)
            Complete(receiver);
    }

    public virtual void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

    public virtual void OnRecycled() => Duration = MaxDuration = 0;

    /// <summary>The time is over.</summary>
    protected abstract void Complete(IBuffReceiver receiver);

    /// <summary>Ends the work because it has become pointless.</summary>
    protected void GiveUp(IBuffReceiver receiver) => receiver.GetBuffContainer()?.RemoveBuff(this, interrupted: true);
}
