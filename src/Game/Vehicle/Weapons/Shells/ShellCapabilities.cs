namespace Vantrel.Core;

/// <summary>Guidance of a missile: by command along the sight; autonomous homing; semi-active radar homing; infrared homing.</summary>
public enum EMissileGuidanceType { ManualLOS = 0, AutoProNav = 1, SARH = 2, IR = 3 }

/// <summary>A shell with a motor.</summary>
public interface IRocketTpe
{
    bool GetIsAutoGuided();
    /// <summary>In degrees per second.</summary>
    float GetMaxRotateDegree();
    float GetNavigationConstant() => 4;
    /// <summary>Maximum random sway in one move at top speed, in metres.</summary>
    float GetDisturbRange();
    float GetFuelDuration();
    float GetAcceleration();
    float GetDeceleration();
    bool GetIsTv();
    EMissileGuidanceType GetGuidanceType() => GetIsAutoGuided() ? EMissileGuidanceType.AutoProNav : EMissileGuidanceType.ManualLOS;
}

/// <summary>A shell with a proximity fuse.</summary>
public interface IVariableTimeType
{
    /// <summary>Whether the fuse triggers between two positions, by which piece of armour, and where.</summary>
    bool TryDetectVTExplosion(
        BulletComponent bullet, Vector3 lastPos, Vector3 curPos, out BaseArmorMono? beHitBox, out Vector3 explosionPoint, out Vector3 explosionNormal);
}

public interface IFireBallType
{
    float GetStartRadius();
    float GetEndRadius();
    /// <summary>Whether the flame follows a ballistic trajectory like a shell.</summary>
    bool HasProjectile();
    bool IsDebugView();
}

public interface ILaser
{
    float GetLaserDistance();
}

public interface IBombType;

public interface ITorpedoType;
