namespace Vantrel.Engine;

/// <summary>
/// Collision queries of a scene: rays, sweeps and overlaps. A two-level BVH holds the moving colliders: one tree over rigid parts, and one
/// in each part's own space. The solver gets the fixed ground near a body from here. Enabled or reshaped colliders are updated by the next
/// query, moved ones by the next <see cref="Sync"/>. Between two syncs jobs may query as well; only the scene's thread may change anything.
/// </summary>
public sealed partial class QueryScene : SceneService
{
    /// <summary>
    /// Metres that a triangle reaches past its edges. Neighbouring plates have matrices of their own and round differently: without this,
    /// one shot in ten that is aimed exactly at a seam slips through.
    /// </summary>
    internal const float EdgeTolerance = 0.0002f;

    /// <summary>Metres by which the bounds of rays and sweeps are enlarged: far from the world's origin, positions are less exact.</summary>
    private const float BoundsTolerance = 0.001f;

    /// <summary>Maximum length of a query, in metres: endless ones have no finite bounds.</summary>
    private const float MaxDistance = 100_000;

    private readonly Dictionary<int, Collider> _colliders = [];
    private readonly ColliderTree<Collider> _fixed = new();
    private readonly ColliderTree<MovingPart> _moving = new();
    private readonly List<Collider> _stale = [];
    private readonly List<Collider> _moved = [];
    private readonly List<MovingPart> _movedParts = [];
    private int _lastStamp;
    private readonly List<Collider> _below = [];
    private readonly List<Bounds> _changedGround = [];

    /// <summary>Which layers push or trigger each other.</summary>
    public LayerMatrix Layers { get; } = new();

    /// <summary>Version of the fixed ground. As long as it stays the same, a search for fixed ground finds the same colliders.</summary>
    internal int GroundVersion => _fixed.Version + Host.LayerChanges;

    public bool QueriesHitBackFaces { get; set; }
    public bool QueriesHitTriggers { get; set; } = true;

    /// <summary>
    /// Raised during a sync for a box in which fixed ground appeared, disappeared, moved or was reshaped: what rests there must wake.
    /// </summary>
    public event Action<Bounds>? GroundChanged;

    /// <summary>
    /// Runs after <see cref="PhysicsWorld"/>, so that triggers are tested with the poses of the finished step. The world itself calls
    /// <see cref="Sync"/> whenever it needs to.
    /// </summary>
    public override int Order => -100;

    protected internal override void OnStart() => Host.ParentChanged += FindBodies;

    protected internal override void OnStepBegin(float step) => Sync();

    protected internal override void OnStep(float step)
    {
        Sync();
        RunTriggers();
    }

    /// <summary>Updates the colliders whose objects were moved since the last call. Costs little when nothing moved.</summary>
    public void Sync()
    {
        FlushChanges();
        if (_moved.Count + _movedParts.Count > 0)
            CompleteBatches();
        foreach (Collider collider in _moved)
        {
            collider.HasMoved = false;
            // A disabled collider is updated when it is enabled again.
            if (collider.IsOn && collider.Tree == _fixed && collider.Transform.Version != collider.SyncedVersion)
                Update(collider);
        }

        _moved.Clear();
        foreach (MovingPart part in _movedParts)
        {
            part.Colliders.RebuildIfWorn();
            TakePose(part);
        }

        _movedParts.Clear();
        _fixed.RebuildIfWorn();
        _moving.RebuildIfWorn();
        _fixed.Boxes.Refit();
        _moving.Boxes.Refit();

        foreach (Bounds changed in _changedGround)
            GroundChanged?.Invoke(changed);
        _changedGround.Clear();
    }

    /// <summary>Finds the body of each collider on an object and below it. Must be called when a body is added or a parent changes.</summary>
    public void FindBodies(SceneObject top)
    {
        _below.Clear();
        top.Collect(_below, inactive: true);
        foreach (Collider collider in _below)
        {
            RigidBody? body = BodyOf(collider);
            if (collider.Queries is null || collider.AttachedBody == body)
                continue;

            collider.AttachedBody = body;
            ShapeChanged(collider);
        }
    }

    /// <summary>The colliders of the fixed ground in a box, in the order of their ids.</summary>
    internal List<Collider> CollectFixed(in Bounds box, int layerMask)
    {
        Sync();
        var found = new List<Collider>();
        var filter = new QueryFilter(new QueryParameters { LayerMask = layerMask, Triggers = TriggerMode.Ignore }, false);
        foreach (Collider collider in _colliders.Values)
        {
            if (collider.Tree == _fixed && filter.Accepts(collider) && collider.Pose.Bounds.Overlaps(box))
                found.Add(collider);
        }

        found.Sort(static (a, b) => a.Id.CompareTo(b.Id));
        return found;
    }

    public Collider? Find(int id) => _colliders.GetValueOrDefault(id);

    internal void Add(Collider collider)
    {
        CompleteBatches();
        collider.AttachedBody = BodyOf(collider);
        _colliders.Add(collider.Id, collider);
        if (!collider.IsQueryable)
            return;

        PutInTree(collider);
        if (collider.IsTrigger)
            _triggers.Add(collider);
    }

    internal void Remove(Collider collider)
    {
        CompleteBatches();
        _colliders.Remove(collider.Id);
        TakeFromTree(collider);
        if (collider.IsTrigger)
            _triggers.Remove(collider);
    }

    /// <summary>Notes for the next sync that the collider's object has moved.</summary>
    internal void Move(Collider collider)
    {
        if (collider.HasMoved)
            return;

        collider.HasMoved = true;
        _moved.Add(collider);
    }

    internal void Move(MovingPart part)
    {
        if (part.HasMoved)
            return;

        part.HasMoved = true;
        _movedParts.Add(part);
    }

    /// <summary>Registers a part that has been split off from another.</summary>
    internal void Split(MovingPart from, MovingPart loose)
    {
        _moving.Add(loose, loose.Box);
        Move(loose);
        if (from.Colliders.Count == 0)
            RemoveEmptyPart(from);
    }

    internal int NextStamp() => ++_lastStamp;

    internal void SetEnabled(Collider collider, bool isOn)
    {
        CompleteBatches();
        collider.IsOn = isOn;
        collider.Tree?.MarkChanged();
        if (isOn)
            ShapeChanged(collider);
        else
            ReportGround(collider, collider.Pose.Bounds);
    }

    internal void ShapeChanged(Collider collider)
    {
        if (collider.IsStale)
            return;

        CompleteBatches();
        collider.IsStale = true;
        _stale.Add(collider);
    }

    internal void GroundReshaped(TerrainCollider collider, TerrainShape shape, int fromX, int fromZ, int toX, int toZ)
    {
        CompleteBatches();
        Bounds changed = shape.Update(fromX, fromZ, toX, toZ);
        ReportGround(collider, changed.Transformed(collider.Pose.ToWorld));
        collider.ShapeGrew();
        ShapeChanged(collider);
    }

    /// <summary>Updates colliders that were enabled or reshaped. Most queries begin with this.</summary>
    internal void FlushChanges()
    {
        if (_stale.Count == 0)
        {
            _moving.Boxes.Refit();
            return;
        }

        CompleteBatches();
        foreach (Collider collider in _stale)
        {
            if (collider.Tree is null)
                continue;   // the collider was removed meanwhile, or is a wheel

            collider.IsStale = false;
            if (!IsInPlace(collider))
            {
                ReportGround(collider, collider.Pose.Bounds);
                TakeFromTree(collider);
                PutInTree(collider);
            }

            Update(collider);
        }

        _stale.Clear();
        _fixed.Boxes.Refit();
        _moving.Boxes.Refit();
    }

    private static RigidBody? BodyOf(Collider collider) => collider.Object.GetAbove<RigidBody>();

    private static bool IsInPlace(Collider collider) => collider.IsStatic
        ? collider.Part is null
        : collider.Part is { } part && (collider.AttachedBody is null || part.Root.IsBelow(collider.AttachedBody.Transform));

    private void PutInTree(Collider collider)
    {
        if (collider.IsStatic)
        {
            collider.Refresh();
            collider.Transform.Moved += collider.Follow;
            collider.Tree = _fixed;
            _fixed.Add(collider, collider.Pose.Bounds);
            return;
        }

        var part = MovingPart.Of(collider, this);
        bool isNew = part.Colliders.Count == 0;
        if (part.HasMoved)
            part.UpdatePose();
        collider.PoseVersion = 0;
        part.Add(collider);
        if (isNew)
            _moving.Add(part, part.Box);
        else
            _moving.Move(part, part.Box);
    }

    private void TakeFromTree(Collider collider)
    {
        if (collider.Part is { } part)
        {
            part.Remove(collider);
            if (part.Colliders.Count == 0)
                RemoveEmptyPart(part);
        }
        else if (collider.Tree is not null)
        {
            collider.Transform.Moved -= collider.Follow;
            _fixed.Remove(collider);
            _fixed.Boxes.Refit();
            collider.Tree = null;
        }
    }

    private void RemoveEmptyPart(MovingPart part)
    {
        part.Unregister();
        _moving.Remove(part);
        _moving.Boxes.Refit();
    }

    private void TakePose(MovingPart part)
    {
        // The part may have been updated or emptied since it moved.
        if (!part.HasMoved || part.Colliders.Count == 0)
            return;

        if (part.UpdatePose())
            _moving.Move(part, part.Box);
    }

    private void Update(Collider collider)
    {
        if (collider.Part is { } part)
        {
            // A collider that is enabled must have its current pose at once, so its whole part is updated first.
            if (part.HasMoved)
                part.UpdatePose();
            part.Update(collider);
            _moving.Move(part, part.Box);
            return;
        }

        Bounds before = collider.Pose.Bounds;
        collider.Refresh();
        _fixed.Move(collider, collider.Pose.Bounds);
        if (before != collider.Pose.Bounds)
            ReportGround(collider, before);
        ReportGround(collider, collider.Pose.Bounds);
    }

    private void ReportGround(Collider collider, in Bounds changed)
    {
        if (collider.Tree == _fixed && !collider.IsTrigger)
            _changedGround.Add(changed);
    }
}
