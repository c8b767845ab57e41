namespace Vantrel.Engine;

/// <summary>One LOD of a <see cref="Scenery"/>: a mesh with its material.</summary>
public readonly record struct SceneryLod(Mesh Mesh, Material Material);

/// <summary>
/// Static things in great numbers, such as trees, pieces of the ground or grass. Each view chooses which of them it shows, and at which
/// LOD. The <see cref="RenderWorld"/> culls its items itself; a scenery culls its own things.
/// </summary>
public abstract class Scenery
{
    /// <summary>The LODs of all things in the scenery. They must not change while the scenery is in the world.</summary>
    public abstract IReadOnlyList<SceneryLod> Lods { get; }

    /// <summary>Number of records for <see cref="Write"/> to fill. A thing has at most one, whatever its LOD.</summary>
    public abstract int Count { get; }

    public int Layer { get; init; }
    public ShadowMode Shadows { get; init; } = ShadowMode.On;

    /// <summary>Fills the records, from first to last and without reading them.</summary>
    /// <param name="looks">One look for each LOD.</param>
    protected internal abstract void Write(Span<InstanceRecord> records, ReadOnlySpan<InstanceLook> looks);

    /// <summary>Tells a view which things it shows. Runs for each camera and shadow map that may show the scenery.</summary>
    protected internal abstract void Cull(SceneryView view);

    /// <summary>Indices of the batches that draw the LODs; null while the scenery is in no world.</summary>
    internal int[]? Groups { get; set; }
    internal RenderItem[] Items { get; set; } = [];
    internal int FirstRecord { get; set; }
}

/// <summary>A view as a <see cref="Scenery"/> sees it while it is being culled.</summary>
public sealed class SceneryView
{
    private readonly RenderWorld _world;
    private CullQuery _query;
    private Frustum _frustum;
    private Scenery _asked = null!;

    internal SceneryView(RenderWorld world) => _world = world;

    /// <summary>Returned by reference, because it is read for thousands of things.</summary>
    public ref readonly CullQuery Query => ref _query;

    /// <summary>Whether any of the sphere may be in the image, and near enough.</summary>
    public bool Sees(Vector3 center, float radius) =>
        _frustum.Intersects(center - Query.Position, radius) && DistanceTo(center) - radius < Query.Far;

    /// <summary>Tests several consecutive spheres at once. The result is not 0 for those that may be visible.</summary>
    public Vector<int> Sees(SizedPoints spheres, int first)
    {
        Vector<float> radii = spheres.SizesFrom(first);
        (Vector<float> x, Vector<float> y, Vector<float> z) = spheres.PlacesFrom(first, Query.Eye);
        Vector<int> isNear = Vector.LessThan(Vector.SquareRoot(x * x + y * y + z * z) - radii, new Vector<float>(Query.Far));
        (x, y, z) = spheres.PlacesFrom(first, Query.Position);
        return isNear & _frustum.Intersects(x, y, z, radii);
    }

    /// <summary>Distance from the viewer. Also used for shadows, since their LODs depend on the viewer.</summary>
    public float DistanceTo(Vector3 position) => Vector3.Distance(position, Query.Eye);

    /// <summary>Apparent height of a length at a distance, for the choice of LODs.</summary>
    public float HeightInPicture(float length, float distance) =>
        length * Query.Magnification / (Query.IsOrthographic ? 1 : MathF.Max(distance, 0.1f));

    /// <summary>Apparent heights of <see cref="SizedPoints.LaneCount"/> consecutive things at once.</summary>
    public Vector<float> HeightsInPicture(SizedPoints things, int first)
    {
        Vector<float> lengths = things.SizesFrom(first) * Query.Magnification;
        if (Query.IsOrthographic)
            return lengths;

        (Vector<float> x, Vector<float> y, Vector<float> z) = things.PlacesFrom(first, Query.Eye);
        return lengths / Vector.Max(Vector.SquareRoot(x * x + y * y + z * z), new Vector<float>(0.1f));
    }

    /// <summary>Shows some consecutive things.</summary>
    /// <param name="form">Index of the LOD.</param>
    /// <param name="distance">Distance that determines the drawing order.</param>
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
