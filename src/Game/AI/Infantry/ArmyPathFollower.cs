namespace Vantrel.Core.FPS;

/// <summary>Path follower of a soldier: requests paths again and again, and returns the direction to walk in.</summary>
public sealed class ArmyPathFollower : IPathRequester, IDisposable
{
    private const float RecalcInterval = 1.5f;

    /// <summary>Arrival radius in metres: of a waypoint on the way, and of the last one.</summary>
    private const float WaypointAdvanceThreshold = 1.5f, ArrivalDistance = 0.1f;
    private const int InitialCapacity = 32;

    /// <summary>The areas that soldiers walk on. They do not swim, and on the bed of a river they would be out of sight.</summary>
    public const int Areas = 1 << NavArea.Walkable;

    private readonly BaseInitSystem _owner;
    private readonly uint _randomSeed;
    private Vector3[] _waypoints = new Vector3[InitialCapacity];

    /// <summary>Distance along the path to each waypoint.</summary>
    private float[] _cumulativeDistance = new float[InitialCapacity];
    private float _recalcTimer;

    public ArmyPathFollower(BaseInitSystem owner)
    {
        _owner = owner;
        _randomSeed = unchecked((uint)owner.GetIndex() * 16807 + 1);
        PathBatchSystem.Instance.RegisterComponent(this);
    }

    public int PathSlot { get; set; } = -1;
    public Vector3 CurrentPosition => _owner.GetPosition();
    public ReadOnlySpan<Vector3> Waypoints => _waypoints.AsSpan(0, WaypointCount);
    public int WaypointCount { get; private set; }
    public int CurrentIndex { get; private set; }

    /// <summary>Whether the soldier is to stand still.</summary>
    public bool IsStopped { get; set; }
    public float RemainingDistance { get; private set; }

    /// <summary>The requested end of the present path.</summary>
    public Vector3 Destination { get; private set; }

    /// <summary>The requested destination; null before the first request.</summary>
    public Vector3? RequestedDestination { get; private set; }

    public bool HasValidPath() => CurrentIndex < WaypointCount;

    public void SetDestination(Vector3 target)
    {
        RequestedDestination = target;
        RequestPath();
    }

    public void UpdateTick(float deltaTime)
    {
        if (RequestedDestination is not null && (_recalcTimer += deltaTime) >= RecalcInterval && !IsStopped)
            RequestPath();
    }

    /// <summary>The direction in which to walk, as a horizontal unit vector; zero if the soldier is to stand still.</summary>
    public Vector3 GetDesiredMoveDirection(Vector3 currentPos)
    {
        if (IsStopped || !HasValidPath())
            return Vector3.Zero;

        while (CurrentIndex < WaypointCount - 1 && WayToWaypoint().Length() <= WaypointAdvanceThreshold)
            CurrentIndex++;

        Vector3 offset = WayToWaypoint();
        RemainingDistance = offset.Length() + _cumulativeDistance[WaypointCount - 1] - _cumulativeDistance[CurrentIndex];
        return offset.Length() > ArrivalDistance ? Vector3.Normalize(offset) : Vector3.Zero;

        Vector3 WayToWaypoint() => (_waypoints[CurrentIndex] - currentPos) with { Y = 0 };
    }

    public Vector3[] AcquirePathBuffer(int count)
    {
        if (count > _waypoints.Length)
        {
            _waypoints = new Vector3[Math.Max(count, 2 * _waypoints.Length)];
            _cumulativeDistance = new float[_waypoints.Length];
        }

        return _waypoints;
    }

    public void ApplyPathResult(Vector3 destination, int count)
    {
        (Destination, WaypointCount, CurrentIndex) = (destination, count, 0);
        for (int i = 1; i < count; i++)
            _cumulativeDistance[i] = _cumulativeDistance[i - 1] + Vector3.Distance(_waypoints[i - 1], _waypoints[i]);
    }

    public void Dispose()
    {
        // The system may already be gone when the game quits.
        if (PathBatchSystem.IsValid)
            PathBatchSystem.Instance.UnRegisterComponent(this);
        (WaypointCount, RequestedDestination) = (0, null);
    }

    private void RequestPath()
    {
        _recalcTimer = 0;
        PathBatchSystem.Instance.Submit(this, RequestedDestination!.Value, PathProfile.Infantry, Areas, _randomSeed, urgent: !HasValidPath());
    }
}
