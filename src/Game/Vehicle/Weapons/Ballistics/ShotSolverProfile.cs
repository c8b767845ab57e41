namespace Vantrel.Core;

/// <summary>What the penetration of a shell depends on, worked out once for all plates on its way.</summary>
public struct ShotSolverProfile
{
    public BulletData Bullet;
    public WarheadSlope Slope;
    public short Caliber;
    public float Mass;

    /// <summary>It goes by the formula; others by their rated penetration.</summary>
    public bool IsDemarre;
    public float PenetrationVsAngleCoff;
    public float VelocityDeclineScaling;

    /// <summary>(In decimetres, whatever the name says: the formula wants them.)</summary>
    public float ShellDiameterM;
    public float DiameterTerm;
    public float DeMarreTerm;
    public float Knap;

    /// <summary>Which fires it, with what makes its shells pierce more or less; null for a shell on paper.</summary>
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
