namespace Vantrel.Core;

/// <summary>Finds the boundary loops of a half-edge mesh.</summary>
public static class ElementSelectionUtil
{
    /// <summary>
    /// Maximum number of steps in the search for an opening. With badly connected faces from a file, the search might not end.
    /// </summary>
    private const int k_MaxHoleIterations = 2048;

    /// <param name="common">Vertices. Openings that touch none of them are left out.</param>
    public static List<List<PolyEdge>> FindHoles(PolyMesh mesh, HashSet<int> common) =>
        [.. FindHoles(mesh.HalfEdges(), common).Select(static hole => hole.ConvertAll(static side => side.Local))];

    /// <summary>Finds openings, each as a list of its consecutive edges. Openings that meet in a vertex are separate.</summary>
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

    /// <summary>The next edge around the opening, at this vertex.</summary>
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

    /// <summary>Splits a path into loops: a loop is closed where the path returns to a vertex.</summary>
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
