/*
 * Gathers the built-in tables into the one GameCoreConfig that CoreTableJob packs. Make reads the
 * flags first, then calls the builder of each table and the private methods below for sounds.
 * Flags and icons come from JSON files in the given folder, and the tech trees are made from the
 * vehicles and aircraft passed in. The sounds of guns and engines are lists whose last entry
 * serves as the fallback, so their order matters.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The tables that come with the game itself, before any package is known.</summary>
public static class CoreTables
{
    /// <summary>Identifier of the game's own vehicles and weapons.</summary>
    public const string Identifier = "tarnhold";

    /// <param name="tables">The folder with the tables that are not code.</param>
    public static GameCoreConfig Make(string tables, IReadOnlyList<ICatalogued> vehicles)
    {
        // Drawn once and kept, because the tech trees and the finished config both use this same
        // array.
        Flag[] flags = Flags.Table(Path.Combine(tables, "flags.json"));
        return new GameCoreConfig
        {
            Name = "GameCoreConfig",
            builtInIdentifier = Identifier,
            builtInSoundConfig = Sound(),
            builtInSndxCompatibleConfig = new BuiltInSndxCompatibleConfig
            {
                compatibleBulletSndxSound = Guns(),
                compatibleVehicleEngineSndxSound = Engines(),
                fighterSoundData = Sounds.Aircraft("piston"),
                heliSoundData = Sounds.Aircraft("turboshaft"),
                heliRotorSoundData = Sounds.Aircraft("rotor")
            },
            builtInUserSightDataConfig = new BuiltInUserSightDataConfig { userSightList = [Sights.Standard(), Sights.Dial(), Sights.Stadia(), Sights.Rings()] },
            builtInBuffConfig = VehicleSkills.Equipment(),
            builtInCamouflageConfig = Camouflages.Table(),
            builtInMaskTextureConfig = WornPaint.Table(),
            builtInDamageStickConfig = HitMarks.Table(),
            builtInTechTreeConfig = TechTrees.Table(vehicles, flags),
            builtInIconConfig = Icons.Draw(Path.Combine(tables, "icons.json"), new BuiltInIconConfig()),
            builtInBulletVfxConfig = ShellEffects.Table(),
            builtInWarheadSlope = Slopes.Table(),
            avatarTitles = Titles.Table(),
            flags = flags
        };
    }

    private static BuiltInSoundConfig Sound() => new()
    {
        beHitSoundConfig = new BeHitSoundConfig
        {
            beHitEvent = Sounds.Event("weapons/hit-pierced"),
            beHitRicochetEvent = Sounds.Event("weapons/hit-ricochet"),
            beHitNotPiercedEvent = Sounds.Event("weapons/hit-held")
        },
        defaultTurretSndxSoundData = new TurretSndxSoundData { Name = "turret", isPowered = true, turretTurnEvent = Sounds.Event("vehicles/turret") },
        reloadSoundParam = new ReloadSndxSoundParameter
        {
            soundData = new ReloadSndxSoundData { Name = "reload", reloadEvent = Sounds.Event("weapons/reload") }
        }
    };

    private static CompatibleBulletSndxSound Guns()
    {
        // The last range is also the fallback for guns that match none.
        (int From, int To)[] ranges = [(0, 19), (20, 69), (70, 109), (110, 1000)];
        // Sounds.Gun gets the lower end of a range, so a calibre of 75, within 70 to 109, has the
        // sound made for 70. The ranges leave no whole number out from 0 to 1000; keep it so when
        // splitting one, and give Sounds.Gun a sound for the new lower end.
        return new CompatibleBulletSndxSound
        {
            Name = "guns",
            rocketSoundData = ShellEffects.LaunchSound(),
            bombSoundData = Sounds.AircraftWeapon("release"),
            calibers = [.. ranges.Select(range => new CompatibleBulletSndxSound.Caliber
            {
                caliberRange = new Vector2(range.From, range.To),
                nationType = Any<NationType>(),
                soundData = Sounds.Gun(range.From)
            })]
        };
    }

    private static CompatibleVehicleEngineSndxSound Engines()
    {
        // The last type is also the fallback for vehicles that match none.
        VehicleType[] types = [VehicleType.LT, VehicleType.HT, VehicleType.MT];
        // VehicleType serves in two ways here: as a plain number for Sounds.Engine, and as a mask
        // in vehicleTypes, where the number becomes the position of a bit. A type with the number
        // 2 gives 1 << 2 = 4. MT gets all bits instead, which is what makes it the fallback, so a
        // new type belongs before it.
        return new CompatibleVehicleEngineSndxSound
        {
            Name = "engines",
            engines = [.. types.Select(type => new CompatibleVehicleEngineSndxSound.Engine
            {
                nationTypes = Any<NationType>(),
                vehicleTypes = type == VehicleType.MT ? Any<VehicleType>() : (VehicleType)(1 << (int)type),
                soundData = Sounds.Engine(type)
            })]
        };
    }

    /// <summary>All bits of a mask.</summary>
    private static T Any<T>() where T : struct, Enum => (T)Enum.ToObject(typeof(T), -1);
}
