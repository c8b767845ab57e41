namespace Vantrel.Engine;

/// <summary>
/// A shape that queries find and bodies touch. It follows its own scene object. Without a body above it counts as fixed ground
/// or wall; switched off, it is met by nothing from the very next query on.
/// </summary>
[LuaApi]
public abstract class Collider : SceneComponent, ITreeItem
{
    /// <summary>Triggers let everything through and tell who is inside; see <see cref="ITriggerHooks"/>.</summary>
    [Stored]
    public bool IsTrigger
    {
        get;
        set
        {
            if (field == value)
                return;

            field = value;
            Queries?.TriggerChanged(this);
            ShapeChanged();
        }
    }

    public PhysicsMaterial? Material;

    /// <summary>Layers that this collider meets beyond those of <see cref="Physics.Layers"/>.</summary>
    public int IncludeLayers;

    /// <summary>Layers that this collider never meets, whatever else says so.</summary>
    public int ExcludeLayers;

    /// <summary>The nearest body above, which this collider moves with; null for fixed ones.</summary>
    public RigidBody? AttachedBody
    {
        get;
        internal set
        {
            if (field == value)
                return;

            field?.DetachCollider(this);
            field = value;
            BodyId = value?.Id ?? 0;
            field?.AttachCollider(this);
        }
    }

    /// <summary>The box around it as queries see it: at its last synced pose.</summary>
    public Bounds Bounds
    {
        get
        {
            Queries?.FlushChanges();
            return Pose.Bounds;
        }
    }

    /// <summary>Whether bodies bump into it now. Armour plates, triggers and wheels never push.</summary>
    public bool IsPushing => SolverShape.HasForm(this) && SolverShape.IsPushing(this);

    internal override long Cost => SceneBudget.Watched;

    /// <summary>Known from its first activation until it is removed.</summary>
    internal QueryScene? Queries { get; private set; }

    /// <summary>Stands still unless somebody moves it by hand: ground, walls, houses.</summary>
    internal virtual bool IsStatic => AttachedBody is null;

    /// <summary>Whether queries can meet it. Wheels feel for others and are felt by nobody.</summary>
    internal virtual bool IsQueryable => true;

    /// <summary>Solid colliders touch what floats inside them; the others are skins.</summary>
    internal virtual bool IsSolid => true;

    /// <summary>0 for fixed colliders.</summary>
    internal int BodyId { get; private set; }

    private ColliderPose _pose = new(EmptyShape.Instance, Matrix4x4.Identity);

    /// <summary>What queries know of it, as of the last sync.</summary>
    internal ref readonly ColliderPose Pose
    {
        get
        {
            if (Part is { } part && Volatile.Read(ref PoseVersion) != part.PoseVersion)
                part.PlaceCollider(this);
            return ref _pose;
        }
    }

    /// <summary>For which place of its part it knows its own; see <see cref="MovingPart.PoseVersion"/>.</summary>
    internal int PoseVersion;

    /// <summary>What it moves with; null for fixed ones.</summary>
    internal MovingPart? Part { get; set; }

    internal bool IsOn { get; set; }

    /// <summary>Waits to be brought up to date by the next query.</summary>
    internal bool IsStale { get; set; }

    /// <summary>Its object has moved since the last sync.</summary>
    internal bool HasMoved { get; set; }

    /// <summary>Of its transform, at its last update.</summary>
    internal int SyncedVersion { get; private set; }

    /// <summary>The tree that holds it, and its number there.</summary>
    internal ColliderTree<Collider>? Tree { get; set; }
    int ITreeItem.TreeItem { get; set; }

    /// <summary>Finds a living collider by the number that hits carry.</summary>
    [NotForLua]
    public static Collider? FromId(int id) => id == 0 ? null : SceneHost.Current.Service<QueryScene>().Find(id);

    /// <summary>The nearest point of the shape; <paramref name="point"/> itself if it lies inside a solid one.</summary>
    public Vector3 ClosestPoint(Vector3 point) => Queries?.ClosestPoint(this, point) ?? point;

    protected override void OnCreated()
    {
        Queries = Object.Host.Service<QueryScene>();
        Queries.Add(this);
    }

    protected override void OnEnabled()
    {
        Queries!.SetEnabled(this, true);
        AttachedBody?.ColliderChanged(this);
    }

    protected override void OnDisabled()
    {
        Queries!.SetEnabled(this, false);
        AttachedBody?.ColliderChanged(this);
    }

    protected override void OnRemoved()
    {
        Queries!.Remove(this);
        Queries = null;
        AttachedBody = null;
    }

    /// <summary>To be called when size or form changes.</summary>
    private protected void ShapeChanged()
    {
        Queries?.ShapeChanged(this);
        AttachedBody?.ColliderChanged(this);
    }

    /// <summary>
    /// The shape for queries, and the matrix that puts it into the world. Colliders that only their own code moves have none.
    /// </summary>
    internal virtual ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        shapeToWorld = objectToWorld;
        return EmptyShape.Instance;
    }

    internal void Follow() => Queries!.Move(this);

    /// <summary>Takes over form and pose from the scene.</summary>
    internal void Refresh()
    {
        SyncedVersion = Transform.Version;
        Fit(Transform.Matrix);
    }

    internal void Fit(in Matrix4x4 objectToWorld)
    {
        ColliderShape shape = FitShape(objectToWorld, out Matrix4x4 shapeToWorld);
        if (shape != _pose.Shape || shapeToWorld != _pose.ToWorld)
            _pose = new ColliderPose(shape, shapeToWorld);
    }

    /// <summary>The same shape at the same place has another box around it now.</summary>
    internal void ShapeGrew() => _pose = new ColliderPose(_pose.Shape, _pose.ToWorld);
}
