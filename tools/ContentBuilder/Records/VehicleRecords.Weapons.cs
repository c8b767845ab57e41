/*
 * Builds the weapon side of a vehicle's numbers: guns, turrets, the hull's help in aiming, radar
 * and the exploding load. Gun and Turret take the same mount number and look it up in AllMounts,
 * so both records of a mount describe the same gun. Several features belong to mount 0 alone, such
 * as sight, scripts, turret sound and hull action. Gun data comes through RecordsOf, which reads a
 * gun file on first use.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Records of guns and their drives. Mounts count from the main one, which is 0.
public sealed partial class VehicleRecords
{
    /// <summary>
    /// Keyed by the gun's reference as the vehicle writes it. Mounts with the same gun, and the
    /// machine gun, share one GunRecords within this vehicle.
    /// </summary>
    private readonly Dictionary<string, GunRecords> _guns = [];

    /// <summary>
    /// The fire systems and the guid lists are all made from this sequence, so entry 0 of each
    /// belongs to mount 1. Without further mounts it is empty.
    /// </summary>
    private IEnumerable<int> FurtherMounts => Enumerable.Range(1, file.Mounts.Length);

    private GunRecords RecordsOf(string gun) => _guns.TryGetValue(gun, out GunRecords? known) ? known : _guns[gun] = new GunRecords(readGun(gun), Path.GetFileName(gun));

    private TankFireParameter Gun(int mount)
    {
        GunFile gun = file.AllMounts[mount].Gun;
        // Only racks assigned to this mount count: racks of 20 and 12 rounds give 32, and no rack
        // gives 0.
        TankFireParameter record = RecordsOf(gun.Ref).Make(file.Racks.Where(rack => rack.Mount == mount).Sum(rack => rack.Rounds));
        record.isFireDymIfExtraTurret = mount > 0;
        if (mount == 0)
            record.vehicleLuaBehaviors = BehaviorsOn("gun");
        record.buffRefs = [.. Restrictions(gun).Select(Refer)];
        // The year sets the strongest zoom: 5 before 1950, 8 from 1950 to 1974, and 12 from 1975.
        if (mount == 0)
            record.zoomProfileData = new ZoomProfileData { Name = "sight", minRatio = 2.5f, maxRatio = file.Year >= 1975 ? 12 : file.Year >= 1950 ? 8 : 5 };
        // This test must precede the others, because one further gun that takes turns also draws
        // the main gun into the group, whatever the main gun's own trigger says.
        if (gun.Trigger == "turns" || mount == 0 && file.Mounts.Any(other => other.Gun.Trigger == "turns"))
        {
            record.isEnableFireGroup = true;
            // The mount number serves as priority, so with two guns taking turns the main one has
            // 0 and the other 1.
            record.fireGroupParm = new TankFireFireGroupParameter { groupID = 1, priority = mount, fireMinDelay = 0.6f };
        }
        else if (gun.Trigger == "main")
        {
            // Give the gun a separate fire button, so that by default it does not fire together with the machine guns.
            record.canFireIfMainClick = record.isInRangeFire = record.isEnableSeparateFireButton = true;
        }
        else if (gun.Trigger is { } key)
        {
            record.isEnableSeparateFireButton = true;
            record.separateFireType = ESeparateFireType.Rocket;
            // Any other trigger must be the exact name of a short key; otherwise Choice stops the
            // build with a message listing the known names.
            record.separateFireShortKeyType = Choice<ESeparateFireShortKeyType>(key, "trigger besides main and turns");
        }
        else
        {
            // A player's further guns fire only while they point at the aim.
            record.isInRangeFire = mount > 0;
        }

        return record;

        static AbstractTankFireBuffCasterSafeRef Refer(AbstractTankFireBuffCaster buff)
        {
            var reference = new AbstractTankFireBuffCasterSafeRef();
            reference.SetValue(buff);
            return reference;
        }
    }

    /// <summary>
    /// The restrictions add up: a gun that must stand still and has a loading angle yields two
    /// buffs, and a gun with none yields an empty list.
    /// </summary>
    private static IEnumerable<AbstractTankFireBuffCaster> Restrictions(GunFile gun)
    {
        if (gun.Standing)
            yield return new TankFireStationaryRestrictionBuff();
        if (gun.LoadingAngle is { } angle)
            yield return new TankFireSpecificAngleReloadBuff { hasDelay = true, delay = 0.6f, hasSpecificElevationAngle = true, specificElevationAngle = angle };
        if (gun.LoadingPose is { } pose)
        {
            // Unlike the plain loading angle, a pose also fixes the traverse and locks it. X is
            // the traverse angle and Y the elevation.
            yield return new TankFireSpecificAngleReloadBuff
            {
                hasDelay = true,
                delay = 1.5f,
                isTraverseLocked = true,
                hasSpecificTraverseAngle = true,
                specificTraverseAngle = pose.X,
                hasSpecificElevationAngle = true,
                specificElevationAngle = pose.Y
            };
        }
    }

    private TurretParameter Turret(int number)
    {
        // The stabiliser's lead over the drives in degrees, and its speed in degrees a second.
        const float lead = 5, leadSpeed = 40;
        MountFile mount = file.AllMounts[number];
        GunFile gun = mount.Gun;
        // A speed in the gun's file overrides the balance formula, which treats a mount without a
        // turret as a casemate.
        float speed = gun.Speed ?? Balance.TurretSpeed(file.Mass, file.Year, isCasemate: mount.Turret is null);
        // Traverse holds a negative limit in X and a positive one in Y: (-10, 15) gives a maximum
        // angle of 15, and no traverse means a full circle. Elevation.X is negated, so -8 becomes
        // a depression of 8. Stabiliser 1 steadies the gun vertically, 2 in both directions.
        return new TurretParameter
        {
            vehicleLuaBehaviors = number == 0 ? BehaviorsOn("turret") : [],
            isNonSymmetricTurret = gun.Traverse is not null,
            maxTurretAngle = gun.Traverse is { } arc ? Max(arc.Y, -arc.X) : 180,
            maxTurretPositiveAngle = gun.Traverse?.Y ?? 180,
            maxTurretNegativeAngle = gun.Traverse?.X ?? -180,
            UpMaxDegree = gun.Elevation.Y,
            DownMaxDegree = 0 - gun.Elevation.X,   // a mere minus would turn 0 into "-0"
            turretDegreesPerSecond = speed,
            gunDegreesPerSecond = speed * 0.6f,
            isVerticalStabilizer = gun.Stabiliser >= 1,
            verticalStabilizerSpeed = leadSpeed,
            verticalStabilizerElevationAngle = lead,
            verticalStabilizerDepressionAngle = lead,
            isHorizontalStabilizer = gun.Stabiliser >= 2,
            horizontalStabilizerSpeed = leadSpeed,
            horizontalStabilizerAngle = lead,
            actionData = number == 0 ? HullAction() : null,
            isEnableTurretSound = number == 0
        };
    }

    /// <summary>How the hull helps to lay the main gun.</summary>
    private TurretActionData? HullAction() =>
        Class == VehicleType.SPG ? new SPGTurretAction { Name = "artillery", maxDistance = Balance.ArtilleryRange } :
        file.Gun.Tilts ? new StrvTurretAction { Name = "suspension", attackingSuspension = 0.3f, wheelElevateClamp = 0.28f } :
        file.Turret is null ? new TDTurretAction { Name = "casemate" } : null;

    /// <summary>Half the height of the flattest radar beam, in degrees.</summary>
    private const float LowestBeam = 30;

    /// <summary>
    /// Ranges are fractions of the radar's own: 16000 displays 2000, 4000, 8000 and 16000, with
    /// 8000 as the ACM range. A gun that elevates to 85 widens the beam to 85, while one that stops
    /// at 20 leaves it at 30.
    /// </summary>
    private GroundAARadarData Radar() => file.Radar is not { } radar ? new() : new()
    {
        hasRadar = true,
        maxDetectionRange = radar.Range,

        // The beam reaches at least as high as the gun.
        searchElevationHalfAngle = Max(LowestBeam, file.Gun.Elevation.Y),
        trackConeHalfAngle = Max(LowestBeam, file.Gun.Elevation.Y),
        acmMaxRange = radar.Range / 2,
        displayRanges = [radar.Range / 8, radar.Range / 4, radar.Range / 2, radar.Range],
        isFullRotation = radar.Turning,
        fullRotationRate = Balance.RadarSweep,
        detectGroundTargets = radar.Ground,
        chaffCount = radar.Chaff
    };

    /// <summary>
    /// Numbers calls this only if Bursts is above zero; that value determines the charge.
    /// </summary>
    private VehicleSelfExplosionTextParameter Load() => new()
    {
        explosionPath = ModelReferences.LoadPoint,
        explosionParam = new VehicleSelfExplosionParameter { explosionData = GunRecords.Charge(file.Bursts), canTriggerOnExplode = true }
    };
}
