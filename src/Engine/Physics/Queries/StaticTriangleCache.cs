using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// Cache of the fixed triangles around a moving shape. It collects them with a margin, so that most searches need no new ones: a hull
/// searches seventy-five times a second.
/// </summary>
internal sealed class StaticTriangleCache
{
    /// <summary>Replaces a face's index in an entry for a whole box collider, whose triangles depend on the area asked for.</summary>
    public const int WholeBox = -1;

    /// <summary>
    /// Margin in metres around the shape, and how far it looks ahead along the velocity: in seconds, and its limit in metres on each axis. A
    /// larger margin means more triangles to search, a smaller one means more frequent collecting.
    /// </summary>
    private static readonly Vector3 Room = new(0.35f, 0.25f, 0.35f);
    private const float LookaheadSeconds = 0.4f, MaxLookahead = 4;

    private readonly List<NearTriangle> _triangles = [];
    private Pack[] _packs = [];
    private Bounds _known = Bounds.Empty;
    private int _layerMask;
    private int _version;

    /// <summary>Groups of eight triangles; see <see cref="Overlap"/>.</summary>
    public int PackCount { get; private set; }

    /// <summary>
    /// Contains all that <see cref="QueryScene.CollectTriangles(in Bounds, int, List{NearTriangle})"/> would find in the prepared box, in
    /// the same order, but box colliders as a whole.
    /// </summary>
    public ReadOnlySpan<NearTriangle> Triangles => CollectionsMarshal.AsSpan(_triangles);

    /// <summary>Fills the cache for searches in a box. Must be called before them.</summary>
    /// <param name="velocity">Velocity of the shape: the cache also covers what lies ahead.</param>
    public void Prepare(QueryScene queries, in Bounds box, Vector3 velocity, int layerMask)
    {
        if (_known.Contains(box.Min) && _known.Contains(box.Max) && _layerMask == layerMask && _version == queries.GroundVersion)
            return;

        Vector3 lookahead = Vector3.Clamp(velocity * LookaheadSeconds, new Vector3(-MaxLookahead), new Vector3(MaxLookahead));
        _known = new Bounds(box.Min + Vector3.Min(lookahead, Vector3.Zero) - Room, box.Max + Vector3.Max(lookahead, Vector3.Zero) + Room);
        (_layerMask, _version) = (layerMask, queries.GroundVersion);
        _triangles.Clear();
        queries.CollectTriangles(_known, layerMask, _triangles, keepBoxesWhole: true);
        PackCount = (_triangles.Count + BvhNode.Width - 1) / BvhNode.Width;
        if (_packs.Length < PackCount)
            _packs = new Pack[PackCount * 2];
        for (int i = 0; i < _triangles.Count; i++)
            _packs[i / BvhNode.Width].Set(i % BvhNode.Width, Triangles[i]);
        for (int i = _triangles.Count; i < PackCount * BvhNode.Width; i++)
            _packs[i / BvhNode.Width].Clear(i % BvhNode.Width);
    }

    /// <summary>Releases the ground, but keeps the memory for the next shape.</summary>
    public void Clear()
    {
        _known = Bounds.Empty;
        _triangles.Clear();
        PackCount = 0;
    }

    /// <summary>
    /// Returns a bit for each triangle of a pack that touches a box and whose plane reaches an oriented box, and perhaps for some others.
    /// </summary>
    public uint Overlap(int pack, in Bounds box, in OrientedBox turned) => _packs[pack].Overlap(box, turned);

    private struct Pack
    {
        /// <summary>Tolerance in metres for rounding errors far from the world's origin.</summary>
        private const float PlaneTolerance = 0.02f;

        private BvhNode _boxes;

        // The planes: a normal, and how far along it the triangle lies.
        private Vector256<float> _x, _y, _z, _height;

        public void Set(int lane, in NearTriangle near)
        {
            if (near.Face == WholeBox)
            {
                SetPlane(lane, Vector3.Zero, 0);
                _boxes.SetBox(lane, near.Collider.Pose.Bounds);
                return;
            }

            SetPlane(lane, near.Normal, Vector3.Dot(near.A, near.Normal));
            _boxes.SetBox(lane, new Bounds(Vector3.Min(near.A, Vector3.Min(near.B, near.C)), Vector3.Max(near.A, Vector3.Max(near.B, near.C))));
        }

        public void Clear(int lane) => _boxes.SetBox(lane, Bounds.Empty);

        public readonly uint Overlap(in Bounds box, in OrientedBox turned)
        {
            uint touched = _boxes.Overlap(box);
            if (touched == 0)
                return 0;

            // Test the oriented box too: it fits a hull on a slope more closely than the axis-aligned one.
            Vector256<float> above = Along(turned.Center) - _height;
            Vector256<float> projectedExtents = Vector256.Abs(Along(turned.X)) + Vector256.Abs(Along(turned.Y)) + Vector256.Abs(Along(turned.Z)) + Vector256.Create(PlaneTolerance);
            return touched & Vector256.LessThanOrEqual(above, projectedExtents).ExtractMostSignificantBits();
        }

        private readonly Vector256<float> Along(Vector3 direction) => _x * direction.X + _y * direction.Y + _z * direction.Z;

        private void SetPlane(int lane, Vector3 normal, float height)
        {
            TrianglePack.Put(ref _x, lane, normal.X);
            TrianglePack.Put(ref _y, lane, normal.Y);
            TrianglePack.Put(ref _z, lane, normal.Z);
            TrianglePack.Put(ref _height, lane, height);
        }
    }
}

/// <summary>Oriented box: its centre, and the vectors from there to three of its sides.</summary>
internal readonly record struct OrientedBox(Vector3 Center, Vector3 X, Vector3 Y, Vector3 Z);
