using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Every collider of a scene, for rays, moving shapes and overlaps, and for the solver, which asks it for the fixed ground near a body.
/// Between two syncs it may be asked from any thread; everything that changes it belongs to the scene's thread.
/// </summary>
public sealed class QueryScene : SceneService
{
    private readonly Dictionary<int, Entry> _entries = [];
    private readonly List<Entry> _order = [];

    /// <summary>Which layers push or trigger each other.</summary>
    public LayerMatrix Layers { get; } = new();

    public bool QueriesHitBackFaces { get; set; }
    public bool QueriesHitTriggers { get; set; }

    /// <summary>
    /// Raised when fixed ground came, went, moved or changed its form, with the box it touched: what rests there must wake.
    /// </summary>
    public event Action<Bounds>? GroundChanged;

    /// <summary>Before <see cref="SceneService.OnStep"/> of the bodies, which sync again whenever they have moved something.</summary>
    public override int Order => -100;

    protected internal override void OnStepBegin(float step) => Sync();
    protected internal override void OnStep(float step) => Sync();

    /// <summary>Brings every collider up to date whose object was moved since the last call. Costs little when nothing moved.</summary>
    public void Sync()
    {
        foreach (Entry entry in _order)
        {
            if (!entry.IsStale && entry.Version == entry.Collider.Transform.Version)
                continue;

            Bounds before = entry.Bounds;
            Refresh(entry);
            if (entry is { IsOn: true, Collider.AttachedBody: null })
                GroundChanged?.Invoke(before.With(entry.Bounds));
        }
    }

    /// <summary>Looks up anew which body each collider on an object and below it belongs to. For bodies that come and go.</summary>
    public void FindBodies(SceneObject top)
    {
        var below = new List<Collider>();
        top.Collect(below, inactive: true);
        foreach (Collider collider in below)
        {
            collider.AttachedBody = BodyOf(collider);
            ShapeChanged(collider);
        }
    }

    public Collider? Find(int id) => _entries.TryGetValue(id, out Entry? entry) ? entry.Collider : null;

    /// <summary>Adds the triangles of fixed colliders that touch a box. Any thread may ask.</summary>
    public void CollectTriangles(in Bounds box, int layerMask, List<NearTriangle> into)
    {
        foreach (Entry entry in _order)
        {
            Collider collider = entry.Collider;
            if (!entry.IsOn || collider.IsTrigger || collider.AttachedBody is not null || (layerMask >> collider.Object.Layer & 1) == 0 || !entry.Bounds.Touches(box))
                continue;

            List<Vector3> corners = entry.Corners;
            for (int i = 0; i < corners.Count; i += 3)
            {
                if (Bounds.Of(CollectionsMarshal.AsSpan(corners).Slice(i, 3)).Touches(box))
                {
                    Vector3 normal = Vector3.Normalize(Vector3.Cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]));
                    into.Add(new NearTriangle(corners[i], corners[i + 1], corners[i + 2], normal, collider, collider is TerrainCollider ? TriangleEdges.All : TriangleEdges.None, i / 3));
                }
            }
        }
    }

    /// <summary>Fills the nearest hits, sorted, and tells their number.</summary>
    public int Raycast(Vector3 from, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Cast(from, Vector3.Zero, 0, dir, distance, query, hits);

    public int SphereCast(Vector3 from, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Cast(from, Vector3.Zero, radius, dir, distance, query, hits);

    /// <param name="a">Centre of one cap.</param>
    /// <param name="b">Centre of the other.</param>
    public int CapsuleCast(Vector3 a, Vector3 b, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits) =>
        Cast(a, b - a, radius, dir, distance, query, hits);

    internal void Add(Collider collider)
    {
        collider.AttachedBody = BodyOf(collider);
        var entry = new Entry(collider);
        _entries.Add(collider.Id, entry);
        _order.Add(entry);
    }

    internal void Remove(Collider collider)
    {
        _entries.Remove(collider.Id, out Entry? entry);
        _order.Remove(entry!);
    }

    internal void Switch(Collider collider, bool isOn)
    {
        Entry entry = _entries[collider.Id];
        entry.IsOn = isOn;
        if (isOn)
            Refresh(entry);
        if (collider.AttachedBody is null)
            GroundChanged?.Invoke(entry.Bounds);
    }

    internal void ShapeChanged(Collider collider) => _entries[collider.Id].IsStale = true;

    internal Bounds BoundsOf(Collider collider) => _entries[collider.Id].Bounds;

    internal Vector3 ClosestPoint(Collider collider, Vector3 point) =>
        Vector3.Clamp(point, BoundsOf(collider).Min, BoundsOf(collider).Max);

    private static PhysicsBody? BodyOf(Collider collider) => collider.Object.GetAbove<PhysicsBody>();

    private static void Refresh(Entry entry)
    {
        Transform transform = entry.Collider.Transform;
        Matrix4x4 matrix = transform.Matrix;
        if (entry.Collider.AttachedBody?.DrawnToSimulated is { } back)
            matrix *= back;

        entry.Corners.Clear();
        entry.Collider.Triangulate(entry.Corners);
        Span<Vector3> corners = CollectionsMarshal.AsSpan(entry.Corners);
        foreach (ref Vector3 corner in corners)
            corner = Vector3.Transform(corner, matrix);
        entry.Bounds = Bounds.Of(corners);
        entry.Version = transform.Version;
        entry.IsStale = false;
    }

    private int Cast(Vector3 from, Vector3 axis, float radius, Vector3 dir, float distance, in QueryParameters query, Span<RayHit> hits)
    {
        bool hitsTriggers = query.Triggers == TriggerMode.Hit || query.Triggers == TriggerMode.Default && QueriesHitTriggers;
        var found = new List<RayHit>();
        foreach (Entry entry in _order)
        {
            Collider collider = entry.Collider;
            bool isIgnored = query.IgnoredBody != 0 && collider.AttachedBody?.Id == query.IgnoredBody;
            if (!entry.IsOn || isIgnored || collider.IsTrigger && !hitsTriggers || (query.LayerMask >> collider.Object.Layer & 1) == 0)
                continue;

            int first = found.Count;
            List<Vector3> corners = entry.Corners;
            for (int i = 0; i < corners.Count; i += 3)
            {
                float at = distance;
                Vector3 normal = Vector3.Cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]);
                float facing = Vector3.Dot(normal, dir);
                if (facing >= 0 && !query.HitBackFaces)
                    continue;

                normal = Vector3.Normalize(facing > 0 ? -normal : normal);
                if (Sweeps.Capsule(from, axis, dir, radius, corners[i], corners[i + 1], corners[i + 2], ref at, ref normal))
                    found.Add(new RayHit { Distance = at, Normal = normal, Point = from + dir * at - normal * radius, ColliderId = collider.Id });
            }

            if (!query.HitMultipleFaces && found.Count > first + 1)
            {
                RayHit nearest = found.Skip(first).MinBy(h => h.Distance);
                found.RemoveRange(first, found.Count - first);
                found.Add(nearest);
            }
        }

        found.Sort((a, b) => a.Distance != b.Distance ? a.Distance.CompareTo(b.Distance) : a.ColliderId.CompareTo(b.ColliderId));
        int count = Math.Min(found.Count, hits.Length);
        CollectionsMarshal.AsSpan(found)[..count].CopyTo(hits);
        return count;
    }

    private sealed class Entry(Collider collider)
    {
        public readonly Collider Collider = collider;
        public readonly List<Vector3> Corners = [];
        public Bounds Bounds = Bounds.Empty;
        public int Version = -1;
        public bool IsStale = true;
        public bool IsOn;
    }
}
