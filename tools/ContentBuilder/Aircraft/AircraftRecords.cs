using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the records of an aircraft from its parameter file and those of its weapons.</summary>
/// <param name="readGun">Finds the file of a gun by the name that aircraft know it by.</param>
public sealed class AircraftRecords(Airframe frame, Func<string, GunTypeFile> readGun)
{
    /// <summary>Maximum angle between a gun and the direction to the turrets' target at which the gunner fires, in degrees.</summary>
    private const float GunnerCone = 8;

    private readonly AircraftFile _file = frame.File;

    private NationType Nation => VehicleRecords.Choice<NationType>(_file.Nation, "nation");

    /// <summary>The entry in the catalogue.</summary>
    public VehicleInfo Entry()
    {
        VehicleInfo entry = VehicleRecords.Entry(_file);
        (entry.type, entry.preferSpawnPoint, entry.vehicleInfoVersion) = (VehicleInfo.Type.Aviation, ESpawnPointType.InAir, GameDataManager.aviationFlightInfoVersion);
        return entry;
    }

    public FlightTextData Numbers()
    {
        var solver = new FlightSolver(frame);
        Vector3 size = frame.Extent.Size;
        float length = Max(size.X, size.Z);
        var data = new FlightTextData
        {
            Name = _file.Id,
            assetName = _file.Id,
            mass = _file.Mass,
            HP = _file.HitPoints,
            nationType = Nation,
            maxKnot = solver.MaxKnot,
            levelKnot = solver.LevelKnot,
            takeOffFlap = 0.6f,
            defaultAirSpeed = (int)Min(solver.TopSpeed, 300),
            weaponCrossingDistance = _file.IsJet ? 800 : 400,
            maxCameraDistance = 4 + length,
            flightFireDatas = [.. _file.Weapons.Select(Weapon)],
            flightTurretDatas = [.. _file.Turrets.Select(Turret)],
            requireRocketCircle = _file.Weapons.Any(weapon => readGun(weapon.Gun).Rounds[0].Kind == nameof(BulletWarHead.ROCKET)),
            rocketCricleDistance = 600,
            hasThermalVision = _file.Thermal,
            flightModuleGuid = new FlightModuleGuid
            {
                gunGuids = [.. _file.Weapons.SelectMany(weapon => weapon.AllPoints).Select((_, i) => new VehicleModuleGuid { guid = Mount.GunGuid(i) })],
                turretGuids = [.. _file.Turrets.Select((_, i) => new VehicleModuleGuid { guid = Mount.TurretGuid(i) })]
            },
            radarData = Radar(),
            isOverrideModuleOrthographicSize = true,
            overrideModuleOrthographicSize = length * 0.65f,

            // On the lumped model the autopilot finds the trim by itself.
            causalData = { instructorMaxPitchRate = _file.Flight.Turn, noseUpAngle = _file.HasWingSections ? FlightSolver.CruiseAngle : 0, landingDuration = 12 }
        };
        if (!_file.IsHelicopter)
        {
            data.causalData.semiRealisticData = solver.Lumped();

            // Fast aircraft start higher, so that they do not run into slow ones.
            data.defaultHeight += data.defaultAirSpeed / 2;

            // An aircraft that rolls slowly would oscillate about its course if it banked as eagerly as a fighter.
            if (_file.HasWingSections)
                (data.causalData.aggressiveTurnAngle, data.causalData.aimSensitive) = (20, 4);
            return data;
        }

        // Start low: modes lift aircraft by 500 m or more, which is more than a helicopter can use.
        data.causalData.flightCausualType = eFlightCausualType.Helicopter;
        (data.drag, data.angularDrag, data.climbRateLimit) = (solver.RotorDrag, 2, _file.Flight.Climb);
        (data.defaultHeight, data.defaultAirSpeed) = (30, 30);
        return data;
    }

    private FlightFireData Weapon(WeaponFile weapon)
    {
        GunTypeFile gun = readGun(weapon.Gun);
        BeltFile belt = gun.Belt ?? throw new ContentException($"'{weapon.Gun}' needs a 'belt': how many shots each point holds, and how fast it fires.");
        var records = new GunRecords(gun, Path.GetFileName(weapon.Gun));
        BulletData[] chain = [.. gun.Rounds.Select(records.Shell)];
        bool isGun = weapon.Store == "barrel";
        BulletSndxSound sound = isGun
            ? Sounds.AircraftWeapon(gun.Calibre < 20 ? "machine-gun" : "cannon")
            : Sounds.AircraftWeapon(chain[0] is IBombType or ITorpedoType ? "release" : "rocket");
        sound.Name = $"{Path.GetFileName(weapon.Gun)}-sound";
        return new FlightFireData
        {
            weaponName = weapon.Name,
            keyType = Enum.Parse<FlightFireData.KeyType>(weapon.Trigger),
            firePoints = [.. weapon.AllPoints.Select((_, i) => $"FFPoint[{i}]")],
            bulletAssemble = new FlightBulletAssemble
            {
                Name = $"{Path.GetFileName(weapon.Gun)}-belt",
                description = string.Join(", ", gun.Rounds.Select(round => round.Name)),
                bullets = chain
            },
            capacity = belt.Shots,
            fireRate = 60 / belt.PerMinute,
            isFireTurns = !isGun,
            dispersion = isGun ? 0.25f : chain[0] is IRocketTpe or IBombType or ITorpedoType ? 0 : 0.4f,
            sndxBulletSound = sound,
            enableConvergence = weapon.Turret is null,
            hasFireCircle = weapon.Turret is not null || weapon.Trigger == nameof(FlightFireData.KeyType.Cannon),
            isInRangeFire = weapon.Turret is not null,
            inRangeFireDegree = GunnerCone
        };
    }

    private static FlightTurretData Turret(GunTurretFile turret) => new()
    {
        isWrapper = false,
        parameter = new TurretParameter
        {
            maxTurretAngle = turret.Traverse,
            UpMaxDegree = turret.Elevation.Y,
            DownMaxDegree = 0 - turret.Elevation.X,
            turretDegreesPerSecond = 90,
            gunDegreesPerSecond = 70
        }
    };

    private FlightRadarData Radar() => _file.Radar is not { } radar ? new() : new()
    {
        hasRadar = true,
        radarType = VehicleRecords.Choice<EFlightRadarType>(radar.Kind, "kind of radar"),
        maxDetectionRange = radar.Range,

        // Battles are fought at a few kilometres, and at very different heights.
        searchElevationHalfAngle = 15,
        displayRanges = [5000, 10000, 20000, radar.Range],
        hasIRST = radar.Infrared > 0,
        irstDetectionRange = radar.Infrared,
        chaffCount = radar.Chaff
    };
}
