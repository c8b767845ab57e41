using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.AI;

/// <summary>A battle of bots. They respawn whenever they are lost, and each life is recorded.</summary>
internal sealed class AirWar : IDisposable
{
    private const float LoadTimeout = 60;

    private int _nextUid = 100;

    public AirWar(ulong seed, EDamageMode rules, string map = "coast")
    {
        Game = HeadlessGame.Start(seed);
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, LoadTimeout);
        Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid(map));
        GameDataManager.DamageMode = rules;
    }

    public HeadlessGame Game { get; }
    public List<Life> Lives { get; } = [];
    public IEnumerable<Life> Flights => Lives.Where(static life => life.Flies);

    /// <summary>Greatest distance of a flight from the middle of the map, in metres.</summary>
    public float FarthestFlight { get; private set; }

    public void Add(TeamManager.Team team, params string[] vehicles)
    {
        foreach (VehicleInfo info in vehicles.Select(TestField.Info))
        {
            OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_nextUid++, info.GetLoadGUID(), null);
            bot.BotTeam = team;
            GameModeManager.Instance.AddBattlePlayer(bot);
            bot.OnVehicleLoaded.AddListener(() => Watch(bot.Vehicle!));
            bot.OnSceneNodeDestroyed.AddListener(Start);
            Start();

            void Start() => PointManager.Instance.AsyncSpawn(info.GetPreferSpawnPointType(), team, point => bot.CreateVehicle(info, SpawnPosition.For(info, point.Position), point.Rotation));
        }
    }

    /// <summary>Runs the game for some seconds, or until a condition is met.</summary>
    public void Run(int seconds, Func<bool>? until = null)
    {
        for (int second = 0; second < seconds && until?.Invoke() != true; second++)
        {
            Game.Run(1);
            FarthestFlight = Flights.Where(static life => life.Unit.IsAlive).Select(static life => life.Unit.GetPosition().Length()).Append(FarthestFlight).Max();
        }
    }

    public int Kills(bool ofAircraft, params string[] by) => Lives.Count(life => life.Flies == ofAircraft && by.Contains(life.Killer));

    public void Dispose() => Game.Dispose();

    private void Watch(BaseInitSystem unit)
    {
        var life = new Life(unit, unit.VehicleInfo!.GetLoadGUID());
        Lives.Add(life);
        unit.basePawn!.OnDamaged.AddListener(hit => life.HitsTaken += hit.fireOwner is null ? 0 : 1);
        unit.OnVehicleDestroyed.AddListener(() => life.End = unit.GetPosition());
        foreach (IBaseFireSystem weapon in unit.GetBaseFireSystems())
            weapon.OnDestroyed.AddListener(victim => Lives.Find(other => other.Unit == victim)?.Killer = life.Vehicle);
    }

    public sealed record Life(BaseInitSystem Unit, string Vehicle)
    {
        public bool Flies => Unit is FlightInitSystem;
        public int HitsTaken { get; set; }

        /// <summary>Position at which this life has ended; null until then.</summary>
        public Vector3? End { get; set; }

        /// <summary>The id of the vehicle that is credited with this kill; null for none.</summary>
        public string? Killer { get; set; }
        public bool HasCrashed => Flies && End is not null && HitsTaken == 0 && Killer is null;
    }
}
