/*
 * Gives tests a running game with a flat field, on which they place blocks, bake a navigation mesh
 * and set bots going. `Send` spawns an idle bot through `Spawn` and hands its vehicle to a
 * `Traveller`, which replaces the bot's own logic and drives to `Goal`. The mesh has to be baked
 * before a bot can find its way, and `BotField` has to be disposed to release the graph and leave
 * the game mode.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.AI;

/// <summary>A battle without rules on a flat field, which tests build their own obstacles on.</summary>
internal sealed class BotField : IDisposable
{
    private readonly TestField _field = new();
    private int _players;

    public BotField() => GameModeManager.Instance.StartGameMode(new PlainMode());

    public HeadlessGame Game => _field.Game;

    /// <summary>
    /// `middle` is the centre, so a block stands on the ground if its Y is half its height. The
    /// layer is one of the two that `BakeNavMesh` includes.
    /// </summary>
    public static SceneObject AddBlock(Vector3 middle, Vector3 size)
    {
        SceneObject block = Scene.Create("block");
        block.Layer = SceneLayers.BuildingLayer;
        block.Transform.Position = middle;
        block.Add<BoxCollider>(box => box.Size = size);
        return block;
    }

    /// <summary>Bakes the navigation mesh around the current obstacles, in a square around the origin.</summary>
    public void BakeNavMesh(float size, float seaLevel = float.NegativeInfinity) => BakeNavMesh(Game, size, seaLevel);

    public static void BakeNavMesh(HeadlessGame game, float size, float seaLevel = float.NegativeInfinity)
    {
        game.Run(0.1f);
        var settings = new NavSettings { Layers = 1 << SceneLayers.TerrainLayer | 1 << SceneLayers.BuildingLayer, SeaLevel = seaLevel };
        NavMesh.Install(NavMesh.Build(new Bounds(new Vector3(-size / 2), new Vector3(size / 2)), settings));
        // Built only once the new mesh is installed. The game keeps running until the task is
        // complete, instead of blocking the thread that steps it.
        Task graph = NavMeshGraph.BuildInstanceAsync();
        game.RunUntil(() => graph.IsCompleted, atMostSeconds: 10);
    }

    public Traveller Send(string vehicle, Vector3 from, Vector3 to, float heading = 0) => Traveller.TakeOver(Spawn(vehicle, from, heading, isIdle: true), to);

    public VehicleInitSystem Spawn(string vehicle, Vector3 from, float heading = 0, TeamManager.Team team = TeamManager.Team.red, bool isIdle = false)
    {
        int uid = _players++;
        OfflineBotBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
        (player.BotTeam, player.IsIdle) = (team, isIdle);
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(TestField.Info(vehicle), from + Vector3.UnitY * 0.3f, Turn.Euler(0, heading, 0));
        // `Vehicle` may be null until the bot is alive, so callers get it only after that. The
        // cast admits ground vehicles alone.
        Game.RunUntil(() => player.IsAlive, atMostSeconds: 10);
        return (VehicleInitSystem)player.Vehicle!;
    }

    public void Dispose()
    {
        NavMeshGraph.ReleaseInstance();
        GameModeManager.Instance.ExitGameMode();
        _field.Dispose();
    }
}

/// <summary>A bot whose only task is to reach a position.</summary>
internal sealed class Traveller : BotLogic
{
    private const float Near = 10;

    /// <summary>
    /// The goal last passed to the driver; null at first, so the first `Think` sets a destination
    /// in any case.
    /// </summary>
    private Vector3? _asked;

    public new VehicleInitSystem Vehicle => base.Vehicle;
    public Vector3 Goal { get; set; }
    public MovementIntent Intent { get; set; }
    public bool HasArrived { get; private set; }

    /// <summary>Speed in km/h, negative backwards.</summary>
    public float Speed => Vehicle.vehicleComponents.vehicleController!.vehicleOutput!.currentSpeed;

    public static Traveller TakeOver(VehicleInitSystem vehicle, Vector3 goal)
    {
        var logic = new Traveller { Goal = goal };
        // Set before the old controller is released and a new one spawned, so the new one finds
        // this logic in place.
        vehicle.thinkLogic = logic;
        vehicle.basePawn!.UnPossessed();
        vehicle.basePawn.SpawnDefaultController();
        return logic;
    }

    public override void Think(BotPathFollower driver)
    {
        if (_asked != Goal)
            driver.SetDestination(Goal);
        _asked = Goal;
        driver.intent = Intent;
        // Stays true once set, even if `Goal` changes later; a test that moves the goal has to
        // measure the distance itself.
        HasArrived |= Vector3.Distance(Vehicle.GetPosition(), Goal) < Near;
        Drive(driver.drivingCommand);
    }
}
