namespace Vantrel.Core;

/// <summary>The shell's terms of the penetration formulas, computed once for all plates on its path.</summary>
public struct ShotSolverProfile
{
    public BulletData Bullet;
    public WarheadSlope Slope;
    public short Caliber;
    public float Mass;

    /// <summary>Whether the shell uses the de Marre formula; other shells use their rated penetration.</summary>
    public bool IsDemarre;
    public float PenetrationVsAngleCoff;
    public float VelocityDeclineScaling;

    /// <summary>In decimetres, despite the name: the formula needs them.</summary>
    public float ShellDiameterM;
    public float DiameterTerm;
    public float DeMarreTerm;
    public float Knap;

    /// <summary>The gun whose penetration buffs apply; null for none.</summary>
    public IBaseFireSystem? Gun;

    public static ShotSolverProfile Create(BulletData bullet, IBaseFireSystem? gun = null)
    {
        float diameter = bullet.caliber / 100f;
        return new ShotSolverProfile
        {
            Bullet = bullet,
            Slope = bullet.GetWarheadSlope(),
            Caliber = bullet.caliber,
            Mass = bullet.moduleData.mass,
            IsDemarre = bullet.IsDemarrePeneration(),
            PenetrationVsAngleCoff = bullet.GetPenetrationVsAngleCoff(),
            VelocityDeclineScaling = bullet.GetVelocityDeclineScaling(),
            ShellDiameterM = diameter,
            DiameterTerm = diameter * diameter * diameter,
            DeMarreTerm = BulletUtil.GetDeMarreTerm(diameter, bullet.GetDemarreConst()),
            Knap = BulletUtil.GetKnap(bullet.moduleData.mass, bullet.moduleData.explosiveMassEqualTNT),
            Gun = gun
        };
    }
}
