/*
 * Checks the navigation mesh on worlds baked for each test: its shape and areas, the paths and
 * rays on it, the bake in the background and the file format. NavigationMap.Bake makes the ground,
 * runs the test's own build step and installs the mesh, and the static NavMesh queries then answer
 * for the mesh installed last. A test that bakes twice must therefore remove the old scene objects
 * first, and results from an earlier map no longer apply.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class NavigationTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    /// <summary>
    /// The fixed seed repeats the same numbers on each run. xUnit makes a new instance per case, so
    /// no test depends on how many numbers another one drew.
    /// </summary>
    private readonly Rand _rand = new(3);

    public void Dispose() => _host.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    public void Random_maps_get_a_whole_mesh_that_keeps_off_walls(ulong seed)
    {
        var rand = new Rand(seed);
        // Heights stay within 9 times this value. At 0.3 that is 2.7 m, so the sea at -4 never
        // appears; at 1.5 it is up to 13.5 m, with deep bays.
        float steepness = rand.Range(0.3f, 1.5f);
        float bend = rand.Range(0.01f, 0.03f);
        NavigationMap map = NavigationMap.Bake(
            cells: 200,
            height: (x, z) => steepness * (8 * MathF.Sin(x * bend) * MathF.Cos(z * bend * 0.9f) + MathF.Sin(x * 0.07f + 1) * MathF.Sin(z * 0.06f)),
            build: () =>
            {
                // Runs after the ground exists, which GroundAt needs for its ray. That ray hits
                // only the ground layer, so walls placed earlier do not lift later ones.
                for (int i = 0; i < 80; i++)
                {
                    float x = rand.Range(0f, 400f), z = rand.Range(0f, 400f);
                    if (NavigationMap.GroundAt(x, z) < -4)
                        continue;   // a roof just above the waves would count as a shore
                    // Each wall is 10 m high with its centre 2 m above the ground, so it reaches 3
                    // m below the ground there and leaves less of a gap on a slope.
                    NavigationMap.AddWall(new Vector3(x, NavigationMap.GroundAt(x, z) + 2, z), new Vector3(rand.Range(1f, 30f), 10, rand.Range(1f, 12f)), rand.Range(0f, 360f));
                }
            },
            set: s =>
            {
                s.SeaLevel = -4;
                // The six seeds cover all four pairs of voxel and tile size. A tile size of 512
                // exceeds the map, so only seeds 3 and 6 produce seams between tiles.
                s.VoxelSize = seed % 2 == 0 ? 1 : 2;
                s.TileSize = seed % 3 == 0 ? 70 : 512;
            });

        // The checks below loop over triangles and would pass on an empty mesh.
        Assert.True(map.Data.TriangleCount > 500);
        map.CheckSeams();
        map.CheckGround(rand);
    }

    /// <summary>
    /// The valley runs between x = 186 and 326 with a flat floor 20 m wide. The bridge spans 180 to
    /// 332, so it rests 6 m on each bank; its top is at -0.45 + 0.5 = 0.05 and its underside at
    /// -0.95, which leaves about 8 m above the floor.
    /// </summary>
    [Fact]
    public void A_bridge_is_crossed_above_and_below()
    {
        // A valley 9 m deep from south to north, and a bridge 16 m wide across it.
        NavigationMap map = NavigationMap.Bake(
            cells: 256,
            height: (x, z) => -Math.Clamp((70 - MathF.Abs(x - 256)) * 0.15f, 0, 9),
            build: () => NavigationMap.AddWall(new Vector3(256, -0.45f, 256), new Vector3(152, 1, 16)));
        map.CheckSeams();
        // The deck joins the banks and the slopes join the banks to the floor, so everything is
        // connected although two levels lie above each other.
        Assert.Equal(1, map.CountIslands());

        var onDeck = new Vector3(256, 0, 256);
        var below = new Vector3(256, -9, 256);
        Assert.True(NavMesh.SamplePosition(onDeck, 1, ~0, out NavHit deck));
        Assert.True(NavMesh.SamplePosition(below, 1, ~0, out NavHit valley));
        Assert.Equal(0.05f, deck.Position.Y, 0.3f);
        Assert.Equal(-9, valley.Position.Y, 0.3f);

        var path = new NavPath();
        Assert.True(NavMesh.CalculatePath(new Vector3(150, 0, 256), new Vector3(360, 0, 256), ~0, path));
        Assert.Equal(210, LengthOf(path), 5f);
        Assert.True(NavMesh.CalculatePath(new Vector3(256, -9, 200), new Vector3(256, -9, 310), ~0, path));
        Assert.Equal(110, LengthOf(path), 5f);
        Assert.True(NavMesh.CalculatePath(below, onDeck, ~0, path));
        // Only 9 m separate the two points, but the way leads some 70 m up a slope and as far back
        // over the deck. A short path would mean that the levels are joined straight through the
        // bridge.
        Assert.True(LengthOf(path) > 80);
    }

    [Fact]
    public void A_wall_makes_two_islands_and_a_gate_joins_them()
    {
        NavigationMap map = NavigationMap.Bake(100, (_, _) => 0, () => NavigationMap.AddWall(new Vector3(100, 2, 100), new Vector3(200, 4, 2)));
        Assert.Equal(2, map.CountIslands());
        var path = new NavPath();
        Assert.True(NavMesh.CalculatePath(new Vector3(40, 0, 40), new Vector3(160, 0, 160), ~0, path));
        // CalculatePath returns true for a partial path too, so only the status tells whether the
        // goal was reached.
        Assert.Equal(NavPathStatus.Partial, path.Status);
        // The path ends as near as possible: across the wall from the goal.
        Assert.Equal(160, path.Corners[^1].X, 2f);
        // The near face of the wall is at z = 99, and the mesh keeps some distance from it.
        Assert.Equal(94, path.Corners[^1].Z, 3f);

        // The next bake collects what stands in the scene, and the old wall would close the gate.
        Scene.Find("wall")!.DestroyNow();
        Scene.Find("ground")!.DestroyNow();
        map = NavigationMap.Bake(100, (_, _) => 0, () =>
        {
            // The walls cover x from 0 to 80 and from 100 to 200, which leaves a gate 20 m wide.
            // Start and goal are both at x = 160, so a complete path has to turn off to the gate
            // and back.
            NavigationMap.AddWall(new Vector3(40, 2, 100), new Vector3(80, 4, 2));
            NavigationMap.AddWall(new Vector3(150, 2, 100), new Vector3(100, 4, 2));
        });
        Assert.Equal(1, map.CountIslands());
        Assert.True(NavMesh.CalculatePath(new Vector3(160, 0, 40), new Vector3(160, 0, 160), ~0, path));
        Assert.Equal(NavPathStatus.Complete, path.Status);
        Assert.Contains(path.Corners, c => c.X is > 80 and < 100);
    }

    [Fact]
    public void Shores_join_ground_and_water_and_masks_keep_them_apart()
    {
        // A beach that falls 1 m in 20: the sea begins where it is a metre deep.
        NavigationMap map = NavigationMap.Bake(100, (x, _) => (100 - x) * 0.05f, set: s => s.SeaLevel = 0);
        map.CheckSeams();
        Assert.Equal(1, map.CountIslands());

        const int Ground = 1 << NavArea.Walkable, Water = 1 << NavArea.Water;
        Assert.True(NavMesh.SamplePosition(new Vector3(160, 0, 100), 5, ~0, out NavHit hit));
        // The sea bed is at -3 here, but the hit lies on the surface at sea level.
        Assert.Equal((NavArea.Water, 0f), (hit.Area, hit.Position.Y));
        Assert.False(NavMesh.SamplePosition(new Vector3(160, 0, 100), 5, Ground, out _));

        Assert.False(NavMesh.Raycast(new Vector3(40, 3, 100), new Vector3(180, 0, 100), Ground | Water, out _));
        // Raycast returns true when something stops the ray. With ground alone in the mask, that
        // is the edge of the water at x = 120, where the ground is at (100 - 120) * 0.05 = -1.
        Assert.True(NavMesh.Raycast(new Vector3(40, 3, 100), new Vector3(180, 0, 100), Ground, out hit));
        Assert.Equal(120, hit.Position.X, 3f);

        var path = new NavPath();
        NavMesh.CalculatePath(new Vector3(40, 3, 100), new Vector3(180, 0, 100), Ground, path);
        // The goal has no ground near it, so there is no path at all, not even a partial one. The
        // same path object is used again below, so each call must replace the status.
        Assert.Equal(NavPathStatus.None, path.Status);
        NavMesh.CalculatePath(new Vector3(40, 3, 100), new Vector3(180, 0, 100), Ground | Water, path);
        Assert.Equal(NavPathStatus.Complete, path.Status);
    }

    [Fact]
    public void Paths_are_short_free_and_turn_only_at_corners()
    {
        NavigationMap map = NavigationMap.Bake(150, (_, _) => 0, () =>
        {
            for (int i = 0; i < 60; i++)
                NavigationMap.AddWall(new Vector3(_rand.Range(0f, 300f), 2, _rand.Range(0f, 300f)), new Vector3(_rand.Range(2f, 25f), 4, _rand.Range(2f, 6f)), _rand.Range(0f, 180f));
        });

        var path = new NavPath();
        int complete = 0;
        for (int i = 0; i < 200; i++)
        {
            Vector3 from = map.Middle(_rand.Range(0, map.Data.TriangleCount)), to = map.Middle(_rand.Range(0, map.Data.TriangleCount));
            Assert.True(NavMesh.CalculatePath(from, to, ~0, path));
            // Walls may enclose a part of the map, so some pairs have no complete path. The count
            // after the loop makes sure that not too many are skipped.
            if (path.Status != NavPathStatus.Complete)
                continue;

            complete++;
            Assert.True(Vector3.Distance(from, path.Corners[0]) + Vector3.Distance(to, path.Corners[^1]) < 0.001f);
            for (int k = 1; k < path.Corners.Count; k++)
            {
                float length = Vector3.Distance(path.Corners[k - 1], path.Corners[k]);
                // Tests a point every half metre. If two corners coincide, the loop does not run,
                // so nothing is divided by a length of zero.
                for (float at = 0; at < length; at += 0.5f)
                {
                    Vector3 place = Vector3.Lerp(path.Corners[k - 1], path.Corners[k], at / length);
                    Assert.True(NavMesh.SamplePosition(place, 0.01f, ~0, out _), $"Path {i} leaves the mesh at {place}.");
                }
            }

            // With a free line of sight the shortest path is the straight line, which gives an
            // exact length to compare with.
            if (!NavMesh.Raycast(from, to, ~0, out _))
                Assert.Equal(Vector3.Distance(from, to), LengthOf(path), 0.1f);
        }

        Assert.True(complete > 150);
    }

    [Fact]
    public async Task Baking_in_the_background_gives_the_same_mesh()
    {
        NavigationMap map = NavigationMap.Bake(60, (x, z) => MathF.Sin(x * 0.1f) + MathF.Sin(z * 0.13f), () => NavigationMap.AddWall(new Vector3(60, 1, 60), new Vector3(9, 4, 9), 30));
        // Bounds and settings repeat those that Bake used above, where 60 cells of 2 m make 120;
        // otherwise the two meshes could not be equal.
        Task<NavMeshData> baking = NavMesh.BuildAsync(new Bounds(Vector3.Zero, new Vector3(120)), new NavSettings { Layers = 1 << NavigationMap.Ground | 1 << NavigationMap.Walls });
        // The bake continues with the colliders that it copied at its start.
        Scene.Find("wall")!.DestroyNow();
        while (!baking.IsCompleted)
            _host.StepFrame(0.02f);

        NavMeshData again = await baking;
        // Comparing the bytes also compares the order of vertices and triangles, so the bake must
        // give the same order each time, in the background or not.
        Assert.Equal(NavMeshFile.Write(map.Data), NavMeshFile.Write(again));
    }

    [Fact]
    public void A_design_that_asks_for_tiny_cells_gets_larger_ones()
    {
        NavigationMap map = NavigationMap.Bake(30, (_, _) => 0, set: s => s.VoxelSize = 0.001f);
        // Cells of a millimetre would mean 60,000 along each side of this 60 m map. Flat ground
        // needs at least two triangles, and a small count shows that the result stays simple.
        Assert.InRange(map.Data.TriangleCount, 2, 1000);
    }

    [Fact]
    public void Files_hold_the_mesh_and_damaged_ones_are_refused()
    {
        NavMeshData data = NavigationMap.Bake(40, (x, _) => x * 0.05f).Data;
        byte[] file = NavMeshFile.Write(data);
        NavMeshData read = NavMeshFile.Read(file);
        Assert.Equal(data.Vertices, read.Vertices);
        Assert.Equal(data.Indices, read.Indices);
        Assert.Equal(data.Areas, read.Areas);

        for (int i = 0; i < 2000; i++)
        {
            // Even rounds keep the full length, odd ones cut the file at a random place, possibly
            // down to nothing.
            byte[] damaged = [.. file[..(i % 2 == 0 ? file.Length : _rand.Range(0, file.Length))]];
            // Overwrites up to three bytes. In every fifth round the first of them falls within
            // the first 12 bytes, so the start of the file is hit far more often than chance would
            // allow.
            for (int k = 0; k < 3 && damaged.Length > 0; k++)
                damaged[_rand.Range(0, k == 0 && i % 5 == 0 ? Math.Min(12, damaged.Length) : damaged.Length)] = (byte)_rand.Next();
            try
            {
                // Damage may go unnoticed, for instance in a coordinate, so Read may succeed. Then
                // the queries have to cope with the mesh; an exception other than BadDataException
                // fails the test.
                NavMesh.Install(NavMeshFile.Read(damaged));
                // The damaged mesh is nonsense, but every query must return.
                NavMesh.Raycast(Vector3.Zero, new Vector3(80, 0, 80), ~0, out _);
                NavMesh.CalculatePath(new Vector3(10, 0, 70), new Vector3(70, 0, 10), ~0, new NavPath());
            }
            catch (BadDataException)
            {
            }
        }
    }

    /// <summary>
    /// Adds up the distances between neighbouring corners; a path with fewer than two corners has
    /// length 0.
    /// </summary>
    private static float LengthOf(NavPath path)
    {
        float length = 0;
        for (int i = 1; i < path.Corners.Count; i++)
            length += Vector3.Distance(path.Corners[i - 1], path.Corners[i]);
        return length;
    }
}
