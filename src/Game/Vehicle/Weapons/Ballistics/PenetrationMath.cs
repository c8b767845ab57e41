namespace Vantrel.Core;

/// <summary>Effects of the impact angle on armour and shells. Thickness in millimetres, angles in degrees; 0 is head-on.</summary>
public static class PenetrationMath
{
    /// <summary>Upper limit of a plate's effective thickness, however thick or steep it is: sums of armour must not overflow.</summary>
    public const int MaxArmour = 10_000_000;

    /// <summary>Limits the slope factor of a plate that is nearly parallel to the shell's path.</summary>
    private const float MaxSlopeFactor = 1000;

    /// <summary>In hit-point mode, a shell whose calibre is at least this many times the armour's thickness penetrates at any angle.</summary>
    private const int OvermatchRatio = 3;

    /// <summary>The impact angle after normalisation, which turns the shell's tip towards the plate.</summary>
    public static float GetNormalizedAngle(WarheadSlope slope, float caliber, int realArmor, Vector3 hitDir, Vector3 hitNormal)
    {
        float strike = Math.Clamp(90 - Turn.Between(-hitDir, hitNormal), 0, 90);
        return 90 - Math.Clamp(strike + slope.GetNormalizeAngle(strike, caliber, realArmor), 0, 90);
    }

    public static float GetNormalizedAngle(in ShotSolverProfile profile, int realArmor, Vector3 hitDir, Vector3 hitNormal) =>
        GetNormalizedAngle(profile.Slope, profile.Caliber, realArmor, hitDir, hitNormal);

    /// <summary>Line-of-sight thickness, t / cos α.</summary>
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

    /// <summary>Penetration of shells that use their rated penetration instead of the de Marre formula.</summary>
    /// <param name="ratedPenetration">Head-on and at full speed.</param>
    /// <param name="speedRatio">Remaining speed as a fraction of the full speed.</param>
    /// <param name="bulletAngle">Impact angle on the plate.</param>
    public static int GetScaledPenetration(float ratedPenetration, float speedRatio, float bulletAngle) =>
        IntMath.Round(ratedPenetration * speedRatio * MathF.Cos(bulletAngle * Turn.ToRadians));
}
