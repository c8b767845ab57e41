namespace Vantrel.Core;

/// <summary>A buff that changes no value, such as one that only shows a state.</summary>
public abstract class StatusBuff : IBuffCaster
{
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    /// <summary>The name of the class is the text key.</summary>
    public virtual string GetBuffDisplayName() => LocalizationManager.Get(GetType().Name);

    public virtual void ApplyBuff(IBuffReceiver receiver) { }

    public virtual void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }
}
