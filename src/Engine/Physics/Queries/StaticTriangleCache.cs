using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// The fixed triangles around something that moves. They are fetched with room to spare and only looked through after that, until it
/// leaves this room or the ground changes: a hull asks seventy-five times a second.
/// </summary>
internal sealed class StaticTriangleCache
{
    /// <summary>In place of a triangle's number: an entry that stands for a whole box collider, whose triangles depend on who asks.</summary>
    public const int WholeBox = -1;

    /// <summary>
    /// Metres around whoever asks, and the seconds of its way and metres at most that it looks ahead. With more there is more to look
    /// through, with less it is fetched more often.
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

    /// <summary>What <see cref="QueryScene.CollectTriangles(in Bounds, int, List{NearTriangle})"/> would find in a box is among them, in the same order.</summary>
    public ReadOnlySpan<NearTriangle> Triangles => CollectionsMarshal.AsSpan(_triangles);

    /// <summary>To be called before looking into a box.</summary>
    /// <param name="velocity">Of whoever asks: it will soon want to know what lies there.</param>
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

    /// <summary>Lets go of the ground that it knows, and keeps its room for the next one.</summary>
    public void Clear()
    {
        _known = Bounds.Empty;
        _triangles.Clear();
        PackCount = 0;
    }

    /// <summary>A bit for each triangle of a pack that touches a box and whose plane a turned box reaches, and perhaps for some others.</summary>
    public uint Overlap(int pack, in Bounds box, in OrientedBox turned) => _packs[pack].Overlap(box, turned);

    private struct Pack
    {
        /// <summary>Metres of room for what rounding does far out.</summary>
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

            // A hull on a slope fills less than half of the box around it; the rest is air.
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

/// <summary>A box that need not lie along the axes: its middle, and the ways from there to three of its sides.</summary>
internal readonly record struct OrientedBox(Vector3 Center, Vector3 X, Vector3 Y, Vector3 Z);
