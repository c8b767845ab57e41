/*
 * Turns a parsed vehicle file into the catalogue entry, through Entry, and the playing values,
 * through Numbers. Numbers gathers the records for state, movement, guns and turrets; a kind of
 * movement the vehicle lacks is filled with a default record instead of null. Names in the file
 * become enum values in Class and Choice, which throw a ContentException on an unknown word, so a
 * bad file stops the build. Gun files are fetched through readGun only when a weapon needs them.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the records of a vehicle from its parameter file and those of its guns.</summary>
/// <param name="readGun">Finds the file of a gun by the name that vehicles know it by.</param>
/// <param name="scripts">The scripts of the vehicle.</param>
public sealed partial class VehicleRecords(VehicleFile file, Func<string, GunTypeFile> readGun, ModScripts? scripts = null)
{
    private NationType Nation => Choice<NationType>(file.Nation, "nation");

    /// <summary>
    /// These are the file's own words, not the enum's, so a new class needs an arm here and a place
    /// in the message. The value is worked out afresh on each use.
    /// </summary>
    private VehicleType Class => file.Class switch
    {
        "LightTank" => VehicleType.LT,
        "MediumTank" => VehicleType.MT,
        "HeavyTank" => VehicleType.HT,
        "TankDestroyer" => VehicleType.TD,
        "Artillery" => VehicleType.SPG,
        "MainBattleTank" => VehicleType.MBT,
        "Wheeled" => VehicleType.Wheels,
        _ => throw new ContentException(
            $"There is no class '{file.Class}'. Known are LightTank, MediumTank, HeavyTank, TankDestroyer, Artillery, MainBattleTank and Wheeled.")
    };

    /// <summary>The entry in the catalogue.</summary>
    public VehicleInfo Entry()
    {
        // The static overload fills what any catalogued item has. Class, radar and boat flags need
        // the vehicle file itself, so they are set afterwards.
        VehicleInfo entry = Entry(file);
        (entry.isArtillery, entry.isAA) = (Class == VehicleType.SPG, file.Radar is not null);
        // IsBoat decides, not the ability to swim: an amphibious tank still starts on the ground.
        entry.preferSpawnPoint = file.IsBoat ? ESpawnPointType.OnWater : ESpawnPointType.OnGround;
        return entry;
    }

    /// <summary>The fields that the entries of all kinds of vehicles share.</summary>
    public static VehicleInfo Entry(ICatalogued file) => new()
    {
        Name = file.Id,
        vehicleName = file.FirstName.Length > 0 ? file.FirstName : file.Name["EN"],
        defaultName = file.Name["EN"],
        localizedNames = [.. file.Name.Where(name => name.Key != "EN" && name.Value is { Length: > 0 })
            .Select(name => new ItemLocalizedName { lang = Choice<ItemLocalizedName.Lang>(name.Key, "name"), localizedName = name.Value })],
        localizedDescription = new LocalizedName { isLocalizeTable = file.Description.Length > 0, localizeTableKey = file.Description },
        rank = file.Rank,
        extraRepairCost = VehicleInfo.FreeRepairs,
        isUnlock = file is not VehicleFile { Premium: true },
        isModuleReady = true,
        vehicleProduceYear = file.Year,
        streamingThumnail = new AssetProp { assetGUID = file.Id },
        nationType = Choice<NationType>(file.Nation, "nation"),
        assetGuid = file.Id,
        internalIdentifier = CoreTables.Identifier,
        vehicleInfoVersion = GameDataManager.groundInfoVersion
    };

    /// <summary>The vehicle's numbers: drive, turret, weapons and health.</summary>
    public VehicleTextData Numbers() => new()
    {
        Name = file.Id,
        AssetName = file.Id,
        PSParameter = State(),
        PTCParameter = Drive(),
        ShipControllerParameter = Swimming(),
        MechParameter = Walking(),
        LuaVehicleControllerParameter = Hovering(),
        vehicleLuaBehaviors = BehaviorsOn("hull"),
        TFParameter = Gun(0),
        isTurretWrapper = false,
        MTParameter = Turret(0),
        MultiFireSystemData = [.. FurtherMounts.Select(mount => new FireSystemData { isTurretWrapper = false, tankFireParameter = Gun(mount), turretParameter = Turret(mount) })],
        simpleVehicleFireSystemParameters = file.Gun.MachineGun is not { } machineGun ? [] :
        [
            new SimpleVehicleFireSystemParameter
            {
                // The machine gun is no mount: it has no turret record or module guid, and is made
                // with 0 shells because racks are counted by mount.
                comment = "machine gun",
                tankFireParameter = RecordsOf(machineGun).Make(shells: 0),
                simpleFirePoints = [new SimpleVehicleFireSystemParameter.SimpleFirePoint { ffPointPath = ModelReferences.MachineGunPoint }]
            }
        ],
        buffRefs = [.. file.Skills.Select(VehicleSkills.Named)],
        groundAARadarData = Radar(),
        vehicleSelfExplosionParams = file.Bursts > 0 ? [Load()] : [],
        isEngineSmokeHidden = file.Legs is not null || file.Engine.Turbine,
        engineSmokeParams = [new EngineSmokeParam { engineSmokePath = "EngineSmoke" }],
        botPointParams = [new BotPointParam { botPointPath = "BotPoint" }],
        paint = file.Paint.Base,
        tankModuleGuid = new TankModuleGuid
        {
            mainFireGunGuid = new VehicleModuleGuid { guid = Mount.GunGuid(0) },
            mainTurretGuid = new VehicleModuleGuid { guid = Mount.TurretGuid(0) },
            multiFireGunGuids = [.. FurtherMounts.Select(mount => new VehicleModuleGuid { guid = Mount.GunGuid(mount) })],
            multiFireTurretGuids = [.. FurtherMounts.Select(mount => new VehicleModuleGuid { guid = Mount.TurretGuid(mount) })]
        }
    };

    /// <summary>
    /// Matching is case-sensitive, so "lt" does not stand for LT. The field only words the error
    /// message.
    /// </summary>
    internal static T Choice<T>(string name, string field) where T : struct, Enum =>
        Enum.TryParse(name, out T value) ? value : throw new ContentException($"'{name}' is not a valid {field}. Known are {string.Join(", ", Enum.GetNames<T>())}.");

    private PlayerStateParameter State()
    {
        // A boat's view range of 600 overrides its class. Otherwise light, wheeled and main battle
        // tanks see 400, heavy tanks 340 and the rest 360. Without smoke the profile is still
        // created, with size 0 and no tubes.
        var state = new PlayerStateParameter
        {
            Health = Balance.Health(file.Rank, file.Mass),
            nationType = Nation,
            vehicleType = Class,
            viewRange = file.IsBoat ? 600 : Class is VehicleType.LT or VehicleType.Wheels or VehicleType.MBT ? 400 : Class is VehicleType.HT ? 340 : 360,
            hasThermalVision = file.Thermal,
            binocularZoomProfileData = new ZoomProfileData { Name = "binocular", minRatio = 4, maxRatio = 8 },
            isEnableSmoke = file.Smoke is not null,
            smokeEmitProfile = new SmokeEmitProfile
            {
                size = file.Smoke?.Charges ?? 0,
                launchTubes = [.. (file.Smoke?.Tubes ?? []).Select(tube => new SmokeLaunchTube { angle = tube.X, distance = tube.Y })]
            }
        };

        // The camera keeps a larger distance from vehicles that are much larger than a tank.
        if (file.IsBoat || file.Legs is not null)
        {
            // A walker is measured by its hip height, even if it were also a boat, and a boat by
            // its hull along Z. A hip at 2.5 gives a size of 8.
            float size = file.Legs is { } legs ? legs.Hip.Y * 3.2f : HullBox.Size.Z;
            state.isOverrideCameraDistance = true;
            // Both cameras get the same distance: a size of 8 gives 10.6, and a hull of 30 gives
            // 26.
            state.overrideCameraDistance = state.overrideClassicCameraDistance = size * 0.7f + 5;
        }

        // Walkers are left out here, though they share the camera distance above.
        if (file.IsBoat)
        {
            state.isOverrideModuleOrthographicSize = true;
            // A hull of 40 along Z gives 22.
            state.overrideModuleOrthographicSize = HullBox.Size.Z * 0.55f;
            state.moduleCameraFollowType = EModuleCamFollowType.CenterOfGravity;
        }

        return state;
    }

    /// <summary>
    /// Yields an empty array, never null, when the vehicle has no scripts object or nothing is
    /// found for the part. The parts asked for are "hull", "gun" and "turret".
    /// </summary>
    private InstanceLuaBehaviorConfig[] BehaviorsOn(string part) => scripts?.On(part, file.Scripts) ?? [];

    /// <summary>
    /// Encloses the hull's armour blocks only, so a turret or a long gun does not push the camera
    /// back. The blocks are built anew on each access.
    /// </summary>
    private Bounds HullBox => Tank.Around(file.Hull.Select(ArmourBlocks.Build));
}
