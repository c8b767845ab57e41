/*
 * Measures two screens in one headless game: first the change of settings tabs, then the opening
 * of the vehicle picker. Time does the measuring for both, and Median repeats a measurement and
 * takes the middle value. OpenPicker returns the opening time and also stores the time of the
 * following frame in a shared list, so that list is complete only after the median of the openings
 * has been taken.
 */
using Vantrel.Core;
using Vantrel.Tests.Garage;

namespace Vantrel.Bench.Screens;

/// <summary>Measures the most expensive screens between battles on the main thread. Nothing is painted.</summary>
internal sealed class UiBench : Benchmark
{
    /// <summary>
    /// An odd number of rounds gives the sorted values a true middle, here index 2 of 5.
    /// </summary>
    private const int Rounds = 5, Vehicles = 500;
    private const float OneFrame = 0.02f;

    public override string Name => "ui";
    public override string Summary => "changing the page of the settings, and opening a picker of 500 vehicles";

    public override void Run(Options options)
    {
        using HeadlessGame game = GarageVisit.Begin();
        var metrics = new BenchMetrics(Name);
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        GameSettingXmlCtrl? settings = null;
        UDocUIManager.Instance.ShowGameComponentUI<GameSettingXmlCtrl>(UDocUIEnum.GAME_SETTING_PANEL, screen => settings = screen);
        game.RunUntil(() => settings is not null, atMostSeconds: 5);
        // This pass must stay ahead of the median, as it is the one that includes the costs of
        // showing a tab for the first time.
        metrics.Add("settings.tab.first", SlowestTab(), "ms");
        metrics.Add("settings.tab.max", Median(SlowestTab), "ms");
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_SETTING_PANEL);

        List<VehicleInfo> few = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true);
        // Repeats the available vehicles until there are 500. With 120 of them, entry 120 is the
        // first vehicle again.
        VehicleInfoManager.Instance.SetVehicleProvider(new VehicleInfoListProvider(Enumerable.Range(0, Vehicles).Select(i => few[i % few.Count])));
        var rests = new List<double>();
        metrics.Add("picker.open", Median(OpenPicker), "ms");
        metrics.Add("picker.rest", rests.Order().ElementAt(Rounds / 2), "ms");

        double SlowestTab() => Enum.GetValues<eGameSettingTab>().Max(tab => Time(game, () => settings!.SetTab(tab)));

        double OpenPicker()
        {
            double time = Time(game, static () => ModeAPI.ShowVehicleQueuePicker("SelectVehicles", new ClientUserVehicleQueue(), Vehicles, static _ => { }));

            // Measure the next frame too, in which the cards further down appear.
            rests.Add(Time(game, static () => { }));
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
            // Lets ten frames pass untimed, so the cost of closing the picker doesn't run into the
            // next round.
            game.Run(10 * OneFrame);
            return time;
        }
    }

    /// <summary>
    /// Values of 9, 4, 7, 5 and 30 give 7, so one slow round doesn't move the result.
    /// </summary>
    private static double Median(Func<double> measure) => Enumerable.Range(0, Rounds).Select(_ => measure()).Order().ElementAt(Rounds / 2);

    /// <summary>CPU time in milliseconds of an action and of the next frame, which lays out the result.</summary>
    private static double Time(HeadlessGame game, Action action)
    {
        double start = ThreadCpuClock.Milliseconds;
        action();
        game.Run(OneFrame);
        return ThreadCpuClock.Milliseconds - start;
    }
}
