/*
 * Times the map workshop in this process and a battle in a second one. Run first lets
 * UndrawnFrames start the benchmark again with its option, and that process only runs
 * MeasureBattle. Afterwards Run starts a headless game, opens the workshop and measures brush
 * strokes, then placing. Both of these use the same game mode, so the first removes its ground
 * before the second fills the map. All results go into a BenchMetrics.
 */
using System.Diagnostics;
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Bench.Battles;
using Vantrel.Bench.World;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.MapWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.Workshop;

/// <summary>Measures what a player waits for while building a map, and a battle on such a map. Drawing is left out.</summary>
public sealed class MapBench : Benchmark
{
    public override string Name => "map";
    public override string Summary => "the steps of building a map";

    private static readonly string[] Side = ["is3", "t34_85", "su100", "panther_g", "tiger_e", "jagdpanzer38", "m26", "m4a3e8", "pz4_h", "t55", "leopard1", "m60a1", "ru251", "pt76", "bt7"];

    public override void Run(Options options)
    {
        var metrics = new BenchMetrics(Name);
        // The return keeps the second process from starting yet another one.
        if (options.Has(UndrawnFrames.Option))
        {
            MeasureBattle(metrics);
            return;
        }

        UndrawnFrames.Measure(this);
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        // The mode may start only once the runtime is loaded, and the measurements need the
        // workshop's window.
        game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        var mode = new MapDIYGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.MAP_WORKSHOP_UI), atMostSeconds: 30);
        MeasureStroke(game, mode, metrics);
        MeasurePlacing(game, mode, metrics);
        GameModeManager.Instance.ExitGameMode();
    }

    /// <summary>Measures a battle of fifteen against fifteen on the example map, with an observer, and its loading time.</summary>
    private static void MeasureBattle(BenchMetrics metrics)
    {
        const string map = "Gull Harbour";
        const float approach = 60, fight = 40;
        using var battle = new DrawnBattle(new Int2(1920, 1080), "proving-ground");
        // Started after the battle object is made, so that only Load is timed.
        var clock = Stopwatch.StartNew();
        battle.Load(map);
        metrics.Add("load.battle", clock.Elapsed.TotalSeconds, "s");
        // The list is used twice: uids 0 to 14 are red, 15 to 29 are blue with the same vehicles.
        foreach ((int uid, string guid) in Side.Concat(Side).Index())
            battle.Unseen(game => GroundBench.Send(game, uid, guid, uid < Side.Length ? TeamManager.Team.red : TeamManager.Team.blue));

        // The vehicles get 60 seconds to approach before any frame is timed.
        battle.Unseen(static game => game.Run(approach));
        battle.Look(DrawnBattle.OnGround(0, -200) + new Vector3(0, 30, 0), DrawnBattle.OnGround(0, 0));
        var times = new FrameTimes(battle.Game);
        times.Run(fight / 4);
        times.Run(fight);
        metrics.AddSpread("frame", times.Frames, "ms");
    }

    /// <summary>Measures a stroke of the largest brush on a large ground. Physics follows only when the stroke ends.</summary>
    private static void MeasureStroke(HeadlessGame game, MapDIYGameMode mode, BenchMetrics metrics)
    {
        const int Times = 300, Size = 30;
        Task<DIYMapItemComponent?> placing = mode.PlaceItemAsync(BuiltMap.ItemOf("Meadow"), Vector3.Zero, Vector3.Zero, Vector3.One);
        game.RunUntil(() => placing.IsCompleted, atMostSeconds: 10);
        var ground = (DIYMapTerrainItemComponent)placing.GetAwaiter().GetResult()!;
        var times = new List<double>();
        // The patch moves on by 7 and 3 and wraps at 220, so its indices stay below 250. Round 100
        // starts at x = 700 % 220 = 80 - 40 = 40 and z = 300 % 220 = 80.
        for (int i = 0; i < Times; i++)
        {
            long start = Stopwatch.GetTimestamp();
            (int x, int z) = (i * 7 % 220, i * 3 % 220);
            float[,] heights = ground.GetHeights(x, z, Size, Size);
            // Length counts the whole 30 by 30 array, so k is split into row and column: 65
            // becomes [2, 5].
            for (int k = 0; k < heights.Length; k++)
                heights[k / Size, k % Size] += 0.02f;
            ground.SetHeights(x, z, heights);
            ground.UpdateMesh(isColliderUpdate: false);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }

        metrics.AddSpread("brush.frame", times, "ms");
        mode.DeleteItems([ground]);
    }

    /// <summary>Measures how long it takes to place one more item on a full map, until the item tree and the form show it.</summary>
    private static void MeasurePlacing(HeadlessGame game, MapDIYGameMode mode, BenchMetrics metrics)
    {
        const int Items = 2000, Times = 50;
        string[] houses = [.. DIYMapDataManager.Instance.GetAllDataList().OfType<Core.Data.DIYMapPropData>().Select(static item => item.itemGUID)];
        Control screen = PlayerHands.OpenView<MapWorkshopMainWindow_ViewBinding>().root;
        MapWorkshopSelectionUIComponent selection = PlayerHands.Part<MapWorkshopSelectionUIComponent>();
        // WhenAll starts all 2000 placements at once; they complete while RunUntil steps the game.
        Task<DIYMapItemComponent?[]> filling = Task.WhenAll(Enumerable.Range(0, Items).Select(Place));
        game.RunUntil(() => filling.IsCompleted, atMostSeconds: 300);

        var times = new List<double>();
        for (int i = 0; i < Times; i++)
        {
            long start = Stopwatch.GetTimestamp();
            // Numbers go on after the filled part, so new items begin a fresh row at z = 2000 / 50
            // * 20 = 800.
            Task<DIYMapItemComponent?> placing = Place(Items + i);
            game.RunUntil(() => placing.IsCompleted, atMostSeconds: 10);
            selection.Select(placing.GetAwaiter().GetResult());
            game.Run(0.02f);
            // Forces the layout now, so that its cost falls within the measured time.
            screen.UpdateLayout();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            // Runs with the clock stopped, so work left over from this item weighs less on the
            // next.
            game.Run(0.1f);
        }

        metrics.AddSpread("edit.place", times, "ms");

        // Rows of 50 items, 20 apart: item 73 stands at x = 460, z = 20. The catalogue is repeated
        // in turn and must hold at least one prop.
        Task<DIYMapItemComponent?> Place(int i) => mode.PlaceItemAsync(houses[i % houses.Length], new Vector3(i % 50 * 20, 0, i / 50 * 20), Vector3.Zero, Vector3.One);
    }
}
