/*
 * Searches for ways over small navigation meshes built from rows of letters and checks where they
 * end and what they keep away from. LetterMap turns each square that is no wall into two
 * triangles, remembers start and goal and builds the graph. Its Search runs a new PathSearch for
 * given areas, vehicle profile and seed and returns the waypoints. The tests compare these with
 * distances that can be read off the drawing, or query and change the graph directly.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.AI;

/// <summary>
/// Paths over small maps drawn in letters: A is the start, or a if that is in the water, B the goal, # a wall and ~ water. Each letter is
/// usually a square of 10 m; X runs to the right and Z down the page.
/// </summary>
public sealed class PathSearchTests
{
    /// <summary>
    /// Masks with one bit for each kind of area; combined with | they allow both.
    /// </summary>
    private const int Ground = 1 << NavArea.Walkable, Water = 1 << NavArea.Water;

    /// <summary>
    /// The map is the same above and below the middle row, so the ways along the top and the bottom
    /// are equally long. The room in the middle opens only to the top and bottom rows and offers no
    /// short cut.
    /// </summary>
    private static readonly string[] TwoGates =
    [
        "..........",
        ".####.###.",
        ".#......#.",
        "A#......#B",
        ".#......#.",
        ".####.###.",
        ".........."
    ];

    [Theory]
    [InlineData("A..........B", 10, Ground, 115)]
    [InlineData("A....~.....B", 10, Ground, 41)] // short of the bank
    [InlineData("A....~.....B", 10, Ground | Water, 115)]
    [InlineData("A....#.....B", 10, Ground, 50)]
    [InlineData("a~~........B", 10, Ground, 115)] // the start lies in the water itself
    [InlineData("A..........B", 1.5f, Ground, 1.5f)] // too narrow for any tank
    public void A_way_ends_at_the_goal_or_as_near_as_one_gets(string row, float size, int areas, float end) =>
        Assert.Equal(end, new LetterMap([row], size).Search(areas)[^1].X, 1f);

    [Fact]
    public void Wide_vehicles_keep_away_from_walls()
    {
        var map = new LetterMap(["A.....", "####..", "B....."], 10);
        foreach (PathProfile profile in (PathProfile[])[PathProfile.LightTank, PathProfile.HeavyTank])
        {
            List<Vector3> way = map.Search(Ground, profile);
            // Start and goal are left out, since their places are given and not chosen by the
            // search.
            float nearest = way.Skip(1).SkipLast(1).Min(point => map.Graph.FindBorder(point, 10, out _));
            // No closer to a wall than the vehicle's radius, but also no more than 5 m off at the
            // tightest point.
            Assert.InRange(nearest, profile.vehicleRadius - 0.1f, 5);
        }
    }

    [Fact]
    public void Ways_round_water_keep_off_its_bank_whoever_drives()
    {
        var map = new LetterMap([".............", ".............", ".A.~~~~~~~.B.", "...~~~~~~~...", "~~~~~~~~~~~~~"], 15);
        for (uint seed = 0; seed < 20; seed++)
        {
            List<Vector3> way = map.Search(Ground, seed: seed * 16807 + 1);
            // The middles of the legs are checked as well, because a leg could cut across a corner
            // of the water while both its ends are dry.
            Assert.All(way.Zip(way.Skip(1), static (from, to) => (from + to) / 2).Concat(way), point =>
                Assert.True(map.Graph.IsOnMesh(point, Ground) && map.Graph.FindShore(point, 10, out _, Ground) > 4.5f, $"{point} is at the water."));
        }

        // The water begins at z = 30 here. The first point is 3 m inside it and finds no ground;
        // the second is 2 m before it, and the bank counts as a border when only ground is
        // allowed.
        Assert.False(map.Graph.TryGround(new Vector3(80, 0, 33), out _, Ground));
        Assert.Equal(2, map.Graph.FindBorder(new Vector3(80, 0, 28), 10, out _, Ground), 0.01f);
    }

    [Fact]
    public void Drivers_go_round_a_crowd()
    {
        var map = new LetterMap(TwoGates, 10);
        // The top row lies between z = 0 and 10, so one waypoint below 10 tells which of the two
        // roads was taken.
        bool goesUp = map.Search(Ground).Exists(static point => point.Z < 10);
        int row = goesUp ? 0 : 6;
        for (int column = 3; column < 7; column++)
            map.Graph.TriangleCrowding[map.Graph.FindTriangleAtPosition(new Vector3(column * 10 + 3, 0, row * 10 + 5))] = 3;
        Assert.NotEqual(goesUp, map.Search(Ground).Exists(static point => point.Z < 10));
    }

    [Fact]
    public void Of_two_equal_roads_some_drivers_take_one_and_some_the_other()
    {
        var map = new LetterMap(TwoGates, 10);
        int up = Enumerable.Range(0, 40).Count(driver => map.Search(Ground, seed: (uint)driver * 16807 + 1).Exists(static point => point.Z < 10));
        // Only the seed differs between the 40 drivers. At least four must choose each road.
        Assert.InRange(up, 4, 36);
    }

    [Fact]
    public void The_graph_knows_islands_and_the_room_around_a_place()
    {
        var map = new LetterMap(["A...#B"], 10);
        Assert.Equal(2, map.Graph.IslandCount);
        int island = map.Graph.IslandIds[map.Graph.FindTriangleAtPosition(map.Start)];
        // The goal lies on the other island, yet with the island given the search must return a
        // triangle on the start's side.
        Assert.Equal(island, map.Graph.IslandIds[map.Graph.FindNearestTriangle(map.Goal, float.PositiveInfinity, island)]);
        Assert.Equal(-1, map.Graph.FindTriangleAtPosition(new Vector3(20, 0, 20.1f)));
        // The map is 10 m deep, so z = 6 is 6 m from the upper edge and 4 m from the lower one,
        // which is the border returned.
        Assert.Equal(4, map.Graph.FindBorder(new Vector3(20, 0, 6), NavMeshGraph.MaxClearance, out Vector3 border), 0.01f);
        Assert.Equal(new Vector3(20, 0, 10), border);
    }

    private sealed class LetterMap
    {
        public LetterMap(string[] rows, float size)
        {
            var corners = new List<Vector3>();
            var numbers = new Dictionary<(int, int), int>();
            var indices = new List<int>();
            var areas = new List<byte>();
            for (int z = 0; z < rows.Length; z++)
            {
                for (int x = 0; x < rows[z].Length; x++)
                {
                    var middle = new Vector3((x + 0.5f) * size, 0, (z + 0.5f) * size);
                    char letter = rows[z][x];
                    if (letter == '#')
                        continue;
                    if (letter is 'A' or 'a')
                        Start = middle;
                    if (letter == 'B')
                        Goal = middle;

                    // Neighbouring squares get the same corner numbers from CornerAt, so their
                    // triangles share vertices instead of merely touching.
                    int a = CornerAt(x, z), b = CornerAt(x, z + 1), c = CornerAt(x + 1, z + 1), d = CornerAt(x + 1, z);
                    indices.AddRange([a, b, c, a, c, d]);
                    byte area = (byte)(letter is '~' or 'a' ? NavArea.Water : NavArea.Walkable);
                    // One entry for each triangle, thus two for a square.
                    areas.AddRange([area, area]);
                }
            }

            Graph = new NavMeshGraph(new NavMeshData([.. corners], [.. indices], [.. areas]));

            // Returns the number of a grid corner and creates it on first use. The number is taken
            // before the corner is added, so it equals its index in the list.
            int CornerAt(int x, int z)
            {
                if (!numbers.TryGetValue((x, z), out int number))
                {
                    numbers.Add((x, z), number = corners.Count);
                    corners.Add(new Vector3(x * size, 0, z * size));
                }

                return number;
            }
        }

        public NavMeshGraph Graph { get; }
        public Vector3 Start { get; }
        public Vector3 Goal { get; }

        /// <summary>
        /// Uses a new search for each call, so nothing carries over from the last one except
        /// changes to the graph, such as crowding. Without a profile it drives a medium tank.
        /// </summary>
        public List<Vector3> Search(int areas, PathProfile? profile = null, uint seed = 1)
        {
            var search = new PathSearch();
            search.Run(Graph, new PathRequest(Start, Graph.FindTriangleAtPosition(Start), Goal, Graph.FindTriangleAtPosition(Goal), profile ?? PathProfile.MediumTank, areas, seed));
            return search.Waypoints;
        }
    }
}
