namespace Vantrel.Core;

/// <summary>
/// Base of buffs in content records: of equipment, vehicles, guns and crews. Every unit gets its own
/// instance, so a buff may have state. This class holds the values; the derived ones define what they change.
/// </summary>
public abstract class SerializableBuffCaster : IBuffCaster
{
    /// <summary>Whether the value is multiplied with others, not added.</summary>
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
public abstract class AbstractTankFireBuffCaster : SerializableBuffCaster
{
    [NotStored] private IBuffCaster? _workingBuff;

    /// <summary>The gun; null for the main gun.</summary>
    [field: NotStored] public TankFire? tankFire { get; set; }

    public TankFire? GetTankFire(IBuffReceiver receiver) => tankFire ?? (receiver as VehicleInitSystem)?.vehicleComponents.mainTankFire;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        if (GetTankFire(receiver) is { } gun)
            receiver.GetBuffContainer()?.AddBuff(_workingBuff = CreateWorkingBuff(gun));
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => receiver.GetBuffContainer()?.Drop(ref _workingBuff, isInterrupt);

    /// <summary>Creates the buff that changes the gun. The buff in the record only holds the parameters.</summary>
    protected abstract IBuffCaster CreateWorkingBuff(TankFire gun);
}

public sealed class AbstractTankFireBuffCasterSafeRef : SafeRef<AbstractTankFireBuffCaster>;
