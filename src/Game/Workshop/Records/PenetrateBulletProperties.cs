/*
 * Holds the values of rounds that pierce armour and derives from them the warhead and the default
 * effect. Whether penetration depends on speed is settled by the two abstract classes: the first
 * answers true, the shaped charges below it answer false, and the sealed records inherit that. The
 * guided missile also groups its flight values through the interface, so that their ranges are set
 * in one place, as a step of SetPropertyRange.
 */
namespace Vantrel.Core.Data;

public abstract class AbstractPenetrateBulletProperty : BaseBulletProperty
{
    public override bool IsDemarrePeneration() => true;
}

[StoredName("Vantrel.Core.Data.PenetrateBulletProperty")]
public sealed class PenetrateBulletProperty : AbstractPenetrateBulletProperty
{
    public EnumProperty<PenetrateWarhead> warhead = new(PenetrateWarhead.AP);

    /// <summary>
    /// The cast goes by number, not by name, and checks nothing, so the members of PenetrateWarhead
    /// must keep the same numbers as their counterparts in BulletWarHead.
    /// </summary>
    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead.GetValue();

    /// <summary>
    /// A warhead without a case of its own, including AP, falls through to the default effect for
    /// AP.
    /// </summary>
    public override EBulletVFXType GetBulletVFXDefaultType() => warhead.GetValue() switch
    {
        PenetrateWarhead.MG => EBulletVFXType.DefaultCannon,
        PenetrateWarhead.APFSDS => EBulletVFXType.ApfsdMiddle,
        _ => EBulletVFXType.DefaultAP
    };
}

/// <summary>A shaped charge, whose penetration does not depend on speed.</summary>
public abstract class AbstractHeatBulletProperty : AbstractPenetrateBulletProperty
{
    public override bool IsDemarrePeneration() => false;
}

[StoredName("Vantrel.Core.Data.HEATBulletProperty")]
public sealed class HEATBulletProperty : AbstractHeatBulletProperty
{
    public EnumProperty<HEATBulletWarhead> warhead = new(HEATBulletWarhead.HEAT);

    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead.GetValue();

    public override EBulletVFXType GetBulletVFXDefaultType() => EBulletVFXType.DefaultHEAT;
}

[StoredName("Vantrel.Core.Data.ATGMBulletProperty")]
public sealed class ATGMBulletProperty : AbstractHeatBulletProperty, IGuidedBulletProperty
{
    public EnumProperty<RocketWarhead> warhead = new(RocketWarhead.ATGM);
    public FloatClampToggleableProperty disturbRange = new(5);
    public FloatClampToggleableProperty maxRotateDegree = new(15);
    public ToggleProperty isAutoGuided = new(true);
    public FloatClampToggleableProperty fuelDuration = new(4);
    public FloatClampToggleableProperty acceleration = new(50);
    public FloatClampToggleableProperty deceleration = new(30);
    public ToggleProperty isTv = new();

    public GuidedBulletValues Guidance => new(disturbRange, maxRotateDegree, isAutoGuided, fuelDuration, acceleration, deceleration, isTv);

    public override void SetPropertyRange()
    {
        base.SetPropertyRange();
        // The struct holds references to this record's property objects, so this clamps the fields
        // themselves: a stored fuelDuration of 45 becomes 30.
        Guidance.SetRanges();
    }

    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead.GetValue();

    public override EBulletVFXType GetBulletVFXDefaultType() => EBulletVFXType.DefaultATGM;
}
