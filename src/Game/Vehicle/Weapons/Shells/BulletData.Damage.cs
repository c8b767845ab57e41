namespace Vantrel.Core;

// Damage of the shell.
public abstract partial class BulletData
{
    /// <summary>Minimum and maximum damage of a hit, in hit points. The distance does not matter to most shells.</summary>
    public virtual (int Min, int Max) GetDamageRange(IBaseFireSystem? fireOwner, float targetDistance) =>
        GetRandomRange(fireOwner?.DamageBuffedCoff.GetBuffValueInt(damage) ?? damage);

    public int GetDamage(IBaseFireSystem? fireOwner, float targetDistance) => MiddleOf(GetDamageRange(fireOwner, targetDistance));

    /// <summary>Draws the damage of one hit, normally distributed around the middle of the range.</summary>
    public int GetBoxMullerSamplingDamage(IBaseFireSystem? fireOwner, float targetDistance)
    {
        (int min, int max) = GetDamageRange(fireOwner, targetDistance);
        float sample = BoxMullerSampling.GetRandom(MiddleOf((min, max)), (max - min) * 0.5f);
        return IntMath.Truncate(Math.Clamp(sample, min, Math.Max(min, max)));
    }

    /// <summary>Kinetic damage to modules, in their hit points.</summary>
    public virtual float GetKineticEnergyDamageHP(float shellVelocity, IBaseFireSystem? fireOwner) =>
        Buffed(DamageCoff() * BulletUtil.GetKineticEnergyDamageHP(moduleData.mass, shellVelocity), fireOwner);

    /// <summary>Kinetic damage to a soldier, in hit points. By the formula for machines, a rifle would hardly wound him.</summary>
    public float GetWoundHP(IBaseFireSystem? fireOwner)
    {
        // One rifle round to the head or heart kills, or two from a pistol. The maximum is about what his whole body can take.
        const float joulesPerHitPoint = 24, worstWound = 500;
        float wound = MathF.Min(0.5f * moduleData.mass * velocity * velocity / joulesPerHitPoint, worstWound);
        return MathF.Max(Buffed(wound, fireOwner), GetKineticEnergyDamageHP(velocity, fireOwner));
    }

    /// <summary>Damage of the filling to modules.</summary>
    public virtual float GetExplosiveEnergyDamageHP(IBaseFireSystem? fireOwner) =>
        Buffed(DamageCoff() * BulletUtil.GetExplosiveEnergyDamageHP(moduleData.explosiveMassEqualTNT), fireOwner);

    public float GetTotalInternalDamageHP(float shellVelocity, IBaseFireSystem? fireOwner) =>
        GetKineticEnergyDamageHP(shellVelocity, fireOwner) + GetExplosiveEnergyDamageHP(fireOwner);

    /// <summary>Factor for the battle's rule on shell strength.</summary>
    public static float DamageCoff() => GameDataManager.ShellStrength switch
    {
        ShellStrength.low => Rules.mdRule.shellStrengthLowRatio,
        ShellStrength.standard => Rules.mdRule.shellStrengthStandardRatio,
        ShellStrength.high => Rules.mdRule.shellStrengthHighRatio,
        _ => 1
    };

    protected static float Buffed(float points, IBaseFireSystem? fireOwner) => fireOwner?.DamageBuffedCoff.GetBuffValueInt(points) ?? points;
}
