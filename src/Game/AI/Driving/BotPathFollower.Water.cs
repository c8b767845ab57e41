namespace Vantrel.Core;

// Vehicles that cannot swim avoid deep water, and get out of it before anything else.
public sealed partial class BotPathFollower
{
    /// <summary>Vehicles that cannot swim drive through water up to this depth, in metres.</summary>
    private const float WadingDepth = 1;

    /// <summary>Search radius for a bank, and how far beyond its edge the vehicle drives. In metres.</summary>
    private const float BankRange = 150, Inland = 8;

    /// <summary>A vehicle that backs checks for water this far behind its centre, in metres.</summary>
    private const float SternLook = 5;

    /// <summary>If the bank is at more than this angle from the nose, in degrees, the vehicle backs towards it, which is quicker.</summary>
    private const float BackToBankAngle = 120;

    /// <summary>The point on land that a vehicle in deep water makes for, or null.</summary>
    private Vector3? _bank;
    private bool _isBackingToBank;

    /// <summary>Whether the vehicle is in a ford, where it must not stop: wheeled ones that turn there would roll into deep water.</summary>
    private bool IsFording => CurrentPosition.Y < NavMeshGraph.Instance?.WaterLevel && !_owner.HasWayPointType(ESpaceType.OnWater);

    private bool IsBadGroundAt(Vector3 offset) =>
        NavMeshGraph.Instance is { } graph && (graph.IsBadGround(CurrentPosition + offset, AreaMask) || WadesTooDeepAt(offset, graph.WaterLevel));

    /// <summary>
    /// Whether a wading vehicle would get too deep at this offset. The mesh has only a rough edge of the shallows, so the bed itself is
    /// probed.
    /// </summary>
    private bool WadesTooDeepAt(Vector3 offset, float waterLevel)
    {
        const float above = 5;
        return CurrentPosition.Y < waterLevel && !_owner.HasWayPointType(ESpaceType.OnWater) &&
            !Physics.Raycast((CurrentPosition + offset) with { Y = waterLevel + above }, -Vector3.UnitY, out _, above + WadingDepth, SceneLayers.NonWaterEnvironmentMasks);
    }

    /// <summary>The speed at which the vehicle can still stop before the water ahead, whatever the path says.</summary>
    private float SpeedNearWater(Vector3 heading, float speed)
    {
        const float step = 3, nearLevel = 10;
        if (IsAfloat || NavMeshGraph.Instance is not { } graph || CurrentPosition.Y > graph.WaterLevel + nearLevel)
            return float.PositiveInfinity;

        float stoppingDistance = 2 * step + speed * speed / (2 * Deceleration);
        for (float ahead = step; ahead <= stoppingDistance; ahead += step)
        {
            if (IsBadGroundAt(FlatDirection(heading) * ahead))
                return MathF.Sqrt(Deceleration * (ahead - step));
        }

        return float.PositiveInfinity;
    }

    /// <summary>
    /// Whether a wheeled vehicle would get into water if it turned about, since it swings out ahead. On a bridge, it drives
    /// backwards instead.
    /// </summary>
    private bool WouldSwingIntoWater(Vector3 direction)
    {
        const float step = 4, swing = 16;
        if (!_owner.CurEngineParam.isWheelVehicle)
            return false;

        Vector3 lateral = Vector3.Transform(Forward, Turn.Euler(0, MathF.CopySign(90, AngleTo(direction)), 0)) * step;
        for (float ahead = 0; ahead <= swing; ahead += step)
        {
            if (IsBadGroundAt(lateral + Forward * ahead))
                return true;
        }

        return false;
    }

    /// <summary>Near water, applies full power against the motion: on steep banks, brakes alone do not hold.</summary>
    private bool TryBrake(float speed, out DrivingCommand command)
    {
        // A vehicle that stands in the shallows, facing deep water, would slowly creep into it.
        bool isWading = CurrentPosition.Y < NavMeshGraph.Instance?.WaterLevel - WadingDepth / 4 && !IsAfloat;
        if (isWading && MathF.Abs(speed) <= Crawl && IsBadGroundAt(Forward * SternLook) && !IsBadGroundAt(-Forward * SternLook))
        {
            command = new DrivingCommand(-1, 0);
            return true;
        }

        Vector3 heading = Forward * MathF.Sign(speed);
        command = new DrivingCommand(-MathF.Sign(speed), 0);
        speed = MathF.Abs(speed);
        return speed > Crawl && float.IsFinite(SpeedNearWater(heading, speed + 2 * BrakingMargin));
    }

    private bool TryLeaveDeepWater(out DrivingCommand command)
    {
        command = default;
        float depth = (NavMeshGraph.Instance?.WaterLevel ?? float.NegativeInfinity) - CurrentPosition.Y;
        if (_bank is null && depth > WadingDepth && !_owner.HasWayPointType(ESpaceType.OnWater))
            ChooseBank(NavMeshGraph.Instance!);
        if (_bank is not { } bank)
            return false;

        if (depth < WadingDepth / 2 || depth < WadingDepth && FlatDistance(CurrentPosition, bank) < Inland / 2)
        {
            // Requests a new path: the old one probably led into the water.
            _bank = null;
            ResetStuckState();
            if (_state != FollowState.Idle)
            {
                _state = FollowState.Idle;
                _waypointCount = 0;
                SetDestination(_goal ?? destination);
            }

            return false;
        }

        Vector3 direction = FlatDirection(bank - CurrentPosition);
        command = _isBackingToBank ? new DrivingCommand(-1, SteerAstern(Math.Clamp(AngleTo(-direction) / 30, -1, 1))) : Drive(direction, TopSpeed);
        return true;
    }

    /// <summary>Takes the nearest shore, where the mesh leads from water to land: there the bank can be climbed.</summary>
    private void ChooseBank(NavMeshGraph graph)
    {
        if (graph.FindShore(CurrentPosition, BankRange, out Vector3 shore, AreaMask) >= BankRange)
            return;

        // The mesh is coarse, and may count the vehicle's position as land. Then the land is in the direction away from the shore line.
        Vector3 direction = FlatDirection(shore - CurrentPosition) * (graph.IsOnMesh(CurrentPosition, AreaMask) ? -1 : 1);
        _bank = shore + direction * Inland;
        _isBackingToBank = MathF.Abs(AngleTo(direction)) > BackToBankAngle;
    }
}
