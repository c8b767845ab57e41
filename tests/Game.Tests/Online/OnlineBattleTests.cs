/*
 * Starts several games as separate processes and lets them meet on one server, with lobby and
 * battle traffic passing through two proxies that lose and delay packets. A test sends text
 * commands with Do, waits with Until for a report that meets a condition, and compares the reports
 * of the games. Start brings up games that are logged in, Agree waits until they have seen the
 * same vehicles, and AwaitResult checks that they end with the same score.
 */
using System.Diagnostics;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Vantrel.Engine;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Several games, each in a process of its own, play on the real server over bad connections.</summary>
public sealed class OnlineBattleTests : IDisposable
{
    /// <summary>
    /// Each line has a fixed seed of its own, so the two do not lose the same packets. A loss of
    /// 0.05 means about one packet in twenty.
    /// </summary>
    private readonly LossyUdpProxy _lobbyLine = new(seed: 1, loss: 0.05, delay: 50, jitter: 20), _battleLine = new(seed: 2, loss: 0.05, delay: 50, jitter: 20);
    private readonly TestServer _server;
    /// <summary>
    /// Holds the games from their start on, including one that a test kills, so that Dispose
    /// reaches them even after a failed assertion.
    /// </summary>
    private readonly List<GameProcess> _gamers = [];

    /// <summary>
    /// Server and proxies need each other's ports. The proxy for battles has its port first, and
    /// the server announces that port to the players; the real ports are known only after the start
    /// and are then set as targets.
    /// </summary>
    public OnlineBattleTests()
    {
        _server = SignedInGame.RunSync(() => TestServer.StartAsync(null, "--Battle:PublicPort", $"{_battleLine.Port}", "--Battle:CaptureZonePoints", "40"));
        _lobbyLine.Target = _server.App.Services.GetRequiredService<LobbyHost>().Port;
        _battleLine.Target = _server.App.Services.GetRequiredService<BattleHost>().Port;
    }

    public void Dispose()
    {
        // The games end first, then the server, and last the lines between them.
        _gamers.ForEach(static game => game.Dispose());
        SignedInGame.RunSync(async () => { await _server.DisposeAsync(); return true; });
        _lobbyLine.Dispose();
        _battleLine.Dispose();
    }

    [Fact]
    public void A_war_goes_on_when_the_game_that_decides_about_hits_is_killed()
    {
        GameProcess[] three = Start("Anna", "Ben", "Carl");
        uint room = GameProcess.Meet(three, "create war 6 proving-ground t34_85");
        // Three players and six bots make nine vehicles.
        foreach (GameProcess game in three)
            game.Until(static report => report.Vehicles.Count >= 9, "all vehicles");

        // Wait until the bots fight.
        three[0].Until(static report => report.Vehicles.Exists(static tank => !tank.IsAlive || tank.Modules.Length > 0), "a hit");
        GameProcess host = Assert.Single(three, static game => game.Report().IsHost);
        // The process is killed without leaving the battle, so the server itself has to notice the
        // loss and name another host.
        host.Kill();

        GameProcess late = Start("Dora")[0];
        late.Do($"join {room}");
        late.Until(static report => report.IsInBattle, "the battle");
        late.Do("pick t34_85");
        List<GameProcess> alive = [.. three.Where(game => game != host), late];
        // Exactly one of the remaining games, the late one included, must have become the host.
        Assert.Single(alive, static game => game.Report().IsHost);
        Agree(alive);

        // The next kills decide the war.
        BattleSettings settings = _server.App.Services.GetRequiredService<IOptions<BattleSettings>>().Value;
        // The limit lies two kills above the better side. With a score of "3, 5" it becomes 7, so
        // the war cannot end before more kills have happened.
        settings.TotalWarKills = Leading(alive[0]) + 2;
        AwaitResult(alive);
        Assert.True(Leading(alive[0]) >= settings.TotalWarKills);

        static int Leading(GameProcess game) => game.Report().Score.Split(", ").Max(int.Parse);
    }

    [Fact]
    public void Bots_take_zones_until_one_side_has_won_and_a_party_lasts_as_long_as_anybody_is_there()
    {
        GameProcess[] two = Start("Anna", "Ben");
        GameProcess.Meet(two, "create zones 7 proving-ground t34_85");
        // Zones A and E are left out while red or blue holds them, and so is a zone held by
        // nobody. "C: red" ends the wait, "C: none" and "A: blue" do not.
        two[1].Until(static report => report.Zones.Exists(static zone => zone is not ("A: red" or "E: blue" or "A: blue" or "E: red") && !zone.EndsWith("none", StringComparison.Ordinal)), "a zone that belonged to nobody");
        AwaitResult(two);

        foreach (GameProcess game in two)
        {
            game.Do("leave");
            game.Do("garage");
        }

        GameProcess.Meet(two, "create party 4 proving-ground t34_85");
        two[0].Until(static report => report.Vehicles.Exists(static tank => !tank.IsAlive || tank.Modules.Length > 0), "a hit");
        two[0].Do("leave");
        // Ben and the four bots are the five players left. He must have become the host, and the
        // departure must not have ended the party.
        two[1].Until(static report => report is { IsHost: true, Players: 5, IsResulted: false }, "the others to be gone");
        two[1].Do("leave");
        Array.ForEach(two, static game => game.Do("garage"));
        Assert.All(two, static game => Assert.Empty(game.Report().Errors));
    }

    [Fact]
    public void A_tank_and_a_map_that_one_has_built_reach_the_other()
    {
        const string wasp = "Wasp";
        string examples = Path.Combine(GamePaths.GameData, "examples");
        // Start passes no files, so Anna's game is created here with the tank and the map among
        // its saves. Ben has neither and can get them only through the room.
        var anna = new GameProcess("Anna", "", _lobbyLine.Port, files:
        [
            ("saves/vehicles/Wasp.yaml", Path.Combine(examples, "Wasp.yaml")),
            ("saves/maps/GullHarbour.yaml", Path.Combine(examples, "maps", "Gull Harbour.yaml"))
        ]);
        // Added before Ben is started, so that Anna's game is disposed of if his start fails.
        _gamers.Add(anna);
        GameProcess ben = Start("Ben")[0];
        anna.Answer();
        anna.Do("login");
        anna.Do($"create party 0 GullHarbour {wasp}");
        uint room = anna.Until(static report => report.IsInBattle, "the battle").Room;
        ben.Do($"join {room}");
        ben.Until(static report => report.IsInBattle, "the battle");
        // Both pick before either is waited for, since each game must see two living vehicles.
        foreach (GameProcess game in _gamers)
            game.Do($"pick {wasp}");
        foreach (GameProcess game in _gamers)
            game.Until(static report => report.IsDriving && report.Vehicles.Count(static vehicle => vehicle.IsAlive) == 2, "two of them");
        Agree(_gamers);
        Assert.All(_gamers, static game => Assert.Empty(game.Report().Errors));

        // The host, which decides about hits, may use no more commands than the others.
        foreach (GameProcess game in _gamers)
        {
            // The commands are refused for different reasons: some work only offline, others only
            // when the player is alone, and requests to inspect or change the game not during a
            // battle online.
            Assert.Equal("OnlyOffline", game.Do("console DMHp -1000000"));
            Assert.Equal("OnlyOffline", game.Do("console RenderView Normals"));
            Assert.Equal("OnlyAlone", game.Do("console LoadScene Empty-Scene"));
            Assert.Equal("ERROR: not in a battle online", game.Do("ask inspect_set?path=LocalPlayerController/Pawn/GodModeBuffCounter&value=1"));
            Assert.Equal("ERROR: not in a battle online", game.Do("ask world_overview"));
        }

        ben.Do("leave");
        ben.Do("garage");
        // Out of the battle, such a request is accepted. It changes the game, and that is why the
        // next join must be refused.
        Assert.StartsWith("OK", ben.Do("ask invoke?path=TimeScaleManager/AddTimeScale&arg=a&arg=2&arg=Game"));
        ben.Do($"join {room}");
        ben.Until(static report => report.Notices.Exists(static notice => notice.StartsWith("A program has changed something", StringComparison.Ordinal)), "the refusal");
        Assert.False(ben.Report().IsInBattle);
    }

    /// <summary>Waits for the result, which must be the same for all players.</summary>
    private static void AwaitResult(IReadOnlyList<GameProcess> gamers)
    {
        // Until returns the very report that met the condition, so the scores compared below
        // belong to finished battles.
        PlayerReport[] ends = [.. gamers.Select(static game => game.Until(static report => report.IsResulted, "the result"))];
        Assert.Single(ends.Select(static report => report.Score).Distinct());
        Assert.All(ends, static report => Assert.Empty(report.Errors));
    }

    /// <summary>
    /// Waits until all games have seen the same state of each vehicle. They need not agree on all vehicles at once, since the battle goes on. A
    /// wreck counts as gone: players who join after the loss do not see it.
    /// </summary>
    private static void Agree(List<GameProcess> gamers)
    {
        // Grows from round to round. If vehicle 7 looks the same to all in the first round and
        // vehicle 8 in the second, both count, even if 7 differs again by then.
        HashSet<uint> agreed = [];
        for (long start = Stopwatch.GetTimestamp(); ;)
        {
            PlayerReport[] reports = [.. gamers.Select(static game => game.Report())];
            uint[] all = [.. reports.SelectMany(static report => report.Vehicles).Select(static tank => tank.Id).Distinct()];
            // A vehicle that one game does not report yields an empty text there. It stays open as
            // long as another game still sees it alive.
            agreed.UnionWith(all.Where(id => reports.Select(report => Look(report, id)).Distinct().Count() == 1));
            uint[] open = [.. all.Except(agreed)];
            if (open.Length == 0)
                return;
            // The time is checked only after a comparison, so there is at least one round. The
            // message lists each open vehicle as each game sees it.
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > GameProcess.Timeout)
                Assert.Fail(string.Join('\n', [.. open.SelectMany(id => reports.Select((report, i) => $"{id} for {gamers[i].Name}: {Look(report, id)}")), .. reports.SelectMany(static report => report.Errors)]));
        }
    }

    /// <summary>
    /// Gives the text by which games are compared: type, player, hit points and damaged modules. A
    /// wreck and an unknown vehicle both give an empty text.
    /// </summary>
    private static string Look(PlayerReport report, uint vehicle) =>
        report.Vehicles.Find(tank => tank.Id == vehicle) is { IsAlive: true } tank ? $"{tank.Guid} of {tank.Player}: {tank.Hp} {tank.Modules}" : "";

    /// <summary>
    /// All processes are launched before the first is waited for, so they load side by side. They
    /// are also registered before anything can fail.
    /// </summary>
    private GameProcess[] Start(params string[] names)
    {
        GameProcess[] started = [.. names.Select(name => new GameProcess(name, "", _lobbyLine.Port))];
        _gamers.AddRange(started);
        foreach (GameProcess game in started)
            game.Answer();
        foreach (GameProcess game in started)
            Assert.NotEqual("", game.Do("login"));
        return started;
    }
}
