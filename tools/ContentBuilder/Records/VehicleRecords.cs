using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the records of a vehicle from its parameter file and those of its guns.</summary>
/// <param name="machineGun">Null if it has none that the player can fire.</param>
public sealed class VehicleRecords(VehicleFile file, GunTypeFile gun, GunTypeFile? machineGun)
{
    /// <summary>The air slows every vehicle by this share of its speed each second.</summary>
    private const float Drag = 0.1f;
    private const float KilometresAnHour = 3.6f;

    private NationType Nation => Choice<NationType>(file.Nation, "nation");

    private VehicleType Class => file.Class switch
    {
        "LightTank" => VehicleType.LT,
        "MediumTank" => VehicleType.MT,
        "HeavyTank" => VehicleType.HT,
        "TankDestroyer" => VehicleType.TD,
        _ => throw new ContentProblem($"There is no class '{file.Class}'. Known are LightTank, MediumTank, HeavyTank and TankDestroyer.")
    };

    /// <summary>The entry in the catalogue.</summary>
    public VehicleInfo Entry() => new()
    {
        Name = file.Id,
        vehicleName = file.Name["EN"],
        defaultName = file.Name["EN"],
        localizedNames = [.. file.Name.Where(name => name.Key != "EN")
            .Select(name => new ItemLocalizedName { lang = Choice<ItemLocalizedName.Lang>(name.Key, "name"), localizedName = name.Value })],
        localizedDescription = new LocalizedName { isLocalizeTable = file.Description.Length > 0, localizeTableKey = file.Description },
        rank = file.Rank,
        isModuleReady = true,
        vehicleProduceYear = file.Year,
        streamingThumnail = new AssetProp { assetGUID = file.Id },
        nationType = Nation,
        assetGuid = file.Id,
        internalIdentifier = CoreTables.Identifier,
        vehicleInfoVersion = GameDataManager.groundInfoVersion
    };

    /// <summary>How it drives, aims, shoots and lives.</summary>
    public VehicleTextData Numbers() => new()
    {
        Name = file.Id,
        AssetName = file.Id,
        PSParameter = State(),
        PTCParameter = Drive(),
        TFParameter = new GunRecords(gun).Cannon(file.Racks.Sum(rack => rack.Rounds), file.Year),
        isTurretWrapper = false,
        MTParameter = Turret(),
        simpleVehicleFireSystemParameters = machineGun is null ? [] :
        [
            new SimpleVehicleFireSystemParameter
            {
                comment = "machine gun",
                tankFireParameter = new GunRecords(machineGun).MachineGun(),
                simpleFirePoints = [new SimpleVehicleFireSystemParameter.SimpleFirePoint { ffPointPath = ModelReferences.MachineGunPoint }]
            }
        ],
        engineSmokeParams = [new EngineSmokeParam { engineSmokePath = "EngineSmoke" }],
        botPointParams = [new BotPointParam { botPointPath = "BotPoint" }],
        tankModuleGuid = new TankModuleGuid
        {
            mainFireGunGuid = new VehicleModuleGuid { guid = "gun" },
            mainTurretGuid = new VehicleModuleGuid { guid = "turret" }
        }
    };

    private static T Choice<T>(string name, string field) where T : struct, Enum =>
        Enum.TryParse(name, out T value) ? value : throw new ContentProblem($"'{name}' is no {field}. Known are {string.Join(", ", Enum.GetNames<T>())}.");

    private PlayerStateParameter State() => new()
    {
        Health = Balance.Health(file.Rank, file.Mass),
        nationType = Nation,
        vehicleType = Class,
        viewRange = Class is VehicleType.LT ? 400 : Class is VehicleType.HT ? 340 : 360,
        binocularZoomProfileData = new ZoomProfileData { Name = "binocular", minRatio = 4, maxRatio = 8 },
        isEnableSmoke = file.Smoke is not null,
        smokeEmitProfile = new SmokeEmitProfile
        {
            size = file.Smoke?.Charges ?? 0,
            launchTubes = [.. (file.Smoke?.Tubes ?? []).Select(tube => new SmokeLaunchTube { angle = tube.X, distance = tube.Y })]
        }
    };

    private TankControllerParameter Drive()
    {
        // All road wheels are driven with the full torque, each pushing by it over its radius. This one accelerates by 1 m/s each second.
        float mass = file.Mass, torque = mass * new TrackBelt(file.Gear).AxleHeight / (file.Gear.Wheels * 2);
        float reverse = Math.Clamp(file.Engine.Speed * 0.35f, 8, 25);
        var drive = new TankControllerParameter
        {
            Mass = (int)mass,
            TrackData = TrackNodes.Make(file.Gear, WheelTemplate.Lift(file.Gear)),
            trackDeltaMetreScale = TrackNodes.TravelScale(file.Gear),
            vehicleEngineSndxSoundData = Sounds.Engine(Class),
            engineTorqueCurve = Pull(),
            engineTorque = torque,
            reversingEngineTorque = torque,
            brakeTorque = torque * Balance.Braking,
            maxSpeed = file.Engine.Speed,
            minSpeed = reverse,
            maxAngularVelocity = Balance.HullTurnSpeed(file.Engine.Power, mass),
            transmissionFlowType = file.Year >= 1942 && file.Nation != "RU" ? TransmissionFlowType.Dual : TransmissionFlowType.Single
        };
        drive.InitGear();
        return drive;
    }

    /// <summary>The engine's pull by speed, in metres a second each second. It makes up for the drag, which is far more than tracks and air really take.</summary>
    private AnimationCurve Pull()
    {
        float[] speeds = [1, 2, 3, 4, 5, 7, 10, 14, 20, 28, 40, 56, 80];
        return new AnimationCurve(speeds.Select(speed =>
        {
            const float near = 0.1f;
            float share = ShareAt(speed);
            return new CurveKey(speed, share, (share - ShareAt(speed - near)) / near, (ShareAt(speed + near) - share) / near);
        }));

        float ShareAt(float kilometresAnHour)
        {
            float speed = kilometresAnHour / KilometresAnHour;
            return Balance.Acceleration(file.Engine.Power, file.Mass, speed) + Drag * speed;
        }
    }

    private TurretParameter Turret()
    {
        float speed = Balance.TurretSpeed(file.Mass, file.Year, isCasemate: file.Turret is null);
        Vector2? traverse = file.Gun.Traverse;
        return new TurretParameter
        {
            isNonSymmetricTurret = traverse is not null,
            maxTurretAngle = 180,
            maxTurretPositiveAngle = traverse?.Y ?? 180,
            maxTurretNegativeAngle = traverse?.X ?? -180,
            UpMaxDegree = file.Gun.Elevation.Y,
            DownMaxDegree = -file.Gun.Elevation.X,
            turretDegreesPerSecond = speed,
            gunDegreesPerSecond = speed * 0.6f,
            actionData = file.Turret is null ? new TDTurretAction { Name = "casemate" } : null,
            isEnableTurretSound = true
        };
    }
}
