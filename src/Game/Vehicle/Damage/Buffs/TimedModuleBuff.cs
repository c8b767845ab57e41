namespace Vantrel.Core;

/// <summary>Work on a unit that takes time and has its result only at the end. If interrupted, it has none.</summary>
public abstract class TimedModuleBuff : IBuffCaster, IDurationRecycleBuffCaster
{
    private IBuffReceiver? _receiver;

    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }

    public string GetBuffDisplayName() => LocalizationManager.Get(GetType().Name);

    /// <summary>Whether the work has become pointless: it then ends without a result.</summary>
    protected virtual bool IsPointless => false;

    public virtual void ApplyBuff(IBuffReceiver receiver) => _receiver = receiver;

    public virtual void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        if (!isInterrupt)
            Complete(receiver);
    }

    public void OnQuarterTick(float deltaTime, out bool isDisposed)
    {
        isDisposed = IsPointless;
        if (isDisposed)
            _receiver!.GetBuffContainer()?.RemoveBuff(this, interrupted: true);
    }

    public virtual void OnRecycled()
    {
        Duration = MaxDuration = 0;
        _receiver = null;
    }

    /// <summary>Applies the result of the work.</summary>
    protected abstract void Complete(IBuffReceiver receiver);
}
