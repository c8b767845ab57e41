/*
 * Turns one weapon file into two records: Entry gives the list entry with name, ranks and type,
 * and Data gives what the weapon does in play. Both carry file.Id as their name and asset id,
 * which is how they refer to each other. Data gathers its parts from Numbers, Crosshair, Recoil
 * and Feel, and Numbers calls Bullet for the cartridge. Nothing is stored between calls, so they
 * can come in any order. Ranks, Reload and Spread each need at least one value, since the first
 * and last are read and may be the same one.
 */
using Vantrel.Core;
using Vantrel.Core.FPS;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the records of a soldier's weapon from its file.</summary>
public sealed class WeaponRecords(HandWeaponFile file)
{
    /// <summary>
    /// Scales the camera's recoil and shake in Recoil; 1 leaves the numbers there as written.
    /// </summary>
    private float Kick => file.Points.Kick;
    /// <summary>
    /// Any filling makes the weapon a rocket launcher, which decides the bullet's class, lifetime
    /// and projectile effect in Bullet.
    /// </summary>
    private bool IsRocket => file.Cartridge.Filling > 0;

    /// <summary>
    /// An unknown type throws a ContentException that names no file, so the message points to the
    /// job's first input. The match is case-sensitive. A penetration of exactly 20 does not count
    /// as able to attack tanks.
    /// </summary>
    public WeaponInfo Entry() => new()
    {
        Name = file.Id,
        vehicleName = file.Name,
        defaultName = file.Name,
        assetGuid = file.Id,
        rank = file.Ranks[0],
        streamingThumnail = new AssetProp { assetGUID = file.Id },
        internalIdentifier = CoreTables.Identifier,
        vehicleInfoVersion = GameDataManager.groundInfoVersion,
        weaponDataProp = new AssetProp { assetGUID = file.Id },
        weaponProperty = new WeaponInfo.DisplayWeaponProperty { rateOfFire = file.Rate, magazineSize = file.Magazine },
        weaponType = Enum.TryParse(file.Type, out EWeaponType type)
            ? type
            : throw new ContentException($"There is no type '{file.Type}'. Choose one of {string.Join(", ", Enum.GetNames<EWeaponType>())}."),
        canAttackTank = file.Cartridge.Penetration > 20,
        supportRanks = new Vector2(file.Ranks[0], file.Ranks[^1])
    };

    /// <summary>All data of the weapon except its model and clips.</summary>
    public WeaponData Data(ArmyWeaponSlotConfig slot) => new()
    {
        Name = file.Id,
        prettyInternalWeaponName = file.Name,
        itemGUID = file.Id,
        weaponInfoProp = new AssetProp { assetGUID = file.Id },
        mainPropertyData = Numbers(),
        tpSlotConfig = ArmyWeaponSlotConfig.ExtractDelta(slot),
        fpCrossHairData = Crosshair(),
        fpRecoilData = Recoil(),
        fpMiscData = Feel()
    };

    /// <summary>
    /// Pitch goes into X and yaw into Y; the delay is in seconds.
    /// </summary>
    private static DelayedCameraForce Nudge(float delay, float pitch, float yaw) => new() { delay = delay, Force = new SpringForce { Force = new Vector3(pitch, yaw, 0) } };

    /// <summary>
    /// MagazineOut and MagazineIn are fractions of the reload, so they are multiplied by its length
    /// here, while Numbers passes them on unscaled. Both places must use the same constants, or the
    /// view jolts at another moment than the magazine moves.
    /// </summary>
    private static List<DelayedCameraForce> Nudges(float seconds) => [Nudge(seconds * WeaponGrip.MagazineOut, 0.15f, -0.1f), Nudge(seconds * WeaponGrip.MagazineIn, -0.25f, 0.1f)];

    /// <summary>
    /// Rate counts shots per minute: 600 gives a cooldown of 0.1 s. With one reload time, the empty
    /// reload falls back to the same value. Spread runs from its first to its last value over 1,
    /// but over 100 for a single-shot weapon, which has then covered only 1% of the difference at
    /// 1.
    /// </summary>
    private WeaponMainPropertyData Numbers() => new()
    {
        Name = "numbers",

        // A weapon that holds a single shot fires as fast as it is loaded.
        coolDown = file.Magazine == 1 ? 0.5f : 60f / file.Rate,
        clipMaxBulletCount = file.Magazine,
        bulletData = Bullet(file.Cartridge),
        reloadTime = file.Reload[0],
        hasEmptyReload = file.Reload.Length > 1,
        emptyReloadTime = file.Reload[^1],

        // The clips lead the hand away from its grip and back, so the rig can let go at once.
        reloadLeftHandIKCurve = new AnimationCurve(new CurveKey(0, 1), new CurveKey(0.02f, 0), new CurveKey(0.94f, 0), new CurveKey(1, 1)),
        magazineDetachTime = WeaponGrip.MagazineOut,
        magazineAttachTime = WeaponGrip.MagazineIn,
        SpreadOverTime = AnimationCurve.Line(0, file.Spread[0], file.Magazine == 1 ? 100 : 1, file.Spread[^1]),
        AimSpreadFactor = 0.45f,
        CrouchSpreadFactor = 0.7f,
        WalkSpreadFactor = 1.4f,
        RunSpreadFactor = 2.5f,
        JumpSpreadFactor = 3
    };

    /// <summary>
    /// fireRecoil is set to 0 here; the camera's kick is built in Recoil instead.
    /// </summary>
    private BulletData Bullet(CartridgeFile cartridge)
    {
        // A bullet lives for the time it needs to cover 1.5 times its range at its starting speed:
        // with range 600 and speed 750, 1.2 s. A rocket gets a fixed 6 s.
        BulletData bullet = IsRocket
            ? new HEATBullet { isOverrideLifeTime = true, overrideLifetime = 6, gravityDamper = 1 }
            : new RifleBulletData { DamageMaxDistance = cartridge.Range, isOverrideLifeTime = true, overrideLifetime = 1.5f * cartridge.Range / cartridge.Speed };
        (bullet.Name, bullet.caliber, bullet.velocity, bullet.fireRecoil) = ($"{cartridge.Calibre} mm", cartridge.Calibre, cartridge.Speed, 0);
        (bullet.damage, bullet.penetration) = (cartridge.Damage, cartridge.Penetration);
        // Grams become kilograms.
        bullet.moduleData = new InternalModuleBulletData { mass = cartridge.Grams / 1000, explosiveMassEqualTNT = cartridge.Filling, fuseDelay = 0, fuseSensitivity = 0.1f };

        // Effects are looked up once calibre, speed, damage and mass are set, as the lookup is
        // given the bullet itself. The branches below then replace some of them: a 7.62 mm round
        // gets the bullet hits, while a 12.7 mm round without filling keeps what the lookup chose.
        BulletVFX look = bullet.bulletVFX = ShellEffects.Of(bullet);
        if (IsRocket)
            look.weaponProjectileEffect = "Rocket";
        else if (cartridge.Calibre < 12)
            (look.hitGround, look.hitArmor) = ("GroundHit_Bullet", "ArmorHit_Bullet");
        return bullet;
    }

    /// <summary>
    /// Static and dynamic settings are both filled in, whichever type is chosen. While aiming, the
    /// static crosshair shrinks from 48 to 36 and the dynamic one loses its upper line.
    /// </summary>
    private FPWeaponCrosshairData Crosshair()
    {
        ECrosshairType type = file.MovingCrosshair ? ECrosshairType.Dynamic : ECrosshairType.Static;
        return new FPWeaponCrosshairData
        {
            Name = "crosshair",
            crossHairType = type,
            aimCrosshairType = type,
            ShowWhenAiming = true,
            StaticCrosshair = new StaticCrosshairSettings { size = new Vector2(48) },
            AimStaticCrosshair = new StaticCrosshairSettings { size = new Vector2(36) },
            DynamicCrosshair = new DynamicCrosshairSettings { isShowUp = true, isShowDown = true, isShowLeft = true, isShowRight = true },
            AimDynamicCrosshair = new DynamicCrosshairSettings { isShowDown = true, isShowLeft = true, isShowRight = true }
        };
    }

    /// <summary>
    /// Rotation and shake amplitude grow in proportion to Kick, the duration only in part, and
    /// jitter and speed not at all. A Kick of 2 gives a pitch of -9, a yaw of 3.6 and a shake of
    /// 0.2 s.
    /// </summary>
    private FPWeaponRecoilData Recoil() => new()
    {
        Name = "recoil",
        fpCameraRecoil = new ArmyCameraRecoil
        {
            ShootForce = new RecoilForce { RotForce = new Vector3(-4.5f, 1.8f, 0) * Kick, JitterForce = new RecoilForce.ForceJitter { xJitter = 0.25f } },
            ShootShake = new CameraShakeSettings { RotationAmplitude = new Vector3(0.14f, 0.1f, 0) * Kick, Duration = 0.1f + 0.05f * Kick, Speed = 28 }
        }
    };

    /// <summary>
    /// An empty reload adds a third nudge at 89% of its time, 3.56 s into a reload of 4 s. The
    /// bolt's nudges need a rate below 60, which leaves over 1 s between shots, so the delays of
    /// 0.45 s and 0.8 s fit in. Their forces are opposite and equal in pitch and yaw.
    /// </summary>
    private FPWeaponMiscData Feel() => new()
    {
        Name = "feel",
        FireP3Event = Sounds.Event($"infantry/{file.ShotSound}"),
        ReloadStartEvent = Sounds.Event("infantry/rustle"),
        ReloadSoundEvent = Sounds.Event($"infantry/{file.ReloadSound}"),
        ReloadEndEvent = Sounds.Event("infantry/bolt"),
        ReloadLoopCamForces = Nudges(file.Reload[0]),
        EmptyReloadLoopCamForces = [.. Nudges(file.Reload[^1]), Nudge(file.Reload[^1] * 0.89f, 0.1f, 0.2f)],

        // The view is also nudged when a bolt is worked between the shots.
        HandlingCamForces = file is { Rate: < 60, Magazine: > 1 } ? [Nudge(0.45f, 0.2f, 0.15f), Nudge(0.8f, -0.2f, -0.15f)] : [],
        MuzzleFlashVFX = new VFXValuePop { vfxName = file.Flash }
    };
}
