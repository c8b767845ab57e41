/*
 * Builds the splinter settings that a shell uses when it has no material of its own.
 * BulletData.GetSecondaryShatter then calls Of with the warhead and keeps the result for that
 * shell, and DoShatterDamage turns the rings into rays. Presets are assembled from Ring, which
 * fixes a number of splinters, or Share, which takes a fraction of a total. Some start from
 * another preset and replace parts of it through With, so a change to GetAp or GetHeatFS also
 * reaches those built on them.
 */
namespace Vantrel.Core;

// Presets for the splinters of warheads.
public sealed partial class SecondaryShatter
{
    /// <summary>
    /// The rings hold 4 + 10 + 20 = 34 splinters before the armour factors. The narrow one reaches
    /// 5 m and the widest, up to 40 degrees, only 1.5 m.
    /// </summary>
    public static SecondaryShatter GetAp() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 20, 100, 0.5f, 1),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 20, 100, 0.5f, 1),
        residualArmorPenetrationToShatterDamageMult = new(true, 20, 100, 0.4f, 1),
        caliberToArmorToShatterCountMult = new(true, 0.5f, 1, 0.5f, 1),
        shatters = [Ring(5, 4, 20, 40, 0, 10), Ring(2.5f, 10, 20, 40, 0, 25), Ring(1.5f, 20, 20, 40, 0, 40)],
        maxFragCount = 2,
        minShatterPenetration = 15,
        shatterPenetrationRatio = 0.1f
    };

    /// <summary>Throws no splinters.</summary>
    public static SecondaryShatter GetMG() => GetAp().With([Ring(5, 1, 10, 20, 0, 10)], bursts: 0, leastPenetration: 0, penetrationRatio: 0);

    /// <summary>
    /// The middle ring begins at 7.5 degrees, outside the core of 0 to 5, and the outer one
    /// overlaps it. Together they hold 5 + 22 + 25 = 52 splinters.
    /// </summary>
    public static SecondaryShatter GetApdFs() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 50, 400, 0.6f, 1.5f),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 50, 400, 0.7f, 1.2f),
        residualArmorPenetrationToShatterDamageMult = new(true, 50, 400, 0.85f, 2.5f),
        caliberToArmorToShatterCountMult = new(true, 0.5f, 1, 0.9f, 1),
        shatters = [Ring(6, 5, 20, 40, 0, 5), Ring(4, 22, 20, 40, 7.5f, 14.5f), Ring(3, 25, 20, 40, 5, 50)],
        maxFragCount = 10,
        minShatterPenetration = 35,
        shatterPenetrationRatio = 0.3f
    };

    /// <summary>
    /// The shell's mass sets the total here, so the rings hold portions, which must add up to 1 to
    /// preserve it. A total of 40, after scaling by residual penetration, splits into 8, 12 and 20.
    /// </summary>
    public static SecondaryShatter GetApds() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 30, 200, 0.5f, 1.2f),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 30, 200, 0.5f, 1.2f),
        residualArmorPenetrationToShatterDamageMult = new(true, 30, 200, 0.5f, 1.5f),
        shellMassToShatterCount = new(true, 0.5f, 10, 15, 80),
        shatters = [Share(6, 0.2f, 40, 45, 0, 10), Share(5, 0.3f, 17, 20, 0, 15), Share(4, 0.5f, 5, 7, 0, 40)],
        maxFragCount = 2,
        minShatterPenetration = 15,
        shatterPenetrationRatio = 0.1f
    };

    /// <summary>
    /// Has 10 + 45 + 50 = 105 splinters, about twice as many as GetApdFs, but their damage falls
    /// from 25-30 in the core to 12-14 in the outer ring.
    /// </summary>
    public static SecondaryShatter GetApdsFsLong() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 50, 400, 0.6f, 1.5f),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 50, 400, 0.7f, 1.2f),
        residualArmorPenetrationToShatterDamageMult = new(true, 50, 400, 0.85f, 2.5f),
        shatters = [Ring(6, 10, 25, 30, 0, 5), Ring(4, 45, 15, 20, 7.5f, 14.5f), Ring(3, 50, 12, 14, 5, 50)],
        maxFragCount = 2,
        minShatterPenetration = 15,
        shatterPenetrationRatio = 0.1f
    };

    /// <summary>
    /// Has 2 + 10 + 20 = 32 splinters, with a reach of 7 m in the core and 4 m at the edge.
    /// </summary>
    public static SecondaryShatter GetHeat() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 20, 200, 0.7f, 1),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 20, 200, 0.7f, 1),
        residualArmorPenetrationToShatterDamageMult = new(true, 20, 200, 0.7f, 1),
        shatters = [Ring(7, 2, 20, 40, 0, 5), Ring(5, 10, 20, 40, 0, 20), Ring(4, 20, 20, 40, 0, 40)],
        maxFragCount = 5,
        minShatterPenetration = 30,
        shatterPenetrationRatio = 0.2f
    };

    /// <summary>
    /// GetATGM and GetShapedCharge keep the multipliers set here and replace only the rings and the
    /// three values after them.
    /// </summary>
    public static SecondaryShatter GetHeatFS() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 50, 500, 0.8f, 1),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 50, 500, 0.9f, 1),
        residualArmorPenetrationToShatterDamageMult = new(true, 50, 500, 0.95f, 1.5f),
        shatters = [Ring(8, 5, 20, 40, 0, 10), Ring(6, 15, 20, 40, 0, 30), Ring(4, 25, 20, 40, 0, 50)],
        maxFragCount = 20,
        minShatterPenetration = 50,
        shatterPenetrationRatio = 0.4f
    };

    /// <summary>
    /// Its 1 + 12 + 25 = 38 splinters include a single one in the core, which reaches 10 m.
    /// </summary>
    public static SecondaryShatter GetATGM() => GetHeatFS().With(
        [Ring(10, 1, 20, 40, 0, 7), Ring(4, 12, 20, 40, 0, 20), Ring(3, 25, 20, 40, 0, 30)], bursts: 2, leastPenetration: 15, penetrationRatio: 0.1f);

    /// <summary>The bare jet. Not the default of any warhead.</summary>
    public static SecondaryShatter GetShapedCharge() => GetHeatFS().With([Ring(10, 1, 20, 40, 0, 10)], bursts: 0, leastPenetration: 0, penetrationRatio: 0);

    /// <summary>
    /// Serves the warheads that Of does not list, such as HE and ROCKET.
    /// </summary>
    public static SecondaryShatter GetDefault() => new()
    {
        residualArmorPenetrationToShatterCountMult = new(true, 5, 300, 0.1f, 1),
        residualArmorPenetrationToShatterPenetrationMult = new(true, 5, 300, 0.1f, 1),
        residualArmorPenetrationToShatterDamageMult = new(true, 5, 300, 0.1f, 1),
        caliberToArmorToShatterCountMult = new(true, 0.2f, 3, 0.5f, 1),
        shatters = [Ring(5, 2, 20, 40, 0, 5), Ring(4.5f, 5, 20, 40, 0, 25), Ring(3.5f, 25, 20, 40, 0, 50)],
        maxFragCount = 2,
        minShatterPenetration = 15,
        shatterPenetrationRatio = 0.1f
    };

    /// <summary>
    /// APCR, APCBC, AC and APBC are not listed, so they get the default preset and not that of AP.
    /// A new kind of warhead does too until it has a case here.
    /// </summary>
    public static SecondaryShatter Of(BulletWarHead warHead) => warHead switch
    {
        BulletWarHead.AP or BulletWarHead.APHEBC or BulletWarHead.APHE or BulletWarHead.APC => GetAp(),
        BulletWarHead.MG => GetMG(),
        BulletWarHead.APFSDS => GetApdFs(),
        BulletWarHead.APDS => GetApds(),
        BulletWarHead.APDSFSLONG => GetApdsFsLong(),
        BulletWarHead.HEAT => GetHeat(),
        BulletWarHead.HEAT_FS => GetHeatFS(),
        BulletWarHead.ATGM => GetATGM(),
        _ => GetDefault()
    };

    /// <summary>
    /// Changes this object and returns it, without a copy. That suits the callers here, which pass
    /// a newly built preset; on one already held by a shell, it would change that shell's
    /// splinters.
    /// </summary>
    private SecondaryShatter With(List<Shatter> rings, int bursts, int leastPenetration, float penetrationRatio)
    {
        (shatters, maxFragCount, minShatterPenetration, shatterPenetrationRatio) = (rings, bursts, leastPenetration, penetrationRatio);
        return this;
    }

    /// <summary>
    /// Leaves countPortion unset, so ShareOf returns the number whole. Do not combine it with an
    /// enabled shellMassToShatterCount: SplintersFor would then ignore the count, and the ring
    /// would get the full number derived from mass.
    /// </summary>
    private static Shatter Ring(float distance, int count, float minDamage, float maxDamage, float minAngle, float maxAngle) =>
        new() { distance = distance, count = count, damages = new(minDamage, maxDamage), angles = new(minAngle, maxAngle) };

    /// <summary>A ring with a fraction of the total number, which depends on the shell's mass.</summary>
    private static Shatter Share(float distance, float portion, float minDamage, float maxDamage, float minAngle, float maxAngle) =>
        new() { distance = distance, countPortion = portion, damages = new(minDamage, maxDamage), angles = new(minAngle, maxAngle) };
}
