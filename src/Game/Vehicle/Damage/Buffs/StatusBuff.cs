namespace Vantrel.Core;

/// <summary>A buff that changes no value: it monitors something, or only shows a state.</summary>
public abstract class StatusBuff : IBuffCaster
{
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    /// <summary>The text keys are named after the classes.</summary>
    public virtual string GetBuffDisplayName() => LocalizationManager.Get(GetType().Name);

    public virtual void ApplyBuff(IBuffReceiver receiver) { }

    public virtual void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }
}
