namespace Vantrel.Core;

/// <summary>Finds the openings of a mesh.</summary>
public static class ElementSelectionUtil
{
    /// <summary>No search takes more steps, however the faces of a file hang together.</summary>
    private const int k_MaxHoleIterations = 2048;

    /// <param name="common">Openings that touch none of these places are left out.</param>
    public static List<List<PolyEdge>> FindHoles(PolyMesh mesh, HashSet<int> common) =>
        [.. FindHoles(mesh.Wings(), common).Select(static hole => hole.ConvertAll(static side => side.Local))];

    /// <summary>Each as the sides around it, one after the other. Openings that meet in a corner are two.</summary>
    public static List<List<WingedEdge>> FindHoles(IReadOnlyList<WingedEdge> wings, HashSet<int> common)
    {
        HashSet<WingedEdge> used = [];
        List<List<WingedEdge>> holes = [];
        foreach (WingedEdge first in wings)
        {
            if (first.Opposite is null && !used.Contains(first) && (common.Contains(first.Common.A) || common.Contains(first.Common.B)))
                AddLoops(Walk(first, used), common, holes);
        }

        return holes;
    }

    /// <summary>The next side of the opening around a place.</summary>
    public static WingedEdge? FindNextEdgeInHole(WingedEdge wing, int common)
    {
        WingedEdge? next = wing.Beside(common);
        for (int i = 0; i < k_MaxHoleIterations && next is not null && next != wing; i++)
        {
            if (next.Opposite is null)
                return next;
            next = next.Opposite.Beside(common);
        }

        return null;
    }

    private static List<WingedEdge> Walk(WingedEdge first, HashSet<WingedEdge> used)
    {
        List<WingedEdge> way = [];
        WingedEdge? side = first;
        int place = first.Common.A;
        for (int i = 0; i < k_MaxHoleIterations && side is not null && (i == 0 || side != first); i++)
        {
            used.Add(side);
            way.Add(side);
            place = place == side.Common.A ? side.Common.B : side.Common.A;
            side = FindNextEdgeInHole(side, place);
        }

        return way;
    }

    /// <summary>A walk that comes back to a place has closed a loop there.</summary>
    private static void AddLoops(List<WingedEdge> way, HashSet<int> common, List<List<WingedEdge>> holes)
    {
        List<WingedEdge> open = [];
        foreach (WingedEdge side in way)
        {
            open.Add(side);
            int start = open.FindLastIndex(other => other.Common.A == side.Common.B);
            if (start < 0)
                continue;

            List<WingedEdge> loop = open[start..];
            open.RemoveRange(start, open.Count - start);
            if (loop.Exists(edge => common.Contains(edge.Common.A) || common.Contains(edge.Common.B)))
                holes.Add(loop);
        }
    }
}
