namespace Vantrel.Core;

/// <summary>Path follower of a ground vehicle or ship: requests paths, steers along them, lets others pass, and backs out when stuck.</summary>
public sealed partial class BotPathFollower : IPathRequester, IDisposable
{
    /// <summary>Within this distance of its destination a bot has arrived.</summary>
    private const float ArrivalDistance = 0.5f;

    /// <summary>Failed searches send no answer, so a bot asks again after this many seconds.</summary>
    private const float AskAgainAfter = 3;

    /// <summary>A facing direction is stored as a point this far away, in metres.</summary>
    private const float FacingDistance = 500;

    private readonly VehicleInitSystem _owner;
    private readonly PathProfile _profile;
    private readonly BotAvoidance _avoidance;
    private FollowState _state;
    private Vector3? _goal;
    private float _askedAt;
    private float _remaining;
    private Quaternion _currentRotation;

    public BotPathFollower(VehicleInitSystem owner, PathProfile profile)
    {
        _owner = owner;
        _profile = profile;
        _avoidance = new BotAvoidance(owner);
        CurrentPosition = _lastTravelPosition = owner.GetPosition();
        _currentRotation = owner.GetRotation();
        PathBatchSystem.Instance.RegisterComponent(this);
    }

    private enum FollowState { Idle, Following, Reversing }

    /// <summary>The present control input.</summary>
    public DrivingCommand drivingCommand { get; private set; }

    /// <summary>Distance to the end of the path in metres; infinite while a new path is awaited.</summary>
    public float remainingDistance => _goal is null ? _remaining : float.PositiveInfinity;

    /// <summary>Whether the bot is to stay where it is and only turn.</summary>
    public bool isStopped { get; set; }

    /// <summary>Whether to detect that the bot is stuck. Off for bots that edge about in a fight, which would count as stuck.</summary>
    public bool stuckDetectionEnabled { get; set; } = true;

    public MovementIntent intent { get; set; }

    /// <summary>The direction in which the hull is to point.</summary>
    public Vector3 hullFacing
    {
        get => intent.facingTarget is { } target ? VectorMath.NormalizeOrZero(target - CurrentPosition) : Forward;
        set => intent = new MovementIntent(CurrentPosition + VectorMath.NormalizeOrZero(value) * FacingDistance, allowReverse: intent.allowReverse);
    }

    /// <summary>The requested end of the present path.</summary>
    public Vector3 destination { get; private set; }

    public ReadOnlySpan<Vector3> Waypoints => _waypoints.AsSpan(0, _waypointCount);
    public int PathSlot { get; set; } = -1;
    public Vector3 CurrentPosition { get; private set; }

    private int AreaMask => _owner.GetNavAreaMask();
    private Vector3 Forward => Vector3.Transform(Vector3.UnitZ, _currentRotation);

    /// <summary>Requests a path. Until it is found, the bot follows the old one.</summary>
    public void SetDestination(Vector3 target)
    {
        _goal = target;
        _askedAt = GameTime.Now;

        // The seed differs between bots, so that they spread out, and is fixed for each, so that it keeps to its path.
        uint seed = (uint)_owner.GetIndex() * 16807 + 1;
        PathProfile profile = _owner.groundType == EGroundControlType.Ship ? _profile with { shoreClearance = 2 * _owner.hitboxBounds.Extents.Z + HullClearance } : _profile;
        PathBatchSystem.Instance.Submit(this, target, profile, AreaMask, seed, urgent: _waypointCount == 0 || isStopped && Vector3.Distance(target, destination) > RejoinDistance);
    }

    /// <summary>Decides what the driver does. Called every physics step.</summary>
    public void UpdatePosition(Vector3 position)
    {
        CurrentPosition = position;
        TrackTurning(_owner.GetRotation());
        if (_goal is { } goal && GameTime.Now - _askedAt > AskAgainAfter)
            SetDestination(goal);

        _avoidance.LookFurther = IsAfloat ? CurrentSpeed * ShipWarningTime : 0;
        drivingCommand = TryLeaveDeepWater(out DrivingCommand ashore) ? ashore : _state switch
        {
            FollowState.Following => Follow(),
            FollowState.Reversing => BackOut(),
            _ => intent.facingTarget is null ? DrivingCommand.Stop : TurnInPlace(Facing(Forward))
        };
    }

    public Vector3[] AcquirePathBuffer(int count)
    {
        if (_waypoints.Length < count)
        {
            int capacity = Math.Max(count, 2 * _waypoints.Length);
            _waypoints = new Vector3[capacity];
            _cumulativeDistance = new float[capacity];
        }

        return _waypoints;
    }

    public void ApplyPathResult(Vector3 end, int count)
    {
        if (end == _goal)
            _goal = null;
        destination = end;
        _waypointCount = count;
        _currentIndex = 0;
        _state = FollowState.Following;
        for (int i = 1; i < count; i++)
            _cumulativeDistance[i] = _cumulativeDistance[i - 1] + FlatDistance(_waypoints[i - 1], _waypoints[i]);
        _remaining = _cumulativeDistance[count - 1];
    }

    /// <summary>What the driver is doing, for developers.</summary>
    public string GetDebugLabel() => $"{_state} {_remaining:F0}m{(_avoidance.Blocker is { } blocker ? $", {(_avoidance.IsBlocked ? "waits for" : "passes")} {blocker.PlayerName}" : "")}";

    public void Dispose()
    {
        _avoidance.Dispose();
        if (PathBatchSystem.IsValid)
            PathBatchSystem.Instance.UnRegisterComponent(this);
        _waypointCount = 0;
        _state = FollowState.Idle;
    }

    private DrivingCommand Follow()
    {
        Vector3 onPath = ProjectOnPath();
        _remaining = RemainingFrom(onPath);

        // Far off the path, request a new one: driving straight back may lead against the side of a bridge. Not while
        // the start is the nearest point: the vehicle has only rolled on, and returns to it.
        if (_goal is null && !IsAfloat && onPath != _waypoints[0] && FlatDistance(CurrentPosition, onPath) > StrayDistance && GameTime.Now - _askedAt > AskAgainAfter)
            SetDestination(destination);

        // Let wheeled vehicles follow the path while they brake: they stop slowly, and rolling straight on may lead off the road.
        bool shallStop = isStopped && !IsFording;
        if (shallStop && _owner.CurEngineParam.isWheelVehicle && !IsAfloat && CurrentSpeed > Crawl + BrakingMargin && _remaining > BrakingDistance)
            return Drive(FollowPath(onPath).Direction, 0);
        if (shallStop || _remaining < ArrivalDistance)
            return TurnInPlace(Facing(Forward));

        (Vector3 direction, float speed) = IsAfloat ? Navigate(onPath) : FollowPath(onPath);
        if (_avoidance.Blocker is not { } blocker)
            _waited = MathF.Max(0, _waited - GameTime.Step);
        else if (!TryPass(blocker, ref direction, ref speed))
            return TurnInPlace(Facing(direction));

        if (!stuckDetectionEnabled || IsLyingTo(direction, speed))
            ResetStuckState();
        DetectStuck();
        if (direction == Vector3.Zero)
            return DrivingCommand.Stop;
        return ShouldReverse(direction) ? ReverseAlongPath(direction) : Drive(direction, MathF.Min(speed, SpeedNearWater(Forward, CurrentSpeed)));
    }
}
