using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the record of a gun from its file.</summary>
/// <param name="name">Prefix that distinguishes the record of its sound from those of the vehicle's other guns.</param>
public sealed partial class GunRecords(GunTypeFile gun, string name)
{
    // Two mounts with the same gun share shells and sound.
    private readonly Dictionary<string, BulletData> _shells = [];
    private BulletSndxSound? _sound;

    private bool IsLauncher => gun.Rounds[0].Kind is "ROCKET" or "ATGM" or "TORPEDO";

    /// <param name="shells">Number of shells that the vehicle's racks hold for this gun.</param>
    public TankFireParameter Make(int shells)
    {
        var record = new TankFireParameter
        {
            AmmoCount = shells,
            customSightData = gun.Sight is null ? null : Sights.OfGun(gun.Sight),
            fireSpread = FireSpreadParameter.GetDefault(gun.Calibre),
            sndxBulletSound = _sound ??= IsLauncher ? ShellEffects.LaunchSound() : Sounds.Gun(gun.Calibre),
            bulletData = [.. gun.Rounds.Select(Shell)],
            muzzleFire = gun.Calibre switch
            {
                _ when IsLauncher => TankFireParameter.MuzzleFire.Muzzle_Smoke,
                < 60 => TankFireParameter.MuzzleFire.MuzzleFire_Small,
                < 100 => TankFireParameter.MuzzleFire.MuzzleFire_Middle,
                _ => TankFireParameter.MuzzleFire.MuzzleFire_Large
            },
            disableGunAnimation = IsLauncher || gun.Belt is not null || gun.Charge is not null,
            fireDymScale = gun.Calibre / 250f,
            fireCycleTime = 0.9f
        };
        record.sndxBulletSound.Name = $"{name}-sound";

        if (gun.Belt is { } belt)
            FeedFrom(belt, record);
        else if (gun.Drum is { } drum)
            FeedFrom(drum, record);
        else if (gun.Charge is { } charge)
            FeedFrom(charge, record);
        else
            (record.ReloadTime, record.isEnableSimpleReloadSound) = (gun.Reload ?? Balance.ReloadSeconds(gun.Rounds[0].Mass), true);

        return record.AmmoCount > 0 ? record : throw new ContentException($"The {gun.Calibre} mm gun has nothing to fire. Give the vehicle a rack for it.");
    }

    private void FeedFrom(BeltFile belt, TankFireParameter record)
    {
        // This dispersion applies while the rule for dispersion is off. Only guns with a belt get it: a player of another gun who has set the range
        // must hit. Bots scatter by themselves.
        record.dispersion = Balance.Dispersion(gun.Calibre, record.bulletData[0].velocity);
        record.fireState = FireState.Advance;
        record.advanceFireClass = new TankFireParameter.AdvanceFireClass
        {
            SmallReloadTime = 60 / belt.PerMinute,
            LargeReloadTime = belt.Seconds,
            MaxSmallAmmo = belt.Shots
        };
        if (record.AmmoCount == 0)
            record.AmmoCount = belt.Shots * belt.Belts;
    }

    private static void FeedFrom(DrumFile drum, TankFireParameter record)
    {
        record.fireState = FireState.Drum;
        record.drumFire = new TankFireParameter.DrumFire { fireDuration = drum.Between, reloadTime = [.. drum.Seconds], isEnableDrumReloadSound = true };
    }

    private static void FeedFrom(ChargeFile charge, TankFireParameter record)
    {
        record.energyVFX = record.bulletData[0] is LaserBullet ? ShellEffects.Beam() : ShellEffects.Flame();
        record.fireState = FireState.Energy;
        record.AmmoCount = charge.Charges;
        record.ReloadTime = charge.Seconds;
        record.muzzleFire = TankFireParameter.MuzzleFire.None;
        record.waveInteractType = EWaveInteractType.None;
        record.fireSpread.afterFiredCoff = 0;
        record.sndxBulletSound = null;
        record.energyFire = new TankFireParameter.EnergyFire
        {
            totalEnergy = Round(charge.Lasts * charge.PerSecond),
            perShotEnergy = 1,
            perShotInterval = 1 / charge.PerSecond,
            vfxDuration = 1.5f / charge.PerSecond
        };
    }
}
