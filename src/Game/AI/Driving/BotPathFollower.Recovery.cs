namespace Vantrel.Core;

// Passing other units, and getting unstuck from obstacles that the navigation mesh does not contain.
public sealed partial class BotPathFollower
{
    /// <summary>A vehicle that covers less than this much ground in the given time is stuck. In metres and seconds.</summary>
    private const float StuckDistThreshold = 1, StuckCheckInterval = 5;

    /// <summary>Limits of backing out, in metres and seconds.</summary>
    private const float ReverseDistGoal = 8, ReverseMaxDuration = 3;

    /// <summary>Seconds that a bot waits for a unit in its way before it drives round, and before it pushes where there is no room.</summary>
    private const float BlockedTimeout = 2, PushTimeout = 8;

    /// <summary>Room between two vehicles that pass each other, besides their own width.</summary>
    private const float PassingClearance = 1.5f;

    /// <summary>From the middle of one land vehicle in a column to that of the next, in metres.</summary>
    private const float FollowingDistance = 14;

    private float _waited;
    private float _stuckTimer, _traveledDistance;
    private Vector3 _lastTravelPosition;
    private float _reverseTimer, _reverseSteer;
    private Vector3 _reverseStart;

    /// <summary>
    /// Leads the bot past the unit ahead, or lets it follow. Returns false while the bot should wait: most units move on by themselves.
    /// </summary>
    private bool TryPass(BaseInitSystem blocker, ref Vector3 direction, ref float speed)
    {
        Vector3 offset = VectorMath.Horizontal(blocker.GetPosition() - CurrentPosition);
        var right = new Vector3(direction.Z, 0, -direction.X);
        float lateral = Vector3.Dot(offset, right);
        float overhang = BotAvoidance.OverhangOf(_owner) + BotAvoidance.OverhangOf(blocker);
        float clearance = 2 * _profile.vehicleRadius + PassingClearance + overhang;
        if (MathF.Abs(lateral) >= clearance)
            return true;

        // If the unit ahead drives in the same direction, follow it.
        float pace = Vector3.Dot(blocker.GetVelocity(), direction);
        if (pace > Crawl)
        {
            speed = MathF.Min(speed, pace * offset.Length() / (FollowingDistance + 2 * overhang + _avoidance.LookFurther / 2));
            return true;
        }

        _waited += GameTime.Step;
        if (_avoidance.IsBlocked && _waited < BlockedTimeout)
            return false;

        // Keep to the right if two vehicles meet head-on, so that they do not choose the same side.
        int side = lateral > 0 && !_avoidance.IsMutualBlock ? -1 : 1;
        if (!TryAim(side, out Vector3 past) && !TryAim(-side, out past))
            return !_avoidance.IsBlocked || _waited > PushTimeout;

        direction = past;
        return true;

        bool TryAim(int side, out Vector3 aim)
        {
            Vector3 beside = CurrentPosition + offset + right * (side * clearance);
            aim = FlatDirection(beside - CurrentPosition);
            return NavMeshGraph.Instance is { } graph && graph.FindNearestTriangle(beside, _profile.vehicleRadius, areaMask: AreaMask) >= 0 &&
                !graph.IsBadGround(beside + right * (side * _profile.vehicleRadius), AreaMask);
        }
    }

    private void DetectStuck()
    {
        // A vehicle that waits for the start or for a new track is not stuck, and must not begin by backing away.
        if (_owner.vehicleComponents.vehicleController is { CanDrive: false })
            ResetStuckState();

        _traveledDistance += Vector3.Distance(_lastTravelPosition, CurrentPosition);
        _lastTravelPosition = CurrentPosition;
        _stuckTimer += GameTime.Step;
        if (_stuckTimer < StuckCheckInterval)
            return;

        if (_traveledDistance < StuckDistThreshold)
        {
            _state = FollowState.Reversing;
            _reverseTimer = ReverseMaxDuration;
            _reverseStart = CurrentPosition;
            Vector3 next = _waypoints[Math.Min(_currentIndex + 1, _waypointCount - 1)] - CurrentPosition;
            _reverseSteer = SteerAstern(Math.Clamp(Vector3.Dot(next, Vector3.Transform(Vector3.UnitX, _currentRotation)) * 0.3f, -0.5f, 0.5f));
        }

        ResetStuckState();
    }

    private DrivingCommand BackOut()
    {
        _reverseTimer -= GameTime.Step;
        if (_reverseTimer > 0 && Vector3.Distance(_reverseStart, CurrentPosition) <= ReverseDistGoal && !IsBadGroundAt(-Forward * SternLook))
            return new DrivingCommand(-1, _reverseSteer);

        ResetStuckState();
        _state = FollowState.Following;
        SetDestination(_goal ?? destination);
        return DrivingCommand.Stop;
    }

    private void ResetStuckState()
    {
        _stuckTimer = _traveledDistance = 0;
        _lastTravelPosition = CurrentPosition;
    }
}
