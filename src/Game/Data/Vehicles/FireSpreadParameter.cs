namespace Vantrel.Core;

/// <summary>The spread of a gun: how much it widens when the vehicle moves or fires, and how fast it settles.</summary>
public struct FireSpreadParameter
{
    /// <summary>Weights of driving, turning, laying the gun and firing, for all vehicles.</summary>
    public static float LinearVelocityFactor = 2;
    public static float AngularVelocityFactor = 2;
    public static float GunVelocityFactor = 1;
    public static float FireFactor = 1.5f;

    public float dispersion;

    /// <summary>Time constant: seconds in which the spread falls to 1/e, about a third.</summary>
    public float aimTime;
    public float moveSpreadCoff;
    public float traverseSpreadCoff;
    public float gunSpreadCoff;
    public float afterFiredCoff;

    /// <summary>Factor of the spread for a damaged gun. The game does not use it.</summary>
    public float damagedCoff;

    /// <summary>The defaults for a calibre in millimetres.</summary>
    public static FireSpreadParameter GetDefault(int caliber) => caliber switch
    {
        <= 20 => new() { dispersion = 0.4f, aimTime = 1.7f, moveSpreadCoff = 0.12f, traverseSpreadCoff = 0.12f, gunSpreadCoff = 0.11f, afterFiredCoff = 1, damagedCoff = 2 },
        <= 88 => new() { dispersion = 0.35f, aimTime = 1.92f, moveSpreadCoff = 0.14f, traverseSpreadCoff = 0.14f, gunSpreadCoff = 0.11f, afterFiredCoff = 3, damagedCoff = 2 },
        _ => new() { dispersion = 0.4f, aimTime = 2.3f, moveSpreadCoff = 0.2f, traverseSpreadCoff = 0.2f, gunSpreadCoff = 0.15f, afterFiredCoff = 4, damagedCoff = 2 }
    };

    public readonly bool IsConfigured() => aimTime > 0;

    /// <summary>The spread as a multiple of the spread at rest.</summary>
    public readonly float GetSpread(float linearVelocity, float angularVelocity, float gunVelocity, bool isFired, bool isDamaged)
    {
        float move = LinearVelocityFactor * linearVelocity * moveSpreadCoff;
        float traverse = AngularVelocityFactor * angularVelocity * traverseSpreadCoff;
        float gun = GunVelocityFactor * gunVelocity * gunSpreadCoff;
        float fired = isFired ? FireFactor * afterFiredCoff : 0;
        float spread = MathF.Sqrt(1 + move * move + traverse * traverse + gun * gun + fired * fired);
        return isDamaged ? spread * damagedCoff : spread;
    }

    /// <summary>Exponential decay: the fraction of the spread that is left after this time.</summary>
    public readonly float GetDeclineCoff(float deltaTime) => MathF.Exp(-deltaTime / aimTime);
}
