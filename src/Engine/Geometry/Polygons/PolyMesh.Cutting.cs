namespace Vantrel.Engine;

/// <summary>Bevels, and cuts across faces.</summary>
public sealed partial class PolyMesh
{
    /// <summary>Replaces edges by narrow faces.</summary>
    /// <param name="amount">How far the faces on both sides draw back. Where a face has no room for that, nothing happens at all.</param>
    public bool Bevel(IEnumerable<PolyEdge> edges, float amount)
    {
        int[] welded = WeldedIndexArray;
        HashSet<PolyEdge> wanted = [.. edges.Select(edge => new PolyEdge(welded[edge.A], welded[edge.B]))];
        HalfEdge[] cut = [.. HalfEdges().Where(side => side.Opposite is not null && wanted.Contains(side.Common))];
        if (cut.Length == 0 || !(amount > 0) || !float.IsFinite(amount))
            return false;

        HashSet<HalfEdge> isCut = [.. cut];
        var corners = new Dictionary<HalfEdge, Corner[]>();
        var made = new List<(List<List<Corner>> Outlines, PolyFace Like)>();
        foreach (HalfEdge side in cut)
        {
            if (corners.ContainsKey(side))
                continue;

            // Around each end the new corners of all faces form a ring. The narrow faces of cut edges take sides of the ring, and a new
            // face closes what is left open.
            List<HalfEdge> fan = side.Fan(within: null, out _);
            foreach (HalfEdge corner in fan)
                corners[corner] = DrawnBack(corner, isCut, amount);
            made.Add((SimpleLoops(fan.SelectMany(corner => corners[corner]).Reverse()), side.Face));
        }

        foreach (HalfEdge side in cut)
        {
            HalfEdge other = side.Opposite!;
            if (side.Common.A < side.Common.B)
                made.Add((SimpleLoops([corners[side][^1], corners[other.Next][0], corners[other][^1], corners[side.Next][0]]), side.Face));
        }

        PolyFace[] redrawn = [.. corners.Keys.Select(static corner => corner.Face).Distinct()];
        if (redrawn.Any(static face => face.Outlines.Count != 1) || redrawn.Any(HasNoRoom))
            return false;

        foreach (PolyFace face in redrawn)
            Redraw(face, [[.. face.Outlines[0].Loop().SelectMany(CornersAt)]]);
        foreach ((List<List<Corner>> outlines, PolyFace like) in made)
        {
            foreach (List<Corner> outline in outlines)
                AddFace([.. outline.Select(static corner => corner.Position)], Flat(like));
        }

        Weld();
        return true;

        IEnumerable<Corner> CornersAt(HalfEdge side) => corners.GetValueOrDefault(side) ?? [new Corner(_positions[side.Local.A], side.Local.A)];

        // A face has no room if one of its sides would turn round, vanish or cross another side.
        bool HasNoRoom(PolyFace face)
        {
            var cutter = new PolygonTriangulator([.. face.Outlines[0].Loop().SelectMany(CornersAt).Select(static corner => corner.Position)]);
            cutter.Triangulate();
            return cutter.IsSelfIntersecting || face.Outlines[0].Loop().Any(side =>
            {
                Vector3 left = CornersAt(side.Next).First().Position - CornersAt(side).Last().Position, before = _positions[side.Local.B] - _positions[side.Local.A];
                return Vector3.Dot(left, before) <= 1e-4f * before.LengthSquared();
            });
        }
    }

    /// <summary>Cuts faces between those of their corners that are given: two by a line, three or more mostly from a new corner in the middle.</summary>
    public bool ConnectVertexes(IEnumerable<int> indexes)
    {
        HashSet<int> wanted = [.. Coincident(indexes)];
        return Cut([.. _faces.Where(face => face.Indexes.Any(wanted.Contains))], _ => false, wanted.Contains);
    }

    /// <summary>
    /// Halves edges, and cuts the faces beside them between the midpoints: two by a line, three or more mostly from a new corner in the middle.
    /// </summary>
    public bool ConnectEdges(IEnumerable<PolyEdge> edges)
    {
        int[] welded = WeldedIndexArray;
        HashSet<PolyEdge> wanted = [.. edges.Select(edge => new PolyEdge(welded[edge.A], welded[edge.B]))];
        return wanted.Count > 0 && Cut([.. _faces], wanted.Contains, static _ => false);
    }

    /// <summary>Halves the sides of faces, and cuts the faces into smaller ones between the midpoints.</summary>
    public bool ConnectFaces(IEnumerable<PolyFace> faces)
    {
        HashSet<PolyFace> chosen = [.. faces.Intersect(_faces)];
        HashSet<PolyEdge> halved = [.. HalfEdges().Where(side => chosen.Contains(side.Face)).Select(static side => side.Common)];
        return Cut(chosen, halved.Contains, static _ => false);
    }

    /// <summary>Halves edges, and cuts some faces between their marks: the midpoints and the marked corners. Faces with holes stay whole.</summary>
    private bool Cut(HashSet<PolyFace> cut, Predicate<PolyEdge> isHalved, Predicate<int> isMarked)
    {
        HalfEdges();
        var drawn = new List<(PolyFace, List<List<Corner>>)>();
        foreach (PolyFace face in _faces)
        {
            if (face.Outlines.Count != 1)
                continue;

            (List<Corner> outline, List<int> marks) = ([], []);
            int before = 0;
            foreach (HalfEdge side in face.Outlines[0].Loop())
            {
                before++;
                if (isMarked(side.Local.A))
                    marks.Add(outline.Count);
                outline.Add(new Corner(_positions[side.Local.A], side.Local.A));
                if (!isHalved(side.Common))
                    continue;
                marks.Add(outline.Count);
                outline.Add(new Corner((_positions[side.Local.A] + _positions[side.Local.B]) / 2));
            }

            List<List<Corner>> parts = [.. cut.Contains(face) ? Parts(outline, marks) : [outline]];
            if (parts.Count > 1 || outline.Count > before)
                drawn.Add((face, parts));
        }

        foreach ((PolyFace face, List<List<Corner>> parts) in drawn)
            Redraw(face, parts);
        RemoveUnused();
        return drawn.Count > 0;
    }

    /// <summary>
    /// Splits an outline between its marks, if possible: two are joined by a line, more by a new corner in the middle. A winding outline is
    /// split by lines first.
    /// </summary>
    private static IEnumerable<List<Corner>> Parts(List<Corner> outline, List<int> marks)
    {
        if (marks.Count < 2)
            return [outline];

        var cutter = new PolygonTriangulator([.. outline.Select(static corner => corner.Position)]);
        if (marks.Count > 2 && cutter.FindKernelPoint() is { } center)
            return marks.Select((mark, i) => new List<Corner>([.. Between(mark, marks[(i + 1) % marks.Count]), new Corner(center)]));

        (int from, int to) = marks.SelectMany(from => marks.Where(to => to > from && cutter.CanCut(from, to)).Select(to => (from, to)))
            .OrderByDescending(cut => Math.Min(cut.to - cut.from, outline.Count - cut.to + cut.from)).FirstOrDefault();
        if (from == to)
            return [outline];
        List<Corner> near = Between(from, to), far = Between(to, from);
        return [.. Parts(near, MarksIn(near)), .. Parts(far, MarksIn(far))];

        // The ends of the cut are joined already, so they are no marks any more.
        List<int> MarksIn(List<Corner> part) => [.. Enumerable.Range(1, part.Count - 2).Where(i => marks.Exists(mark => outline[mark] == part[i]))];

        List<Corner> Between(int from, int to)
        {
            List<Corner> part = [outline[from]];
            for (int i = from; i != to;)
                part.Add(outline[i = (i + 1) % outline.Count]);
            return part;
        }
    }

    /// <summary>The corner of a face, or its two corners, after the cut edges around it have drawn back.</summary>
    private Corner[] DrawnBack(HalfEdge corner, HashSet<HalfEdge> isCut, float amount)
    {
        HalfEdge before = corner.Previous;
        int index = corner.Local.A;
        Vector3 position = _positions[index];
        switch (isCut.Contains(before), isCut.Contains(corner))
        {
            case (true, true):
                Vector3 normal = Unit(NormalOf(corner.Face));
                Vector3 a = Vector3.Cross(normal, Way(before)), b = Vector3.Cross(normal, Way(corner));
                return [new Corner(position + (a + b) * (amount / MathF.Max(1 + Vector3.Dot(a, b), 0.05f)), index)];
            case (true, false):
                return [new Corner(position + Way(corner) * amount, index)];
            case (false, true):
                return [new Corner(position - Way(before) * amount, index)];
        }

        // A neighbour may have drawn back along a side that it shares with this face.
        Vector3 first = before.Opposite is { } left && isCut.Contains(left.Previous) ? position - Way(before) * amount : position;
        Vector3 last = corner.Opposite is { } right && isCut.Contains(right.Next) ? position + Way(corner) * amount : position;
        return first == last ? [new Corner(first, index)] : [new Corner(first, index), new Corner(last)];

        Vector3 Way(HalfEdge side) => Unit(_positions[side.Local.B] - _positions[side.Local.A]);
    }
}
