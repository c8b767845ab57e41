namespace Vantrel.Core;

/// <summary>
/// A buff that content records hold: of equipment, vehicles, guns and crews. Every unit gets an object of its own, so a buff
/// may remember things. This class only has the values; the derived ones say what they change.
/// </summary>
public abstract class SerializableBuffCaster : IBuffCaster
{
    /// <summary>Multiplied with others, not added.</summary>
    public bool isMultipleCoff = true;
    public float buffValue;

    bool IBuffCaster.IsMultipleCoff => isMultipleCoff;
    bool IBuffCaster.IsZeroBuff => false;
    float IBuffCaster.CoffValue => buffValue;
    float IBuffCaster.ConstValue => 0;

    public virtual string GetBuffDisplayName() => "";
    public virtual void ApplyBuff(IBuffReceiver receiver) { }
    public virtual void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }
}

public sealed class SerializableBuffCasterRef : SafeRef<SerializableBuffCaster>;

/// <summary>A buff of one gun.</summary>
public abstract class AbstractTankFireBuffCaster : SerializableBuffCaster;

public sealed class AbstractTankFireBuffCasterSafeRef : SafeRef<AbstractTankFireBuffCaster>;
