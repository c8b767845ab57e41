namespace Vantrel.Core;

/// <summary>Finds the openings of a mesh.</summary>
public static class ElementSelectionUtil
{
    /// <summary>No search takes more steps, however the faces of a file hang together.</summary>
    private const int k_MaxHoleIterations = 2048;

    /// <param name="common">Openings that touch none of these places are left out.</param>
    public static List<List<PolyEdge>> FindHoles(PolyMesh mesh, HashSet<int> common) =>
        [.. FindHoles(mesh.HalfEdges(), common).Select(static hole => hole.ConvertAll(static side => side.Local))];

    /// <summary>Each as the sides around it, one after the other. Openings that meet in a corner are two.</summary>
    public static List<List<HalfEdge>> FindHoles(IReadOnlyList<HalfEdge> wings, HashSet<int> common)
    {
        HashSet<HalfEdge> used = [];
        List<List<HalfEdge>> holes = [];
        foreach (HalfEdge first in wings)
        {
            if (first.Opposite is null && !used.Contains(first) && (common.Contains(first.Common.A) || common.Contains(first.Common.B)))
                AddLoops(Walk(first, used), common, holes);
        }

        return holes;
    }

    /// <summary>The next side of the opening around a place.</summary>
    public static HalfEdge? FindNextEdgeInHole(HalfEdge wing, int common)
    {
        HalfEdge? next = wing.Beside(common);
        for (int i = 0; i < k_MaxHoleIterations && next is not null && next != wing; i++)
        {
            if (next.Opposite is null)
                return next;
            next = next.Opposite.Beside(common);
        }

        return null;
    }

    private static List<HalfEdge> Walk(HalfEdge first, HashSet<HalfEdge> used)
    {
        List<HalfEdge> path = [];
        HalfEdge? side = first;
        int vertex = first.Common.A;
        for (int i = 0; i < k_MaxHoleIterations && side is not null && (i == 0 || side != first); i++)
        {
            used.Add(side);
            path.Add(side);
            vertex = vertex == side.Common.A ? side.Common.B : side.Common.A;
            side = FindNextEdgeInHole(side, vertex);
        }

        return path;
    }

    /// <summary>A walk that comes back to a place has closed a loop there.</summary>
    private static void AddLoops(List<HalfEdge> way, HashSet<int> common, List<List<HalfEdge>> holes)
    {
        List<HalfEdge> open = [];
        foreach (HalfEdge side in way)
        {
            open.Add(side);
            int start = open.FindLastIndex(other => other.Common.A == side.Common.B);
            if (start < 0)
                continue;

            List<HalfEdge> loop = open[start..];
            open.RemoveRange(start, open.Count - start);
            if (loop.Exists(edge => common.Contains(edge.Common.A) || common.Contains(edge.Common.B)))
                holes.Add(loop);
        }
    }
}
