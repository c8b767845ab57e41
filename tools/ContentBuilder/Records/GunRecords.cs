using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the record of a gun from its file.</summary>
public sealed class GunRecords(GunTypeFile gun)
{
    /// <summary>A gun that is loaded shell by shell.</summary>
    /// <param name="year">Of the vehicle: newer ones have stronger sights.</param>
    public TankFireParameter Cannon(int shells, int year)
    {
        TankFireParameter record = Common();
        record.ReloadTime = Balance.ReloadSeconds(gun.Rounds[0].Mass);
        record.isEnableSimpleReloadSound = true;
        record.AmmoCount = shells;
        record.muzzleFire = gun.Calibre switch
        {
            < 60 => TankFireParameter.MuzzleFire.MuzzleFire_Small,
            < 100 => TankFireParameter.MuzzleFire.MuzzleFire_Middle,
            _ => TankFireParameter.MuzzleFire.MuzzleFire_Large
        };
        record.fireDymScale = gun.Calibre / 250f;
        record.fireCycleTime = 0.9f;
        record.zoomProfileData = new ZoomProfileData { Name = "sight", minRatio = 2.5f, maxRatio = year >= 1950 ? 8 : 5 };
        return record;
    }

    /// <summary>A gun that fires as long as its belt lasts.</summary>
    public TankFireParameter MachineGun()
    {
        BeltFile belt = gun.Belt ?? throw new ContentProblem($"The {gun.Calibre} mm gun has no belt, so it is no machine gun.");
        TankFireParameter record = Common();

        // Cannons get none: it holds under every rule, and a player who has set the range must hit. Bots scatter by themselves.
        record.dispersion = Balance.Dispersion(gun.Calibre, gun.Rounds[0].Speed);
        record.fireState = FireState.Advance;
        record.advanceFireClass = new TankFireParameter.AdvanceFireClass
        {
            SmallReloadTime = 60 / belt.PerMinute,
            LargeReloadTime = belt.Seconds,
            MaxSmallAmmo = belt.Shots,
            disableMegaIcon = true
        };
        record.AmmoCount = belt.Shots * belt.Belts;
        record.disableGunAnimation = true;
        foreach (BulletData bullet in record.bulletData)
            bullet.fireRecoil = 0;
        return record;
    }

    private TankFireParameter Common() => new()
    {
        fireSpread = FireSpreadParameter.GetDefault(gun.Calibre),
        sndxBulletSound = Sounds.Gun(gun.Calibre),
        bulletData = [.. gun.Rounds.Select(Shell)]
    };

    private BulletData Shell(RoundFile round)
    {
        if (!Enum.TryParse(round.Kind, out BulletWarHead kind))
            throw new ContentProblem($"'{round.Kind}' is no kind of shell. Known are {string.Join(", ", Enum.GetNames<BulletWarHead>())}.");

        bool isExplosive = Enum.IsDefined((ExplosionWarhead)kind);
        BulletData shell = kind switch
        {
            _ when isExplosive => new ExplosionBullet { explosionWarhead = (ExplosionWarhead)kind, ExplosionRange = Balance.BlastRadius(round.Filling) },
            _ when Enum.IsDefined((HEATBulletWarhead)kind) => new HEATBullet { heatBulletWarhead = (HEATBulletWarhead)kind },
            _ when Enum.IsDefined((PenetrateWarhead)kind) => new PenetrateBullet { warhead = (PenetrateWarhead)kind },
            _ => throw new ContentProblem($"Guns of tanks fire no {kind}.")
        };
        shell.Name = round.Name;
        shell.bulletVFX = ShellEffects.For(kind, gun.Calibre);
        shell.damage = Balance.Damage(gun.Calibre, isExplosive);
        shell.velocity = round.Speed;
        shell.fireRecoil = Balance.Recoil(round.Mass, round.Speed);
        shell.caliber = gun.Calibre;
        shell.penetration = isExplosive ? Balance.BlastPenetration(gun.Calibre) : round.Penetration;
        shell.moduleData = new InternalModuleBulletData
        {
            explosiveMassEqualTNT = round.Filling,
            mass = round.Mass,
            fuseDelay = isExplosive ? 0 : 1.2f,
            fuseSensitivity = isExplosive ? 0.1f : gun.Calibre / 5f
        };
        return shell;
    }
}
