namespace Vantrel.Core;

/// <summary>What an angle does to armour and shells. Thickness in millimetres, angles in degrees; 0 is head-on.</summary>
public static class PenetrationMath
{
    /// <summary>No plate counts for more, however thick its builder made it or however steep it lies: sums of armour must stay numbers.</summary>
    public const int MaxArmour = 10_000_000;

    /// <summary>A plate that lies along the shell's way is this many times thicker at most.</summary>
    private const float MaxSlopeFactor = 1000;

    /// <summary>Shells so many times as thick as the armour go through at any angle.</summary>
    private const int OvermatchRatio = 3;

    /// <summary>The angle at which a shell goes through, once its tip has turned into the plate.</summary>
    public static float GetNormalizedAngle(WarheadSlope slope, float caliber, int realArmor, Vector3 hitDir, Vector3 hitNormal)
    {
        float strike = Math.Clamp(90 - Turn.Between(-hitDir, hitNormal), 0, 90);
        return 90 - Math.Clamp(strike + slope.GetNormalizeAngle(strike, caliber, realArmor), 0, 90);
    }

    public static float GetNormalizedAngle(in ShotSolverProfile profile, int realArmor, Vector3 hitDir, Vector3 hitNormal) =>
        GetNormalizedAngle(profile.Slope, profile.Caliber, realArmor, hitDir, hitNormal);

    /// <summary>The thickness on the shell's own way.</summary>
    public static int CalculateEffectiveArmor(WarheadSlope slope, float caliber, Vector3 shellDir, Vector3 hitNormal, int armor)
    {
        if (armor < 1)
            return 0;

        float angle = GetNormalizedAngle(slope, caliber, armor, shellDir, hitNormal);
        return IntMath.Round(MathF.Min(armor / MathF.Max(MathF.Cos(angle * Turn.ToRadians), 1 / MaxSlopeFactor), MaxArmour));
    }

    public static int CalculateEffectiveArmor(in ShotSolverProfile profile, Vector3 shellDir, Vector3 hitNormal, int armor) =>
        CalculateEffectiveArmor(profile.Slope, profile.Caliber, shellDir, hitNormal, armor);

    public static bool IsOvermatch(int caliber, int totalRealArmor) => caliber >= OvermatchRatio * totalRealArmor;

    public static int GetDemarrePenetration(in ShotSolverProfile profile, float armorMaterialCoff, float bulletAngle, float shellVelocity)
    {
        int penetration = BulletUtil.GetDemarrePentration(armorMaterialCoff, bulletAngle, shellVelocity, profile.Mass, profile.ShellDiameterM, profile.DiameterTerm,
            profile.DeMarreTerm, profile.Knap, profile.PenetrationVsAngleCoff);
        return profile.Gun?.PenetrateBuffededCoff.GetBuffValueInt(penetration) ?? penetration;
    }

    /// <summary>For shells that go by their rated penetration.</summary>
    /// <param name="ratedPenetration">Head-on and at full speed.</param>
    /// <param name="speedRatio">What is left of the speed.</param>
    /// <param name="bulletAngle">Against the plate.</param>
    public static int GetScaledPenetration(float ratedPenetration, float speedRatio, float bulletAngle) =>
        IntMath.Round(ratedPenetration * speedRatio * MathF.Cos(bulletAngle * Turn.ToRadians));
}
