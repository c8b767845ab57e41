using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.Aircraft;

/// <summary>The whole game above a flat field, for aircraft.</summary>
internal sealed class Airspace : IDisposable
{
    public const float Frame = 0.02f;

    private readonly TestField _field = new();
    private int _nextUid = 100;

    public Airspace()
    {
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        Game.RunUntil(static () => Roster.Aircraft.All(static id => VehicleInfoManager.Instance.GetVehicleInfoByGuid(id, checkKey: true) is not null), atMostSeconds: 30);
    }

    public HeadlessGame Game => _field.Game;
    public InputDevices Devices => Game.Host.Service<InputDevices>();

    /// <summary>The player's aircraft, flying along Z at this height.</summary>
    public Flight Fly(string id, float height = 2000) => Flight.OfPlayer(Game, id, Vector3.UnitY * height, Quaternion.Identity);

    /// <summary>Adds an aircraft that nobody steers, or only the test.</summary>
    public Flight Launch(string id, Vector3 at, Action<FlightSimulation>? pilot = null, TeamManager.Team team = TeamManager.Team.blue)
    {
        FlightInitSystem unit = CreateVehicleUtility.CreateFlightBot(TestField.Info(id), at, Quaternion.Identity, team, new TestPilot(pilot), isSpawnOnAirPort: false);
        return Flight.Await(Game, unit, at, Quaternion.Identity);
    }

    /// <summary>Adds an aircraft that takes part in the battle, so that radars and bots know of it. Without a pilot it flies straight on.</summary>
    public Flight Enlist(string id, Vector3 at, TeamManager.Team team, float heading = 0, FlightBotLogic? pilot = null)
    {
        if (GameModeManager.Instance.GetGameMode() is not PlainMode)
            GameModeManager.Instance.StartGameMode(new PlainMode());

        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_nextUid++, id, null);
        bot.BotTeam = team;
        GameModeManager.Instance.AddBattlePlayer(bot);
        Quaternion turn = Turn.About(Vector3.UnitY, heading);
        BaseInitSystem unit = bot.CreateVehicle(TestField.Info(id), at, turn, made => ((FlightInitSystem)made).flightBotLogic = pilot ?? new TestPilot(null))!;
        return Flight.Await(Game, (FlightInitSystem)unit, at, turn);
    }

    public void Send(InputEvent e)
    {
        Devices.Queue(e);
        Game.Run(Frame);
    }

    public void Dispose() => _field.Dispose();

    private sealed class TestPilot(Action<FlightSimulation>? fly) : FlightBotLogic
    {
        public override void Think(FlightBotThinkData botThink) => fly?.Invoke(botThink.flightSimulation);
    }
}

/// <summary>An aircraft, with the members that tests need most.</summary>
internal sealed record Flight(FlightInitSystem Unit)
{
    public FlightComponents Parts => Unit.flightComponents;
    public FlightSimulation Sim => Parts.flightSimulation!;
    public RigidBody Body => Parts.rigid!;
    public BattleFlightPawn Pawn => (BattleFlightPawn)Unit.basePawn!;
    public FlightPlayerBehavior Player => (FlightPlayerBehavior)Pawn.Behavior!;
    public Transform Eye => GameCameraSystem.Current!.Transform;
    public Vector3 Nose => Body.Transform.Forward;
    public float Speed => Body.Velocity.Length();

    /// <summary>The direction of the player's aim, as if the mouse had moved there.</summary>
    public Vector3 Aim
    {
        get => Marker.Forward;
        set => Marker.Rotation = Turn.Look(value);
    }

    private static Transform Marker => GameCameraSystem.Current!.RootTransform.Find("MouseAim")!;

    public static Flight OfPlayer(HeadlessGame game, string id, Vector3 at, Quaternion turn, bool isOnGround = false)
    {
        FlightInitSystem unit = CreateVehicleUtility.CreateFlightPlayer(TestField.Info(id), at, turn, isOnGround);
        Flight flight = Await(game, unit, isOnGround ? null : at, turn);
        game.Run(2 * Airspace.Frame);
        return flight;
    }

    /// <summary>
    /// Waits until the aircraft is loaded, and moves it exactly to the position, if one is given: the game has added a starting height.
    /// </summary>
    public static Flight Await(HeadlessGame game, FlightInitSystem unit, Vector3? at, Quaternion turn)
    {
        game.RunUntil(() => unit.IsLoaded, atMostSeconds: 10);
        var flight = new Flight(unit);
        if (at is { } place)
            flight.Put(place, turn, flight.Speed);
        return flight;
    }

    public void Put(Vector3 at, Quaternion turn, float speed)
    {
        (Body.Position, Body.Rotation) = (at, turn);
        (Body.Velocity, Body.AngularVelocity) = (Nose * speed, Vector3.Zero);
    }

    public FlightFireSystem[] Weapons(FlightFireData.KeyType trigger) => [.. Parts.fireSystems.Where(weapon => weapon.fireData.keyType == trigger)];
}
