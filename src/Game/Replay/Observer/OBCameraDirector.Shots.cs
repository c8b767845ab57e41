/*
 * Decides which shot comes next, and where the camera should stand and look for it.
 * PickVehicleShot draws by WeightOf and PickHotspotShot by number; both store the result through
 * RecordShot, whose memory makes repeats rarer. The movement code then asks GetDesiredPose for the
 * goal, placed around the hotspot or the smoothed vehicle and lifted out of the ground, and
 * TargetFov for the field of view. A vehicle must be set as the target before its shot is picked,
 * since the weights depend on it.
 */
namespace Vantrel.Core.OB;

// The shots: their poses, and the choice of the next one.
public sealed partial class OBCameraDirector
{
    /// <summary>The last four show a hotspot, the others a vehicle.</summary>
    public enum ShotType
    {
        /// <summary>
        /// The numbers matter: a vehicle shot's number is its index in VehicleShots, and values up
        /// to TurretLevel are treated as vehicle shots.
        /// </summary>
        Chase = 0, CloseFollow = 1, HighChase = 2, SideTrack = 3, Overhead = 4, Flyby = 5, FrontHero = 6, QuarterRear = 7, TurretLevel = 8,
        /// <summary>
        /// PickHotspotShot draws a number from this range, so it must have no gaps.
        /// </summary>
        HotspotOverview = 9, HotspotAngle = 10, HotspotSweep = 11, HotspotEdge = 12
    }

    private const float DefaultFov = 60;

    /// <summary>In degrees.</summary>
    private const float FovSpeedBoost = 5, FovCombatTighten = -5;

    /// <summary>In radians a second.</summary>
    private const float HotspotSweepSpeed = 0.15f;

    private const int RecentShotMemory = 4;
    private const float RecentShotFactor = 0.4f;

    /// <summary>Shots of a vehicle, in the order in which the player steps through them. Weights are frequencies, outside and in combat.</summary>
    private static readonly (ShotType Type, float Fov, float Weight, float CombatWeight)[] VehicleShots =
    [
        (ShotType.Chase, 60, 3, 3), (ShotType.CloseFollow, 50, 2, 3.6f), (ShotType.HighChase, 55, 2, 2.6f), (ShotType.SideTrack, 55, 1.5f, 1.95f),
        (ShotType.Overhead, 70, 1.5f, 0.75f), (ShotType.Flyby, 65, 1.5f, 1.5f), (ShotType.FrontHero, 50, 2, 1.4f), (ShotType.QuarterRear, 55, 2, 3),
        (ShotType.TurretLevel, 45, 1.5f, 2.25f)
    ];

    /// <summary>
    /// Must stay below VehicleShots, as static fields are initialised in textual order.
    /// </summary>
    private static readonly ShotType[] VehicleShotCandidates = [.. VehicleShots.Select(static shot => shot.Type)];

    private readonly List<ShotType> _recentShots = [];
    private float _flybySide = 1;
    private float _hotspotAngleSeed;

    public static string GetShotDisplayName(ShotType shot) => LocalizationManager.Get(Enum.IsDefined(shot) ? $"Observer{shot}" : "Unknown");

    /// <summary>
    /// For a vehicle, speed adds up to 5 degrees and combat takes 5 off: Chase at 7.5 m/s in combat
    /// gives 60 + 2.5 - 5 = 57.5.
    /// </summary>
    private float TargetFov
    {
        get
        {
            float fov = CurrentShot switch
            {
                ShotType.HotspotOverview => 70,
                ShotType.HotspotSweep => 65,
                ShotType.HotspotEdge => 55,
                <= ShotType.TurretLevel => VehicleShots[(int)CurrentShot].Fov,
                _ => DefaultFov
            };
            if (_targetMode == TargetMode.Hotspot || CurrentTarget is not { } target)
                return fov;
            return fov + SpeedFactor * FovSpeedBoost + (GetInterest(target) > CombatActiveThreshold ? FovCombatTighten : 0);
        }
    }

    /// <summary>
    /// Only for vehicle shots, as the number serves as an index. Each occurrence in the memory
    /// multiplies by 0.4: Chase above 12 m/s, twice in the memory, gets 3.9 * 0.4 * 0.4 = 0.624.
    /// </summary>
    internal float WeightOf(ShotType shot)
    {
        (_, _, float usual, float combat) = VehicleShots[(int)shot];
        float weight = CurrentTarget is { } target && GetInterest(target) > CombatActiveThreshold ? combat : usual;
        // The fixed values for Chase and Flyby also replace the combat weight; the other cases
        // scale it. From 3 to 12 m/s nothing changes.
        weight = (shot, _targetSpeed) switch
        {
            (ShotType.Chase, > SpeedHigh) => 3.9f,
            (ShotType.Flyby, > SpeedHigh) => 3,
            (ShotType.FrontHero, > SpeedHigh) => weight * 1.8f,
            (ShotType.SideTrack, > SpeedHigh) => weight * 1.5f,
            (ShotType.Overhead, > SpeedHigh) => weight * 0.6f,
            (ShotType.TurretLevel, > SpeedHigh) => weight * 0.5f,
            (ShotType.Flyby, < SpeedLow) => 0.6f,
            (ShotType.FrontHero, < SpeedLow) => weight * 0.5f,
            (ShotType.QuarterRear or ShotType.CloseFollow, < SpeedLow) => weight * 1.5f,
            (ShotType.TurretLevel, < SpeedLow) => weight * 2,
            _ => weight
        };
        return weight * MathF.Pow(RecentShotFactor, _recentShots.Count(recent => recent == shot));
    }

    private void PickVehicleShot()
    {
        // With a total of 17 and a drawn value of 0.25, rest is 4.25. Chase takes 3 and
        // CloseFollow 2, which brings rest below 0, so CloseFollow is chosen. If rest never gets
        // below 0, the last shot is used.
        float rest = Rand.Cosmetic.Value() * VehicleShotCandidates.Sum(WeightOf);
        int index = Array.FindIndex(VehicleShotCandidates, shot => (rest -= WeightOf(shot)) < 0);
        RecordShot(index < 0 ? ShotType.TurretLevel : VehicleShotCandidates[index]);
    }

    private void PickHotspotShot()
    {
        var shot = (ShotType)Rand.Cosmetic.Range((int)ShotType.HotspotOverview, (int)ShotType.HotspotEdge + 1);
        // A shot that is still in the memory gives way to a fixed substitute. That one isn't
        // checked again, so there is a result even if all four are in the memory.
        RecordShot(!_recentShots.Contains(shot) ? shot : shot switch
        {
            ShotType.HotspotOverview => ShotType.HotspotSweep,
            ShotType.HotspotAngle => ShotType.HotspotEdge,
            ShotType.HotspotSweep => ShotType.HotspotAngle,
            _ => ShotType.HotspotOverview
        });
    }

    private void RecordShot(ShotType shot)
    {
        CurrentShot = shot;
        _recentShots.Add(shot);
        if (_recentShots.Count > RecentShotMemory)
            _recentShots.RemoveAt(0);
    }

    /// <summary>Position and target of the present shot.</summary>
    private (Vector3 Eye, Vector3 Look) GetDesiredPose()
    {
        (Vector3 Eye, Vector3 Look) pose = _currentHotspot is { } hotspot ? GetHotspotPose(hotspot) :
            CurrentTarget is { } vehicle ? GetVehiclePose(vehicle) : (_position, _position + Vector3.UnitZ);

        // Keep the camera above hills and, for a hotspot, above houses. If a house hides a vehicle, the director looks for another shot.
        const float clearance = 2, probeHeight = 500;
        QueryParameters solid = _currentHotspot is null ? 1 << SceneLayers.TerrainLayer : SceneLayers.NonWaterEnvironmentMasks;
        // The ray ends 2 m below the eye, so it also finds ground just beneath it. With the eye at
        // 11 and the ground at 10, the eye rises to 12.
        bool isBuried = Physics.Raycast(pose.Eye + Vector3.UnitY * probeHeight, -Vector3.UnitY, out RayHit ground, probeHeight + clearance, solid);
        return isBuried ? (pose.Eye with { Y = ground.Point.Y + clearance }, pose.Look) : pose;
    }

    private (Vector3 Eye, Vector3 Look) GetVehiclePose(BaseInitSystem vehicle)
    {
        // SmoothTarget must run before _smoothedFwd is read, because it turns that vector too. The
        // heading is horizontal, so its cross product with up can't be zero.
        Vector3 position = SmoothTarget(vehicle), forward = _smoothedFwd, up = Vector3.UnitY, right = Vector3.Normalize(Vector3.Cross(up, forward));
        // Chase stands 30 m behind a slow vehicle and 42 m behind a fast one.
        float far = 1 + 0.4f * SpeedFactor;
        Vector3 ahead = forward * (6 * SpeedFactor);
        return CurrentShot switch
        {
            ShotType.CloseFollow => (position - 15 * far * forward + 6 * up, position + ahead + 2 * up),
            ShotType.HighChase => (position - 25 * far * forward + 14 * up, position + ahead + 2 * up),
            ShotType.SideTrack => (position + 20 * far * right + 8 * up - 5 * forward, position + 0.5f * ahead + 2 * up),
            ShotType.Overhead => (position + 55 * up - 15 * far * forward, position + 0.3f * ahead),
            ShotType.Flyby => (position + 25 * _flybySide * right + 8 * up + 10 * far * forward, position + 2 * up),
            ShotType.FrontHero => (position + 25 * far * forward + 7 * up, position + 2 * up),
            ShotType.QuarterRear => (position - 20 * far * forward + 15 * right + 8 * up, position + 0.5f * ahead + 2 * up),
            ShotType.TurretLevel => (position + 12 * right + 4 * up, position + 0.3f * ahead + 2 * up),
            _ => (position - 30 * far * forward + 10 * up, position + ahead + 2 * up)
        };
    }

    private (Vector3 Eye, Vector3 Look) GetHotspotPose(Hotspot hotspot)
    {
        float radius = MathF.Max(hotspot.Radius, HotspotRadius);
        (Vector3 middle, Vector3 up) = (hotspot.Center, Vector3.UnitY);
        // HotspotSweep circles with the dwell timer: 10 s give 1.5 rad, about 86 degrees.
        // BeginTransition resets the timer, so the circle starts at the seed angle.
        return CurrentShot switch
        {
            ShotType.HotspotAngle => (middle + 0.8f * radius * Towards(_hotspotAngleSeed) + (0.3f * radius + 30) * up, middle + 2 * up),
            ShotType.HotspotSweep => (middle + (0.7f * radius + 20) * Towards(_hotspotAngleSeed + HotspotSweepSpeed * _dwellTimer) + (0.25f * radius + 25) * up, middle + 2 * up),
            ShotType.HotspotEdge => (middle + (radius + 30) * Towards(_hotspotAngleSeed) + 12 * up, middle + 3 * up),
            _ => (middle + new Vector3(0.3f * radius, 0.5f * radius + 60, 0.3f * radius), middle + 2 * up)
        };

        // Horizontal unit vector: angle 0 points along X, a quarter turn along Z.
        static Vector3 Towards(float angle) => new(MathF.Cos(angle), 0, MathF.Sin(angle));
    }
}
