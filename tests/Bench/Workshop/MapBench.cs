using System.Diagnostics;
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.MapWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Workshop;

/// <summary>What a player waits for while building a map. Drawing is left out.</summary>
public sealed class MapBench : Benchmark
{
    public override string Name => "map";
    public override string Summary => "the steps of building a map";

    public override void Run(Options options)
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        var mode = new MapDIYGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.MAP_WORKSHOP_UI), atMostSeconds: 30);
        MeasurePlacing(game, mode, new Figures(Name));
        GameModeManager.Instance.ExitGameMode();
    }

    /// <summary>One more item on a full map, until tree and form show it.</summary>
    private static void MeasurePlacing(HeadlessGame game, MapDIYGameMode mode, Figures figures)
    {
        const int Items = 2000, Times = 50;
        string[] houses = [.. DIYMapDataManager.Instance.GetAllDataList().OfType<Core.Data.DIYMapPropData>().Select(static item => item.itemGUID)];
        Control screen = PlayerHands.OpenView<MapWorkshopMainWindow_ViewBinding>().root;
        MapWorkshopSelectionUIComponent selection = PlayerHands.Part<MapWorkshopSelectionUIComponent>();
        Task<DIYMapItemComponent?[]> filling = Task.WhenAll(Enumerable.Range(0, Items).Select(Place));
        game.RunUntil(() => filling.IsCompleted, atMostSeconds: 300);

        var times = new List<double>();
        for (int i = 0; i < Times; i++)
        {
            long start = Stopwatch.GetTimestamp();
            Task<DIYMapItemComponent?> placing = Place(Items + i);
            game.RunUntil(() => placing.IsCompleted, atMostSeconds: 10);
            selection.Select(placing.GetAwaiter().GetResult());
            game.Run(0.02f);
            screen.UpdateLayout();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            game.Run(0.1f);
        }

        figures.AddSpread("edit.place", times, "ms");

        Task<DIYMapItemComponent?> Place(int i) => mode.PlaceItemAsync(houses[i % houses.Length], new Vector3(i % 50 * 20, 0, i / 50 * 20), Vector3.Zero, Vector3.One);
    }
}
