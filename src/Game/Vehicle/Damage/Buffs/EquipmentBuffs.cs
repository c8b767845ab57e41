/*
 * Lets equipment change a unit through buffs whose settings can be stored. Four of the classes
 * work alike: each holds the kind of property to change and passes itself as caster to BuffUtil,
 * once to add and once to remove. Their kind must not change in between, or the removal would look
 * at another property and leave the buff on the first. BotDedicatedBuff changes no property itself
 * but puts a second buff into the container of the unit and drops it again when it is removed.
 */
namespace Vantrel.Core;

/// <summary>Changes the drive of a unit.</summary>
[StoredName("Vantrel.Core.EquipmentEngineBuff")]
public sealed class EquipmentEngineBuff : SerializableBuffCaster
{
    public eEngineBuff engineBuff = eEngineBuff.EnginePowerBuff;

    /// <summary>
    /// The name of the enum member is the text key, so EnginePowerBuff is looked up under exactly
    /// that word.
    /// </summary>
    public override string GetBuffDisplayName() => LocalizationManager.Get(engineBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddEngineBuff(this, receiver, engineBuff);

    /// <summary>
    /// Whether the buff was interrupted makes no difference here, since the caster leaves the
    /// properties in either case.
    /// </summary>
    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveEngineBuff(this, receiver, engineBuff);
}

/// <summary>Changes all guns of a vehicle.</summary>
[StoredName("Vantrel.Core.EquipmentFireBuff")]
public sealed class EquipmentFireBuff : SerializableBuffCaster
{
    public eFireBuff fireBuff = eFireBuff.DamageBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(fireBuff.ToString());

    /// <summary>
    /// Reaches the guns that the vehicle has at this moment. A gun that is added later stays
    /// without the buff until it is applied again.
    /// </summary>
    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddFireBuff(this, receiver, fireBuff);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveFireBuff(this, receiver, fireBuff);
}

/// <summary>Changes the view range, damage resistance or repair time of a unit.</summary>
[StoredName("Vantrel.Core.EquipmentStateBuff")]
public sealed class EquipmentStateBuff : SerializableBuffCaster
{
    public eStateBuff stateBuff = eStateBuff.DamageResistanceBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(stateBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddStateBuff(this, receiver, stateBuff);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveStateBuff(this, receiver, stateBuff);
}

/// <summary>Changes the speed of a vehicle's turrets or guns.</summary>
[StoredName("Vantrel.Core.EquipmentTurretBuff")]
public sealed class EquipmentTurretBuff : SerializableBuffCaster
{
    public eTurretBuff turretBuff = eTurretBuff.TraverseSpeedBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(turretBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddTurretBuff(this, receiver, turretBuff);

    /// <summary>
    /// Turrets that never received the buff are skipped, so a removal after a change of turrets is
    /// possible.
    /// </summary>
    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveTurretBuff(this, receiver, turretBuff);
}

/// <summary>Adds a buff in battle, but not to the local player's unit.</summary>
[StoredName("Vantrel.Core.BotDedicatedBuff")]
public sealed class BotDedicatedBuff : SerializableBuffCaster
{
    public SerializableBuffCasterRef buffRef = new();

    /// <summary>
    /// The instance that was added, kept so that the removal drops this very object and does not
    /// resolve the reference again.
    /// </summary>
    [NotStored] private SerializableBuffCaster? _buff;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        // The reference is resolved last, so for a unit on show or the local player's own unit the
        // field is left untouched and no buff is fetched.
        if (receiver is BaseInitSystem { IsOnShow: false } && !receiver.IsLocalPlayer() && buffRef.TryGetInstance(out _buff))
            receiver.GetBuffContainer()?.AddBuff(_buff);
    }

    /// <summary>
    /// Passes the interruption on to the inner buff. The field goes by reference, so that Drop can
    /// change it too.
    /// </summary>
    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => receiver.GetBuffContainer()?.Drop(ref _buff, isInterrupt);
}
