namespace Vantrel.Core.Data;

/// <summary>A shell that the player has designed for a gun. The gun uses its values, whatever their switches.</summary>
public abstract class BaseBulletProperty
{
    /// <summary>In metres a second. Faster shells would hit before anybody could see them.</summary>
    public const float MaxSpeed = 10_000;

    /// <summary>Visual effect of the shell; by default that of its type.</summary>
    public EnumProperty<EBulletVFXType> bulletVfxType = new(EBulletVFXType.Default);
    public StringProperty name = new();
    public ShortClampToggleableProperty damage = new(100);
    public FloatClampToggleableProperty velocity = new(750);
    public FloatClampToggleableProperty gravityDamper = new(9.8f);
    public FloatClampToggleableProperty fireRecoil = new(120);

    /// <summary>In millimetres, like the penetration below.</summary>
    public ShortClampToggleableProperty caliber = new(100);
    public ShortClampToggleableProperty hpPenetration = new(100);
    public FloatClampToggleableProperty explosiveMassEqualTNT = new(200);
    public FloatClampToggleableProperty mass = new(5);
    public FloatClampToggleableProperty fuseDelay = new(1.2f);
    public FloatClampToggleableProperty drag = new(0.05f);
    public FloatClampToggleableProperty demarreConst = new(1950);
    public FloatClampToggleableProperty penetrationVsAngleCoff = new(1);

    /// <summary>Maximum number of these shells that a gun carries; 0 for no separate limit.</summary>
    public IntClampToggleableProperty maxCapability = new();

    public virtual void SetPropertyRange()
    {
        damage.SetRange(1, short.MaxValue);
        velocity.SetRange(1, MaxSpeed);
        gravityDamper.SetRange(1, 500);
        fireRecoil.SetRange(0, 2000);
        caliber.SetRange(0, short.MaxValue);
        hpPenetration.SetRange(1, short.MaxValue);
        explosiveMassEqualTNT.SetRange(0, 100000);
        mass.SetRange(0.01f, 1000);
        fuseDelay.SetRange(0, 5);
        drag.SetRange(0, 1);
        demarreConst.SetRange(500, 10000);
        penetrationVsAngleCoff.SetRange(0.1f, 1.25f);
        maxCapability.SetRange(0, int.MaxValue, false);
    }

    public abstract BulletWarHead GetWarHead();

    /// <summary>Default visual effect of this type of shell.</summary>
    public abstract EBulletVFXType GetBulletVFXDefaultType();

    /// <summary>True if the module mode calculates penetration from mass, speed and calibre with de Marre's formula.</summary>
    public virtual bool IsDemarrePeneration() => false;

    public BulletVFX? GetBulletVFX() => GameRoot.GlobalCoreConfig.builtInBulletVfxConfig.GetBulletVFX(
        bulletVfxType.GetValue() is EBulletVFXType.Default ? GetBulletVFXDefaultType() : bulletVfxType.GetValue());
}
