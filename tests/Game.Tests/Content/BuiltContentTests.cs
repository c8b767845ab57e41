/*
 * Loads what the content build has produced into a headless game and measures it. One test opens
 * the bundles; the other instantiates each vehicle model and hands it to one of two Check methods,
 * for aircraft or for tanks. These compare bounds, positions and triangle counts, and destroy the
 * model at the end. Both tests load through Load, which needs the game that the constructor has
 * started and brought to the point where its runtime is loaded.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Content;

/// <summary>Checks the bundles of the content build, and the vehicles in them.</summary>
public sealed class BuiltContentTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1);

    /// <summary>
    /// Load uses the asset scheduler, so no test may begin before the runtime is loaded.
    /// </summary>
    public BuiltContentTests() => _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Every_bundle_opens_and_finds_what_it_refers_to()
    {
        // Only the file names are kept, without folders, because that is what Load is given. The
        // endings listed here belong to files that are not opened as bundles.
        string[] bundles = [.. Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "BuiltInRes"), "*", SearchOption.AllDirectories)
            .Select(path => Path.GetFileName(path)).Where(name => !name.EndsWith(".json") && !name.EndsWith(".bytes") && !name.EndsWith(".vrm") && !name.EndsWith(".uservehicle") && !name.EndsWith(".usermap"))];
        // Assert.All passes on an empty list, so a build that made nothing would go unnoticed
        // without this.
        Assert.True(bundles.Length > 30, $"only {bundles.Length} bundles were built");
        Assert.All(bundles, bundle => Assert.NotNull(Load<EngineObject>(bundle)));
        // A bundle can load and still refer to something that cannot be found; the errors of the
        // game are there to show that.
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_parts_of_every_vehicle_lie_where_they_are_seen()
    {
        string[] models = [.. Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "BuiltInRes", "vehicles"), "*.clientextramesh").Select(path => Path.GetFileName(path))];
        Assert.True(models.Length >= Roster.Count, $"only {models.Length} models were built");
        Assert.All(models, file =>
        {
            SceneObject model = Scene.Instantiate(Load<SceneObject>(file)!);
            // The component decides between aircraft and tank. The aircraft's figures are in a
            // bundle named after the model up to its last underscore: a_b_c.clientextramesh leads
            // to a_b.data.
            if (model.Get<FlightReferenceManager>() is { } aircraft)
                Check(aircraft, Load<FlightTextData>($"{file[..file.LastIndexOf('_')]}.data")!);
            else
                Check(model, isOnAir: file.StartsWith("moth_"));
        });
    }

    private static void Check(FlightReferenceManager aircraft, FlightTextData numbers)
    {
        Assert.Empty(aircraft.FindMismatches(numbers));
        // Wheels and spheres are the colliders for rolling on the ground, so each must sit on an
        // object named LandingGear.
        Assert.All(aircraft.Object.Collect<Collider>().Where(collider => collider is WheelCollider or SphereCollider), wheel => Assert.Equal("LandingGear", wheel.Object.Name));
        Assert.Single(aircraft.internalModules, module => module.IsDriverRole);
        // Compares in order, not just as sets: the first engine's guid must be the first that the
        // engine modules are connected to.
        Assert.Equal(
            aircraft.dynamicReferenceManager!.Engines.Select(engine => engine.moduleGuid),
            aircraft.internalModules.Where(module => module.moduleType == EInternalModuleType.Engine).SelectMany(module => module.connectedModuleGuids));

        // Every level of detail is the whole aircraft, within its budget of triangles.
        Bounds skin = aircraft.hitBoxes.Aggregate(Bounds.Empty, (bounds, plate) => bounds.Union(plate.Object.Get<MeshRenderer>()!.Bounds));
        // Zip pairs the first level with the largest budget, the second with the next, and so on.
        foreach ((LodLevel level, int most) in aircraft.Object.Get<LodGroup>()!.Levels.Zip([30_000, 12_000, 6_000, 2_000]))
        {
            Bounds form = level.Renderers.Aggregate(Bounds.Empty, (bounds, renderer) => bounds.Union(renderer.Bounds));
            // A box lies within another if both its lowest and its highest corner do, so two
            // points are enough.
            Assert.True(form.Grown(1).Contains(skin.Min) && form.Grown(1).Contains(skin.Max), $"skin {skin}, picture {form}");
            // Three indices make a triangle, so 90,000 of them just meet the budget of 30,000. The
            // lower limit of 100 catches a level that is nearly empty.
            Assert.InRange(level.Renderers.Sum(renderer => ((MeshRenderer)renderer).Mesh!.Indices.Length / 3), 100, most);
        }

        // Destroyed at once, so that models do not pile up in the scene while the test goes
        // through them.
        aircraft.Object.DestroyNow();
    }

    /// <param name="tank">The tank's model.</param>
    /// <param name="isOnAir">Whether it stands on an air cushion, which is invisible.</param>
    private static void Check(SceneObject tank, bool isOnAir)
    {
        List<MeshRenderer> renderers = tank.Collect<MeshRenderer>();
        // Glass is taken out before the split below, so it counts neither as visible tank nor as
        // armour.
        renderers.RemoveAll(renderer => renderer.Object.Name == "Glass");
        // A renderer without materials draws nothing; those are the armour plates.
        MeshRenderer[] seen = [.. renderers.Where(renderer => renderer.Materials.Count > 0)], hidden = [.. renderers.Except(seen)];
        Bounds all = seen.Aggregate(Bounds.Empty, (bounds, renderer) => bounds.Union(renderer.Bounds));
        // The lowest visible point must be within 5 cm of the ground. On an air cushion it may be
        // up to 40 cm above, as the cushion itself is not seen.
        Assert.InRange(all.Min.Y, -0.05f, isOnAir ? 0.4f : 0.05f);
        Assert.InRange(all.Center.X, -0.2f, 0.2f);

        // The armour lies within the visible tank, and covers nearly all of its body.
        Bounds armour = hidden.Aggregate(Bounds.Empty, (bounds, plate) => bounds.Union(plate.Bounds)), body = tank.Transform.Find("MainBody")!.Object.Get<MeshRenderer>()!.Bounds;
        Assert.True(all.Grown(0.1f).Contains(armour.Min) && all.Grown(0.1f).Contains(armour.Max), $"armour {armour}, picture {all}");
        // The length is measured along Z: a body 6 m long needs armour longer than 5.1 m.
        Assert.True(armour.Size.Z > body.Size.Z * 0.85f, $"armour {armour}, hull {body}");

        // The shell leaves where the barrel ends.
        Transform barrel = tank.Transform.Find("TurretSceneNode/GunSceneNode/GunDymSceneNode")!;
        // Takes the front of the barrel from its bounds, which works because the gun of a newly
        // made model points along Z.
        Assert.InRange(barrel.Find("FFPoint")!.Position.Z - barrel.Object.Get<MeshRenderer>()!.Bounds.Max.Z, -0.05f, 0.05f);

        // A side without a track is skipped, so vehicles that have none pass this part.
        foreach (string side in ((string[])["Left", "Right"]).Where(side => tank.Transform.Find($"VehicleDynamics/{side}Track") is not null))
        {
            IReadOnlyList<Transform> wheels = tank.Transform.Find($"VehicleDynamics/{side}Wheels")!.Children;
            Bounds belt = tank.Transform.Find($"VehicleDynamics/{side}Track")!.Object.Get<MeshRenderer>()!.Bounds;
            Assert.InRange(wheels.Count, 4, 10);
            Assert.All(wheels, wheel => Assert.True(belt.Contains(wheel.Position), $"{side} wheel {wheel.Object.Name} runs beside its belt"));
            // The wheels must be listed from front to back, with Z falling from one to the next.
            Assert.Equal(wheels.OrderByDescending(wheel => wheel.Position.Z), wheels);
        }

        // Every level of detail is a whole tank, within its budget of triangles.
        List<LodLevel> levels = tank.Get<LodGroup>()!.Levels;
        // Compared as sets, so order and repeats do not matter. A visible part that belongs to no
        // level fails, and so does an active one in a level that has no materials.
        Assert.Equal(seen.ToHashSet(), levels.SelectMany(level => level.Renderers).Cast<MeshRenderer>().Where(renderer => renderer.Object.ActiveInTree).ToHashSet());
        foreach ((LodLevel level, int most) in levels.Zip([40_000, 12_000, 3_000, 800]))
        {
            Bounds form = level.Renderers.Aggregate(Bounds.Empty, (bounds, renderer) => bounds.Union(renderer.Bounds));
            Assert.True(form.Grown(0.7f).Contains(armour.Min) && form.Grown(0.7f).Contains(armour.Max), $"armour {armour}, picture {form}");
            Assert.InRange(level.Renderers.Sum(renderer => ((MeshRenderer)renderer).Mesh!.Indices.Length / 3), 100, most);
        }

        tank.DestroyNow();
    }

    private T? Load<T>(string bundle) where T : EngineObject
    {
        // Lets the game run until the load is done instead of blocking on the task. GetResult then
        // returns at once, or throws the loader's own exception. Without a handle the result is
        // null, which the callers reject.
        Task<IAssetHandle<T>?> load = AssetSys.Scheduler!.LoadAssetAsync<T>(bundle);
        _game.RunUntil(() => load.IsCompleted, atMostSeconds: 10);
        return load.GetAwaiter().GetResult()?.Asset;
    }
}
