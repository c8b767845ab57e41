/*
 * Runs real battles without a window and checks what happens to buildings, trees and ground when
 * tanks ram them or shells hit them. The constructor opens terrain deformation and enters a battle
 * before each test, and Dispose closes it. A test finds its target with Named, puts positions on
 * the terrain with OnGround, and acts through DriveAt, FiringRange.Launch or a direct call. It
 * then lets game time pass with Run or RunUntil before it measures, because falls, debris and
 * shells need simulated frames.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Vehicle.Weapons;
using Xunit;

namespace Vantrel.Tests.World.Destruction;

/// <summary>Tanks and shells against the buildings, trees and ground of River Valley.</summary>
public sealed class DestructionTests : IDisposable
{
    /// <summary>
    /// A mask with the terrain bit alone, so that the ray of OnGround passes through houses, trees
    /// and tanks and finds the soil beneath them.
    /// </summary>
    private const int Ground = 1 << SceneLayers.TerrainLayer;

    private readonly Battlefield _field = new();
    /// <summary>
    /// The last player number given out. Spawning code increments it first, so numbers start at 1
    /// and don't repeat within a test.
    /// </summary>
    private int _players;

    public DestructionTests()
    {
        // DestroyTerrain leaves the ground unchanged while this switch is closed, so the crater
        // checks depend on it.
        CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform = EToggleOption.opened;
        _field.Enter(new PlainMode());
        _field.Game.Run(0.5f);
    }

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_tank_flattens_fence_gate_pole_and_tree_the_way_that_it_drives_and_breaks_through_a_barn()
    {
        // The number turns the thing's forward axis about the vertical, and the tank drives
        // against the result. At 0 it meets the gate from the front, at 180 it comes from behind
        // the pole, and at 20 it strikes the fence at a slant.
        foreach ((string kind, float aside) in (ValueTuple<string, float>[])[("Fence", 20), ("Gate", 0), ("Pole", 180)])
        {
            // The limit on Z keeps the run-up of 10 m away from the boundary walls, which stop a
            // tank near Z = -497.
            Building thing = Named(kind).First(building => !building.isDestroyed && MathF.Abs(building.Transform.Position.Z) < 450);
            Vector3 way = Vector3.Transform(thing.Transform.Forward, Turn.Euler(0, aside, 0));
            AssertLies(thing, DriveAt(thing.Transform.Position, -way, () => thing.isDestroyed));
        }

        FallingTrees trees = Scene.Collect<FallingTrees>().Single();
        PlantKind poplars = trees.Object.Get<PlantRenderer>()!.Cover!.Kinds.Single(kind => kind.Name == "Poplar");
        // Picks the poplar closest to the origin whose foot is within 0.5 m of the height of the
        // ground 10 m to its -X side. That is where DriveAt places a tank that drives along +X, so
        // the run-up is nearly level.
        Vector3 foot = Enumerable.Range(0, poplars.Count).Select(poplars.FootOf).Where(place => MathF.Abs(OnGround(place - Vector3.UnitX * 10).Y - place.Y) < 0.5f).MinBy(place => place.Length());
        // The fallen tree is recognised by standing at exactly the foot of the chosen plant.
        Vector3 pushed = DriveAt(foot, Vector3.UnitX, () => trees.Fallen.Any(tree => tree.Transform.Position == foot));
        AssertLies(trees.Fallen.Single(tree => tree.Transform.Position == foot), pushed);

        Building barn = Named("Barn").MaxBy(building => building.Transform.Position.Y)!;
        // The throttle stays open after the barn breaks, so the tank goes on through it while the
        // debris settles. The check on local Z below relies on this.
        DriveAt(barn.Transform.Position, barn.Transform.Forward, () => barn.isDestroyed, from: 16, stops: false);
        Game.Run(3.5f);
        Transform[] pieces = [.. Scene.Collect<Debris>().Single().Transform.Children];
        Assert.All(pieces, piece => Assert.InRange(piece.Position.Y - OnGround(piece.Position).Y, -0.8f, 5));
        // Some pieces may rest on others, up to 5 m high, but more than half must lie within 1 m
        // of the ground.
        Assert.True(pieces.Count(piece => piece.Position.Y - OnGround(piece.Position).Y < 1) > pieces.Length / 2);
        Assert.True(barn.Transform.ToLocal(BattleSteps.Players[^1].Vehicle!.GetPosition()).Z > 4, "the tank has come through");
        Game.Run(2);
        Assert.Equal(0, Game.Host.Service<DebrisWorld>().PieceCount);
        Assert.Empty(Game.Errors);

        void AssertLies(Building thing, Vector3 way)
        {
            Game.Run(2.5f);
            // A standing model's up axis is about square to the push and gives a dot product near
            // 0. More than 0.9 means that it lies within some 26 degrees of the push.
            Assert.True(Vector3.Dot(thing.MainModel!.Transform.Up, way) > 0.9f, $"{thing.Name} points to {thing.MainModel.Transform.Up}, and was pushed to {way}");
        }
    }

    [Fact]
    public void Pieces_are_limited_and_serve_again()
    {
        BuildingCollapseData barn = Named("Barn").First().collapseData!;
        for (int round = 0; round < 2; round++)
        {
            // Ten ruins stand 30 m apart, from X = 0 to X = 270. Together they ask for enough
            // pieces to reach the limit, and the count must stop there.
            for (int i = 0; i < 10; i++)
                _ = BuildingCollapseManager.Instance.LoadAsset(barn, OnGround(new Vector3(30 * i, 0, -400)), Quaternion.Identity);
            Game.Run(1);
            Assert.Equal(DebrisWorld.MaxPieces, Game.Host.Service<DebrisWorld>().PieceCount);
            // The first round's debris needs this time to end, or the second round would find
            // nothing to reuse.
            Game.Run(5);
        }

        // Twenty collapses have left ten Debris objects, inactive ones included, so the second
        // round took over those of the first.
        Assert.Equal(10, Scene.Collect<Debris>(inactive: true).Count);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_shelled_house_covers_only_a_hull_and_the_next_battle_finds_everything_whole()
    {
        (Building house, Building chapel) = (Named("Cottage").First(), Named("Chapel").First());
        (Vector3 place, Vector3 across) = (house.Transform.Position, house.Transform.Right);
        TankFire gun = _field.Spawn(++_players, TeamManager.Team.red, OnGround(new Vector3(-262, 0, -385)) + Vector3.UnitY).Gun();
        BulletData shell = gun.bulletDataList.OfType<ExplosionBullet>().First();
        int shots = 0;
        // The cap ends the loop if the house can't be destroyed. The range check on the shots then
        // fails instead of the test hanging.
        while (!house.isDestroyed && shots < 30)
        {
            Assert.True(Covers(2.2f));
            FiringRange.Launch(gun, shell, place + Vector3.UnitY * 2, across, 8, ++shots);
            Game.Run(0.3f);
        }

        Assert.InRange(shots, 2, 3);
        Assert.Equal((false, true), (Covers(2.2f), Covers(0.9f)));
        chapel.ApplyAmmoHit(100_000);
        Assert.False(chapel.isDestroyed);

        // Taken before the shell lands, as both the crater and the restored ground are measured
        // against it.
        Vector3 field = OnGround(new Vector3(-250, 0, -370));
        FiringRange.Launch(gun, shell, field, -Vector3.UnitY, 8, ++shots);
        Game.Run(0.3f);
        Assert.True(OnGround(field).Y < field.Y - 0.05f);

        _field.Leave();
        _field.Enter(new PlainMode());
        Assert.True(Covers(2.2f));
        // Compared without tolerance: the new battle must start from the unchanged terrain, not
        // from a nearly refilled crater.
        Assert.Equal(field, OnGround(field));
        Assert.Empty(Game.Errors);

        // Tests a line of 12 m through the middle of the house, along the same axis as the shells,
        // against the building layer only.
        bool Covers(float height) => Physics.Linecast(place + new Vector3(0, height, 0) - across * 6, place + new Vector3(0, height, 0) + across * 6, 1 << SceneLayers.BuildingLayer);
    }

    [Fact]
    public void Five_hundred_shells_on_one_spot_trap_nobody_and_flood_nothing()
    {
        TerrainManager terrain = Scene.Collect<TerrainManager>().Single();
        Vector3 spot = OnGround(new Vector3(-262, 0, -385));
        int mark = -1;
        // Each call receives the index that the last one returned, which joins the marks into one
        // track from 10 m before the spot to 9 m past it.
        for (int i = 0; i < 20; i++)
            mark = Skidmarks.instance!.AddSkidMark(spot + Vector3.UnitX * (i - 10), Vector3.UnitY, 1, 0.5f, mark);
        for (int i = 0; i < 500; i++)
            terrain.DestroyTerrain(spot + Rand.Game.InSphere(), 7.5f);
        // The depth must stop at the maximum however many shells fall. The extra millimetre allows
        // for rounding.
        Assert.InRange(spot.Y - OnGround(spot).Y, 0.6f, TerrainManager.MaxCraterDepth + 0.001f);
        // Corners at zero are left out, since they would satisfy the check for remaining marks
        // without any track being there.
        Vector3[] marks = [.. Skidmarks.instance!.Object.Get<MeshRenderer>()!.Mesh!.Positions.Where(static corner => corner != Vector3.Zero)];
        Assert.NotEmpty(marks);
        Assert.All(marks, corner => Assert.True(Vector3.Distance(corner, spot) > 3, "a mark hangs over the crater"));

        float deepest = 0;
        DriveAt(spot, Vector3.UnitZ, () =>
        {
            Vector3 tank = BattleSteps.Players[^1].Vehicle!.GetPosition();
            // The condition also serves as a probe. Whenever it is evaluated with the tank within
            // 1 m of the spot, seen from above, it keeps the greatest depth below the old ground.
            deepest = Vector2.Distance(new(tank.X, tank.Z), new(spot.X, spot.Z)) < 1 ? MathF.Max(deepest, spot.Y - tank.Y) : deepest;
            return tank.Z > spot.Z + 8;
        });
        Assert.True(deepest > 0.1f, $"it dips by {deepest} m");

        // Walks from Z = 60 in steps of 0.5 m towards -Z and stops at the first ground more than
        // 0.3 m above the water, which is the river's bank.
        Vector3 bank = Enumerable.Range(0, 200).Select(step => OnGround(new Vector3(-260, 0, 60 - step * 0.5f))).First(place => place.Y > OceanManager.Instance.GetSeaLevel() + 0.3f);
        // A grid of 40 by 40 points, 0.25 m apart, reaches from -5 m to 4.75 m around the bank. It
        // is stored before the shelling, because a lazy query would look at the craters instead.
        Vector3[] dry = [.. from x in Enumerable.Range(-20, 40) from z in Enumerable.Range(-20, 40) let place = OnGround(bank + new Vector3(x, 0, z) / 4) where !OceanManager.Instance.IsUnderSea(place) select place];
        for (int i = 0; i < 20; i++)
        {
            terrain.DestroyTerrain(bank, 7.5f);
            terrain.DestroyTerrain(bank + Vector3.UnitZ * 2, 7.5f);
        }

        Assert.InRange(OnGround(bank).Y, OceanManager.Instance.GetSeaLevel(), bank.Y - 0.1f);
        Assert.DoesNotContain(dry, static place => OceanManager.Instance.IsUnderSea(OnGround(place)));

        CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform = EToggleOption.closed;
        Vector3 spared = OnGround(spot + new Vector3(30, 0, 0));
        terrain.DestroyTerrain(spared, 7.5f);
        Assert.Equal(spared, OnGround(spared));
    }

    [Fact]
    public void A_bot_holds_its_fire_on_a_tank_behind_a_wood_until_it_comes_out()
    {
        // Takes two points 35 m on either side of a wood. They must be nearly level with no solid
        // obstacle between them, so that the wood alone can hide the target. The strip 30 m
        // outwards from the first point must be open to view, as the target moves there later.
        Vector3[] sides = Scene.Collect<BoxCollider>().Where(box => box.Name == "Woods").Select(box => (Vector3[])[OnGround(box.Center - Vector3.UnitZ * 35), OnGround(box.Center + Vector3.UnitZ * 35)])
            .First(ends => MathF.Abs(ends[0].Y - ends[1].Y) < 2 && IsOpen(ends[0], ends[1], SceneLayers.NonWaterEnvironmentMasks) && IsOpen(ends[0], ends[0] - Vector3.UnitZ * 30, SceneLayers.ViewMasks));
        OfflineBotBattlePlayer target = _field.Spawn(++_players, TeamManager.Team.blue, sides[1] + Vector3.UnitY);
        OfflineBotBattlePlayer hunter = BattlePlayerManager.Instance.CreateOfflineBotPlayer(++_players, "Hunter", null);
        hunter.BotTeam = TeamManager.Team.red;
        GameModeManager.Instance.AddBattlePlayer(hunter);
        hunter.CreateVehicle(Battlefield.AnyTank, sides[0] + Vector3.UnitY * 0.3f, Quaternion.Identity);
        Game.RunUntil(() => hunter.IsAlive, atMostSeconds: 10);
        // A kinematic body isn't moved by forces, so the hunter can't drive around the wood and
        // see the target from there.
        hunter.Vehicle!.GetRigidbody()!.IsKinematic = true;
        bool hasFired = false;
        hunter.Gun().OnFired.AddListener((_, _) => hasFired = true);
        Game.Run(15);
        Assert.False(hasFired);

        // Puts the target on the hunter's side of the wood, at the end of the strip that was
        // checked for a clear view.
        target.Vehicle!.GetRigidbody()!.Transform.Position = OnGround(sides[0] - Vector3.UnitZ * 30) + Vector3.UnitY;
        Game.RunUntil(() => hasFired, atMostSeconds: 30);

        static bool IsOpen(Vector3 from, Vector3 to, int layers) => !Physics.Linecast(from + Vector3.UnitY, OnGround(to) + Vector3.UnitY, layers);
    }

    [Fact]
    public void Nobody_drives_off_the_edge_while_the_walls_stand()
    {
        Vector3 edge = OnGround(new Vector3(-320, 0, -490));
        // The condition holds at once, so DriveAt merely sets the tank down 10 m before the edge
        // and leaves its throttle open.
        DriveAt(edge, -Vector3.UnitZ, () => true, stops: false);
        Game.Run(8);
        Assert.InRange(BattleSteps.Players[^1].Vehicle!.GetPosition().Z, -497, -490);

        // The same tank is still pushing, so taking the walls away is all that lets it pass.
        PointManager.Instance.ToggleMapBoundary(false);
        Game.RunUntil(() => BattleSteps.Players[^1].Vehicle!.GetPosition().Z < -499, atMostSeconds: 10);
    }

    /// <summary>
    /// The space after the kind keeps out names that merely begin with the same letters.
    /// </summary>
    private static IEnumerable<Building> Named(string kind) => Scene.Collect<Building>().Where(building => building.Name.StartsWith(kind + " "));

    /// <summary>
    /// The height of the given place is ignored: the ray falls from Y = 500 to Y = -500. A miss
    /// gives the zero vector, not an error.
    /// </summary>
    private static Vector3 OnGround(Vector3 place) => Physics.Raycast(place with { Y = 500 }, -Vector3.UnitY, out RayHit hit, 1000, Ground) ? hit.Point : default;

    /// <returns>The direction in which the tank moved when the condition was met.</returns>
    private Vector3 DriveAt(Vector3 place, Vector3 way, Func<bool> until, float from = 10, bool stops = true)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(++_players, "Driver", null);
        // The bot is left idle because Pedal works the throttle.
        bot.IsIdle = true;
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.CreateVehicle(TestField.Info("t34_85"), OnGround(place - way * from) + Vector3.UnitY * 0.6f, Turn.Look(way));
        // The vehicle is only used once the bot is alive, since it isn't ready straight after
        // CreateVehicle.
        Game.RunUntil(() => bot.IsAlive, atMostSeconds: 10);
        var tank = (VehicleInitSystem)bot.Vehicle!;
        Pedal pedal = tank.Object.Add<Pedal>(pedal => pedal.Tank = tank);
        Game.RunUntil(until, atMostSeconds: 20);
        pedal.Throttle = stops ? 0 : 1;
        // A tank at rest has no direction and gives NaN here, so a caller that ends the drive at
        // once must not use the result.
        return Vector3.Normalize(tank.GetRigidbody()!.Velocity with { Y = 0 });
    }

    private sealed class Pedal : SceneComponent
    {
        public VehicleInitSystem Tank { get; set; } = null!;
        public float Throttle { get; set; } = 1;

        protected override void OnFrame(float dt) => OnPhysicsStep(dt);
        /// <summary>
        /// Written in frames and in physics steps alike, so the throttle holds against other input.
        /// Nothing happens while the controller or its input is missing.
        /// </summary>
        protected override void OnPhysicsStep(float step) => Tank.vehicleComponents.vehicleController?.vehicleInput?.accelG = Throttle;
    }
}
