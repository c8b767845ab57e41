namespace Vantrel.Core;

/// <summary>The low or the high arc to a target.</summary>
public enum EParabolaType { Low = 0, High = 1 }

public enum EVelocityDeclineScalingType { Default = 0, Custom = 1 }

/// <summary>
/// One kind of shell: data shared by all its projectiles, and the effect of a hit. The derived families differ in how they penetrate
/// armour and what they do behind it.
/// </summary>
public abstract partial class BulletData : ToolBarScriptableObject
{
    public BulletVFX? bulletVFX;

    /// <summary>In hit points.</summary>
    public short damage;

    /// <summary>In metres per second.</summary>
    public float velocity = 750;
    public float gravityDamper = 9.8f;
    public EParabolaType parabolaType;
    public float fireRecoil = 120;

    /// <summary>In millimetres.</summary>
    public short caliber = 20;
    public bool isOverrideLifeTime;
    public float overrideLifetime = 10;

    /// <summary>Whether the next two values determine how firing shakes the camera, not the calibre.</summary>
    public bool isOverrideCameraShakeIntensity;
    public float cameraShakeDuration = 0.2f;
    public float cameraShakeMagnitude = 0.1f;

    /// <summary>Maximum number of these shells in one gun; 0 for no limit.</summary>
    public int maxCapability;

    /// <summary>In millimetres of armour.</summary>
    public short penetration;
    public WarheadMaterial? warHeadMaterial;
    public WarheadSlope? warheadSlope;
    public InternalModuleBulletData moduleData = new();
    public SecondaryShatterMaterial? secondaryShatterMaterial;
    public bool canOverpressure = true;
    public float overpressurePower = 1;
    public EVelocityDeclineScalingType velocityDeclineScalingType;
    public float customVelocityDeclineScaling = 1;

    public abstract BulletWarHead GetWarHead();

    /// <summary>The shell that is fired under this id: belts fire several kinds in turn.</summary>
    public virtual BulletData GetActualBullet(long uid) => this;

    /// <summary>Name of the default effects for this family of shells.</summary>
    public abstract string GetDefaultVFXName();

    public virtual string GetWarheadLocalizedName() => LocalizationManager.Get(GetWarHead().ToString());

    public string GetBulletName() => GameDataManager.isSupervisedVersion
        ? $"{caliber} {LocalizationManager.Get("mm")} {GetWarheadLocalizedName()}"
        : Name;

    /// <summary>The shell's own icon, or the one in the current icon set.</summary>
    public Texture? GetBulletIcon() => bulletVFX is { isOverrideSprite: true, bulletSprite: { } own }
        ? own
        : (GameIconManager.Instance.GetBulletIconData() is { } icons ? LoadFromBulletIconData(icons) : null) ?? bulletVFX?.bulletSprite;

    /// <summary>What a shot costs the player.</summary>
    public virtual int GetCost() => caliber switch
    {
        < 20 => 10,
        < 40 => 25,
        < 77 => 120,
        < 101 => 220,
        < 153 => 1000,
        _ => 2000
    };

    /// <summary>Limits a number of these shells to the maximum in one gun.</summary>
    public int GetMaxCapability(int totalCount) => maxCapability > 0 ? Math.Min(maxCapability, totalCount) : totalCount;

    protected virtual Texture? LoadFromBulletIconData(BulletIconData icons) => icons.IconOf(GetWarHead());
}

/// <summary>Properties of a shell that matter inside a unit.</summary>
public sealed class InternalModuleBulletData
{
    /// <summary>The filling, in grams of TNT.</summary>
    public float explosiveMassEqualTNT;

    /// <summary>In kilograms.</summary>
    public float mass;

    /// <summary>Distance behind the point of impact at which the shell bursts, in metres.</summary>
    public float fuseDelay;

    /// <summary>A plate thicker than this, in millimetres, sets off the fuse.</summary>
    public float fuseSensitivity = 10;
}
