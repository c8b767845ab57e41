namespace Vantrel.Core;

/// <summary>Changes how a vehicle drives.</summary>
[StoredName("Vantrel.Core.EquipmentEngineBuff")]
public sealed class EquipmentEngineBuff : SerializableBuffCaster
{
    public eEngineBuff engineBuff = eEngineBuff.EnginePowerBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(engineBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddEngineBuff(this, receiver, engineBuff);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveEngineBuff(this, receiver, engineBuff);
}

/// <summary>Changes all its guns.</summary>
[StoredName("Vantrel.Core.EquipmentFireBuff")]
public sealed class EquipmentFireBuff : SerializableBuffCaster
{
    public eFireBuff fireBuff = eFireBuff.DamageBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(fireBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddFireBuff(this, receiver, fireBuff);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveFireBuff(this, receiver, fireBuff);
}

/// <summary>Changes what its crew sees, suffers and mends.</summary>
[StoredName("Vantrel.Core.EquipmentStateBuff")]
public sealed class EquipmentStateBuff : SerializableBuffCaster
{
    public eStateBuff stateBuff = eStateBuff.DamageResistanceBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(stateBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddStateBuff(this, receiver, stateBuff);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveStateBuff(this, receiver, stateBuff);
}

/// <summary>Changes how fast its guns are laid.</summary>
[StoredName("Vantrel.Core.EquipmentTurretBuff")]
public sealed class EquipmentTurretBuff : SerializableBuffCaster
{
    public eTurretBuff turretBuff = eTurretBuff.TraverseSpeedBuff;

    public override string GetBuffDisplayName() => LocalizationManager.Get(turretBuff.ToString());

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddTurretBuff(this, receiver, turretBuff);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveTurretBuff(this, receiver, turretBuff);
}

/// <summary>A buff that a unit has in battle only if it is not the local player's.</summary>
[StoredName("Vantrel.Core.BotDedicatedBuff")]
public sealed class BotDedicatedBuff : SerializableBuffCaster
{
    public SerializableBuffCasterRef buffRef = new();

    [NotStored] private SerializableBuffCaster? _buff;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        if (receiver is BaseInitSystem { IsOnShow: false } && !receiver.IsLocalPlayer() && buffRef.TryGetInstance(out _buff))
            receiver.GetBuffContainer()?.AddBuff(_buff);
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => receiver.GetBuffContainer()?.Drop(ref _buff, isInterrupt);
}
