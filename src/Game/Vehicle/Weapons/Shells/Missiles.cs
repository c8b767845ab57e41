namespace Vantrel.Core;

/// <summary>A rocket or missile with a shaped charge.</summary>
[StoredName("ATGMBullet")]
public sealed class ATGMBullet : AbstractHeatBullet, IRocketTpe
{
    public RocketWarhead rocketWarhead = RocketWarhead.ATGM;
    /// <summary>In degrees per second.</summary>
    public float maxRotateDegree = 15;
    public float navigationConstant = 4;
    /// <summary>Maximum random sway in one move, in metres.</summary>
    public float disturbRange = 5;
    public bool isAutoGuided;
    public float fuelDuration = 12;
    /// <summary>In metres per second squared. If the sight is on the sky, the missile also aims this many metres ahead of itself.</summary>
    public float acceleration = 50;
    public float deceleration = 30;
    public bool isTv;
    public EMissileGuidanceType guidanceType;

    public override BulletWarHead GetWarHead() => (BulletWarHead)rocketWarhead;

    public override int GetCost() => 2 * base.GetCost();

    public override string GetDefaultVFXName() => "ATGMBulletVFX";

    public override float GetDefaultMaxLifeTime() => 30;

    public bool GetIsAutoGuided() => isAutoGuided;
    public float GetMaxRotateDegree() => maxRotateDegree;
    public float GetNavigationConstant() => navigationConstant;
    public float GetDisturbRange() => disturbRange;
    public float GetFuelDuration() => fuelDuration;
    public float GetAcceleration() => acceleration;
    public float GetDeceleration() => deceleration;
    public bool GetIsTv() => isTv;
    public EMissileGuidanceType GetGuidanceType() =>
        guidanceType == EMissileGuidanceType.ManualLOS && isAutoGuided ? EMissileGuidanceType.AutoProNav : guidanceType;
}

/// <summary>A rocket or missile with a high-explosive warhead.</summary>
[StoredName("ExplosionATGMBullet")]
public class ExplosionATGMBullet : AbstractExplosionBullet, IRocketTpe
{
    public RocketWarhead rocketWarhead = RocketWarhead.ATGM;
    /// <summary>In degrees per second.</summary>
    public float maxRotateDegree = 15;
    public float navigationConstant = 4;
    /// <summary>Maximum random sway in one move, in metres.</summary>
    public float disturbRange = 5;
    public bool isAutoGuided;
    public float fuelDuration = 12;
    /// <summary>In metres per second squared. If the sight is on the sky, the missile also aims this many metres ahead of itself.</summary>
    public float acceleration = 130;
    public float deceleration = 30;
    public bool isTv;
    public EMissileGuidanceType guidanceType;

    public override BulletWarHead GetWarHead() => (BulletWarHead)rocketWarhead;

    public override int GetCost() => 2 * base.GetCost();

    public override string GetDefaultVFXName() => "ATGMBulletVFX";

    public override float GetDefaultMaxLifeTime() => 30;

    public bool GetIsAutoGuided() => isAutoGuided;
    public float GetMaxRotateDegree() => maxRotateDegree;
    public float GetNavigationConstant() => navigationConstant;
    public float GetDisturbRange() => disturbRange;
    public float GetFuelDuration() => fuelDuration;
    public float GetAcceleration() => acceleration;
    public float GetDeceleration() => deceleration;
    public bool GetIsTv() => isTv;
    public EMissileGuidanceType GetGuidanceType() =>
        guidanceType == EMissileGuidanceType.ManualLOS && isAutoGuided ? EMissileGuidanceType.AutoProNav : guidanceType;

    protected override Texture? LoadFromBulletIconData(BulletIconData icons) => rocketWarhead == RocketWarhead.ATGM ? icons.atgm_he : icons.rocket;
}
