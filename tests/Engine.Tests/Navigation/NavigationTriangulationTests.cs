/*
 * Builds random triangulations from 400 seeds per size and checks that constraint edges, the
 * fences, and the mesh itself survive later insertions. The theory adds points, then constraints,
 * then more points, and inspects the result at the end. Check judges the mesh as a whole, while
 * IsFenced follows one accepted constraint along its edges. The seed stands in the failure
 * messages, so that a failing case can be replayed.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class NavigationTriangulationTests
{
    /// <summary>Squares full of points. In the small ones, many points lie on one line and on constraint edges.</summary>
    [Theory]
    [InlineData(4)]
    [InlineData(9)]
    [InlineData(40)]
    [InlineData(3000)]
    public void Fences_stand_and_triangles_stay_whole(int size)
    {
        for (ulong seed = 1; seed <= 400; seed++)
        {
            var rand = new Rand(seed);
            var triangles = new ConstrainedDelaunay(size, size, 4);
            int[] points = [.. Enumerable.Range(0, rand.Range(3, 60)).Select(_ => triangles.Add(rand.Range(0, size + 1), rand.Range(0, size + 1)))];
            var fences = new List<(int From, int To)>();
            for (int i = 0; i < 20; i++)
            {
                (int From, int To) fence = (rand.Pick(points), rand.Pick(points));
                // A refused constraint is not recorded, so the check at the end covers accepted
                // ones alone. The first must be accepted even if both picks are the same point.
                if (triangles.AddConstraint(fence.From, fence.To))
                    fences.Add(fence);
                else
                    Assert.True(i > 0, $"Seed {seed}: the first fence has nothing in its way.");
            }

            // These points may fall on a fence and split it, so a fence can end up as a chain of
            // shorter edges.
            for (int i = 0; i < 20; i++)
                triangles.Add(rand.Range(0, size + 1), rand.Range(0, size + 1));

            Check(triangles, seed);
            foreach ((int from, int to) in fences)
                Assert.True(IsFenced(triangles, from, to), $"Seed {seed}: no fence from ({triangles.X(from)}, {triangles.Z(from)}) to ({triangles.X(to)}, {triangles.Z(to)}).");
        }
    }

    private static void Check(ConstrainedDelaunay triangles, ulong seed)
    {
        long area = 0;
        // Holds directed edges. Neighbours run along their shared edge in opposite directions, so
        // a repeated pair means that triangles overlap or are wrongly joined.
        var edges = new HashSet<(int, int)>();
        for (int triangle = 0; triangle < triangles.TriangleCount; triangle++)
        {
            Assert.True(triangles.DoubleArea(triangle) > 0, $"Seed {seed}: triangle {triangle} is flat or turned over.");
            area += triangles.DoubleArea(triangle);
            for (int i = 0; i < 3; i++)
                Assert.True(edges.Add((triangles.Corner(triangle, i), triangles.Corner(triangle, (i + 1) % 3))), $"Seed {seed}: two triangles have the same side of an edge.");
        }

        // The first three points are the corners of the whole area.
        long whole = (long)(triangles.X(1) - triangles.X(0)) * (triangles.Z(2) - triangles.Z(0)) - (long)(triangles.Z(1) - triangles.Z(0)) * (triangles.X(2) - triangles.X(0));
        // The cross product is twice the area of the outer triangle, the same unit as DoubleArea,
        // so the integers must match exactly. A hole would make the sum smaller.
        Assert.True(area == whole, $"Seed {seed}: the triangles cover {area} of {whole}.");
    }

    /// <summary>Whether constraint edges connect two points in a straight line, possibly over points in between.</summary>
    private static bool IsFenced(ConstrainedDelaunay triangles, int from, int to)
    {
        while (from != to)
        {
            int next = -1;
            for (int edge = 0; edge < triangles.EdgeCount; edge++)
            {
                // Edge 5, for example, belongs to triangle 1 and runs from its corner 2 to its
                // corner 0.
                int a = triangles.Corner(edge / 3, edge % 3), b = triangles.Corner(edge / 3, (edge + 1) % 3);
                long wayX = triangles.X(to) - triangles.X(from), wayZ = triangles.Z(to) - triangles.Z(from);
                long x = triangles.X(b) - triangles.X(from), z = triangles.Z(b) - triangles.Z(from);
                // A cross product of zero puts b on the line to the target, and a positive dot
                // product puts it ahead rather than behind.
                if (a == from && triangles.IsConstrained(edge) && wayX * z == wayZ * x && wayX * x + wayZ * z > 0)
                    next = b;
            }

            if (next < 0)
                return false;
            from = next;
        }

        return true;
    }
}
