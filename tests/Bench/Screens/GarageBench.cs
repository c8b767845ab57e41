/*
 * Measures, in one headless game, the processor time of filtering, of opening each garage screen
 * and of armour sampling, and the memory that repeated tours leave. Time measures one action with
 * its frame, and Tour and SampleArmour build on it. The order in Run is part of the measurement:
 * the catalogue is filled first, early rounds warm the code up, and the heap's base value is taken
 * only after two tours.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.RPNCore;
using Vantrel.Tests;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Measures the cost of the garage's screens on the main thread, with a catalogue as large as a keen player's. Nothing is painted.</summary>
internal sealed class GarageBench : Benchmark
{
    private const int Vehicles = 600, Tours = 30;
    private const float OneFrame = 0.02f;

    /// <summary>Entries of the vehicle's menu that a tour opens.</summary>
    private static readonly string[] Entries = ["equipment", "data", "inspect_armor", "sight", "camouflage", "gun_mark"];

    public override string Name => "garage";
    public override string Summary => "filtering 600 vehicles, opening each screen of the garage, sampling armour, and what 30 tours leave behind (--tours N)";

    public override void Run(Options options)
    {
        using HeadlessGame game = GarageVisit.Begin();
        var metrics = new BenchMetrics(Name);
        game.Show("panther_g");
        GarageVisit.FillCatalogue(Vehicles);
        // The catalogue was filled behind the screen's back, so the vehicle strip has to be
        // rebuilt before it is timed.
        GarageWork.Part<GarageVehicleXmlComponent>().RefreshAfterOverrideChanged();
        game.Run(1);

        GaragePanel_ViewBinding garage = game.View<GaragePanel_ViewBinding>();
        Panel nations = garage.root.Part<Panel>("gen_NationTabBar");
        int tabs = nations.Children.Count;
        // Presses each tab three times and drops the first round as warm-up. With 5 tabs, i runs
        // from 1 to 15, the order is 1, 2, 3, 4, 0, and 10 times remain. Ending on tab 0 leaves
        // that one chosen for the tours.
        double[] filters = [.. Enumerable.Range(1, 3 * tabs).Select(i => Time(game, () => Press(nations.Children[i % tabs]))).Skip(tabs)];
        // The median, so that a single slow press does not count; of 10 times it is the sixth
        // smallest.
        metrics.Add("strip.filter", filters.Order().ElementAt(filters.Length / 2), "ms");

        // The first tour compiles code and fills caches, so its times are dropped and those of the
        // second are reported.
        Tour(game);
        Dictionary<string, double> second = Tour(game);
        // A full collection here and at the end leaves only memory that is still referenced, so
        // the difference is what the tours hold on to.
        long heap = GC.GetTotalMemory(forceFullCollection: true);
        foreach ((string screen, double time) in second)
            metrics.Add($"screen.open.{screen}", time, "ms");
        metrics.Add("screen.open.max", second.Values.Max(), "ms");
        // Starts at 2 because two tours have run: the default of 30 adds 28. With --tours 2 or
        // less none is added, and the growth then covers no tour.
        for (int tour = 2; tour < int.Parse(options.Text("--tours") ?? $"{Tours}"); tour++)
            Tour(game);
        metrics.Add("tour.growth", (GC.GetTotalMemory(forceFullCollection: true) - heap) / 1e6, "MB");

        double[] frames = [.. SampleArmour(game).Order()];
        // Of 200 sorted frames this takes index 198. The index stays in range, as SampleArmour
        // yields at least one frame for each map.
        metrics.Add("armor.frame.p99", frames[frames.Length * 99 / 100], "ms");
    }

    private static void Press(Control button) => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));

    /// <returns>The longest frame of each screen.</returns>
    private static Dictionary<string, double> Tour(HeadlessGame game)
    {
        GaragePanel_ViewBinding garage = game.View<GaragePanel_ViewBinding>();
        (string Name, Action Open)[] ways =
        [
            ("tree", () => Press(garage.TechTreeButton)), ("crew", () => Press(garage.CrewBar)), ("list", () => Press(garage.VehicleListButton)),
            ("profile", static () => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AVATAR_PANEL)),
            ("mods", static () => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB)),
            ("ammunition", () => Press(garage.AmmunitionButton)), .. Entries.Select(static entry => (entry, (Action)(() => Press(GarageWork.MenuEntry(entry)))))
        ];
        // ToDictionary goes through the ways one after another, so each screen is closed before
        // the next is timed. A repeated name would throw.
        return ways.ToDictionary(static way => way.Name, way =>
        {
            // Only frame 0 opens the screen; the nine after it run without an action, so that work
            // which a screen puts off is counted too.
            double slowest = Enumerable.Range(0, 10).Max(frame => Time(game, frame == 0 ? way.Open : null));
            ExitEvent.Instance.Invoke(new ExitContext());
            // Ten more frames, 0.2 seconds, let the screen close outside the measured time.
            game.Run(10 * OneFrame);
            return slowest;
        });
    }

    /// <summary>Milliseconds of each frame while ten armour maps are computed. An earlier map, which compiles the code, is not counted.</summary>
    private static List<double> SampleArmour(HeadlessGame game)
    {
        ArmorPanel_ViewBinding view = game.Open<ArmorPanel_ViewBinding>("inspect_armor", UDocUIEnum.ARMOR_PANEL);
        Task picked = GarageWork.Part<ArmorMainXmlComponent>().OnVehiclePicked(TestField.Info("t34_85"));
        game.RunUntil(() => picked.IsCompleted, atMostSeconds: 10);
        ArmorInspector inspector = Scene.Find("ArmorInspector")!.Get<ArmorInspector>()!;
        game.RunUntil(() => inspector.CurrentMap is not null, atMostSeconds: 10);
        var frames = new List<double>();
        for (int map = 1; map <= 10; map++)
        {
            // Each step changes the distance, from 150 up to 1500, so that a new map has to be
            // computed.
            view.DistanceSlider.Value = map * 150;
            // Runs a frame before it looks at the map, so each distance yields at least one time,
            // and then goes on until the new map is there.
            do
                frames.Add(Time(game, null));
            while (inspector.CurrentMap is null);
        }

        return frames;
    }

    /// <summary>CPU time in milliseconds of an action and of the next frame, which lays out the result.</summary>
    private static double Time(HeadlessGame game, Action? action)
    {
        // Counts processor time of this thread only, so waiting and work on other threads do not
        // show in the result.
        double start = ThreadCpuClock.Milliseconds;
        action?.Invoke();
        game.Run(OneFrame);
        return ThreadCpuClock.Milliseconds - start;
    }
}
