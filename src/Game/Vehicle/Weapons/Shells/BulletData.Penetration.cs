namespace Vantrel.Core;

// The shell against a plate: penetration and ricochets.
public abstract partial class BulletData
{
    /// <summary>Defaults for content without tables.</summary>
    private static readonly WarheadSlope PlainSlope = new() { warheadNormalization = new(), warheadRicochet = new() };
    private static readonly Conf PlainRules = new();

    private int? _deMarreConst;

    internal static Conf Rules => ConfManager.IsValid && GameDataManager.OfflineMode.Get() ? ConfManager.Instance.conf : PlainRules;

    /// <summary>Minimum and maximum penetration in millimetres, at a distance in metres.</summary>
    public abstract (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance);

    public int GetPenetration(IBaseFireSystem? fireOwner, float targetDistance) => MiddleOf(GetPenetrationRange(fireOwner, targetDistance));

    /// <summary>Whether the shell's penetration can be calculated by the de Marre formula.</summary>
    public virtual bool IsDemarrePeneration() => false;

    /// <summary>Whether the shell is a shaped charge, which some plates stop better or worse than solid shot.</summary>
    public virtual bool IsHEATWarHead() => false;

    /// <summary>Probability of a ricochet, from 0 to 1.</summary>
    /// <param name="normalAngle">0 is head-on.</param>
    /// <param name="armorThick">In millimetres.</param>
    public virtual float GetRicochetProb(float normalAngle, int armorThick) =>
        GameDataManager.IsHpRequired && PenetrationMath.IsOvermatch(caliber, armorThick)
            ? 0
            : GetWarheadSlope().GetRicochetProb(90 - normalAngle, caliber, armorThick);

    /// <summary>Draws whether the shell ricochets.</summary>
    public bool IsRicochet(float normalAngle, int armorThick) => Rand.Game.Chance(GetRicochetProb(normalAngle, armorThick));

    /// <summary>The shell's own tables, or those of its warhead.</summary>
    public WarheadSlope GetWarheadSlope() => warheadSlope is { warheadNormalization: not null, warheadRicochet: not null }
        ? warheadSlope
        : GameRoot.GlobalCoreConfig.builtInWarheadSlope.GetSlope(GetWarHead()) ?? PlainSlope;

    public int CalculateEffectiveArmor(Vector3 shellDir, Vector3 hitNormal, int armor) =>
        PenetrationMath.CalculateEffectiveArmor(GetWarheadSlope(), caliber, shellDir, hitNormal, armor);

    /// <summary>The de Marre constant of the warhead. Without one, it is derived from the rated penetration.</summary>
    public float GetDemarreConst() => warHeadMaterial?.demarreConst ?? (_deMarreConst ??= BulletUtil.ReverseCalculateDeMarreConst(
        velocity, caliber, moduleData.mass, moduleData.explosiveMassEqualTNT, penetration, GetPenetrationVsAngleCoff()));

    public float GetPenetrationVsAngleCoff() => warHeadMaterial?.penetrationVsAngleCoff ?? 1;

    public float GetVelocityDeclineScaling() => velocityDeclineScalingType == EVelocityDeclineScalingType.Custom
        ? customVelocityDeclineScaling
        : BulletUtil.GetVelocityDeclineScaling(GetWarHead());

    /// <summary>The random range around a value, by the rules of the battle.</summary>
    protected static (int Min, int Max) GetRandomRange(int value) =>
        (IntMath.Round(Rules.pRule.minRandomRatio * value), IntMath.Round(Rules.pRule.maxRandomRatio * value));

    protected static int MiddleOf((int Min, int Max) range) => (range.Min + range.Max) / 2;
}
