/*
 * Checks the ground of a map and what stands on or shines over it, in the editor and in play. Most
 * tests open a MapHome, enter the editor, place items and change them through the mode, so that
 * undo and redo take part. Results are read where they take effect: heights from the mesh, the
 * collider by rays on the terrain layer, light and weather from the scene. The grass test runs its
 * job alone, and the last test saves a map and drives through it.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

public sealed class MapGroundTests
{
    /// <summary>A stroke updates only its own part of the ground. The seam must be neither visible nor noticeable.</summary>
    [Fact]
    public void Strokes_leave_the_same_ground_as_building_it_anew()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        var ground = (DIYMapTerrainItemComponent)home.Place("Meadow");
        // The fixed seed gives the same strokes on each run, so a failure can be repeated.
        var random = new Random(5);
        for (int stroke = 0; stroke < 40; stroke++)
        {
            (int x, int z) = (random.Next(251), random.Next(251));
            // The start goes up to 250, the last corner of a row, and the size up to 30, so
            // strokes also run over the edge. The loop therefore takes its bounds from the
            // returned array and not from the size asked for.
            float[,] heights = ground.GetHeights(x, z, 1 + random.Next(30), 1 + random.Next(30));
            // One counter walks both dimensions: with 30 columns, 65 is row 2, column 5.
            for (int i = 0; i < heights.Length; i++)
                heights[i / heights.GetLength(1), i % heights.GetLength(1)] += random.Next(8);
            ground.SetHeights(x, z, heights);
            // The collider follows at strokes 4, 9 and so on up to 39, the last one. Each of these
            // updates must also cover the four strokes before it.
            ground.UpdateMesh(isColliderUpdate: stroke % 5 == 4);
        }

        Mesh sculpted = MeshOf(ground);
        Task<WorkshopOpResult> copying = mode.DuplicateByGuidsAsync(ground.ruleGuid);
        Assert.True(home.Ask(copying).Ok);
        DIYMapItemComponent copy = mode.RegisteredItems.Last(item => item is DIYMapTerrainItemComponent && item != ground);
        // The copy's mesh is built as a whole, the other one was patched 40 times. They are
        // compared without tolerance, since the smallest difference would show as a seam.
        Assert.Equal(MeshOf(copy).Positions, sculpted.Positions);
        Assert.Equal(MeshOf(copy).Normals!, sculpted.Normals!);

        // Switched off, so that the rays cannot hit the copy instead of the sculpted ground.
        copy.Object.Active = false;
        home.Game.Run(0.1f);
        // 97 shares no factor with the 251 corners of a row, so the samples wander over all
        // columns instead of repeating a few.
        foreach (Vector3 corner in sculpted.Positions.Where(static (_, i) => i % 97 == 0))
        {
            // A ray exactly on the border could miss. Each point moves a centimetre inwards, to
            // the left or back at the far edge of 500 and the other way elsewhere. The tolerance
            // below allows for the slope over that distance.
            Vector3 place = ground.Transform.Position + corner + new Vector3(corner.X > 499 ? -0.01f : 0.01f, 0, corner.Z > 499 ? -0.01f : 0.01f);
            Assert.True(Physics.Raycast(place + Vector3.UnitY * 100, -Vector3.UnitY, out RayHit hit, 300, 1 << SceneLayers.TerrainLayer));
            Assert.Equal(place.Y, hit.Point.Y, 0.15f);
        }

        static Mesh MeshOf(DIYMapItemComponent item) => item.Object.Get<MeshRenderer>()!.Mesh!;
    }

    [Fact]
    public void Heights_given_as_text_show_at_once_and_every_change_of_the_ground_can_be_taken_back()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        var ground = (DIYMapTerrainItemComponent)home.Place("Meadow");
        float[] level = ground.CaptureVertexHeights();
        // Heights in the text are thousandths: corner 1234 gets the number 1234, which is read
        // back as 1.234. The remainder keeps them below 5 units.
        home.Game.RunUntilCompleted(mode.SetItemPropertiesJson(ground, $"{{\"heightArray\": [{string.Join(',', level.Select(static (_, i) => i % 5000))}]}}"));
        Assert.Equal(1.234f, ground.CaptureVertexHeights()[1234]);
        Assert.Equal(1.234f, Driven(), 0.001f);

        ground.FlattenTerrain();
        // The dialog needs a moment to open before its button can be clicked.
        home.Game.Run(0.1f);
        home.Game.Click(home.Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.Equal(level, ground.CaptureVertexHeights());
        Assert.Equal(0, Driven());

        // The switch for grass is no step of the history, and undo must not revert it.
        ground.terrainJson.widthX = 100;
        ground.ResizeTerrain();
        // Set after the resize, so the state which that step recorded still has the old value. An
        // undo that restored all settings would switch the grass off again.
        ground.terrainJson.isEnableGrass = true;
        mode.RollCommand();
        Assert.True(ground.terrainJson.isEnableGrass);
        mode.ReDoCommand();
        Assert.True(ground.terrainJson.isEnableGrass);
        // A width of 100 with corners 2 apart gives 100 / 2 + 1 = 51 columns. The other side keeps
        // its 251.
        Assert.Equal(51 * 251, ground.CaptureVertexHeights().Length);
        // The first undo takes back the resize, the second the flattening. The third, further
        // down, takes back the heights given as text.
        mode.RollCommand();
        mode.RollCommand();
        Assert.Equal(1.234f, ground.CaptureVertexHeights()[1234]);
        Assert.Equal(1.234f, Driven(), 0.001f);
        mode.RollCommand();
        Assert.Equal(level, ground.CaptureVertexHeights());
        Assert.Equal(0, Driven());
        Assert.Empty(home.Game.Errors);

        // Height of the collider at the corner that was raised above.
        float Driven()
        {
            // Corner 1234 lies in column 1234 % 251 = 230 and row 1234 / 251 = 4, thus at 460 and
            // 8 with corners 2 apart.
            Vector3 corner = ground.Transform.Position + new Vector3(1234 % 251, 0, 1234 / 251) * 2;
            Assert.True(Physics.Raycast(corner + Vector3.UnitY * 50, -Vector3.UnitY, out RayHit hit, 100, 1 << SceneLayers.TerrainLayer));
            return hit.Point.Y - ground.Transform.Position.Y;
        }
    }

    /// <summary>A ground stays axis-aligned, whether a change or the history turns it.</summary>
    [Fact]
    public void A_ground_lies_straight_and_can_be_made_finer_and_what_was_buried_comes_up()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        var ground = (DIYMapTerrainItemComponent)home.Place("Meadow");
        int steps = mode.GetCommands().ExecutedCommands.Count;
        // Turning and scaling are both refused, so nothing changes and no step may enter the
        // history.
        mode.SetItemTransform(ground, null, new Vector3(0, 30, 0), new Vector3(2));
        Assert.Equal(steps, mode.GetCommands().ExecutedCommands.Count);
        // Of this change only the move remains. Undo and redo must not bring the refused turn
        // back.
        mode.SetItemTransform(ground, new Vector3(5, 0, 0), new Vector3(0, 30, 0), null);
        mode.RollCommand();
        mode.ReDoCommand();
        Assert.Equal((new Vector3(5, 0, 0), Quaternion.Identity, Vector3.One), (ground.Transform.Position, ground.Transform.Rotation, ground.Transform.LocalScale));

        (ground.terrainJson.widthX, ground.terrainJson.widthZ) = (100, 100);
        ground.ResizeTerrain();
        // Corners now lie 1 apart instead of 2, which gives 100 / 1 + 1 = 101 on each side.
        ground.terrainJson.density = 1;
        ground.ResizeTerrain();
        Assert.Equal(101 * 101, ground.CaptureVertexHeights().Length);

        // An impossible size is refused, and does not prevent other changes.
        ground.terrainJson.widthX = 1_000_000;
        ground.ResizeTerrain();
        // Placed at height 0, so raising the ground to 20 buries it. Snapping has to find ground
        // above the house as well as below.
        var house = (DIYMapPropItemComponent)home.Place("Barn", new Vector3(50, 0, 50));
        ground.ApplyVertexHeights([.. Enumerable.Repeat(20f, 101 * 101)]);
        ground.UpdateMesh(isColliderUpdate: true);
        house.SnapTerrain();
        Assert.Equal(20, house.Transform.Position.Y, 0.01f);
    }

    [Fact]
    public void Grass_grows_on_even_ground_and_always_in_the_same_places()
    {
        // The second half of the mesh rises by 45 degrees.
        Vector3[] corners = [new(0, 0, 0), new(0, 0, 10), new(10, 0, 0), new(10, 0, 10), new(20, 10, 0), new(20, 10, 10)];
        // The rise runs along (1, 1, 0), and this normal is at right angles to it. Its 45 degrees
        // are beyond the limit of 30 given to the job.
        Vector3 slope = Vector3.Normalize(new Vector3(-1, 1, 0));
        // Corners 2 and 3 appear again as 6 and 7, because the edge between the halves needs an
        // upright normal for the even part and a tilted one for the slope.
        var job = new SampleMeshJob
        {
            Vertices = [.. corners, corners[2], corners[3]],
            Normals = [Vector3.UnitY, Vector3.UnitY, Vector3.UnitY, Vector3.UnitY, slope, slope, slope, slope],
            Triangles = [0, 1, 2, 2, 1, 3, 6, 7, 4, 4, 7, 5],
            MaxSlopeAngle = 30,
            BaseSeed = 12345,
            Points = new Vector3[2000]
        };
        job.Execute(0, job.Points.Length);
        // A point on the slope would have a height above 0, and NaN fails the pattern too, so each
        // of the 2000 points must have found a place.
        Assert.All(job.Points, static point => Assert.True(point is { X: >= 0 and <= 10.001f, Y: 0 }, $"{point}"));
        // The two even triangles have their centres at X 3.33 and 6.67. An average near 5 shows
        // that both get about the same share.
        Assert.Equal(5, job.Points.Average(static point => point.X), 0.5);

        // The copy needs its own array, or both jobs would write to the same points. Running the
        // halves in reverse order shows that a point depends on its index and the seed, not on how
        // the work is divided.
        SampleMeshJob again = job with { Points = new Vector3[2000] };
        again.Execute(1000, 2000);
        again.Execute(0, 1000);
        Assert.Equal(job.Points, again.Points);

        // With just a steep triangle there is nowhere to grow, and NaN marks a point without a
        // place.
        SampleMeshJob steep = job with { Triangles = [6, 7, 4], Points = new Vector3[1] };
        steep.Execute(0, 1);
        Assert.True(float.IsNaN(steep.Points[0].X));
    }

    [Fact]
    public void A_sky_brings_its_light_unless_the_map_has_its_own()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        Atmosphere air = Scene.Collect<Atmosphere>()[0];
        Light sun = Sun();
        (Material? usual, Color noon) = (air.Sky, sun.Color);

        DIYMapItemComponent evening = home.Place("EveningSky");
        Assert.NotEqual(usual, air.Sky);
        // The light must still come from above, but at most about 17 degrees over the horizon, as
        // the sine of that angle is 0.3.
        Assert.True(sun.Transform.Forward.Y is < 0 and > -0.3f && sun.Color != noon);
        mode.DeleteItems([evening]);
        home.Game.Run(0.1f);
        Assert.Equal((usual, noon), (air.Sky, sun.Color));

        // A new light copies the map's light, so that nothing changes, and then overrides every sky.
        Vector3[] directions = [Vector3.UnitY, Vector3.UnitX, -Vector3.UnitZ, -Vector3.UnitY];
        float[] before = [.. directions.Select(direction => air.Ambient!.Value.At(direction).Length())];
        var light = (DIYMapLightItemComponentJson)home.Place("Light").GetJson();
        Assert.Equal(noon, light.color);
        DIYMapItemComponent lamp = mode.RegisteredItems.Last();
        // Taken after the lamp was placed, to be compared once its turn is undone.
        Quaternion high = sun.Transform.Rotation;
        mode.SetItemTransform(lamp, null, new Vector3(10, 40, 0), null);
        Assert.Equal(lamp.Transform.Rotation, sun.Transform.Rotation);
        mode.RollCommand();
        // A quaternion and its negative are the same rotation, hence the absolute value. The bound
        // allows about 1.6 degrees.
        Assert.True(MathF.Abs(Quaternion.Dot(high, sun.Transform.Rotation)) > 0.9999f);
        // The ambient light is compared by ratio in four directions, since the map's own light
        // needs to match it just roughly.
        Assert.All(directions.Zip(before), pair => Assert.InRange(air.Ambient!.Value.At(pair.First).Length() / pair.Second, 0.75f, 1.3f));
        home.Place("EveningSky");
        Assert.Equal(noon, sun.Color);
        Assert.Empty(home.Game.Errors);

        static Light Sun() => Scene.Collect<Light>().Find(static light => light.Kind == LightKind.Directional)!;
    }

    [Fact]
    public void Only_one_sun_shines_with_and_without_weather()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        Light own = Shining();
        DIYMapItemComponent weather = home.Place("Sky");
        // Shining asserts exactly one enabled sun at each call, so the wait also fails if there
        // are two suns or none while the weather loads.
        home.Game.RunUntil(() => WeatherSystem.IsReady && Shining() != own, atMostSeconds: 10);
        mode.DeleteItems([weather]);
        home.Game.Run(0.1f);
        Assert.Equal(own, Shining());
        Assert.False(WeatherSystem.IsReady);
        Assert.Empty(home.Game.Errors);

        static Light Shining() => Assert.Single(Scene.Collect<Light>(), static light => light.Kind == LightKind.Directional && light.Enabled);
    }

    [Fact]
    public void Trees_fall_sheds_break_and_barrels_roll_when_a_tank_drives_through()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        // Barrel, oak and shed stand in a row along Z, in the path of the tank that starts at 35.
        // The oak is a little off the middle.
        home.Place("Barrel", new Vector3(60, 0.05f, 50));
        home.Place("Oak", new Vector3(60.6f, 0, 60));
        home.Place("Shed", new Vector3(60, 0, 75));
        Assert.True(mode.SaveMapChecked("Things", overwrite: false).Ok);
        home.Leave();

        home.Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid("Things"));
        // An idle bot does not drive by itself, so the input set below is what moves it.
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankBot(TestField.Info("is3"), new Vector3(60, 0.5f, 35), Quaternion.Identity, TeamManager.Team.red, isIdle: true);
        home.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 60);
        home.Game.Run(1);
        tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
        // Enough time for the 40 units from the start to the shed.
        home.Game.Run(14);

        FallingTrees woods = Assert.Single(Scene.Collect<FallingTrees>());
        Assert.True(woods.Fallen.Count == 1, $"{woods.Fallen.Count} trees lie, and the tank stands at {tank.GetPosition()}.");
        // The cause matters: the shed must be broken by the collision, not in some other way.
        Assert.Contains(Scene.Collect<Building>(), static building => building.isDestroyed && building.DestroyType == BuildingDestroyType.ByPhysics);
        RigidBody barrel = Assert.Single(Scene.Collect<RigidBody>(), static body => body.Name.StartsWith("Barrel", StringComparison.Ordinal));
        Assert.True(Vector3.Distance(barrel.Position, new Vector3(60, 0, 50)) > 3, $"The barrel lies at {barrel.Position}.");
        Assert.Empty(home.Game.Errors);
    }
}
