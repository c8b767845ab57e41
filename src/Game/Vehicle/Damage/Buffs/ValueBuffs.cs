namespace Vantrel.Core.Buff;

/// <summary>A buff that only changes a value. Its creator may add and remove it repeatedly.</summary>
public abstract class ValueBuff(bool isMultipleCoff, float value) : IBuffCaster
{
    public bool IsMultipleCoff => isMultipleCoff;
    public bool IsZeroBuff => false;
    public float CoffValue => value;
    public virtual float ConstValue => 0;

    /// <summary>Text key of the display name, which all buffs of one family share.</summary>
    protected abstract string NameKey { get; }

    public string GetBuffDisplayName() => LocalizationManager.Get(NameKey);
    public abstract void ApplyBuff(IBuffReceiver receiver);
    public abstract void RemoveBuff(IBuffReceiver receiver, bool isInterrupt);
}

/// <summary>Changes how a unit moves. The value counts twice: as a coefficient, and as a constant that is added.</summary>
public abstract class EngineBuff(bool isMultipleCoff, float value) : ValueBuff(isMultipleCoff, value)
{
    public override float ConstValue => CoffValue;
    protected override string NameKey => "EngineBuff";

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddEngineBuff(this, receiver, GetEngineBuff());
    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveEngineBuff(this, receiver, GetEngineBuff());

    protected abstract eEngineBuff GetEngineBuff();
}

public sealed class EngineMaxSpeedBuff(bool isMultipleCoff, float value) : EngineBuff(isMultipleCoff, value)
{
    protected override eEngineBuff GetEngineBuff() => eEngineBuff.MaxSpeedBuff;
}

public sealed class EngineMinSpeedBuff(bool isMultipleCoff, float value) : EngineBuff(isMultipleCoff, value)
{
    protected override eEngineBuff GetEngineBuff() => eEngineBuff.MinSpeedBuff;
}

/// <summary>Changes all guns of a vehicle.</summary>
public abstract class FireBuff(bool isMultipleCoff, float value) : ValueBuff(isMultipleCoff, value)
{
    protected override string NameKey => "FireBuff";

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddFireBuff(this, receiver, GetFireBuff());
    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveFireBuff(this, receiver, GetFireBuff());

    protected abstract eFireBuff GetFireBuff();
}

/// <summary>Changes the reload time. A negative value shortens it.</summary>
public sealed class ReloadSpeedBuff(bool isMultipleCoff, float value) : FireBuff(isMultipleCoff, value)
{
    protected override eFireBuff GetFireBuff() => eFireBuff.ReloadTimeBuff;
}

/// <summary>Changes the view range, damage resistance or repair time of a unit.</summary>
public abstract class StateBuff(bool isMultipleCoff, float value) : ValueBuff(isMultipleCoff, value)
{
    protected override string NameKey => "StateBuff";

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddStateBuff(this, receiver, GetPlayerStateBuff());

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveStateBuff(this, receiver, GetPlayerStateBuff());

    protected abstract eStateBuff GetPlayerStateBuff();
}

/// <summary>Changes all turrets of a vehicle.</summary>
public abstract class TurretBuff(bool isMultipleCoff, float value) : ValueBuff(isMultipleCoff, value)
{
    protected override string NameKey => "TurretBuff";

    public override void ApplyBuff(IBuffReceiver receiver) => BuffUtil.AddTurretBuff(this, receiver, GetTurretBuff());

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => BuffUtil.RemoveTurretBuff(this, receiver, GetTurretBuff());

    protected abstract eTurretBuff GetTurretBuff();
}

public enum EOverrideTurretSpeedType { Traverse = 1, Elevation = 2 }

/// <summary>Changes the speed of one turret or its gun by a fraction.</summary>
public sealed class OverrideTurretSpeedBuff(TurretController turret, EOverrideTurretSpeedType type, float value) : ValueBuff(isMultipleCoff: false, value)
{
    private readonly BuffProperty _speed = type == EOverrideTurretSpeedType.Traverse ? turret.TurretSpeedBuffedCoff : turret.GunSpeedBuffedCoff;

    protected override string NameKey => "OverrideTurretSpeedBuff";

    public override void ApplyBuff(IBuffReceiver receiver) => _speed.AddBuff(this);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => _speed.RemoveBuff(this);
}
