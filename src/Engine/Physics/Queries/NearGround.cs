using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// The fixed triangles around something that moves. They are fetched with room to spare and only looked through after that, until it
/// leaves this room or the ground changes: a hull asks seventy-five times a second.
/// </summary>
internal sealed class NearGround
{
    /// <summary>In place of a triangle's number: an entry that stands for a whole box collider.</summary>
    public const int WholeBox = -1;

    /// <summary>Metres around whoever asks. With more there is more to look through, with less it is fetched more often.</summary>
    private const float Room = 1;

    private readonly List<NearTriangle> _triangles = [];
    // The boxes around the triangles, eight in each.
    private WideNode[] _boxes = [];
    private Bounds _known = Bounds.Empty;
    private int _layerMask;
    private int _version;

    /// <summary>Adds what <see cref="QueryScene.CollectTriangles(in Bounds, int, List{NearTriangle})"/> would, in the same order.</summary>
    public void Collect(QueryScene queries, in Bounds box, int layerMask, List<NearTriangle> into)
    {
        if (!_known.Contains(box.Min) || !_known.Contains(box.Max) || _layerMask != layerMask || _version != queries.GroundVersion)
            Fetch(queries, box, layerMask);

        ReadOnlySpan<NearTriangle> triangles = CollectionsMarshal.AsSpan(_triangles);
        for (int first = 0; first < triangles.Length; first += WideNode.Width)
        {
            for (uint met = _boxes[first / WideNode.Width].Touch(box); met != 0; met &= met - 1)
            {
                ref readonly NearTriangle near = ref triangles[first + BitOperations.TrailingZeroCount(met)];
                if (near.Face == WholeBox)
                    near.Collider.CollectTriangles(box, Beam.Around(box), into);
                else
                    into.Add(near);
            }
        }
    }

    private void Fetch(QueryScene queries, in Bounds box, int layerMask)
    {
        (_known, _layerMask, _version) = (box.Grown(Room), layerMask, queries.GroundVersion);
        _triangles.Clear();
        queries.CollectTriangles(_known, layerMask, _triangles, keepsBoxesWhole: true);
        int packs = (_triangles.Count + WideNode.Width - 1) / WideNode.Width;
        if (_boxes.Length < packs)
            _boxes = new WideNode[packs * 2];

        for (int i = 0; i < packs * WideNode.Width; i++)
            _boxes[i / WideNode.Width].SetBox(i % WideNode.Width, i < _triangles.Count ? BoxOf(_triangles[i]) : Bounds.Empty);
    }

    private static Bounds BoxOf(in NearTriangle near) => near.Face == WholeBox
        ? near.Collider.Pose.Bounds
        : new Bounds(Vector3.Min(near.A, Vector3.Min(near.B, near.C)), Vector3.Max(near.A, Vector3.Max(near.B, near.C)));
}
