using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// The fixed triangles around something that moves. They are fetched with room to spare and only looked through after that, until it
/// leaves this room or the ground changes: a hull asks seventy-five times a second.
/// </summary>
internal sealed class NearGround
{
    /// <summary>In place of a triangle's number: an entry that stands for a whole box collider, whose triangles depend on who asks.</summary>
    public const int WholeBox = -1;

    /// <summary>Metres around whoever asks. With more there is more to look through, with less it is fetched more often.</summary>
    private const float Room = 1.5f;

    private readonly List<NearTriangle> _triangles = [];
    private Pack[] _packs = [];
    private Bounds _known = Bounds.Empty;
    private int _layerMask;
    private int _version;

    /// <summary>Groups of eight triangles; see <see cref="Meet"/>.</summary>
    public int PackCount { get; private set; }

    /// <summary>What <see cref="QueryScene.CollectTriangles(in Bounds, int, List{NearTriangle})"/> would find in a box is among them, in the same order.</summary>
    public ReadOnlySpan<NearTriangle> Triangles => CollectionsMarshal.AsSpan(_triangles);

    /// <summary>To be called before looking into a box.</summary>
    public void Prepare(QueryScene queries, in Bounds box, int layerMask)
    {
        if (_known.Contains(box.Min) && _known.Contains(box.Max) && _layerMask == layerMask && _version == queries.GroundVersion)
            return;

        (_known, _layerMask, _version) = (box.Grown(Room), layerMask, queries.GroundVersion);
        _triangles.Clear();
        queries.CollectTriangles(_known, layerMask, _triangles, keepsBoxesWhole: true);
        PackCount = (_triangles.Count + WideNode.Width - 1) / WideNode.Width;
        if (_packs.Length < PackCount)
            _packs = new Pack[PackCount * 2];
        for (int i = 0; i < PackCount * WideNode.Width; i++)
            _packs[i / WideNode.Width].Set(i % WideNode.Width, i < _triangles.Count ? _triangles[i] : null);
    }

    /// <summary>A bit for each triangle of a pack that touches a box and whose plane the box reaches, and perhaps for some others.</summary>
    public uint Meet(int pack, in Bounds box) => _packs[pack].Meet(box);

    private struct Pack
    {
        /// <summary>Metres of room for what rounding does far out.</summary>
        private const float Slack = 0.02f;

        private WideNode _boxes;

        // The planes: a normal, and how far along it the triangle lies.
        private Vector256<float> _x, _y, _z, _height;

        public void Set(int place, in NearTriangle? near)
        {
            Bounds box = Bounds.Empty;
            Vector3 normal = Vector3.Zero;
            float height = 0;
            if (near is { Face: WholeBox } whole)
            {
                box = whole.Collider.Pose.Bounds;
            }
            else if (near is { } triangle)
            {
                box = new Bounds(Vector3.Min(triangle.A, Vector3.Min(triangle.B, triangle.C)), Vector3.Max(triangle.A, Vector3.Max(triangle.B, triangle.C)));
                normal = triangle.Normal;
                height = Vector3.Dot(triangle.A, normal);
            }

            _boxes.SetBox(place, box);
            _x = _x.WithElement(place, normal.X);
            _y = _y.WithElement(place, normal.Y);
            _z = _z.WithElement(place, normal.Z);
            _height = _height.WithElement(place, height);
        }

        public readonly uint Meet(in Bounds box)
        {
            uint touched = _boxes.Touch(box);
            if (touched == 0)
                return 0;

            // A slope fills its own box, most of which is air.
            Vector3 half = box.Extents, middle = box.Center;
            Vector256<float> above = _x * middle.X + _y * middle.Y + _z * middle.Z - _height;
            Vector256<float> reach = Vector256.Abs(_x) * half.X + Vector256.Abs(_y) * half.Y + Vector256.Abs(_z) * half.Z + Vector256.Create(Slack);
            return touched & Vector256.LessThanOrEqual(above, reach).ExtractMostSignificantBits();
        }
    }
}
