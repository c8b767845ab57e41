/*
 * Table lists the effects by type, while Of composes them for a single shell; both start from
 * Wrap, which builds effect names from a size and from whether the shell bursts. Flame and Beam
 * describe continuous fire through Stream, and GunRecords chooses between them by the first round
 * of the gun. Methods return new objects on each call, so a caller may rename a result without
 * changing another's.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Assigns pooled effects to shells: solid shot throws up earth and sparks, explosive shells burst.</summary>
public static class ShellEffects
{
    /// <summary>
    /// Name and size together must spell a member of EBulletVFXType, case included. Table skips
    /// combinations that the enum lacks.
    /// </summary>
    private static readonly (string Name, bool Bursts)[] Families = [("Ap", false), ("Apfsd", false), ("Cannon", false), ("Atgm", true), ("HE", true), ("HEAT", true)];

    public static BuiltInBulletVFX Table() => new()
    {
        // DefaultAP is the fallback for all types that are missing here.
        bulletVFXWrappers =
        [
            Wrap(EBulletVFXType.DefaultAP, "Middle", bursts: false),
            Wrap(EBulletVFXType.Default, "Middle", bursts: false),
            Wrap(EBulletVFXType.DefaultCannon, "Small", bursts: false),
            Wrap(EBulletVFXType.DefaultHE, "Middle", bursts: true),
            Wrap(EBulletVFXType.DefaultHEAT, "Middle", bursts: true),
            Wrap(EBulletVFXType.DefaultATGM, "Middle", bursts: true),
            .. from family in Families
               from size in new[] { "Small", "Middle", "Big" }
               where Enum.IsDefined(typeof(EBulletVFXType), family.Name + size)
               select Wrap(Enum.Parse<EBulletVFXType>(family.Name + size), size, family.Bursts)
        ]
    };

    /// <summary>The effects of a shell of any family, under a name of their own.</summary>
    public static BulletVFX Of(BulletData shell)
    {
        // The class of the shell decides this, not its warhead or filling.
        bool bursts = shell is AbstractExplosionBullet or AbstractHeatBullet;
        // A calibre of 59 is Small, 60 is Middle and 100 is Big. The type passed here only
        // supplies a provisional name and the plain projectile, both replaced below where needed.
        BulletVFX look = Wrap(EBulletVFXType.Default, shell.caliber switch { < 60 => "Small", < 100 => "Middle", _ => "Big" }, bursts).bulletVFX!;
        look.Name = $"{shell.Name} effects";
        // The first match wins, so order matters: a rocket warhead is tested before the missiles,
        // and the variable-time missile before the general case, which would otherwise take it
        // too. Flames and lasers get an empty name.
        look.weaponProjectileEffect = shell switch
        {
            FireBallBullet or LaserBullet => "",
            TorpedoBullet => "Torpedo",
            Bomb => "Bomb",
            IRocketTpe when shell.GetWarHead() == BulletWarHead.ROCKET => "Rocket",
            IRocketTpe and IVariableTimeType => "MissileLarge",
            IRocketTpe => "Missile",
            _ => look.weaponProjectileEffect
        };
        // A torpedo shows the big splash whatever its calibre, on armour as well as on ground.
        if (shell is TorpedoBullet)
            look.hitArmor = look.hitGround = "WaterHit_Big";
        return look;
    }

    /// <summary>The jet of a flame thrower. Its fire flies at about 50 m/s for 1.8 s.</summary>
    public static TankFireEnergyVFX Flame() => Stream("FlameJet", eEnergyVFXType.Emit, "weapons/flame");

    public static TankFireEnergyVFX Beam() => Stream("LaserBeam", eEnergyVFXType.LineRenderer, "weapons/beam");

    /// <summary>The sound of a launch from tubes and rails.</summary>
    public static BulletSndxSound LaunchSound() => new()
    {
        Name = "launch",
        exteriorFireEvent = Sounds.Event("weapons/launch"),
        aiFireEvent = Sounds.Event("weapons/launch-others"),
        interiorFireEvent = Sounds.Event("weapons/launch-inside")
    };

    /// <summary>
    /// The effect's name also names the record. The sound for AI guns is looked up under the same
    /// path with "-others" added, so a new stream needs both events.
    /// </summary>
    private static TankFireEnergyVFX Stream(string effect, eEnergyVFXType type, string sound) => new()
    {
        Name = effect,
        energyVFXType = type,
        energyVFX = effect,
        energySoundEvent = Sounds.Event(sound),
        aiEnergySoundEvent = Sounds.Event($"{sound}-others")
    };

    /// <summary>
    /// Size goes straight into the ground, armour and water names, so it must be Small, Middle or
    /// Big. Ricochets and air bursts have only a small and a common version. Ignoring case lets
    /// both DefaultATGM and the Atgm family get the missile.
    /// </summary>
    private static BulletVFXWrapper Wrap(EBulletVFXType type, string size, bool bursts) => new()
    {
        bulletVFXType = type,
        bulletVFX = new BulletVFX
        {
            Name = type == EBulletVFXType.DefaultATGM ? "ATGMBulletVFX" : $"{type}",
            hitGround = $"{(bursts ? "Explosion" : "GroundHit")}_{size}",
            hitArmor = $"{(bursts ? "ArmorBurst" : "ArmorHit")}_{size}",
            hitArmorRicochet = size == "Small" ? "ArmorRicochet_Small" : "ArmorRicochet",
            vtExplode = size == "Small" ? "AirBurst_Small" : "AirBurst",
            weaponProjectileEffect = $"{type}".Contains("Atgm", StringComparison.OrdinalIgnoreCase) ? "Missile" : "WeaponProjectile",
            hitWater = $"WaterHit_{size}"
        }
    };
}
