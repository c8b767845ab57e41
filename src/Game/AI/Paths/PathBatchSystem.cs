namespace Vantrel.Core;

/// <summary>
/// Searches paths for bots on the ground and at sea. Requests are collected and run in the background as a batch: at most once a
/// second, or sooner if one is urgent.
/// </summary>
public sealed class PathBatchSystem : IManager<PathBatchSystem>
{
    /// <summary>Seconds of game time between two checks for requests.</summary>
    private const float PollInterval = 0.1f;

    /// <summary>Seconds of real time between two batches, unless one is urgent.</summary>
    private const float BatchInterval = 1;

    /// <summary>In metres: search radius for the way back onto reachable ground, and the height at which buildings bar that way.</summary>
    private const float ReturnDistance = 30, WallHeight = 1;

    private readonly List<Slot> _slots = [];
    private readonly NavPath _plainPath = new();
    private float _sincePoll;
    private float _lastBatchTime = float.NegativeInfinity;
    private int _running, _fallbackCount, _failedCount;

    /// <summary>Whether a batch is running.</summary>
    public bool IsSearching => _running > 0;

    /// <summary>Gives a requester a slot in the system.</summary>
    public void RegisterComponent(IPathRequester requester)
    {
        if (requester.PathSlot >= 0)
            return;

        int free = _slots.FindIndex(static slot => slot is { Owner: null, IsRunning: false });
        if (free < 0)
        {
            free = _slots.Count;
            _slots.Add(new Slot());
        }

        _slots[free].Owner = requester;
        requester.PathSlot = free;
    }

    /// <summary>Drops the pending request. The requester gets no more results.</summary>
    public void UnRegisterComponent(IPathRequester requester)
    {
        if (requester.PathSlot < 0)
            return;

        Slot slot = _slots[requester.PathSlot];
        slot.Owner = null;
        slot.Pending = null;
        requester.PathSlot = -1;
    }

    /// <summary>Requests a path from where the requester will be when the search begins. Replaces a pending request.</summary>
    /// <param name="requester">A registered requester.</param>
    /// <param name="endPos">The goal.</param>
    /// <param name="profile">The cost weights.</param>
    /// <param name="areaMask">The kinds of ground that can be crossed, as bits.</param>
    /// <param name="seed">Seed of the noise in the path costs.</param>
    /// <param name="urgent">Set if the requester stands still until then.</param>
    /// <returns>False if the requester is not registered, or the map has no navigation graph.</returns>
    public bool Submit(IPathRequester requester, Vector3 endPos, PathProfile profile, int areaMask, uint seed, bool urgent)
    {
        if (requester.PathSlot < 0 || NavMeshGraph.Instance is null)
            return false;

        _slots[requester.PathSlot].Pending = new PendingRequest(endPos, profile, areaMask, seed, urgent);
        return true;
    }

    /// <summary>Unregisters all requesters, and frees the memory of the searches.</summary>
    public void Clear()
    {
        foreach (Slot slot in _slots)
        {
            slot.Owner?.PathSlot = -1;
            slot.Owner = null;
        }

        _slots.Clear();
        _lastBatchTime = float.NegativeInfinity;
    }

    protected override void OnFrame(float dt)
    {
        _sincePoll += dt;
        if (_sincePoll < PollInterval || IsSearching)
            return;

        _sincePoll = 0;
        bool isDue = GameTime.RealNow - _lastBatchTime >= BatchInterval;
        if (_slots.Exists(slot => slot.Pending is { } wish && (isDue || wish.IsUrgent)))
            BeginBatch();
    }

    protected override void OnRemoved()
    {
        // The graph is static: the next game in this process would find that of the old map.
        NavMeshGraph.ReleaseInstance();
        base.OnRemoved();
    }

    private void BeginBatch()
    {
        _lastBatchTime = GameTime.RealNow;
        NavMeshGraph? graph = NavMeshGraph.Instance;
        graph?.UpdateHeatmap();
        foreach (Slot slot in _slots)
        {
            if (slot.Pending is not { } wish)
                continue;

            slot.Pending = null;
            if (graph is not null && TryMakeRequest(graph, slot.Owner!.CurrentPosition, wish, out PathRequest request))
                SearchAsync(slot, graph, request).Forget("Finding a way");
        }
    }

    /// <summary>Finds start and goal triangles on one island.</summary>
    private static bool TryMakeRequest(NavMeshGraph graph, Vector3 start, PendingRequest wish, out PathRequest request)
    {
        int from = graph.FindRecoveryTriangle(start, wish.AreaMask), to = FindGoal(graph, wish.End, wish.AreaMask);
        if (from >= 0 && to >= 0 && graph.IslandIds[from] != graph.IslandIds[to])
        {
            // A driver who has slipped off the way gets back to it, but not through a house. Otherwise the goal moves to the nearest place that can be reached.
            int onWay = graph.FindNearestTriangle(start, ReturnDistance, graph.IslandIds[to], wish.AreaMask);
            if (onWay >= 0 && !IsBlockedByBuilding(start, graph.ClosestPointInTriangle(onWay, start)))
                from = onWay;
            else
                to = graph.FindNearestTriangle(wish.End, float.PositiveInfinity, graph.IslandIds[from], wish.AreaMask);
        }

        request = new PathRequest(start, from, wish.End, to, wish.Profile, wish.AreaMask, wish.Seed);
        return from >= 0 && to >= 0;
    }

    private static bool IsBlockedByBuilding(Vector3 from, Vector3 to) => RayUtil.Linecast(from + Vector3.UnitY * WallHeight, to + Vector3.UnitY * WallHeight, 1 << SceneLayers.BuildingLayer);

    /// <summary>
    /// Finds the goal's triangle. Heights count: a point under a bridge is not on it, a point in the river becomes one beside the
    /// water, and for a boat a point on land becomes one off the shore. If the mesh is far away, heights are
    /// ignored: the requester may not know them.
    /// </summary>
    private static int FindGoal(NavMeshGraph graph, Vector3 position, int areaMask) =>
        NavMesh.SamplePosition(position, NavMeshGraph.SnapDistance, areaMask, out NavHit hit) ? hit.Triangle : graph.FindNearestTriangle(position, float.PositiveInfinity, areaMask: areaMask);

    private async Task SearchAsync(Slot slot, NavMeshGraph graph, PathRequest request)
    {
        _running++;
        slot.IsRunning = true;
        IPathRequester owner = slot.Owner!;
        try
        {
            await Work.Run(() => slot.Search.Run(graph, request), "finding a way");
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.Navigation, e.ToString());

            // Without waypoints, the requester gets the plain path of the navmesh.
            slot.Search.Waypoints.Clear();
        }
        finally
        {
            _running--;
            slot.IsRunning = false;
        }

        // The requester may have been unregistered during the search.
        if (slot.Owner == owner)
            ApplyResult(owner, request, slot.Search.Waypoints);
        if (!IsSearching)
            ReportFailures();
    }

    private void ApplyResult(IPathRequester owner, in PathRequest request, List<Vector3> path)
    {
        if (path.Count == 0)
        {
            if (!NavMesh.CalculatePath(request.Start, request.End, request.AreaMask, _plainPath) || _plainPath.Corners.Count == 0)
            {
                _failedCount++;
                return;
            }

            _fallbackCount++;
            path = _plainPath.Corners;
        }

        path.CopyTo(owner.AcquirePathBuffer(path.Count));
        owner.ApplyPathResult(request.End, path.Count);
    }

    /// <summary>
    /// Logs failed searches as information, not as errors: a vehicle already as near as possible to a point beyond
    /// the river has no corridor either.
    /// </summary>
    private void ReportFailures()
    {
        if (_fallbackCount + _failedCount > 0)
            GameLog.Info(LogModule.Navigation, $"[PathBatch] A* produced no corridor for {_fallbackCount + _failedCount} paths; Quelt fallback ok {_fallbackCount}, failed {_failedCount}");
        _fallbackCount = _failedCount = 0;
    }

    private sealed record PendingRequest(Vector3 End, PathProfile Profile, int AreaMask, uint Seed, bool IsUrgent);

    /// <summary>The slot of one requester. Keeps the memory of its searches for the next one.</summary>
    private sealed class Slot
    {
        public IPathRequester? Owner;
        public PendingRequest? Pending;
        public bool IsRunning;

        public PathSearch Search { get; } = new();
    }
}
