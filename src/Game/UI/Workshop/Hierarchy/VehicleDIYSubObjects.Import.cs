/*
 * Converts a shell of the game into one that the player can edit. CreateBulletProperty chooses the
 * kind and copies what is special to it, such as warhead, guidance or fuse range; ImportShell
 * calls it and adds the values that all kinds share. Importing a gun's default shells and looking
 * up the defaults of a single shell both go through ImportShell, so they give the same values.
 */
namespace Vantrel.Core.VehicleWorkshop;

// Converts the game's shells to editable ones.
public static partial class VehicleDIYSubObjects
{
    /// <summary>
    /// Leaves name, damage, speed and the other common values untouched; ImportShell sets them.
    /// Returns null for a shell without an editable kind.
    /// </summary>
    public static BaseBulletProperty? CreateBulletProperty(BulletData bullet)
    {
        switch (bullet)
        {
            case PenetrateBullet shell: return With(new PenetrateBulletProperty(), own => own.warhead.SetValue(shell.warhead));
            case HEATBullet shell: return With(new HEATBulletProperty(), own => own.warhead.SetValue(shell.heatBulletWarhead));
            case ExplosionBullet shell: return With(new ExplosionBulletProperty(), own => own.warhead.SetValue(shell.explosionWarhead));
            case ATGMBullet missile:
                return With(new ATGMBulletProperty(), own =>
                {
                    own.warhead.SetValue(missile.rocketWarhead);
                    CopyGuidance(own, missile.disturbRange, missile.maxRotateDegree, missile.isAutoGuided, missile.fuelDuration, missile.acceleration, missile.deceleration, missile.isTv);
                });

            // This case must come before the next, as a missile with a proximity fuse is also an explosive missile.
            case VTATGMBullet missile: return With(Explosive(new VTATGMBulletProperty(), missile), own => own.vtRange.SetValue(missile.vtRange));
            case ExplosionATGMBullet missile: return Explosive(new ExplosionATGMBulletProperty(), missile);
            case VTExplosionBullet shell:
                return With(new VTExplosionBulletProperty(), own =>
                {
                    own.warhead.SetValue(shell.explosionWarhead);
                    own.vtRange.SetValue(shell.vtRange);
                });
            // A smoke shell without a profile falls through to the default case and gives null, so
            // it is not imported.
            case SmokeBullet { smokeProfile: { } smoke }:
                return With(new SmokeBulletProperty(), own =>
                {
                    own.duration.SetValue(smoke.duration);
                    own.radius.SetValue(smoke.radius);
                });
            default: return null;
        }
    }

    /// <summary>Default values for one of the player's shells: the gun's shell of the same name and kind, or else a new one.</summary>
    public static BaseBulletProperty GetDefaultShell(DIYUserDefined.Rule rule, BaseBulletProperty shell)
    {
        // The result can be ignored: without default shells the list is empty, and the search
        // below ends with a new shell.
        TryGetDefaultBullets(rule, out List<BulletData> bullets);
        // The name alone is not enough, as shells of different kinds may share it, so the
        // converted shell must also have exactly the same type. A HEAT shell named "A" matches the
        // gun's HEAT shell "A" but not its smoke shell "A". A shell that the player has renamed to
        // something unknown gets a new one of its type.
        return bullets.Where(bullet => bullet.Name == shell.name.GetValue()).Select(ImportShell).FirstOrDefault(candidate => candidate?.GetType() == shell.GetType()) ??
            (BaseBulletProperty)Activator.CreateInstance(shell.GetType())!;
    }

    private static BaseBulletProperty? ImportShell(BulletData bullet)
    {
        if (CreateBulletProperty(bullet) is not { } own)
            return null;

        // GetDefaultShell later finds the gun's shell again by this name.
        own.name.SetValue(bullet.Name);
        own.damage.SetValue(bullet.damage);
        own.velocity.SetValue(bullet.velocity);

        // Use the field: the getter includes the rules of the current battle.
        own.gravityDamper.SetValue(bullet.gravityDamper);
        own.fireRecoil.SetValue(bullet.fireRecoil);
        own.caliber.SetValue(bullet.caliber);
        own.maxCapability.SetValue(bullet.maxCapability);
        own.hpPenetration.SetValue(bullet.penetration);
        own.explosiveMassEqualTNT.SetValue(bullet.moduleData.explosiveMassEqualTNT);
        own.mass.SetValue(bullet.moduleData.mass);
        own.fuseDelay.SetValue(bullet.moduleData.fuseDelay);
        own.drag.SetValue(bullet.GetDrag());
        own.demarreConst.SetValue(bullet.GetDemarreConst());
        own.penetrationVsAngleCoff.SetValue(bullet.GetPenetrationVsAngleCoff());
        // Holds only if both the editable and the game's shell are of an explosive kind; others
        // have no blast values to copy.
        if (own is AbstractExplosionBulletProperty blast && bullet is AbstractExplosionBullet explosive)
        {
            blast.explosionRange.SetValue(explosive.ExplosionRange);
            blast.maxDamagePershell.SetValue(explosive.maxDamagePershell);
            blast.forceModuleDestroyedRange.SetValue(explosive.forceModuleDestroyedRange);
        }

        // Comes after all values are set, just as Append calls it on a filled shell before adding
        // it.
        own.SetPropertyRange();
        return own;
    }

    /// <summary>
    /// Returns the type that was passed in, so that the caller can go on to set the fuse range of a
    /// VTATGMBulletProperty.
    /// </summary>
    private static T Explosive<T>(T own, ExplosionATGMBullet missile) where T : ExplosionATGMBulletProperty
    {
        own.warhead.SetValue(missile.rocketWarhead);
        CopyGuidance(own, missile.disturbRange, missile.maxRotateDegree, missile.isAutoGuided, missile.fuelDuration, missile.acceleration, missile.deceleration, missile.isTv);
        return own;
    }

    /// <summary>
    /// Takes single values rather than a missile, so that ATGMBullet and ExplosionATGMBullet can
    /// share it. Several floats follow one another, so the compiler won't notice if a caller swaps
    /// two of them.
    /// </summary>
    private static void CopyGuidance(IGuidedBulletProperty own, float disturbRange, float maxRotateDegree, bool isAutoGuided, float fuelDuration, float acceleration, float deceleration, bool isTv)
    {
        GuidedBulletValues guidance = own.Guidance;
        guidance.DisturbRange.SetValue(disturbRange);
        guidance.MaxRotateDegree.SetValue(maxRotateDegree);
        guidance.IsAutoGuided.SetValue(isAutoGuided);
        guidance.FuelDuration.SetValue(fuelDuration);
        guidance.Acceleration.SetValue(acceleration);
        guidance.Deceleration.SetValue(deceleration);
        guidance.IsTv.SetValue(isTv);
    }

    /// <summary>
    /// Lets a case of the switch create, fill and return a shell in one expression.
    /// </summary>
    private static T With<T>(T own, Action<T> fill)
    {
        fill(own);
        return own;
    }
}
