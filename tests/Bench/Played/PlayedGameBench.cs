/*
 * Plays the built game over HTTP from login through a battle to the workshops, where it makes a
 * vehicle and a map. Run creates a temporary home folder and blocks on Stay, which only prints the
 * address, or on Play. The steps of Play depend on their order, since each click needs the screen
 * that the one before led to; both workshops are entered from the garage, and LeaveWorkshop
 * returns there. The time counts as a result only if the game ends with code 0 and its log holds
 * no error.
 */
using System.Diagnostics;
using Vantrel.Core;

namespace Vantrel.Bench.Played;

/// <summary>Runs the built game, which is played only through interfaces that any program on this computer can use.</summary>
internal sealed class PlayedGameBench : Benchmark
{
    private const string Vehicle = "LocalPlayerController/Pawn/InitSystem";

    public override string Name => "played";
    public override string Summary => "the game as a process of its own, played over HTTP from start to end (--to FOLDER for pictures, --stay to try it by hand)";

    public override void Run(Options options)
    {
        DirectoryInfo home = Directory.CreateTempSubdirectory("tarnhold-played-");
        try
        {
            (options.Has("--stay") ? Stay(home.FullName) : Play(home.FullName, options.Text("--to"))).GetAwaiter().GetResult();
        }
        finally
        {
            // Stay and Play dispose of the game before they return or throw, so its process no
            // longer uses the folder here.
            home.Delete(recursive: true);
        }
    }

    /// <summary>Keeps the game running for people who want to send requests themselves.</summary>
    private static async Task Stay(string home)
    {
        using var game = new RunningGame(home);
        Console.WriteLine($"Ask {await game.FindAddress()}help");
        await game.Ended();
    }

    /// <summary>Builds a tank from the first hull, turret and gun of the catalogue, and saves it.</summary>
    private static async Task BuildVehicle(RunningGame game)
    {
        await game.Click("selector=gen_TankWorkshopButton", UDocUIEnum.VEHICLE_WORKSHOP_UI);
        await game.Until("camera_state", static answer => answer.StartsWith("pivot:"));
        await game.Order("vehicle_new");
        // Each part hangs on the one before: the hull is equipped with an empty parent, the turret
        // on the hull's rule and the gun on the turret's. The order of the kinds therefore
        // matters.
        string parent = "";
        foreach (string kind in (string[])["hull", "turret", "gun"])
        {
            string part = await FirstOf(game, $"vehicle_catalog?type={kind}&count=1");
            string answer = await game.Order($"vehicle_equip?itemGuid={part}&parentRuleGuid={parent}");
            // Takes the text between "ruleGuid=" and the next space: "ok ruleGuid=ab12 done" gives
            // "ab12". An answer without that key raises an exception here.
            parent = answer.Split("ruleGuid=")[1].Split(' ')[0];
        }

        await game.Order("vehicle_save?name=Road");
    }

    /// <summary>Builds a map with level ground and the positions that a battle needs, and saves it.</summary>
    private static async Task BuildMap(RunningGame game)
    {
        await game.Click("selector=gen_MapWorkshopButton", UDocUIEnum.MAP_WORKSHOP_UI);
        await game.Until("camera_state", static answer => answer.StartsWith("pivot:"));
        // The names go into the query string as they stand, hence %20 for a space. A search whose
        // answer has only one line makes FirstOf throw.
        foreach ((string name, string place) in ((string, string)[])[("meadow", "-250,0,-250"), ("first%20side", "0,2,-80"), ("second%20side", "0,2,80"), ("patrol", "20,2,0")])
            await game.Order($"map_place?itemGuid={await FirstOf(game, $"map_catalog?search={name}&count=1")}&pos={place}");
        await game.Order("map_save?name=Road");
    }

    /// <summary>The GUID of the first item in the answer of a catalogue.</summary>
    private static async Task<string> FirstOf(RunningGame game, string catalogue) => (await game.Ask(catalogue)).Split('\n')[1].Split(' ')[0];

    private static async Task LeaveWorkshop(RunningGame game)
    {
        // The exit button brings up a confirmation, so the first click waits for the confirm
        // button and the second for the garage.
        await game.Click("selector=gen_ExitButton", "selector=gen_ConfirmButton");
        await game.Click("selector=gen_ConfirmButton", UDocUIEnum.GARAGE_PANEL);
    }

    private static async Task Play(string home, string? pictures)
    {
        var clock = Stopwatch.StartNew();
        // Disposed at the end of the method, thus after the catch block, which still needs the
        // game for its log and last picture.
        using var game = new RunningGame(home);
        try
        {
            await game.UntilShown(UDocUIEnum.LOGIN_PANEL);
            await Keep("start");
            await game.Click("selector=gen_OfflineLoginButton");
            await game.Click("selector=gen_PlayButton", UDocUIEnum.GARAGE_PANEL);
            await game.Click("selector=gen_StartBattleButton", UDocUIEnum.MODE_SELECT_PANEL);
            await Keep("modes");
            await game.Click("text=Capture zone", UDocUIEnum.BATTLE_CONFIG);
            await game.Click("text=Proving Ground");
            await Keep("setup");
            await game.Click("selector=gen_ConfirmButton");
            await game.Click("selector=gen_DeployButton");
            // Repeat compares with the answer before the first input, so the pawn must exist by
            // now. Otherwise its mere appearance would count as movement.
            await game.Until("inspect?path=LocalPlayerController/Pawn", static answer => answer.StartsWith("---"));
            await game.Repeat("key_press?key=w&duration=2", untilChanged: $"invoke?path={Vehicle}/GetPosition");
            // A changed bullet list is taken as the sign that a shot was fired. Without a change,
            // Repeat gives up after two minutes.
            await game.Repeat("mouse_click?x=640&y=300", untilChanged: $"inspect?path={Vehicle}/vehicleComponents/tankfireList/0/bulletCountList");
            await Keep("battle");
            await game.Ask("key_press?key=escape");
            await game.Click("selector=gen_ExitBattleButton");
            await game.Click("text=Next", UDocUIEnum.GARAGE_PANEL);
            await BuildVehicle(game);
            await Keep("vehicle");
            await LeaveWorkshop(game);
            await BuildMap(game);
            await Keep("map");
            await LeaveWorkshop(game);
        }
        catch
        {
            // This folder lies outside the home folder, which Run deletes, so the picture outlives
            // the failed run.
            pictures ??= Path.Combine(Path.GetTempPath(), "tarnhold-played");
            Console.Error.WriteLine($"{await game.ReadLog()}\nWhat the game showed last is in {pictures}.");
            await Keep("failure");
            throw;
        }

        if (await game.End() is not 0 and var code)
            throw new InvalidOperationException($"The game has ended with code {code}.");
        if ((await game.ReadLog()).Contains(" Error: "))
            throw new InvalidOperationException($"The log holds an error:\n{await game.ReadLog()}");
        // The clock has run since before the process started, so loading, the pauses between
        // requests, any pictures and the shutdown all count.
        new BenchMetrics("played").Add("road", clock.Elapsed.TotalSeconds, "s");

        // Does nothing without a folder. It shares the parameter with Play, so the folder set in
        // the catch block applies to the failure picture.
        async Task Keep(string name)
        {
            if (pictures is not null)
                await File.WriteAllBytesAsync(Path.Combine(Directory.CreateDirectory(pictures).FullName, $"{name}.jpg"), await game.TakePicture());
        }
    }
}
