namespace Vantrel.Core;

// Driving afloat. The hull is turned slowly towards the wanted course, without the rudder.
public sealed partial class BotPathFollower
{
    /// <summary>In degrees a second.</summary>
    private const float ShipTurnRate = 5;

    /// <summary>Expected deceleration with the engines astern, in m/s².</summary>
    private const float ShipDeceleration = 0.8f;

    /// <summary>Controller gains: fraction of the top engine speed for each missing m/s, and throttle for each missing fraction.</summary>
    private const float RevolutionsGain = 0.3f, TelegraphGain = 20;

    /// <summary>A boat that is more than this many degrees off its course is still turning.</summary>
    private const float OnCourse = 10;

    /// <summary>Look-ahead to the point steered at, in metres and in seconds.</summary>
    private const float ShipLookAhead = 25, ShipLookTime = 3;

    /// <summary>In seconds: the faster a boat, the farther ahead it looks for other hulls.</summary>
    private const float ShipWarningTime = 10;

    /// <summary>Boats avoid water shallower than this, with this clearance at bow and sides. In metres.</summary>
    private const float SafeDepth = 2.5f, HullClearance = 6;

    /// <summary>Range in metres, and interval in seconds, of the search for shallows.</summary>
    private const float ProbeRange = 300, SoundingInterval = 0.4f;

    /// <summary>A course is good enough if it is clear for this many metres.</summary>
    private const float ClearCourse = 70;

    /// <summary>Courses that a boat tries in order to get round shallows, in degrees from its path.</summary>
    private static readonly float[] Detours = [0, 15, -15, 30, -30, 50, -50, 75, -75, 105, -105];

    private float _lastProbeTime = float.NegativeInfinity;
    private float _detour, _clearAhead = ProbeRange;

    private bool IsAfloat => _owner.vehicleComponents.multiInputWrapper!.isShipControllerActive.Get();
    private float ShipTopSpeed => _owner.vehicleTextData!.ShipControllerParameter.Engine.maxSpeedInKnots / ShipSimComponent.KnotsPerMetreASecond;

    /// <summary>Whether the boat is slow on purpose. If it counted as stuck, it might back into the shore.</summary>
    private bool IsLyingTo(Vector3 direction, float speed) => IsAfloat && (speed < Crawl || MathF.Abs(AngleTo(direction)) > OnCourse);

    /// <summary>Returns a boat's course and speed. Boats stop slowly, so they brake long before bends, shallows and the end of the path.</summary>
    private (Vector3 Direction, float Speed) Navigate(Vector3 onPath)
    {
        Vector3 offset = VectorMath.Horizontal(GetPointAhead(onPath, ShipLookAhead + CurrentSpeed * ShipLookTime) - CurrentPosition);
        Vector3 direction = FlatDirection(offset);

        // Amphibious vehicles do not avoid shallows, since they are meant to reach the shore.
        if (_owner.groundType != EGroundControlType.Ship)
            return (direction, ShipTopSpeed);

        if (GameTime.Now - _lastProbeTime > SoundingInterval)
            ChooseClearHeading(direction);
        direction = Vector3.Transform(direction, Turn.Euler(0, _detour, 0));

        float bend = Math.Clamp(MathF.Abs(AngleTo(direction)), 1, 90);
        float inBend = offset.Length() / (2 * MathF.Sin(bend * Turn.ToRadians)) * ShipTurnRate * Turn.ToRadians;
        float toStop = MathF.Sqrt(2 * ShipDeceleration * MathF.Min(_remaining, _clearAhead));
        return (direction, MathF.Min(ShipTopSpeed, MathF.Min(inBend, toStop)));
    }

    /// <summary>
    /// Paths may lead too close to the shore. Finds the course nearest to the path that a
    /// boat has room for, by feeler rays.
    /// </summary>
    private void ChooseClearHeading(Vector3 direction)
    {
        _lastProbeTime = GameTime.Now;
        if (DepthAt(CurrentPosition) < SafeDepth)
        {
            LeaveShallows(direction);
            return;
        }

        _clearAhead = GetClearDistance(FlatDirection(Forward), ProbeRange);
        float enough = MathF.Min(ClearCourse, _remaining), best = -1;
        foreach (float detour in Detours)
        {
            float clear = GetClearDistance(Vector3.Transform(direction, Turn.Euler(0, detour, 0)), enough);
            if (clear > best)
                (best, _detour) = (clear, detour);
            if (clear >= enough)
                break;
        }
    }

    /// <summary>
    /// Gets the boat out of shallows, where feeler rays would begin in the ground and find nothing. It heads for the
    /// deepest water nearby.
    /// </summary>
    private void LeaveShallows(Vector3 direction)
    {
        const float step = 30;
        float bowDistance = _owner.hitboxBounds.Extents.Z + HullClearance, deepest = float.NegativeInfinity;
        for (float detour = -180; detour < 180; detour += step)
        {
            float depth = DepthAt(CurrentPosition + Vector3.Transform(direction, Turn.Euler(0, detour, 0)) * (2 * bowDistance));
            if (depth > deepest)
                (deepest, _detour) = (depth, detour);
        }

        _clearAhead = DepthAt(CurrentPosition + FlatDirection(Forward) * bowDistance) > DepthAt(CurrentPosition) ? bowDistance : 0;
    }

    /// <summary>Depth of the water in metres; negative on land.</summary>
    private static float DepthAt(Vector3 position)
    {
        const float range = 100;
        Vector3 above = position with { Y = OceanManager.Instance.GetSeaLevel() + range };
        return Physics.Raycast(above, -Vector3.UnitY, out RayHit bed, 2 * range, 1 << SceneLayers.TerrainLayer) ? bed.Distance - range : range;
    }

    /// <summary>Free distance ahead of the bow in a direction: the shortest of three feeler rays, in the middle and at both sides.</summary>
    private float GetClearDistance(Vector3 direction, float range)
    {
        Vector3 hull = _owner.hitboxBounds.Extents, keel = CurrentPosition with { Y = OceanManager.Instance.GetSeaLevel() - SafeDepth };
        Vector3 abeam = new Vector3(direction.Z, 0, -direction.X) * (hull.X + HullClearance);
        float bow = hull.Z + HullClearance, clear = range;
        for (int side = -1; side <= 1; side++)
        {
            if (Physics.Raycast(keel + abeam * side, direction, out RayHit shallows, bow + range, new QueryParameters { LayerMask = SceneLayers.NonWaterEnvironmentMasks | 1 << SceneLayers.AirWallLayer }))
                clear = MathF.Min(clear, shallows.Distance - bow);
        }

        return MathF.Max(clear, 0);
    }

    private DrivingCommand ComputeNavyCommand(Vector3 direction, float targetSpeed)
    {
        float error = AngleTo(direction), most = ShipTurnRate * GameTime.Step;

        // Turns the hull about the vertical axis only, so that a holed hull keeps its list.
        RigidBody hull = _owner.GetRigidbody()!;
        if (_owner.vehicleComponents.vehicleController!.CanDrive && MathF.Abs(error) > 1e-2f)
            hull.MoveRotation(Quaternion.Normalize(Turn.Euler(0, Math.Clamp(error, -most, most), 0) * hull.Rotation));

        // The throttle only raises or lowers the engine speed. The wanted engine speed also stops a boat that goes astern.
        float speed = targetSpeed * (MathF.Cos(error * Turn.ToRadians) + 1) / 2, missing = speed - Vector3.Dot(hull.Velocity, Forward);
        float wanted = Math.Clamp(speed / ShipTopSpeed + missing * RevolutionsGain, -1, 1);
        ShipSimComponent engine = ((ShipController)_owner.vehicleComponents.vehicleController).GetShipSim()!;
        return new DrivingCommand(Math.Clamp((wanted - MathF.CopySign(engine.GetRpmRatio(), engine.currentRPM)) * TelegraphGain, -1, 1), 0);
    }
}
