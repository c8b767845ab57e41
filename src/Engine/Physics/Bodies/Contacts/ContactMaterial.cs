/*
 * Settles the surface values of a contact from two optional materials: a missing one is replaced
 * by default settings, and the two combine rules yield one for the mix.
 */
namespace Vantrel.Engine;

/// <summary>Combines the friction and bounciness of two materials.</summary>
internal static class ContactMaterial
{
    private static readonly PhysicsMaterial Plain = new();

    public static float Friction(PhysicsMaterial? a, PhysicsMaterial? b)
    {
        a ??= Plain;
        b ??= Plain;
        return Mix(a.Friction, b.Friction, Later(a.FrictionCombine, b.FrictionCombine));
    }

    public static float Bounciness(PhysicsMaterial? a, PhysicsMaterial? b)
    {
        a ??= Plain;
        b ??= Plain;
        return Mix(a.Bounciness, b.Bounciness, Later(a.BounceCombine, b.BounceCombine));
    }

    /// <summary>
    /// The rule with the higher enum value wins, so reordering Combine's members would change
    /// results.
    /// </summary>
    private static Combine Later(Combine a, Combine b) => a > b ? a : b;

    /// <summary>
    /// Averages under any other rule: 0.2 and 0.6 give 0.4.
    /// </summary>
    private static float Mix(float a, float b, Combine how) => how switch
    {
        Combine.Minimum => MathF.Min(a, b),
        Combine.Multiply => a * b,
        Combine.Maximum => MathF.Max(a, b),
        _ => (a + b) / 2
    };
}
