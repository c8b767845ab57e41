/*
 * Defines the values of shells and missiles that explode, among them guided ones, ones that go off
 * near a target, and smoke. The abstract class holds the blast values they share; the concrete
 * classes add their own, and declare or inherit a warhead and a default visual effect.
 * SetPropertyRange runs down the inheritance chain, base first: a VTATGMBulletProperty bounds the
 * general bullet values, then the blast, the guidance and finally its own vtRange.
 */
namespace Vantrel.Core.Data;

public abstract class AbstractExplosionBulletProperty : BaseBulletProperty
{
    public FloatClampToggleableProperty explosionRange = new(1.5f);
    public FloatClampToggleableProperty maxDamagePershell = new(50);

    /// <summary>Distance within which modules are destroyed outright. If the explosion's range is below 5 metres, this holds for soldiers only.</summary>
    public FloatClampToggleableProperty forceModuleDestroyedRange = new();

    /// <summary>
    /// Overrides must call this, or the three blast values go without their bounds.
    /// </summary>
    public override void SetPropertyRange()
    {
        base.SetPropertyRange();
        explosionRange.SetRange(0, 100);
        maxDamagePershell.SetRange(10, 500);
        forceModuleDestroyedRange.SetRange(0, 100);
    }
}

/// <summary>
/// The name is a literal, so it stays the same when the class or its namespace is renamed.
/// </summary>
[StoredName("Vantrel.Core.Data.ExplosionBulletProperty")]
public sealed class ExplosionBulletProperty : AbstractExplosionBulletProperty
{
    public EnumProperty<ExplosionWarhead> warhead = new(ExplosionWarhead.HE);

    /// <summary>
    /// The cast keeps the number and not the name, so each member of ExplosionWarhead needs the
    /// same number as its counterpart in BulletWarHead.
    /// </summary>
    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead.GetValue();

    public override EBulletVFXType GetBulletVFXDefaultType() => EBulletVFXType.DefaultHE;
}

[StoredName("Vantrel.Core.Data.ExplosionATGMBulletProperty")]
public class ExplosionATGMBulletProperty : AbstractExplosionBulletProperty, IGuidedBulletProperty
{
    public EnumProperty<RocketWarhead> warhead = new(RocketWarhead.ATGM);
    public FloatClampToggleableProperty disturbRange = new(5);
    public FloatClampToggleableProperty maxRotateDegree = new(15);
    public ToggleProperty isAutoGuided = new(true);
    public FloatClampToggleableProperty fuelDuration = new(4);
    public FloatClampToggleableProperty acceleration = new(50);
    public FloatClampToggleableProperty deceleration = new(30);
    public ToggleProperty isTv = new();

    /// <summary>
    /// Creates a new wrapper on each read, but around the property objects themselves, which is how
    /// SetRanges reaches the fields of this class. The arguments go by position and several share a
    /// type, so the compiler would not notice if two of the numbers were swapped.
    /// </summary>
    public GuidedBulletValues Guidance => new(disturbRange, maxRotateDegree, isAutoGuided, fuelDuration, acceleration, deceleration, isTv);

    public override void SetPropertyRange()
    {
        base.SetPropertyRange();
        Guidance.SetRanges();
    }

    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead.GetValue();

    public override EBulletVFXType GetBulletVFXDefaultType() => EBulletVFXType.DefaultATGM;
}

/// <summary>A missile that goes off near its target.</summary>
[StoredName("Vantrel.Core.Data.VTATGMBulletProperty")]
public sealed class VTATGMBulletProperty : ExplosionATGMBulletProperty
{
    public FloatClampToggleableProperty vtRange = new(3);

    public override void SetPropertyRange()
    {
        base.SetPropertyRange();
        vtRange.SetRange(0.1f, 25);
    }
}

/// <summary>A shell that goes off near its target.</summary>
[StoredName("Vantrel.Core.Data.VTExplosionBulletProperty")]
public sealed class VTExplosionBulletProperty : AbstractExplosionBulletProperty
{
    /// <summary>
    /// ExplosionBulletProperty is sealed, so this class carries its own choice of warhead instead
    /// of inheriting one.
    /// </summary>
    public EnumProperty<ExplosionWarhead> warhead = new(ExplosionWarhead.HE);
    public FloatClampToggleableProperty vtRange = new(3);

    public override void SetPropertyRange()
    {
        base.SetPropertyRange();
        vtRange.SetRange(0.1f, 25);
    }

    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead.GetValue();

    public override EBulletVFXType GetBulletVFXDefaultType() => EBulletVFXType.DefaultHE;
}

[StoredName("Vantrel.Core.Data.SmokeBulletProperty")]
public sealed class SmokeBulletProperty : AbstractExplosionBulletProperty
{
    /// <summary>Lifetime of the cloud, in seconds.</summary>
    public FloatClampToggleableProperty duration = new(15);
    public FloatClampToggleableProperty radius = new(15);

    public override void SetPropertyRange()
    {
        base.SetPropertyRange();
        duration.SetRange(1, 120);
        radius.SetRange(1, 30);
    }

    /// <summary>
    /// Fixed, so there is no warhead field to choose from, unlike in the other shells and missiles
    /// here.
    /// </summary>
    public override BulletWarHead GetWarHead() => BulletWarHead.Smoke;

    public override EBulletVFXType GetBulletVFXDefaultType() => EBulletVFXType.DefaultHE;
}
