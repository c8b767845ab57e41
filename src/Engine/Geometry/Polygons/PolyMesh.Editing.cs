namespace Vantrel.Engine;

/// <summary>Editing operations. One that cannot be done changes nothing, and returns false or null.</summary>
public sealed partial class PolyMesh
{
    /// <summary>Corner of a new outline. Without an index the corner itself is new.</summary>
    private readonly record struct Corner(Vector3 Position, int Index = -1);

    /// <summary>Moves faces along their normals and closes the gap with walls. Faces side by side stay joined.</summary>
    public bool Extrude(IEnumerable<PolyFace> faces, float distance)
    {
        HashSet<PolyFace> moved = [.. faces.Intersect(_faces)];
        if (moved.Count == 0 || distance == 0 || !float.IsFinite(distance))
            return false;

        int[] welded = WeldedIndexArray;
        var offsets = new Dictionary<(PolyFace, int Place), Vector3>();
        HalfEdge[] sides = [.. HalfEdges().Where(side => moved.Contains(side.Face))];
        foreach (HalfEdge side in sides)
        {
            if (offsets.ContainsKey((side.Face, side.Common.A)))
                continue;

            List<HalfEdge> fan = side.Fan(moved.Contains, out _);
            Vector3 offset = Offset([.. fan.Select(corner => Unit(NormalOf(corner.Face)))], distance);
            foreach (HalfEdge corner in fan)
                offsets[(corner.Face, corner.Common.A)] = offset;
        }

        var walls = new List<(Vector3[] Outline, PolyFace Like)>();
        foreach (HalfEdge side in sides)
        {
            if (side.Opposite is { } other && moved.Contains(other.Face))
                continue;

            Vector3 a = _positions[side.Local.A], b = _positions[side.Local.B];
            walls.Add(([a, b, b + offsets[(side.Face, side.Common.B)], a + offsets[(side.Face, side.Common.A)]], side.Face));
        }

        foreach (PolyFace face in moved)
        {
            Vector3 straight = Unit(NormalOf(face)) * distance;
            foreach (int index in face.DistinctIndexes.ToArray())
                _positions[index] += offsets.GetValueOrDefault((face, welded[index]), straight);

            // After an uneven extrusion, the face may need other triangles.
            if (face.Outlines is [var outline] && outline.Loop().Any(side => offsets[(face, side.Common.A)] != offsets[(face, outline.Common.A)]))
                Redraw(face, [[.. outline.Loop().Select(side => new Corner(_positions[side.Local.A], side.Local.A))]]);
        }

        foreach ((Vector3[] outline, PolyFace like) in walls)
            AddFace(outline, Flat(like));
        Weld();
        return true;
    }

    /// <summary>Merges corners into one. Faces that shrink to a line are removed.</summary>
    /// <param name="toFirst">Puts the new corner at the first one instead of in their middle.</param>
    public bool Merge(IReadOnlyList<int> indexes, bool toFirst)
    {
        int[] welded = WeldedIndexArray;
        int[] merged = [.. indexes.DistinctBy(index => welded[index])];
        if (merged.Length < 2)
            return false;

        Vector3 goal = toFirst ? _positions[merged[0]] : merged.Aggregate(Vector3.Zero, (sum, index) => sum + _positions[index] / merged.Length);
        HashSet<int> gone = [.. merged.Select(index => welded[index])];
        var drawn = new List<(PolyFace Face, List<List<Corner>> Outlines)>();
        HalfEdges();
        foreach (PolyFace face in _faces)
        {
            if (face.Indexes.Any(index => gone.Contains(welded[index])))
            {
                drawn.Add((face, [.. face.Outlines.SelectMany(first => SimpleLoops(first.Loop().Select(
                    side => new Corner(gone.Contains(side.Common.A) ? goal : _positions[side.Local.A], side.Local.A))))]));
            }
        }

        if (drawn.Count(static face => face.Outlines.Count == 0) == _faces.Count)
            return false;
        foreach ((PolyFace face, List<List<Corner>> outlines) in drawn)
            Redraw(face, outlines);
        RemoveUnused();
        return true;
    }

    public bool Delete(IEnumerable<PolyFace> faces)
    {
        HashSet<PolyFace> gone = [.. faces];
        if (_faces.RemoveAll(gone.Contains) == 0)
            return false;
        RemoveUnused();
        return true;
    }

    /// <summary>Removes corners with all faces around them.</summary>
    public bool DeleteVertexes(IEnumerable<int> indexes)
    {
        HashSet<int> gone = [.. Coincident(indexes)];
        return Delete([.. _faces.Where(face => face.Indexes.Any(gone.Contains))]);
    }

    /// <summary>Turns faces inside out.</summary>
    public void Reverse(IEnumerable<PolyFace> faces)
    {
        foreach (PolyFace face in faces)
            Array.Reverse(face.Indexes);
        Weld();
    }

    /// <summary>Closes an opening with a face that looks the same way as those around it.</summary>
    /// <param name="rim">The corners around the opening, one after the other.</param>
    public PolyFace? CreatePolygon(IReadOnlyList<int> rim)
    {
        int[] welded = WeldedIndexArray;
        HashSet<(int, int)> open = [.. HalfEdges().Where(static side => side.Opposite is null).Select(static side => (side.Common.A, side.Common.B))];
        int along = 0;
        for (int i = 0; i < rim.Count; i++)
        {
            (int a, int b) = (welded[rim[i]], welded[rim[(i + 1) % rim.Count]]);
            along += (open.Contains((a, b)) ? 1 : 0) - (open.Contains((b, a)) ? 1 : 0);
        }

        Vector3[] outline = [.. rim.DistinctBy(index => welded[index]).Select(index => _positions[index])];
        if (outline.Length < 3)
            return null;
        if (along > 0)
            Array.Reverse(outline);
        PolyFace made = AddFace(outline, new PolyFace([]));
        Weld();
        return made;
    }

    /// <summary>Adds the faces of another mesh.</summary>
    /// <param name="matrix">From its space to this one. A mirror image is turned the right way out.</param>
    public void Add(PolyMesh other, in Matrix4x4 matrix)
    {
        int first = _positions.Count;
        foreach (Vector3 position in other._positions)
            _positions.Add(Vector3.Transform(position, matrix));
        bool isMirrored = matrix.GetDeterminant() < 0;
        foreach (PolyFace face in other._faces)
        {
            int[] indexes = Array.ConvertAll(face.Indexes, index => index + first);
            if (isMirrored)
                Array.Reverse(indexes);
            _faces.Add(face.With(indexes));
        }

        Weld();
    }

    /// <summary>
    /// Finds the offset of a corner that lifts the faces around it by about the distance. Kaczmarz iteration: projects onto one plane after
    /// the other.
    /// </summary>
    private static Vector3 Offset(Vector3[] normals, float distance)
    {
        const int Sweeps = 32;
        const float Longest = 4;

        Vector3 sum = normals.Aggregate(Vector3.Zero, static (all, normal) => all + normal);
        Vector3 offset = sum.LengthSquared() > 1e-6f ? sum * (distance * normals.Length / sum.LengthSquared()) : Vector3.Zero;
        for (int i = 0; i < Sweeps * normals.Length; i++)
        {
            Vector3 normal = normals[i % normals.Length];
            offset += normal * (distance - Vector3.Dot(offset, normal));
        }

        // Limit the offset: between faces that look in almost opposite directions, it would be endless.
        float most = Longest * MathF.Abs(distance);
        return offset.Length() > most ? offset * (most / offset.Length()) : offset;
    }

    private static Vector3 Unit(Vector3 vector) => vector == Vector3.Zero ? vector : Vector3.Normalize(vector);

    private static PolyFace Flat(PolyFace like)
    {
        PolyFace face = like.With([]);
        face.SmoothingGroup = 0;
        return face;
    }

    /// <summary>Drops repeated corners, and splits an outline where it returns to a position.</summary>
    private static List<List<Corner>> SimpleLoops(IEnumerable<Corner> outline)
    {
        var loops = new List<List<Corner>>();
        var open = new List<Corner>();
        foreach (Corner corner in outline)
        {
            int seen = open.FindIndex(other => other.Position == corner.Position);
            if (seen >= 0)
            {
                Close(open[seen..]);
                open.RemoveRange(seen, open.Count - seen);
            }

            open.Add(corner);
        }

        Close(open);
        return loops;

        void Close(List<Corner> loop)
        {
            if (loop.Count >= 3)
                loops.Add(loop);
        }
    }

    private PolyFace AddFace(Vector3[] outline, PolyFace face)
    {
        int first = _positions.Count;
        _positions.AddRange(outline);
        face.Indexes = Array.ConvertAll(new PolygonTriangulator(outline).Triangulate(), corner => corner + first);
        _faces.Add(face);
        return face;
    }

    /// <summary>Gives a face a new outline. Further outlines become faces like it; if there is no outline, the face is removed.</summary>
    private void Redraw(PolyFace face, IReadOnlyList<List<Corner>> outlines)
    {
        if (outlines.Count == 0)
            _faces.Remove(face);
        var used = new HashSet<int>();
        for (int i = 0; i < outlines.Count; i++)
        {
            int[] numbers = [.. outlines[i].Select(Store)];
            int[] triangles = new PolygonTriangulator([.. outlines[i].Select(static corner => corner.Position)]).Triangulate();
            int[] indexes = Array.ConvertAll(triangles, corner => numbers[corner]);
            if (i == 0)
                face.Indexes = indexes;
            else
                _faces.Add(face.With(indexes));
        }

        int Store(Corner corner)
        {
            if (corner.Index >= 0 && used.Add(corner.Index))
            {
                _positions[corner.Index] = corner.Position;
                return corner.Index;
            }

            _positions.Add(corner.Position);
            return _positions.Count - 1;
        }
    }

    private void RemoveUnused()
    {
        int[] numbers = new int[_positions.Count];
        foreach (int index in _faces.SelectMany(static face => face.Indexes))
            numbers[index] = 1;
        int left = 0;
        for (int i = 0; i < numbers.Length; i++)
        {
            if (numbers[i] == 0)
                continue;
            _positions[left] = _positions[i];
            numbers[i] = left++;
        }

        _positions.RemoveRange(left, _positions.Count - left);
        foreach (PolyFace face in _faces)
            face.Indexes = Array.ConvertAll(face.Indexes, index => numbers[index]);
        Weld();
    }
}
