/*
 * Fights simulated battles, plays their recordings back and demands that both show the same. In
 * the tests built on _battle, Fight fills Moments with sampled states, Play opens the replay, and
 * Watch and RecordedBattle.Compare return the differences as texts, which Report turns into a
 * failure. The test of the piercing hit compares texts that it collects from events instead.
 * Vehicles load asynchronously after a jump, so a state may only be compared once
 * replay.Vehicles.IsLoading is false.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.Replays;

/// <summary>A replay must show the original battle, whether it is played or jumped through.</summary>
public sealed class ReplayedBattleTests : ModeTests
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no test sees the moments of
    /// another's battle.
    /// </summary>
    private readonly RecordedBattle _battle = new();

    [Fact]
    public void A_replay_shows_the_same_battle_when_it_is_played_and_when_the_viewer_jumps()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        DynamicWeatherConfig weather = DynamicWeatherManager.Instance.Config;
        (weather.enabled, weather.weatherMode, weather.dynamicTime) = (true, WeatherSettingMode.FullRandom, true);
        // A skirmish of several tanks a side, so that the 70 seconds leave enough wreckage and
        // smoke for the two checks after the fight.
        Choose("skirmish", ("FriendTankNum", 5), ("EnemyTankNum", 6), ("IsInfinite", 1));
        FightOn("river-valley", new TotalWarGameMode());
        _battle.Fight(Field, seconds: 70, () => Score, Wreck);
        // Without fallen objects in the last moment and smoke in at least one, the comparison
        // below could pass without having covered them.
        Assert.True(_battle.Moments[^1].World.Count(static thing => thing.StartsWith("a fallen")) > 12);
        Assert.Contains(_battle.Moments, static moment => moment.World.Any(static thing => thing.StartsWith("smoke")));

        // The viewer has chosen another sky since.
        (weather.enabled, weather.dynamicTime) = (false, false);
        ReplayPlaybackGameMode replay = _battle.Play(Game);
        // Starts the list that the jumps below add to. Report fails on any entry, so past the next
        // line the list is empty and later entries come from jumps alone.
        List<string> problems = _battle.Watch(Game, replay, () => Score);
        Report("played", problems);
        // The local function Census reads this variable, so it has to be assigned before the first
        // call.
        BattleMoment last = _battle.Moments[^1];
        (int, int, int) census = Census();

        // Jumps back and forth, some during a pause, and some before the vehicles of the last jump have loaded.
        for (int jump = 0; jump < 50; jump++)
        {
            // The first moment is left out of the draw. The same moment may be drawn repeatedly,
            // which also tests a jump to where the replay already is.
            BattleMoment moment = Rand.Game.Pick(_battle.Moments.Skip(1).ToArray());
            replay.ChangeReplaySpeed(jump % 3 == 0 ? 0 : 1, isClamp: false);
            replay.AsyncJumpToTick((int)moment.Second);
            // Jumps 1, 5, 9 and so on up to 49 are not awaited, so the next jump arrives while
            // vehicles may still be loading. That leaves 37 of the 50 jumps to be compared.
            if (jump % 4 == 1)
                continue;

            // Time must stand still while vehicles load, or the replay would run past the moment
            // it is compared with.
            replay.ChangeReplaySpeed(0, isClamp: false);
            Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
            Game.Run(0.1f);
            problems.AddRange(RecordedBattle.Compare(moment, Game, replay, () => Score));
        }

        Report("jumped to", problems);

        // A sky that the viewer has only tried is reset.
        var photo = new FreeCameraWeather();
        photo.SetTimeOfDay(3, 0);
        photo.Reset();
        // The recorded clock has to run again after the reset: second 5 must show an earlier time
        // than second 65. A time still held by the photo would be equal at both.
        Assert.True(HourAt(5) < HourAt(65));
        // After 50 jumps there must be as many units, cameras and bodies as before them, so a jump
        // may neither leave old ones behind nor lose any.
        Assert.Equal(census, Census());
        Field.Leave();
        // Census and HourAt have left the replay paused at speed 0, so this shows that leaving
        // restores normal time.
        Assert.Equal(1, GameTime.Scale);

        // Shells destroy a house, vehicles knock over other objects, and smoke is thrown.
        void Wreck(int second)
        {
            // Acts at seconds 2, 7, 12 and so on, which spreads the destruction over the whole
            // battle.
            if (second % 5 != 2)
                return;

            // Act between two full seconds: the state is sampled at each, and an event there could lie on either side.
            Game.Run(0.5f);
            List<Building> buildings = Vantrel.Engine.Scene.Collect<Building>();
            // Only buildings that can still be destroyed remain, so each call takes new targets.
            // Once a kind has run out, Find returns null and its line below does nothing.
            buildings.RemoveAll(static building => building.isDestroyed || building.DestroyType == BuildingDestroyType.Static);
            // First throws if no tank is alive, so the battle must keep at least one alive at
            // these seconds.
            VehicleInitSystem tank = Players.Select(static player => player.Vehicle).OfType<VehicleInitSystem>().First(static unit => unit.IsAlive);
            buildings.Find(static building => building.DestroyType == BuildingDestroyType.ByModelReplace)?.ApplyAmmoHit(100_000);
            buildings.Find(static building => building.DestroyType == BuildingDestroyType.ByPhysics)?.RunOver(tank);
            buildings.Find(static building => building.DestroyType == BuildingDestroyType.ByCollapseAnimator)?.RunOver(tank);
            tank.vehicleComponents.baseVehiclePawn!.CreateSmoke();
        }

        DateTime HourAt(int second)
        {
            replay.ChangeReplaySpeed(0, isClamp: false);
            replay.AsyncJumpToTick(second);
            // Gives the paused replay a few frames to take over the time of the new position
            // before it is read.
            Game.Run(0.2f);
            return WeatherSystem.Instance.CurrentDateTime;
        }

        // Counts units, cameras and bodies. Jumps to the last moment and pauses there first, so that two counts can be compared.
        (int, int, int) Census()
        {
            replay.ChangeReplaySpeed(0, isClamp: false);
            replay.AsyncJumpToTick((int)last.Second);
            Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
            Game.Run(1);
            return (Count<BaseInitSystem>(), Count<Camera>(), Count<RigidBody>());
        }
    }

    [Fact]
    public void A_piercing_hit_opens_the_damage_window_again_with_the_same_modules()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("proving-ground", new TotalWarGameMode());
        LockAllVehicles();
        Game.RunRecorded(2);
        // Note adds one text per event, during the battle and during the replay, so both can be
        // compared in one list.
        var shots = new List<string>();
        VtrEventManager.AddListener<InternalDamageReplayEvent>(Note);
        VehicleInitSystem enemy = (VehicleInitSystem)Players.First(static player => player.GetTeam() != Player.GetTeam()).Vehicle!;
        Vector3 side = enemy.GetRigidbody()!.Transform.Right;
        FiringRange.Launch(Player.Gun(), Player.Gun().bulletDataList[0], enemy.GetPosition() + Vector3.UnitY * 1.1f, side, distance: 15, shot: 1);
        Game.RunUntil(() => shots.Count > 0, atMostSeconds: 2);
        // A colon appears only between a module and its state, so this proves that the shot has
        // damaged at least one module.
        Assert.Contains(":", shots[0]);
        Game.RunRecorded(3);
        Field.Leave();

        // Marks the end of the battle's texts. As long as this is the last entry, the replay has
        // not raised the event yet.
        shots.Add("then");
        RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        Game.RunUntil(() => shots[^1] != "then", atMostSeconds: 10);
        Assert.Equal(shots[0], shots[^1]);
        Assert.True(GameMainInternalDamageReplayUIComponent.IsReplaying.Get());
        VtrEventManager.RemoveListener<InternalDamageReplayEvent>(Note);
        Field.Leave();

        // Modules are sorted by key because the order of a dictionary is not fixed, and equal
        // damage must give equal texts.
        void Note(InternalDamageReplayEvent shot) => shots.Add(
            $"{shot.DamageInfo!.hitOwner!.VehicleName} {shot.DamageInfo.knockdownType} {string.Join(' ', shot.DamageInfo.damageStateDict.OrderBy(static module => module.Key).Select(static module => $"{module.Key}:{module.Value}"))}");
    }

    /// <summary>Units of many kinds on both sides, which respawn whenever they are lost.</summary>
    [Fact]
    public void A_battle_on_land_at_sea_and_in_the_air_in_a_storm_is_told_to_its_end()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        DynamicWeatherConfig weather = DynamicWeatherManager.Instance.Config;
        (weather.enabled, weather.weatherMode, weather.specificWeather) = (true, WeatherSettingMode.Specific, WeatherAPI.Storm);
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("coast", new TotalWarGameMode());
        string[] kinds = ["t72b", "pr1124", "il2", "bf109g", "mi24", "bastion", "brandt", "sokolov"];
        // Eight kinds on two sides take the numbers 100 to 115, one for each unit.
        int uid = 100;
        foreach (string kind in kinds)
        {
            Join(uid++, TeamManager.Team.red, TestField.Info(kind));
            Join(uid++, TeamManager.Team.blue, TestField.Info(kind));
        }

        // The fight may only begin once all units have loaded, or the recording would lack some of
        // them at first.
        Game.RunUntil(static () => Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 60);
        int shots = 0;
        VtrEventManager.AddListener<BulletSpawnedEvent>(Count);
        _battle.Fight(Field, seconds: 90, () => Score);
        // The same counter is used again for the replay, so the battle's total is kept before it
        // is set to zero.
        int fired = shots;
        Assert.InRange(fired, 50, 100_000);

        shots = 0;
        ReplayPlaybackGameMode replay = _battle.Play(Game);
        Assert.Equal(WeatherAPI.Storm, WeatherSystem.Instance.CurrentWeather);
        List<string> problems = _battle.Watch(Game, replay, () => Score);
        // The dialog appears at the end of the replay. Waiting for it lets the last shots be
        // counted before the listener is removed.
        Game.RunUntil(static () => IsShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 5);
        VtrEventManager.RemoveListener<BulletSpawnedEvent>(Count);
        Report("played", problems);
        // A tenth more or less is accepted: 200 shots in the battle allow 180 to 220 in the
        // replay.
        Assert.InRange(shots, fired * 0.9, fired * 1.1);
        Field.Leave();

        void Count(BulletSpawnedEvent shot) => shots++;
    }

    [Fact]
    public void Weather_for_a_photo_is_there_as_long_as_it_was_and_goes_on_once_it_is_applied()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1), ("IsInfinite", 1));
        FightOn("river-valley", new TotalWarGameMode());
        var photo = new FreeCameraWeather();
        // Steps the photo weather through its stages at fixed seconds: enabled at 15, changed at
        // 20, applied at 25, withdrawn at 35.
        _battle.Fight(Field, seconds: 50, () => Score, second =>
        {
            if (second == 15)
                photo.Enable();
            else if (second == 20)
                photo.SetTimeOfDay(18, 0);
            else if (second == 25)
                photo.Apply();
            else if (second == 35)
                DynamicWeatherManager.Instance.Withdraw();
        });
        // Exactly two skies may occur, so the one after the withdrawal has to equal the one before
        // the photo. Single also demands one sky entry in each moment.
        Assert.Equal(2, _battle.Moments.Select(static moment => moment.World.Single(static thing => thing.StartsWith("the sky"))).Distinct().Count());

        ReplayPlaybackGameMode replay = _battle.Play(Game);
        List<string> problems = _battle.Watch(Game, replay, () => Score);
        // One jump for each stage, out of order: 30 while applied, 10 before the photo, 22 between
        // change and application, 45 after the withdrawal.
        foreach (int second in (int[])[30, 10, 22, 45])
        {
            replay.AsyncJumpToTick(second);
            replay.ChangeReplaySpeed(0, isClamp: false);
            Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
            Game.Run(0.5f);
            problems.AddRange(RecordedBattle.Compare(_battle.Moments.Find(moment => moment.Second == second)!, Game, replay, () => Score));
        }

        Report("with weather for a while", problems);
        Field.Leave();
    }

    private static int Count<T>() where T : SceneComponent => Vantrel.Engine.Scene.Collect<T>().Count;

    /// <summary>
    /// The message counts all differences but lists at most 40 of them, as one wrong unit can
    /// differ in every moment.
    /// </summary>
    private static void Report(string how, List<string> problems) =>
        Assert.True(problems.Count == 0, $"{problems.Count} differences when it is {how}:\n{string.Join('\n', problems.Take(40))}");
}
