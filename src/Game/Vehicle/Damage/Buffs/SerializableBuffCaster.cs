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
public abstract class AbstractTankFireBuffCaster : SerializableBuffCaster
{
    [NotStored] private IBuffCaster? _workingBuff;

    /// <summary>Null for the main gun.</summary>
    [field: NotStored] public TankFire? tankFire { get; set; }

    public TankFire? GetTankFire(IBuffReceiver receiver) => tankFire ?? (receiver as VehicleInitSystem)?.vehicleComponents.mainTankFire;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        if (GetTankFire(receiver) is { } gun)
            receiver.GetBuffContainer()?.AddBuff(_workingBuff = CreateWorkingBuff(gun));
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => receiver.GetBuffContainer()?.Drop(ref _workingBuff, isInterrupt);

    /// <summary>This one only holds the numbers; that one does the work.</summary>
    protected abstract IBuffCaster CreateWorkingBuff(TankFire gun);
}

public sealed class AbstractTankFireBuffCasterSafeRef : SafeRef<AbstractTankFireBuffCaster>;
