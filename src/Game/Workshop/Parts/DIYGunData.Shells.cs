namespace Vantrel.Core.Data;

// The shells of a placed gun: the player's own, or the part's with the player's factors.
public sealed partial class DIYGunData
{
    /// <summary>Maximum number of shells that a gun takes from its design, since each default name is compared with all other names.</summary>
    private const int MaxShells = 64;

    /// <summary>Creates a shell of the class that suits the player's values, including the properties that only this class has.</summary>
    public static BulletData? CreateBulletData(BaseBulletProperty? shell) => shell switch
    {
        PenetrateBulletProperty own => new PenetrateBullet { warhead = own.warhead.GetValue() },
        HEATBulletProperty own => new HEATBullet { heatBulletWarhead = own.warhead.GetValue() },
        ExplosionBulletProperty own => new ExplosionBullet { explosionWarhead = own.warhead.GetValue() },
        ATGMBulletProperty own => new ATGMBullet
        {
            rocketWarhead = own.warhead.GetValue(),
            disturbRange = own.disturbRange.GetValue(),
            maxRotateDegree = own.maxRotateDegree.GetValue(),
            isAutoGuided = own.isAutoGuided.GetValue(),
            fuelDuration = own.fuelDuration.GetValue(),
            acceleration = own.acceleration.GetValue(),
            deceleration = own.deceleration.GetValue(),
            isTv = own.isTv.GetValue()
        },
        VTATGMBulletProperty own => ApplyGuidance(own, new VTATGMBullet { vtRange = own.vtRange.GetValue() }),
        ExplosionATGMBulletProperty own => ApplyGuidance(own, new ExplosionATGMBullet()),
        VTExplosionBulletProperty own => new VTExplosionBullet { explosionWarhead = own.warhead.GetValue(), vtRange = own.vtRange.GetValue() },
        SmokeBulletProperty own => new SmokeBullet { smokeProfile = new SmokeProfile { duration = own.duration.GetValue(), radius = own.radius.GetValue() } },
        _ => null
    };

    public static void ApplyBaseProperties(BaseBulletProperty values, BulletData shell)
    {
        shell.Name = values.name.GetValue();
        shell.damage = values.damage.GetValue();
        shell.velocity = MathF.Min(values.velocity.GetValue(), BaseBulletProperty.MaxSpeed);

        // Rockets fly straight. With a gravity, sights and bots would expect them to drop.
        shell.gravityDamper = shell is IRocketTpe ? 0 : values.gravityDamper.GetValue();
        shell.fireRecoil = values.fireRecoil.GetValue();
        shell.caliber = values.caliber.GetValue();
        shell.penetration = values.hpPenetration.GetValue();
        shell.moduleData = new InternalModuleBulletData
        {
            explosiveMassEqualTNT = values.explosiveMassEqualTNT.GetValue(),
            mass = values.mass.GetValue(),
            fuseDelay = values.fuseDelay.GetValue()
        };
        shell.maxCapability = values.maxCapability.GetValue();
        shell.warHeadMaterial = new WarheadMaterial
        {
            drag = values.drag.GetValue(),
            demarreConst = values.demarreConst.GetValue(),
            penetrationVsAngleCoff = values.penetrationVsAngleCoff.GetValue()
        };
    }

    public static void ApplyExplosionBullet(AbstractExplosionBulletProperty values, AbstractExplosionBullet shell)
    {
        shell.ExplosionRange = values.explosionRange.GetValue();
        shell.maxDamagePershell = values.maxDamagePershell.GetValue();
        shell.forceModuleDestroyedRange = values.forceModuleDestroyedRange.GetValue();
    }

    private static List<BulletData> MakeShells(DIYUserCustomizeGunProperty own, List<BulletData> shells)
    {
        if (own.bulletPropertyWrapper.value.Count == 0)
            return [.. shells.Where(static shell => shell is not null).Select(shell => ApplyMultipliers(shell, own))];

        List<BulletData> made = [.. own.bulletPropertyWrapper.value.Take(MaxShells).Select(MakeShell).OfType<BulletData>()];
        foreach (BulletData shell in made)
        {
            // Every shell needs a name: lists show shells by name, and the player's choices are stored by name.
            if (shell.Name.Length == 0)
                shell.Name = NameFor(shell, made);

            if ((shells.Find(usual => usual?.Name == shell.Name) ?? shells.FirstOrDefault()) is { } usual)
                CopyTrajectory(usual, shell);

            // Players cannot set the overpressure behind armour, so take that of the gun's own shells.
            if (shell is AbstractExplosionBullet and not VTATGMBullet && shells.OfType<AbstractExplosionBullet>().FirstOrDefault() is { } akin)
                shell.overpressurePower = akin.overpressurePower;
        }

        return made;
    }

    /// <summary>
    /// Copies the trajectory type and the lifetime. On a high trajectory, a shell that
    /// is faster than the template gets a longer lifetime, since it comes down later.
    /// </summary>
    private static void CopyTrajectory(BulletData template, BulletData shell)
    {
        (shell.parabolaType, shell.isOverrideLifeTime, shell.overrideLifetime) = (template.parabolaType, template.isOverrideLifeTime, template.overrideLifetime);
        if (template.parabolaType == EParabolaType.High && shell.velocity > template.velocity && template.velocity > 0)
            shell.overrideLifetime *= shell.velocity / template.velocity;
    }

    /// <summary>Default name of a shell. Not localized, since stored choices refer to it.</summary>
    private static string NameFor(BulletData shell, List<BulletData> others)
    {
        string name = $"{shell.caliber} mm {shell.GetWarHead()}".Replace('_', '-'), free = name;
        for (int number = 2; others.Exists(other => other.Name == free); number++)
            free = $"{name} {number}";
        return free;
    }

    private static BulletData? MakeShell(BaseBulletProperty values)
    {
        if (CreateBulletData(values) is not { } shell)
            return null;

        ApplyBaseProperties(values, shell);
        shell.bulletVFX = values.GetBulletVFX();
        if (values is AbstractExplosionBulletProperty blast && shell is AbstractExplosionBullet explosive)
            ApplyExplosionBullet(blast, explosive);
        return shell;
    }

    private static ExplosionATGMBullet ApplyGuidance(ExplosionATGMBulletProperty own, ExplosionATGMBullet missile)
    {
        missile.rocketWarhead = own.warhead.GetValue();
        missile.disturbRange = own.disturbRange.GetValue();
        missile.maxRotateDegree = own.maxRotateDegree.GetValue();
        missile.isAutoGuided = own.isAutoGuided.GetValue();
        missile.fuelDuration = own.fuelDuration.GetValue();
        missile.acceleration = own.acceleration.GetValue();
        missile.deceleration = own.deceleration.GetValue();
        missile.isTv = own.isTv.GetValue();
        return missile;
    }

    private static BulletData ApplyMultipliers(BulletData original, DIYUserCustomizeGunProperty own)
    {
        BulletData shell = original.Copy();
        float power = Factor(own.FirePowerMultiplier), recoil = Factor(own.FireRecoilMultiplier);
        shell.damage = Scale(shell.damage, power);
        shell.moduleData.explosiveMassEqualTNT *= power;
        shell.penetration = Scale(shell.penetration, Factor(own.PenetrationMultiplier));
        shell.fireRecoil = recoil == 1 ? shell.fireRecoil : MathF.Truncate(shell.fireRecoil * recoil);
        shell.velocity = MathF.Min(shell.velocity * Factor(own.BulletVelocityMultiplier), BaseBulletProperty.MaxSpeed);
        CopyTrajectory(original, shell);

        // Change each shell of a mixed belt, too, since these are fired individually.
        if (shell is ChainBulletData belt)
            belt.chainBullets = [.. belt.chainBullets.Select(one => ApplyMultipliers(one, own))];
        return shell;
    }

    private static float Factor(FloatClampToggleableProperty factor) => factor.isEnabled ? factor.GetValue() : 1;

    /// <summary>Multiplies a value and clamps the result, since an overflow would make a stronger shell harmless.</summary>
    private static short Scale(short value, float factor) => (short)Math.Clamp(value * factor, short.MinValue, short.MaxValue);
}
