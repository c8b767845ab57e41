namespace Vantrel.Core;

/// <summary>How the aim of a gun widens when the vehicle moves or fires, and how fast it settles.</summary>
public struct FireSpreadParameter
{
    /// <summary>How much driving, turning, laying the gun and firing count. They hold for all vehicles.</summary>
    public static float LinearVelocityFactor = 2;
    public static float AngularVelocityFactor = 2;
    public static float GunVelocityFactor = 1;
    public static float FireFactor = 1.5f;

    public float dispersion;

    /// <summary>Seconds in which the spread falls to a third.</summary>
    public float aimTime;
    public float moveSpreadCoff;
    public float traverseSpreadCoff;
    public float gunSpreadCoff;
    public float afterFiredCoff;

    /// <summary>The spread of a damaged gun is so many times wider.</summary>
    public float damagedCoff;

    /// <summary>What guns of a calibre have if their makers say nothing.</summary>
    public static FireSpreadParameter GetDefault(int caliber) => caliber switch
    {
        <= 20 => new() { dispersion = 0.4f, aimTime = 1.7f, moveSpreadCoff = 0.12f, traverseSpreadCoff = 0.12f, gunSpreadCoff = 0.11f, afterFiredCoff = 1, damagedCoff = 2 },
        <= 88 => new() { dispersion = 0.35f, aimTime = 1.92f, moveSpreadCoff = 0.14f, traverseSpreadCoff = 0.14f, gunSpreadCoff = 0.11f, afterFiredCoff = 3, damagedCoff = 2 },
        _ => new() { dispersion = 0.4f, aimTime = 2.3f, moveSpreadCoff = 0.2f, traverseSpreadCoff = 0.2f, gunSpreadCoff = 0.15f, afterFiredCoff = 4, damagedCoff = 2 }
    };

    public readonly bool IsConfigured() => aimTime > 0;

    /// <summary>So many times wider than at rest.</summary>
    public readonly float GetSpread(float linearVelocity, float angularVelocity, float gunVelocity, bool isFired, bool isDamaged)
    {
        float move = LinearVelocityFactor * linearVelocity * moveSpreadCoff;
        float traverse = AngularVelocityFactor * angularVelocity * traverseSpreadCoff;
        float gun = GunVelocityFactor * gunVelocity * gunSpreadCoff;
        float fired = isFired ? FireFactor * afterFiredCoff : 0;
        float spread = MathF.Sqrt(1 + move * move + traverse * traverse + gun * gun + fired * fired);
        return isDamaged ? spread * damagedCoff : spread;
    }

    /// <summary>What is left of the spread after some seconds.</summary>
    public readonly float GetDeclineCoff(float deltaTime) => MathF.Exp(-deltaTime / aimTime);
}
