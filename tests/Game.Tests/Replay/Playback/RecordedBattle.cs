using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Replays;

/// <summary>State of a unit at one moment, in the battle or in its replay.</summary>
/// <param name="Modules">Damaged modules, with their states.</param>
/// <param name="Position">The unit's rendered position.</param>
internal sealed record UnitMoment(string Name, TeamManager.Team Team, int HitPoints, string Modules, Vector3 Position)
{
    public static UnitMoment Of(BaseInitSystem unit) => new(
        unit.VehicleName,
        unit.OwnerTeam,
        unit.basePawn!.hp.Get(),
        string.Join(' ', VehicleModuleUtil.GetModules(unit).Where(static module => module.Component is { } part && part.GetModuleState() != InternalModuleState.Good)
            .Select(static module => $"{module.GetIndex()}:{(int)module.Component!.GetModuleState()}")),
        unit.GetRigidbody()!.Transform.Position);
}

/// <param name="Shells">Ammunition of guns after their last shots, by unit and gun. Guns that have not fired are missing.</param>
/// <param name="World">Fallen objects, smoke and the sky.</param>
/// <param name="DayFraction">Time of day, from 0 to 1.</param>
internal sealed record BattleMoment(
    float Second, Dictionary<int, UnitMoment> Units, Dictionary<(int Unit, long Gun), string> Shells, (int, int) Score, string Zones, HashSet<string> World, float DayFraction)
{
    /// <summary>Tolerance in seconds: vehicles out of sight can be drawn a step ahead of the others.</summary>
    private const float Step = 0.05f;

    /// <summary>Fraction of a day in half a second, when a day takes ten minutes.</summary>
    private const float HalfASecond = 0.5f / 600;

    /// <summary>Current time of day, from 0 to 1. It is 0 if the sky has no clock.</summary>
    public static float DayFractionNow => WeatherSystem.IsReady ? WeatherSystem.Instance.StateSource!.State.dayFraction : 0;

    /// <summary>Differences of the replay from this moment, by subject.</summary>
    public IEnumerable<(string Matter, string Text)> DifferencesFrom(ReplayPlaybackGameMode replay, (int, int) score)
    {
        Dictionary<int, BaseInitSystem> seen = replay.Vehicles.Vehicles.ToDictionary(static unit => unit.EntityId, static unit => unit.Vehicle);
        foreach ((int id, UnitMoment was) in Units)
        {
            if (!seen.TryGetValue(id, out BaseInitSystem? unit))
            {
                yield return ($"unit {id}", $"{was.Name} ({id}) is missing");
                continue;
            }

            UnitMoment now = UnitMoment.Of(unit);
            if (now with { Position = was.Position } != was)
                yield return ($"state {id}", $"{id} was {was}, is {now}");
            if (Vector3.Distance(now.Position, was.Position) > 0.1f + Step * unit.GetRigidbody()!.Velocity.Length())
                yield return ($"place {id}", $"{was.Name} ({id}) is {Vector3.Distance(now.Position, was.Position):0.00} m off");
        }

        foreach ((int id, BaseInitSystem extra) in seen.Where(pair => !Units.ContainsKey(pair.Key)))
            yield return ($"unit {id}", $"{extra.VehicleName} ({id}) should not be there");
        foreach (((int id, long index), string counts) in Shells)
        {
            if (seen.GetValueOrDefault(id) is VehicleInitSystem unit && CountsOf(unit.vehicleComponents.indexTankFireMap[index]) is var left && left != counts)
                yield return ($"gun {id} {index}", $"gun {index} of {unit.VehicleName} ({id}) had {counts} shells, has {left}");
        }

        if (score != Score)
            yield return ("score", $"the score was {Score}, is {score}");
        if (ZonesNow() is var zones && zones != Zones)
            yield return ("zones", $"the zones were {Zones}, are {zones}");

        HashSet<string> world = WorldNow();
        foreach (string gone in World.Except(world))
            yield return ($"world {gone}", $"there was {gone}");
        foreach (string extra in world.Except(World))
            yield return ($"world {extra}", $"there is {extra}");
        if (MathF.Abs(DayFraction - DayFractionNow) > HalfASecond)
            yield return ("day", $"{DayFraction:0.0000} of the day had passed, now it is {DayFractionNow:0.0000}");
    }

    /// <summary>Fallen objects, smoke, and the sky.</summary>
    public static HashSet<string> WorldNow()
    {
        string sky = WeatherSystem.Instance.TryCapture(out WeatherClockSnapshot now) ? $"{now.Weather} {now.CloudVariant} {now.UpperVariant}" : "none";
        return
        [
            .. Scene.Collect<Building>().Where(static building => building.isDestroyed).Select(static building => $"a fallen {building.Name} at {building.Transform.Position:0.00}"),
            .. SmokeAreaManager.Instance.SmokeAreaComponents.Select(static cloud => $"smoke at {cloud.SmokeTransform.Position:0.0}"),
            $"the sky {sky}"
        ];
    }

    public static string CountsOf(TankFire gun) => string.Join(',', gun.bulletCountList);

    public static string ZonesNow() => string.Join(' ', CaptureZoneManager.Instance.GetCaptureZoneInfos()
        .Select(static zone => $"{zone.zoneName}:{zone.captureStage}:{zone.capturingTeam}:{zone.currentCaptureProgress:0.0}"));
}

/// <summary>A recorded battle, with its state at full seconds.</summary>
internal sealed class RecordedBattle
{
    private readonly Dictionary<(int Unit, long Gun), string> _shells = [];

    public List<BattleMoment> Moments { get; } = [];
    public FileInfo File { get; private set; } = null!;

    /// <summary>Continues the battle until about this many seconds are recorded, and leaves it.</summary>
    /// <param name="score">Returns the current score.</param>
    public void Fight(Battlefield field, int seconds, Func<(int, int)> score, Action<int>? eachSecond = null)
    {
        ReplayRecordManager recorder = ReplayRecordManager.Instance;
        field.Game.RunUntil(() => recorder.IsRecording, atMostSeconds: 60);
        GameEventManager.OnNewVehicleSpawned.AddListener(WatchGuns);
        foreach (BaseInitSystem unit in Living())
            WatchGuns(unit);

        // Some modes record while the player still waits for others, so the first seconds may be over.
        for (int second = (int)(recorder.ClockMs / 1000); second < seconds; second++)
        {
            // A frame may miss the second by a rounding error.
            field.Game.RunUntil(() => recorder.ClockMs + 5 >= second * 1000, atMostSeconds: 60);

            // Waits for the writer thread, which has more time in a real battle.
            SpinWait.SpinUntil(() => recorder.PendingCount < 1000);
            Moments.Add(new BattleMoment(second, Living().ToDictionary(static unit => (int)unit.GetIndex(), UnitMoment.Of),
                new Dictionary<(int, long), string>(_shells), score(), BattleMoment.ZonesNow(), BattleMoment.WorldNow(), BattleMoment.DayFractionNow));
            eachSecond?.Invoke(second);
        }

        // The last recorded pose of a vehicle is a little older than the end.
        Moments.RemoveAt(Moments.Count - 1);
        GameEventManager.OnNewVehicleSpawned.RemoveListener(WatchGuns);
        field.Leave();
        File = ReplayRecordManager.GetReplayFiles()[0];
    }

    /// <summary>Starts the battle's replay, and waits until all units have loaded.</summary>
    public ReplayPlaybackGameMode Play(HeadlessGame game) => Play(game, File);

    /// <inheritdoc cref="Play(HeadlessGame)"/>
    public static ReplayPlaybackGameMode Play(HeadlessGame game, FileInfo file)
    {
        var replay = new ReplayPlaybackGameMode(file.FullName);
        GameModeManager.Instance.StartGameMode(replay);
        game.RunUntil(() => replay.GetFreeCamera() is not null, atMostSeconds: 60);
        replay.ChangeReplaySpeed(0, isClamp: false);
        game.Run(0.1f);
        game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
        replay.ChangeReplaySpeed(1, isClamp: true);
        return replay;
    }

    /// <summary>Plays the replay of the last battle to its end, and returns to the garage.</summary>
    /// <param name="look">Called when all units have loaded.</param>
    public static void PlayToItsEnd(HeadlessGame game, Action<ReplayPlaybackGameMode>? look = null)
    {
        game.GoOnToGarage();
        game.Run(1);
        ReplayPlaybackGameMode replay = Play(game, ReplayRecordManager.GetReplayFiles()[0]);
        look?.Invoke(replay);
        game.RunUntil(() => replay.GetCurrentTick() >= replay.GetTotalTick() + 3, atMostSeconds: replay.GetTotalTick() + 4);
        game.Run(0.3f);
        Assert.Equal(LocalizationManager.Get("ReplayEnded"), game.View<GameDialog_ViewBinding>().MessageLabel.Text);

        // Each zone has its glowing band.
        Assert.Equal(CaptureZoneManager.Instance.GetCaptureZoneInfos().Count, game.Host.Roots.Count(static root => root.Name == "Mesh"));
        game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);
        game.GoOnToGarage();
        game.Run(1);
    }

    /// <summary>Plays the replay to the last moment, and returns the differences.</summary>
    /// <param name="speed">Speed between two moments. At each moment, the replay runs at normal speed.</param>
    public List<string> Watch(HeadlessGame game, ReplayPlaybackGameMode replay, Func<(int, int)> score, float speed = 1)
    {
        var problems = new List<string>();
        int late = 0;
        foreach (BattleMoment moment in Moments.Where(moment => moment.Second > replay.GetCurrentTick() + 1))
        {
            replay.ChangeReplaySpeed(speed, isClamp: true);
            game.RunUntil(() => replay.GetCurrentTick() + 0.05f * speed >= moment.Second, atMostSeconds: 15);
            replay.ChangeReplaySpeed(1, isClamp: true);
            game.RunUntil(() => replay.GetCurrentTick() + 0.025f >= moment.Second, atMostSeconds: 5);

            // A unit that has just joined is still loading.
            if (moment.Units.Count > replay.Vehicles.Vehicles.Count())
                late++;
            else
                problems.AddRange(Compare(moment, game, replay, score));
        }

        Assert.InRange(late, 0, 5);
        return problems;
    }

    /// <summary>
    /// Differences that persist for a tenth of a second: a shot may lie on either side of a moment, and zones are recorded no more often than that.
    /// </summary>
    public static List<string> Compare(BattleMoment moment, HeadlessGame game, ReplayPlaybackGameMode replay, Func<(int, int)> score)
    {
        Dictionary<string, string> wrong = moment.DifferencesFrom(replay, score()).DistinctBy(static one => one.Matter).ToDictionary();
        for (int frame = 0; frame < 6 && wrong.Count > 0; frame++)
        {
            replay.ChangeReplaySpeed(1, isClamp: true);
            game.Run(0.02f);
            HashSet<string> left = [.. moment.DifferencesFrom(replay, score()).Select(static one => one.Matter)];
            wrong = wrong.Where(one => left.Contains(one.Key)).ToDictionary();
        }

        return [.. wrong.Values.Select(text => $"{moment.Second:0} s: {text}")];
    }

    private static IEnumerable<BaseInitSystem> Living() =>
        Scene.Collect<BaseInitSystem>().Where(static unit => unit is IReplayTrackableVehicle && unit.IsAlive);

    /// <summary>Watches the guns' ammunition, except for energy weapons: they recharge without a shot, so the replay learns of it later.</summary>
    private void WatchGuns(BaseInitSystem unit)
    {
        foreach ((int Unit, long Gun) gun in _shells.Keys.Where(gun => gun.Unit == unit.GetIndex()).ToArray())
            _shells.Remove(gun);
        foreach (TankFire gun in unit.GetBaseFireSystems().OfType<TankFire>().Where(static gun => gun.ReloadPlugin is not EnergyReloadPlugin))
            gun.OnFired.AddListener((_, index) => _shells[((int)unit.GetIndex(), index)] = BattleMoment.CountsOf(gun));
    }
}
