using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Editable polygon mesh: positions, and faces that index them. Each face has corners of its own, and corners at the same position belong
/// together, so nothing else needs to be stored. An operation that is impossible changes nothing.
/// </summary>
public sealed partial class PolyMesh
{
    private static int _lastVersion;

    private readonly List<Vector3> _positions = [];
    private readonly List<PolyFace> _faces = [];
    private int[]? _weldedIndices;
    private List<HalfEdge>? _halfEdges;

    public PolyMesh()
    {
    }

    public PolyMesh(IEnumerable<Vector3> positions, IEnumerable<PolyFace> faces) => Rebuild(positions, faces);

    public IReadOnlyList<Vector3> Positions => _positions;
    public IReadOnlyList<PolyFace> Faces => _faces;

    /// <summary>Changes when an operation or a movement of corners has ended. No two meshes have the same version.</summary>
    public int Version { get; private set; } = Interlocked.Increment(ref _lastVersion);

    /// <summary>For each position its welded index: equal positions have the same.</summary>
    public IReadOnlyList<int> WeldedIndices => WeldedIndexArray;

    private int[] WeldedIndexArray => _weldedIndices ??= FindWeldedIndices();

    /// <summary>Creates a prism over an outline in X and Z, half of it below Y = 0. The outline runs clockwise seen from above.</summary>
    public static PolyMesh Prism(ReadOnlySpan<Vector2> outline, float height)
    {
        var mesh = new PolyMesh();
        Vector3[] top = new Vector3[outline.Length], bottom = new Vector3[outline.Length];
        for (int i = 0; i < outline.Length; i++)
        {
            top[i] = new Vector3(outline[i].X, height / 2, outline[i].Y);
            bottom[outline.Length - 1 - i] = top[i] with { Y = -height / 2 };
        }

        mesh.AddFace(top, new PolyFace([]));
        mesh.AddFace(bottom, new PolyFace([]));
        for (int i = 0; i < top.Length; i++)
        {
            Vector3 a = top[i], b = top[(i + 1) % top.Length];
            mesh.AddFace([b, a, a with { Y = -height / 2 }, b with { Y = -height / 2 }], new PolyFace([]));
        }

        return mesh;
    }

    /// <summary>Replaces positions and faces. The faces belong to this mesh from now on.</summary>
    public void Rebuild(IEnumerable<Vector3> positions, IEnumerable<PolyFace> faces)
    {
        (Vector3[] corners, PolyFace[] shapes) = ([.. positions], [.. faces]);
        foreach (PolyFace face in shapes)
        {
            if (face.Indexes.Length % 3 != 0 || face.Indexes.Any(index => (uint)index >= (uint)corners.Length))
                throw new BadDataException("a face names corners that are not there");
        }

        _positions.Clear();
        _positions.AddRange(corners);
        _faces.Clear();
        _faces.AddRange(shapes);
        SeparateFaces();
        Weld();
    }

    /// <summary>Moves all corners. Corners that belonged together still do, even if they pass other corners on the way.</summary>
    public void SetPositions(ReadOnlySpan<Vector3> positions)
    {
        if (positions.Length != _positions.Count)
            throw new ArgumentException("One position for each corner.", nameof(positions));
        _ = WeldedIndexArray;
        positions.CopyTo(CollectionsMarshal.AsSpan(_positions));
    }

    /// <summary>Moves corners, with all others at the same positions.</summary>
    public void Translate(IEnumerable<int> indexes, Vector3 by)
    {
        foreach (int index in Coincident(indexes))
            _positions[index] += by;
    }

    /// <summary>Joins corners that have met. Must be called when a movement has ended.</summary>
    public void Weld()
    {
        (_weldedIndices, _halfEdges) = (null, null);
        Version = Interlocked.Increment(ref _lastVersion);
    }

    /// <summary>All corners at the positions of the given ones.</summary>
    public List<int> Coincident(IEnumerable<int> indexes)
    {
        int[] welded = WeldedIndexArray;
        var wanted = new HashSet<int>(indexes.Select(index => welded[index]));
        var found = new List<int>();
        for (int i = 0; i < welded.Length; i++)
        {
            if (wanted.Contains(welded[i]))
                found.Add(i);
        }

        return found;
    }

    /// <summary>All sides of all faces, in the order of the faces.</summary>
    public IReadOnlyList<HalfEdge> HalfEdges() => _halfEdges ??= FindHalfEdges();

    /// <summary>The outline of a face.</summary>
    public IEnumerable<PolyEdge> EdgesOf(PolyFace face)
    {
        HalfEdges();
        return face.Outlines.SelectMany(static first => first.Loop()).Select(static side => side.Local);
    }

    /// <summary>Normal of a face; its length is twice the area.</summary>
    public Vector3 NormalOf(PolyFace face)
    {
        Vector3 sum = Vector3.Zero;
        for (int i = 0; i < face.Indexes.Length; i += 3)
            sum += Across(face.Indexes, i);
        return sum;
    }

    /// <summary>Orientation of the handles on a face: Z points away from it, X lies along the side that runs most level.</summary>
    public Quaternion Orientation(PolyFace face)
    {
        Vector3 normal = NormalOf(face);
        Quaternion upright = Turn.Look(normal);
        (Vector3 right, Vector3 along) = (Vector3.Transform(Vector3.UnitX, upright), Vector3.Zero);
        foreach (PolyEdge edge in EdgesOf(face))
        {
            Vector3 edgeVector = _positions[edge.B] - _positions[edge.A];
            if (edgeVector.LengthSquared() > 0 && MathF.Abs(Vector3.Dot(Vector3.Normalize(edgeVector), right)) > MathF.Abs(Vector3.Dot(along, right)) + 1e-4f)
                along = Vector3.Normalize(edgeVector);
        }

        return along == Vector3.Zero ? upright : Turn.Look(normal, Vector3.Cross(normal, Vector3.Dot(along, right) < 0 ? -along : along));
    }

    /// <summary>The nearest face that a ray hits from the front.</summary>
    public PolyFace? Pick(Ray ray)
    {
        (PolyFace? hit, float nearest) = (null, float.PositiveInfinity);
        foreach (PolyFace face in _faces)
        {
            for (int i = 0; i < face.Indexes.Length; i += 3)
            {
                Vector3 a = _positions[face.Indexes[i]], b = _positions[face.Indexes[i + 1]], c = _positions[face.Indexes[i + 2]];
                if (Hit(ray, a, b, c) is { } distance && distance < nearest)
                    (hit, nearest) = (face, distance);
            }
        }

        return hit;
    }

    /// <summary>Gives each face corners of its own, so that it can be cut without its neighbours. In files, faces may share corners.</summary>
    private void SeparateFaces()
    {
        int[] owners = new int[_positions.Count];
        Array.Fill(owners, -1);
        for (int number = 0; number < _faces.Count; number++)
        {
            var own = new Dictionary<int, int>();
            int[] indexes = _faces[number].Indexes;
            for (int i = 0; i < indexes.Length; i++)
            {
                int index = indexes[i];
                if (owners[index] < 0)
                    owners[index] = number;
                if (owners[index] == number)
                    continue;
                if (!own.TryGetValue(index, out indexes[i]))
                {
                    own.Add(index, indexes[i] = _positions.Count);
                    _positions.Add(_positions[index]);
                }
            }
        }
    }

    private static float? Hit(Ray ray, Vector3 a, Vector3 b, Vector3 c)
    {
        Vector3 normal = Vector3.Cross(b - a, c - a);
        float towards = Vector3.Dot(normal, ray.Direction);
        if (towards >= 0)
            return null;

        float distance = Vector3.Dot(normal, a - ray.Origin) / towards;
        Vector3 point = ray.At(distance);
        return distance >= 0 && IsLeft(a, b) && IsLeft(b, c) && IsLeft(c, a) ? distance : null;

        bool IsLeft(Vector3 from, Vector3 to) => Vector3.Dot(Vector3.Cross(to - from, point - from), normal) >= 0;
    }

    private Vector3 Across(int[] indexes, int at)
    {
        Vector3 a = _positions[indexes[at]];
        return Vector3.Cross(_positions[indexes[at + 1]] - a, _positions[indexes[at + 2]] - a);
    }

    private int[] FindWeldedIndices()
    {
        var numbers = new Dictionary<Vector3, int>(_positions.Count);
        int[] welded = new int[_positions.Count];
        for (int i = 0; i < welded.Length; i++)
        {
            if (!numbers.TryGetValue(_positions[i], out welded[i]))
                numbers.Add(_positions[i], welded[i] = numbers.Count);
        }

        return welded;
    }

    private List<HalfEdge> FindHalfEdges()
    {
        var all = new List<HalfEdge>();
        var outline = new OutlineFinder(WeldedIndexArray);
        foreach (PolyFace face in _faces)
        {
            face.Outlines.Clear();
            outline.Find(face);
            foreach (HalfEdge first in face.Outlines)
                all.AddRange(first.Loop());
        }

        // Where more than two faces meet at an edge, a side is paired with any that is still free.
        var open = new Dictionary<(int, int), Stack<HalfEdge>>();
        foreach (HalfEdge side in all)
        {
            if (open.TryGetValue((side.Common.B, side.Common.A), out Stack<HalfEdge>? waiting) && waiting.TryPop(out HalfEdge? other))
                (side.Opposite, other.Opposite) = (other, side);
            else if (open.TryGetValue((side.Common.A, side.Common.B), out Stack<HalfEdge>? same))
                same.Push(side);
            else
                open.Add((side.Common.A, side.Common.B), new Stack<HalfEdge>([side]));
        }

        return all;
    }

    /// <summary>Finds the outlines of a face: the sides of its triangles, without those between two triangles.</summary>
    private sealed class OutlineFinder(int[] welded)
    {
        private readonly List<HalfEdge?> _sides = [];

        public void Find(PolyFace face)
        {
            _sides.Clear();
            for (int i = 0; i < face.Indexes.Length; i++)
            {
                int a = face.Indexes[i], b = face.Indexes[i % 3 == 2 ? i - 2 : i + 1];
                if (welded[a] == welded[b])
                    continue;

                int inner = _sides.FindIndex(side => side is not null && side.Common.A == welded[b] && side.Common.B == welded[a]);
                if (inner >= 0)
                    _sides[inner] = null;
                else
                    _sides.Add(new HalfEdge(face, new PolyEdge(a, b), new PolyEdge(welded[a], welded[b])));
            }

            _sides.RemoveAll(static side => side is null);
            while (_sides.Count > 0)
                face.Outlines.Add(TakeLoop());
        }

        private HalfEdge TakeLoop()
        {
            HalfEdge first = _sides[0]!, last = first;
            _sides.RemoveAt(0);
            while (last.Common.B != first.Common.A)
            {
                // As many sides leave a point as arrive there, so there always is a next side.
                int at = _sides.FindIndex(side => side!.Common.A == last.Common.B);
                HalfEdge next = _sides[at]!;
                _sides.RemoveAt(at);
                (last.Next, next.Previous) = (next, last);
                last = next;
            }

            (last.Next, first.Previous) = (first, last);
            return first;
        }
    }
}
