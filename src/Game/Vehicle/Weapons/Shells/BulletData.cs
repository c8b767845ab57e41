namespace Vantrel.Core;

/// <summary>Which of the two ways to a target artillery takes.</summary>
public enum EParabolaType { Low = 0, High = 1 }

public enum EVelocityDeclineScalingType { Default = 0, Custom = 1 }

/// <summary>
/// One kind of shell. All its projectiles share this record and only read it. It also decides what a hit does: the families
/// derived from it differ in how they get through armour and what they do behind it.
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

    /// <summary>The camera shakes by the values below, not by the calibre.</summary>
    public bool isOverrideCameraShakeIntensity;
    public float cameraShakeDuration = 0.2f;
    public float cameraShakeMagnitude = 0.1f;

    /// <summary>So many of them can one gun have; 0 for any number.</summary>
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

    /// <summary>The shell that really flies under this id: belts of mixed shells fire one after the other.</summary>
    public virtual BulletData GetActualBullet(long uid) => this;

    /// <summary>The set of effects that suits its family.</summary>
    public abstract string GetDefaultVFXName();

    public virtual string GetWarheadLocalizedName() => LocalizationManager.Get(GetWarHead().ToString());

    public string GetBulletName() => GameDataManager.isSupervisedVersion
        ? $"{caliber} {LocalizationManager.Get("mm")} {GetWarheadLocalizedName()}"
        : Name;

    /// <summary>Its icon in the set that the player has chosen. A shell may bring one of its own.</summary>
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

    /// <summary>How many of them a gun takes that has room for so many.</summary>
    public int GetMaxCapability(int totalCount) => maxCapability > 0 ? Math.Min(maxCapability, totalCount) : totalCount;

    protected virtual Texture? LoadFromBulletIconData(BulletIconData icons) => icons.IconOf(GetWarHead());
}

/// <summary>What a shell does to the inside of a vehicle.</summary>
public sealed class InternalModuleBulletData
{
    /// <summary>Its filling as grams of TNT.</summary>
    public float explosiveMassEqualTNT;

    /// <summary>In kilograms.</summary>
    public float mass;

    /// <summary>Metres behind the plate at which it bursts.</summary>
    public float fuseDelay;

    /// <summary>A plate thicker than this, in millimetres, sets off the fuse.</summary>
    public float fuseSensitivity = 10;
}
