using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the records of a vehicle from its parameter file and that of its gun.</summary>
public sealed class VehicleRecords(VehicleFile file, GunTypeFile gun)
{
    /// <summary>The air slows every vehicle by this share of its speed each second.</summary>
    private const float Drag = 0.1f;

    /// <summary>What is left to accelerate with at full speed, in metres a second each second.</summary>
    private const float ReserveAtTopSpeed = 0.3f;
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
        TFParameter = MainGun(),
        isTurretWrapper = false,
        MTParameter = Turret(),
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
        binocularZoomProfileData = new ZoomProfileData { Name = "binocular", minRatio = 4, maxRatio = 8 }
    };

    private TankControllerParameter Drive()
    {
        float mass = file.Mass, topSpeed = file.Engine.Speed / KilometresAnHour;
        float atTopSpeed = Drag * topSpeed + ReserveAtTopSpeed;
        float start = Math.Max(Balance.Acceleration(file.Engine.Power, mass), atTopSpeed * 1.2f);
        float share = atTopSpeed / start;

        // All road wheels are driven with the full torque, each pushing by it over its radius.
        float torque = mass * start * new TrackBelt(file.Gear).AxleHeight / (file.Gear.Wheels * 2);
        float reverse = Math.Clamp(file.Engine.Speed * 0.35f, 8, 25);
        var drive = new TankControllerParameter
        {
            Mass = (int)mass,
            TrackData = TrackNodes.Make(file.Gear, WheelTemplate.Lift(file.Gear)),
            trackDeltaMetreScale = TrackNodes.TravelScale(file.Gear),
            vehicleEngineSndxSoundData = Sounds.Engine(Class),
            engineTorqueCurve = AnimationCurve.Line(0, 1, file.Engine.Speed, share),
            engineTorque = torque,
            reversingEngineTorque = torque,
            reverseEngineTorqueCurve = AnimationCurve.Line(0, 1, reverse, share),
            brakeTorque = torque * 2.5f,
            maxSpeed = file.Engine.Speed,
            minSpeed = reverse,
            maxAngularVelocity = Balance.HullTurnSpeed(file.Engine.Power, mass),
            transmissionFlowType = file.Year >= 1942 && file.Nation != "RU" ? TransmissionFlowType.Dual : TransmissionFlowType.Single
        };
        drive.InitGear();
        return drive;
    }

    private TankFireParameter MainGun() => new()
    {
        ReloadTime = Balance.ReloadSeconds(gun.Rounds[0].Mass),
        isEnableSimpleReloadSound = true,
        AmmoCount = file.Racks.Sum(rack => rack.Rounds),
        dispersion = Balance.Dispersion(gun.Calibre, gun.Rounds[0].Speed),
        fireSpread = FireSpreadParameter.GetDefault(gun.Calibre),
        sndxBulletSound = Sounds.Gun(gun.Calibre),
        bulletData = [.. gun.Rounds.Select(Shell)],
        muzzleFire = gun.Calibre switch
        {
            < 60 => TankFireParameter.MuzzleFire.MuzzleFire_Small,
            < 100 => TankFireParameter.MuzzleFire.MuzzleFire_Middle,
            _ => TankFireParameter.MuzzleFire.MuzzleFire_Large
        },
        fireDymScale = gun.Calibre / 250f,
        fireCycleTime = 0.9f,
        zoomProfileData = new ZoomProfileData { Name = "sight", minRatio = 2.5f, maxRatio = file.Year >= 1950 ? 8 : 5 }
    };

    private BulletData Shell(RoundFile round)
    {
        var kind = Choice<BulletWarHead>(round.Kind, "kind of shell");
        bool isExplosive = Enum.IsDefined((ExplosionWarhead)kind);
        BulletData shell = kind switch
        {
            _ when isExplosive => new ExplosionBullet { explosionWarhead = (ExplosionWarhead)kind, ExplosionRange = Balance.BlastRadius(round.Filling) },
            _ when Enum.IsDefined((HEATBulletWarhead)kind) => new HEATBullet { heatBulletWarhead = (HEATBulletWarhead)kind },
            _ when Enum.IsDefined((PenetrateWarhead)kind) => new PenetrateBullet { warhead = (PenetrateWarhead)kind },
            _ => throw new ContentProblem($"Guns of tanks fire no {kind}.")
        };
        shell.Name = round.Name;
        shell.damage = Balance.Damage(gun.Calibre, isExplosive);
        shell.velocity = round.Speed;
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
