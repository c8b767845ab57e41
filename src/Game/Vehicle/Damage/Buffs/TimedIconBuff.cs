namespace Vantrel.Core;

/// <summary>A buff that expires, with an icon that shows the remaining time.</summary>
public abstract class TimedIconBuff(float duration) : IBuffCaster, IDurationBuffCaster, IBuffIcon
{
    public virtual bool IsMultipleCoff => false;
    public virtual bool IsZeroBuff => false;
    public virtual float CoffValue => 0;
    public float ConstValue => 0;
    public float Duration { get; set; } = duration;
    public float MaxDuration { get; set; } = duration;
    public Texture? IconSprite => BuffCatalog.ResolveIcon(BuffCatalog.Classify(this));
    public virtual Color IconColor => Color.White;

    /// <summary>The name of the class is the text key.</summary>
    public string GetBuffDisplayName() => LocalizationManager.Get(GetType().Name);

    public abstract void ApplyBuff(IBuffReceiver receiver);

    public abstract void RemoveBuff(IBuffReceiver receiver, bool isInterrupt);

    public virtual void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;
}
