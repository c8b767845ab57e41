namespace Vantrel.Engine;

/// <summary>One way in which a <see cref="Scenery"/> shows its things: a mesh with its material.</summary>
public readonly record struct SceneryLod(Mesh Mesh, Material Material);

/// <summary>
/// A great number of things that stand still, of which each view picks for itself what it shows and how finely: trees,
/// pieces of the ground, grass. Items in the <see cref="RenderWorld"/> are looked at one by one; these decide in whole groups.
/// </summary>
public abstract class Scenery
{
    /// <summary>What its things may look like. It stays the same while the scenery is in the world.</summary>
    public abstract IReadOnlyList<SceneryLod> Lods { get; }

    /// <summary>How many things have a record in this frame: one each, whatever it looks like in the end. <see cref="Write"/> may change it for the next.</summary>
    public abstract int Count { get; }

    public int Layer { get; init; }
    public ShadowMode Shadows { get; init; } = ShadowMode.On;

    /// <summary>Fills the records of all things, once a frame, from first to last and without reading them.</summary>
    /// <param name="looks">One for each form.</param>
    protected internal abstract void Write(Span<InstanceRecord> records, ReadOnlySpan<InstanceLook> looks);

    /// <summary>Says what a view shows. Runs for every camera and every shadow map.</summary>
    protected internal abstract void Cull(SceneryView view);

    /// <summary>Numbers of the groups that its forms are drawn with; null while it is in no world.</summary>
    internal int[]? Groups { get; set; }
    internal RenderItem[] Items { get; set; } = [];
    internal int FirstRecord { get; set; }
}

/// <summary>A view that asks a <see cref="Scenery"/> for what it sees.</summary>
public sealed class SceneryView
{
    private readonly RenderWorld _world;
    private CullQuery _query;
    private Frustum _frustum;
    private Scenery _asked = null!;

    internal SceneryView(RenderWorld world) => _world = world;

    /// <summary>Not a copy: thousands of things ask for its numbers.</summary>
    public ref readonly CullQuery Query => ref _query;

    /// <summary>Whether any of the sphere may be in the picture and near enough.</summary>
    public bool Sees(Vector3 center, float radius) =>
        _frustum.Intersects(center - Query.Position, radius) && DistanceTo(center) - radius < Query.Far;

    /// <summary>The same for several spheres that follow one another: not 0 for those that are seen.</summary>
    public Vector<int> Sees(SizedPoints spheres, int first)
    {
        Vector<float> radii = spheres.SizesFrom(first);
        (Vector<float> x, Vector<float> y, Vector<float> z) = spheres.PlacesFrom(first, Query.Eye);
        Vector<int> isNear = Vector.LessThan(Vector.SquareRoot(x * x + y * y + z * z) - radii, new Vector<float>(Query.Far));
        (x, y, z) = spheres.PlacesFrom(first, Query.Position);
        return isNear & _frustum.Intersects(x, y, z, radii);
    }

    /// <summary>From the one who looks; for shadows too, since their detail depends on him.</summary>
    public float DistanceTo(Vector3 position) => Vector3.Distance(position, Query.Eye);

    /// <summary>The share of the picture's height that a length has at a distance.</summary>
    public float HeightInPicture(float length, float distance) =>
        length * Query.Magnification / (Query.IsOrthographic ? 1 : MathF.Max(distance, 0.1f));

    /// <summary>The same for several things that follow one another, as <see cref="SizedPoints.LaneCount"/> says.</summary>
    public Vector<float> HeightsInPicture(SizedPoints things, int first)
    {
        Vector<float> lengths = things.SizesFrom(first) * Query.Magnification;
        if (Query.IsOrthographic)
            return lengths;

        (Vector<float> x, Vector<float> y, Vector<float> z) = things.PlacesFrom(first, Query.Eye);
        return lengths / Vector.Max(Vector.SquareRoot(x * x + y * y + z * z), new Vector<float>(0.1f));
    }

    /// <summary>Shows some of the things that follow one another.</summary>
    /// <param name="form">What they look like.</param>
    /// <param name="distance">How far away the nearest is.</param>
    public void Show(int form, int first, int count, float distance) =>
        _world.Show(_asked.Groups![form], _asked.FirstRecord + first, count, distance);

    internal void Begin(in CullQuery query, in Frustum frustum)
    {
        _query = query;
        _frustum = frustum;
    }

    internal void Ask(Scenery scenery)
    {
        _asked = scenery;
        scenery.Cull(this);
    }
}
