namespace Vantrel.Core;

public enum EAPSType { HardKill = 0 }

/// <summary>Active protection system: intercepts projectiles that approach the vehicle.</summary>
public sealed class APSProfile
{
    public EAPSType apsType;
    public int ammoCount = 4;

    /// <summary>Seconds from one shot to the next.</summary>
    public float cooldown = 1.5f;
    public float detectionRadius = 80;
    public float fireRadius = 40;
    public float minInterceptRadius = 8;

    /// <summary>In degrees.</summary>
    public float coverageAngle = 270;
    public float interceptProbability = 0.95f;

    /// <summary>In metres per second.</summary>
    public float maxInterceptSpeed = 700;
    public float maxInterceptMass = 20;
    public BulletWarHead[] interceptableWarHeads =
        [BulletWarHead.ATGM, BulletWarHead.HEAT, BulletWarHead.HEAT_FS, BulletWarHead.ROCKET, BulletWarHead.HESH];
}

/// <summary>The launcher of an active protection system, if it turns.</summary>
public sealed class APSTurretProfile
{
    public bool isEnabled;
    public Transform? turret;
    public Transform? gun;
    public TurretParameter turretParameter = new();
}

/// <summary>The effects of an active protection system's interceptors.</summary>
public sealed class APSVisualProfile
{
    public bool isEnabled;
    public BulletVFX? interceptProjectileVFX;
    public float projectileSpeed = 300;
}
