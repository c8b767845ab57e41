/*
 * Records a battle with scripted destruction and compares it with its replay, moment by moment.
 * ShowWorld starts the battle, places the tank before a village, and at each moment pauses, notes
 * the recorder's clock, keeps a picture and then lets Act change the world. Afterwards it opens
 * the recording and visits the noted times in shuffled order, so that the replay has to rebuild
 * the world both forwards and backwards. The pictures of a pair share their moment number and end
 * in "-live" and "-replayed".
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Screens;

// A battle in the rain with falling houses and trees, smoke and a boat, and its replay, in which the viewer jumps.
internal sealed partial class ReplayPictures
{
    /// <summary>
    /// Battle time from one moment to the next. Thirty moments therefore span 58 seconds.
    /// </summary>
    private const int SecondsBetween = 2;

    /// <summary>Distance from which the player looks at a village, in metres.</summary>
    private const float ViewDistance = 38;

    /// <summary>
    /// Valid once Begin has returned, since that waits until all players are alive. It stays the
    /// player's own tank even while another vehicle is possessed.
    /// </summary>
    private static VehicleInitSystem Tank => (VehicleInitSystem)BattleSteps.Player.Vehicle!;

    private async Task ShowWorld(string map, int moments)
    {
        // Set before Begin, so that the battle starts in this weather. The configuration is
        // shared, so the weather is disabled again after the battle.
        DynamicWeatherConfig weather = DynamicWeatherManager.Instance.Config;
        (weather.enabled, weather.weatherMode, weather.specificWeather) = (true, WeatherSettingMode.Specific, WeatherAPI.HeavyRain);
        (weather.timeMode, weather.exactHour, weather.dynamicTime) = (TimeSettingMode.Exact, 16, true);
        await Begin(map);
        BattleSteps.LockAllVehicles();
        VehicleInitSystem boat = await Launch("pr1124");
        await Until(static () => WeatherSystem.IsReady);

        Building[] village = FindVillage();
        Station(Tank, village[0].Transform.Position, 0);
        Look(Tank, village[0].Transform.Position);
        // Rounds down to whole seconds and adds three: at 12,400 ms the first moment falls on
        // second 15, which leaves 2.6 seconds to settle.
        int begin = (int)(ReplayRecordManager.Instance.ClockMs / 1000) + 3;
        var times = new List<uint>();
        for (int moment = 0; moment < moments; moment++)
        {
            await Until(() => ReplayRecordManager.Instance.ClockMs >= (begin + moment * SecondsBetween) * 1000);
            // Standing time keeps the noted clock and the picture together, although Keep lets
            // several frames pass. The same object has to be passed to remove the scale.
            TimeScaleManager.Instance.AddTimeScale(this, 0, ETimeScaleType.Pause);
            times.Add(ReplayRecordManager.Instance.ClockMs);
            await Keep($"{moment:00}-live");
            TimeScaleManager.Instance.RemoveTimeScale(this);
            await Frame.Delay(0.3f);
            // Acting after the picture means that the effect of a moment shows from the next one
            // on. The two delays add up to 0.8 seconds, well within the interval.
            Act(moment, village, boat);
            await Frame.Delay(0.5f);
            // Possession may have changed the driven vehicle, so the view is turned to the village
            // again. The boat keeps its own view.
            if ((PossessionService.PossessedVehicle ?? Tank) is var driven && driven != boat)
                Look(driven, village[0].Transform.Position);
        }

        GameModeManager.Instance.ExitGameMode();
        weather.enabled = false;
        await Until(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
        // The first file has to be the battle just fought, since the noted times belong to it.
        ReplayPlaybackGameMode replay = await Open(ReplayRecordManager.GetReplayFiles()[0]);
        int[] order = [.. Enumerable.Range(0, moments)];
        // The fixed seed makes the jumps repeatable from run to run.
        new Random(1).Shuffle(order);
        foreach (int moment in order)
        {
            // A tick is one second, so the jump lands at or just before the moment: 23,016 ms
            // leads to tick 23. Quarter speed then covers the rest with little overshoot, and
            // speed 0 holds the picture.
            replay.AsyncJumpToTick((int)(times[moment] / 1000));
            await Until(() => !replay.Vehicles.IsLoading);
            replay.ChangeReplaySpeed(0.25f, isClamp: true);
            await Until(() => replay.GetCurrentTick() * 1000 >= times[moment]);
            replay.ChangeReplaySpeed(0, isClamp: false);
            await Frame.DelayReal(1);
            await Keep($"{moment:00}-replayed");
        }

        GameModeManager.Instance.ExitGameMode();
        await Frame.DelayReal(1);
    }

    /// <summary>
    /// Joins a sailor on the player's team. His vehicle may be read after he is alive, not before.
    /// </summary>
    private static async Task<VehicleInitSystem> Launch(string boat)
    {
        OfflineBotBattlePlayer sailor = BattleSteps.Join(100, BattleSteps.Player.GetTeam(), TestField.Info(boat));
        await Until(() => sailor.IsAlive);
        return (VehicleInitSystem)sailor.Vehicle!;
    }

    /// <summary>All destructible buildings of the map: first the house with the most kinds of them nearby, then the others by their distance from it.</summary>
    private static Building[] FindVillage()
    {
        List<Building> buildings = Scene.Collect<Building>();
        buildings.RemoveAll(static building => building.isDestroyed || building.DestroyType == BuildingDestroyType.Static);
        // Each candidate is scored by the distinct destroy types within view distance, its own
        // included. A house near one more such house and a fence of another type scores 2. The map
        // needs at least one building of type ByModelReplace.
        Building house = buildings.Where(static building => building.DestroyType == BuildingDestroyType.ByModelReplace)
            .MaxBy(house => buildings.Where(other => Vector3.Distance(other.Transform.Position, house.Transform.Position) < ViewDistance).DistinctBy(static other => other.DestroyType).Count())!;
        return [.. buildings.OrderBy(building => Vector3.Distance(building.Transform.Position, house.Transform.Position))];
    }

    /// <summary>Moves a tank to where it sees a position.</summary>
    private static void Station(VehicleInitSystem tank, Vector3 place, int which)
    {
        // Drops a point onto the terrain by a ray from height 300 down to -300. Where it meets no
        // terrain, the point stays as it is.
        Vector3 Ground(Vector3 at) => Physics.Raycast(at with { Y = 300 }, -Vector3.UnitY, out RayHit hit, 600, 1 << SceneLayers.TerrainLayer) ? hit.Point : at;
        // Tries 24 places on a circle, 15 degrees apart. The sight line ends 12 metres in front of
        // the target, so that the target does not block it itself; stands closest to its height
        // come first.
        Vector3[] stands = [.. Enumerable.Range(0, 24).Select(step => Ground(place + Vector3.Transform(Vector3.UnitZ * ViewDistance, Turn.Euler(0, step * 15, 0))))
            .Where(stand => !Physics.Linecast(stand + Vector3.UnitY * 3, place + Vector3.UnitY * 6 + Vector3.Normalize(stand - place) * 12, 1 << SceneLayers.BuildingLayer | 1 << SceneLayers.TerrainLayer))
            .OrderBy(stand => MathF.Abs(stand.Y - place.Y))];
        // Doubling the index keeps two tanks apart: the player takes stand 0, and the friend with
        // which = 2 takes stand 4.
        Vector3 chosen = stands.ElementAtOrDefault(which * 2);
        tank.GetRigidbody()!.SetPose(chosen + Vector3.UnitY, Turn.Look((place - chosen) with { Y = 0 }));
    }

    /// <summary>
    /// Sets the heading towards the place and a fixed pitch value of 4. A vehicle without a player
    /// camera is left alone.
    /// </summary>
    private static void Look(VehicleInitSystem tank, Vector3 place)
    {
        if (tank.vehicleComponents.playerCamera?.Input is { } view)
            (view.commonInput.x, view.commonInput.y) = (Turn.Angles(Turn.Look((place - tank.GetPosition()) with { Y = 0 })).Y, 4);
    }

    /// <summary>
    /// Numbers without a case change nothing. Some cases belong together: 9 takes over a friend and
    /// 19 gives him back; 20 boards the boat, 21 unlocks it and holds W, and 27 releases both.
    /// </summary>
    private static void Act(int moment, Building[] village, VehicleInitSystem boat)
    {
        VehicleInitSystem driven = PossessionService.PossessedVehicle ?? Tank;
        switch (moment)
        {
            case 2 or 12 or 15:
                // Takes the intact house nearest to the centre, as the village is sorted by
                // distance. Three moments do this, so a full run needs a house left for each.
                village.First(static building => building is { isDestroyed: false, DestroyType: BuildingDestroyType.ByModelReplace }).ApplyAmmoHit(100_000);
                break;
            case 4 or 16:
                driven.vehicleComponents.baseVehiclePawn!.CreateSmoke();
                break;
            case 6 or 7 or 13:
                foreach (Building near in village.Where(static building => building is { isDestroyed: false, DestroyType: not BuildingDestroyType.ByModelReplace }).Take(4))
                    near.RunOver(driven);
                FellTrees(village[0].Transform.Position);
                break;
            case 9:
                // The boat is on the same team, so it has to be excluded by name to get a tank.
                VehicleInitSystem friend = BattleSteps.Players.Where(static player => !player.IsLocalPlayer() && player.GetTeam() == BattleSteps.Player.GetTeam())
                    .Select(static player => player.Vehicle).OfType<VehicleInitSystem>().First(unit => unit != boat && unit.IsAlive);
                Station(friend, village[0].Transform.Position, 2);
                PossessionService.Possess(Tank, friend);
                break;
            case 19:
                PossessionService.Unpossess();
                break;
            case 20:
                PossessionService.Possess(Tank, boat);
                break;
            case 21:
                ModeAPI.ToggleVehicleLockState(isLock: false, boat);
                Send(InputEventKind.KeyDown, (int)Key.W);
                break;
            case 27:
                Send(InputEventKind.KeyUp, (int)Key.W);
                PossessionService.Unpossess();
                break;
        }
    }

    private static void FellTrees(Vector3 place)
    {
        foreach (FallingTrees trees in Scene.Collect<FallingTrees>())
        {
            IEnumerable<Vector3> feet = trees.Object.Get<PlantRenderer>()!.Cover!.Kinds.SelectMany(static kind => Enumerable.Range(0, kind.Count).Select(kind.FootOf));
            // The twelve nearest trees of each FallingTrees are chosen and copied before the first
            // one falls.
            foreach (Vector3 foot in feet.OrderBy(foot => Vector3.DistanceSquared(foot, place)).Take(12).ToArray())
                trees.Fell(foot, Vector3.UnitX * 5, 18, age: 0);
        }
    }
}
