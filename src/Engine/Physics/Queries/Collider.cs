namespace Vantrel.Engine;

/// <summary>
/// A shape that queries find and bodies touch. It follows its own scene object. Without a body above it counts as fixed ground
/// or wall; switched off, it is met by nothing from the very next query on.
/// </summary>
public abstract class Collider : SceneComponent
{
    [Stored] private bool _isTrigger;

    /// <summary>Triggers let everything through and tell who is inside; see <see cref="ITriggerHooks"/>.</summary>
    public bool IsTrigger
    {
        get => _isTrigger;
        set { _isTrigger = value; ShapeChanged(); }
    }

    public PhysicsMaterial? Material;

    /// <summary>Layers that this collider meets beyond those of <see cref="Physics.Layers"/>.</summary>
    public int IncludeLayers;

    /// <summary>Layers that this collider never meets, whatever else says so.</summary>
    public int ExcludeLayers;

    /// <summary>The nearest body above, which this collider moves with; null for fixed ones.</summary>
    public PhysicsBody? AttachedBody
    {
        get;
        internal set
        {
            if (field == value)
                return;

            field?.Lose(this);
            field = value;
            field?.Gain(this);
        }
    }

    /// <summary>The box around it as queries see it: at its last synced pose.</summary>
    public Bounds Bounds => Queries?.BoundsOf(this) ?? new Bounds(Transform.Position, Transform.Position);

    /// <summary>Known from its first activation until it is removed.</summary>
    internal QueryScene? Queries { get; private set; }

    /// <summary>Finds a living collider by the number that hits carry.</summary>
    public static Collider? FromId(int id) => id == 0 ? null : SceneHost.Current.Service<QueryScene>().Find(id);

    /// <summary>The nearest point of the shape; <paramref name="point"/> itself if it lies inside.</summary>
    public Vector3 ClosestPoint(Vector3 point) => Queries?.ClosestPoint(this, point) ?? point;

    protected override void OnCreated()
    {
        Queries = Object.Host.Service<QueryScene>();
        Queries.Add(this);
    }

    protected override void OnEnabled()
    {
        Queries!.Switch(this, true);
        AttachedBody?.ColliderChanged(this);
    }

    protected override void OnDisabled()
    {
        Queries!.Switch(this, false);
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

    /// <summary>The surface as triangles in the object's own space, three corners each.</summary>
    internal abstract void Triangulate(List<Vector3> corners);
}
