namespace Vantrel.Engine;

/// <summary>
/// The shape of a scene object for physics: rays find it, and bodies collide with it. Without a RigidBody on its object or above, it is
/// usually fixed, like ground or a wall. Once it is switched off, nothing can hit it any more.
/// </summary>
[LuaApi]
public abstract class Collider : SceneComponent, ITreeItem
{
    /// <summary>Whether this is a trigger, which lets bodies through and reports what is inside; see <see cref="ITriggerHooks"/>.</summary>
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

    /// <summary>Layers in this collider's collision mask beyond those of <see cref="Physics.Layers"/>.</summary>
    public int IncludeLayers;

    /// <summary>Layers left out of this collider's collision mask, even if other settings include them.</summary>
    public int ExcludeLayers;

    /// <summary>The nearest body on the object or above it, which this collider moves with; null if there is none.</summary>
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

    /// <summary>The box around the collider, with sides along the axes of the world.</summary>
    public Bounds Bounds
    {
        get
        {
            Queries?.FlushChanges();
            return Pose.Bounds;
        }
    }

    /// <summary>Whether bodies collide with it now, and it is a box, a ball, a capsule or a convex mesh.</summary>
    public bool IsPushing => SolverShape.HasForm(this) && SolverShape.IsPushing(this);

    internal override long Cost => SceneBudget.Watched;

    /// <summary>The scene's queries, from the collider's first activation until it is removed.</summary>
    internal QueryScene? Queries { get; private set; }

    /// <summary>Whether the collider is fixed, like ground, walls and houses.</summary>
    internal virtual bool IsStatic => AttachedBody is null;

    /// <summary>Whether queries can hit the collider. Wheels cast rays themselves, and no ray hits them.</summary>
    internal virtual bool IsQueryable => true;

    /// <summary>Whether the collider also touches what lies inside it. Otherwise only its surface counts.</summary>
    internal virtual bool IsSolid => true;

    /// <summary>Id of the body that carries the collider; 0 without one.</summary>
    internal int BodyId { get; private set; }

    private ColliderPose _pose = new(EmptyShape.Instance, Matrix4x4.Identity);

    /// <summary>Shape and pose for queries, as of the last update.</summary>
    internal ref readonly ColliderPose Pose
    {
        get
        {
            if (Part is { } part && Volatile.Read(ref PoseVersion) != part.PoseVersion)
                part.PlaceCollider(this);
            return ref _pose;
        }
    }

    /// <summary>Version of the part's pose for which the collider's pose was computed; see <see cref="MovingPart.PoseVersion"/>.</summary>
    internal int PoseVersion;

    /// <summary>The rigid part that the collider moves with, if any.</summary>
    internal MovingPart? Part { get; set; }

    internal bool IsOn { get; set; }

    /// <summary>Set when the collider has changed, until it is updated.</summary>
    internal bool IsStale { get; set; }

    /// <summary>Whether a fixed collider's object has moved since the last sync.</summary>
    internal bool HasMoved { get; set; }

    /// <summary>Version of a fixed collider's transform at the last update.</summary>
    internal int SyncedVersion { get; private set; }

    /// <summary>The tree that holds the collider, and the collider's number there.</summary>
    internal ColliderTree<Collider>? Tree { get; set; }
    int ITreeItem.TreeItem { get; set; }

    /// <summary>Finds a collider by the id in a hit; null once it is gone.</summary>
    [NotForLua]
    public static Collider? FromId(int id) => id == 0 ? null : SceneHost.Current.Service<QueryScene>().Find(id);

    /// <summary>The nearest point of the shape. Within a solid one, it is <paramref name="point"/> itself.</summary>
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

    /// <summary>Must be called when the collider's size or shape has changed.</summary>
    private protected void ShapeChanged()
    {
        Queries?.ShapeChanged(this);
        AttachedBody?.ColliderChanged(this);
    }

    /// <summary>The shape for queries, and its matrix into the world. Wheels have none, since queries cannot hit them.</summary>
    internal virtual ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        shapeToWorld = objectToWorld;
        return EmptyShape.Instance;
    }

    internal void Follow() => Queries!.Move(this);

    /// <summary>Updates shape and pose from the scene.</summary>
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

    /// <summary>Updates the bounds after the shape itself has changed.</summary>
    internal void ShapeGrew() => _pose = new ColliderPose(_pose.Shape, _pose.ToWorld);
}
