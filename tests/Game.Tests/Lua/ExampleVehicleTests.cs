using System.Numerics;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua;

/// <summary>The examples with scripted vehicles, from their sources to the battlefield.</summary>
public sealed class ExampleVehicleTests(ExampleVehicleTests.Packed examples) : IClassFixture<ExampleVehicleTests.Packed>, IDisposable
{
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void The_hovercraft_drives_climbs_weakens_with_its_engine_and_dies()
    {
        using Battlefield field = Enter("Hovercraft");
        HeadlessGame game = field.Game;
        VehicleInitSystem hover = Spawn(field, "example_hover", isPlayer: true, Vector3.Zero);
        game.Run(3);
        Vector3 start = hover.GetPosition();
        Assert.InRange(start.Y - Ground(start), -0.6f, 0.3f);
        Assert.True(hover.GetRigidbody()!.Velocity.Length() < 0.5f, "it does not rest");

        game.Hold(Key.W);
        game.Run(8);
        float speed = Speed(hover);
        Assert.InRange(speed, 12, 17.5f);
        Assert.InRange(Vector3.Transform(Vector3.UnitY, hover.GetRigidbody()!.Rotation).Y, 0.85f, 1);

        float heading = Heading(hover);
        game.Hold(Key.D);
        game.Run(1);
        game.LetGo(Key.D);
        Assert.InRange(MathF.Abs(heading - Heading(hover)), 0.3f, 1.5f);

        foreach (InternalModule engine in hover.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Engine))
            engine.Component!.DoDamage(hover.vehicleComponents.mainTankFire!, 1000);
        game.Run(8);
        Assert.InRange(Speed(hover), 0, speed * 0.7f);
        game.LetGo(Key.W);

        hover.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        game.Run(1);
        Assert.True(hover.IsDestroyed);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void A_bot_finds_its_way_with_the_hovercraft_and_it_climbs_a_bank()
    {
        using Battlefield field = Enter("Hovercraft", "river-valley");
        VehicleInitSystem bot = Spawn(field, "example_hover", isPlayer: false, Vector3.Zero);
        Vector3 start = bot.GetPosition();
        var heights = new List<float>();
        for (int second = 0; second < 40; second++)
        {
            field.Game.Run(1);
            heights.Add(bot.GetPosition().Y);
        }

        Assert.True(Vector3.Distance(start, bot.GetPosition()) > 60, $"It came only {Vector3.Distance(start, bot.GetPosition())} m far.");
        Assert.True(heights.Max() - heights.Min() > 2, "the way was flat");
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void The_hovercraft_crosses_water()
    {
        using Battlefield field = Enter("Hovercraft", "coast");
        VehicleInitSystem hover = Spawn(field, "example_hover", isPlayer: true, Vector3.Zero);
        Vector3 sea = hover.GetPosition() with { Y = OceanManager.Instance.GetSeaLevel() };
        while (Ground(sea) > sea.Y - 6)
            sea.X += 20;
        hover.GetRigidbody()!.Transform.SetPose(sea, Quaternion.Identity);
        field.Game.Hold(Key.W);
        var heights = new List<float>();
        for (int second = 0; second < 10; second++)
        {
            field.Game.Run(1);
            heights.Add(hover.GetPosition().Y - OceanManager.Instance.GetSeaLevel());
        }

        Assert.True(heights.TrueForAll(static height => height is > -0.6f and < 0.3f), string.Join(' ', heights));
        Assert.True(Speed(hover) > 12, $"It makes {Speed(hover)} m/s.");
        Assert.False(hover.IsDestroyed);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Hull_turret_gun_and_beacon_have_behaviours_of_their_own()
    {
        using Battlefield field = Enter("ScriptedVehicles");
        VehicleInitSystem tank = Spawn(field, "example_escort", isPlayer: true, Vector3.Zero), other = Spawn(field, "example_escort", isPlayer: false, new Vector3(-25, 0, 0));
        field.Game.Hold(Key.W);
        field.Game.Run(5);
        field.Game.LetGo(Key.W);
        tank.vehicleComponents.mainTankFire!.Fire();
        field.Game.Run(1);

        Dictionary<string, float> own = Totals(tank), idle = Totals(other);
        Assert.InRange(own["metres"], 10, 100);
        Assert.Equal(1, own["shots"]);
        Assert.Equal(0, idle["shots"]);
        Assert.InRange(idle["metres"], 0, 2);

        // The scripts of vehicles continue in online battles.
        GameDataManager.OfflineMode.Set(false);
        List<LuaBehaviorMono> beacons = tank.Object.Collect<LuaBehaviorMono>();
        Quaternion before = Assert.Single(beacons).Transform.LocalRotation;
        field.Game.Run(0.3f);
        Assert.NotEqual(before, beacons[0].Transform.LocalRotation);
        Assert.Empty(field.Game.Errors);
    }

    private static Dictionary<string, float> Totals(VehicleInitSystem tank) => tank.Entity!.Components.OfType<LuaBehaviorComponent>()
        .ToDictionary(static behavior => behavior.Instance!.Get<string>("counts")!, static behavior => behavior.Instance!.Get<float>("total"));

    private static float Speed(VehicleInitSystem vehicle) => vehicle.GetRigidbody()!.Velocity.Length();
    private static float Heading(VehicleInitSystem vehicle) => Turn.Angles(vehicle.GetRigidbody()!.Rotation).Y * Turn.ToRadians;

    private static float Ground(Vector3 at) =>
        Physics.Raycast(at + Vector3.UnitY * 50, -Vector3.UnitY, out RayHit hit, 100, SceneLayers.NonWaterEnvironmentMasks) ? hit.Point.Y : throw new InvalidOperationException("There is no ground.");

    private Battlefield Enter(string example, string map = "proving-ground")
    {
        _home.Drop($"Universal_{example}.modpack", examples.Modpacks[example]);
        var field = new Battlefield();
        field.Enter(new PlainMode(), map);
        return field;
    }

    private static VehicleInitSystem Spawn(Battlefield field, string id, bool isPlayer, Vector3 shift)
    {
        VehicleInfo info = VehicleInfoManager.Instance.GetVehicleInfoByGuid(id, checkKey: true)!;
        Vector3 place = PointManager.Instance.GetTeamAPoints()[0].Transform.Position + shift + Vector3.UnitY;
        VehicleInitSystem unit = isPlayer
            ? CreateVehicleUtility.CreateTankPlayer(info, place, Quaternion.Identity)
            : CreateVehicleUtility.CreateTankBot(info, place, Quaternion.Identity, TeamManager.Team.red, isIdle: shift != Vector3.Zero);
        field.Game.RunUntil(() => unit.IsLoaded, atMostSeconds: 20);
        return unit;
    }

    /// <summary>Building vehicles takes seconds, so it is done once.</summary>
    public sealed class Packed : IAsyncLifetime
    {
        public Dictionary<string, byte[]> Modpacks { get; } = [];

        public async ValueTask InitializeAsync()
        {
            TypeNames.AddAll(typeof(GameStart).Assembly);
            using var terminal = new Terminal();
            foreach (string example in (string[])["Hovercraft", "ScriptedVehicles"])
            {
                var packer = new ModPacker(Path.Combine(GamePaths.GameData, "..", "..", "examples", example), TestHome.NewFolder());
                Assert.Empty(await packer.Pack(terminal));
                Modpacks.Add(example, File.ReadAllBytes(packer.Result));
            }
        }

        public ValueTask DisposeAsync() => ValueTask.CompletedTask;
    }
}
