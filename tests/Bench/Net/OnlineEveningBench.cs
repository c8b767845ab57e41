using System.Net;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests;

namespace Vantrel.Bench.Net;

/// <summary>
/// Eight players go through every mode that can be played online, one battle after the other. One has a bad connection, one an older version of a
/// mod that the others bring, one drops out and comes back. In each battle all must see the same.
/// </summary>
internal sealed class OnlineEveningBench : Benchmark
{
    private const string Mod = "example.su85m", ModVehicle = "example_su85m";
    private const int Anna = 0, Ben = 1, Carl = 2, Dora = 3, Emil = 4;

    /// <summary>
    /// Maximum length of a war. Twelve kills among equals take up to five minutes; after this time the server ends a war, and the leading side
    /// wins.
    /// </summary>
    private const int MaxWarSeconds = 600;

    /// <summary>The player with the bad connection reaches the same server at this other address of the machine.</summary>
    private static readonly IPAddress FarAway = IPAddress.Parse("127.0.0.2");

    private static readonly string[] Names = ["Anna", "Ben", "Carl", "Dora", "Emil", "Fritz", "Gus", "Hans"];
    private static readonly string[] OnLand = ["t34_85", "m4a3e8", "kestrel", "is3", ModVehicle, "il2", "sdkfz234_2", "bf109g"];
    private static readonly string[] AtSea = ["t34_85", "m4a3e8", "kestrel", "elco80", ModVehicle, "il2", "s100", "bf109g"];

    private readonly List<GameProcess> _gamers = [];
    private readonly List<string> _differences = [];
    private TestServer _server = null!;
    private TestPlayer[] _accounts = null!;

    public override string Name => "net.evening";
    public override string Summary => "eight games play all online modes in turn, and say what they saw differently: --bots 6 --kills 12 --only war,zones,party,match";

    public override void Run(Options options)
    {
        // The good and the bad connection need proxies with the same port, at two addresses: the server announces only one port for its battles.
        using LossyUdpProxy lobby = new(1, loss: 0, delay: 0, jitter: 0), battle = new(2, loss: 0, delay: 0, jitter: 0);
        using LossyUdpProxy badLobby = NewBadLine(lobby.Port), badBattle = NewBadLine(battle.Port);
        _server = SignedInGame.RunSync(() => TestServer.StartAsync(null, "--Battle:PublicPort", $"{battle.Port}",
            "--Battle:TotalWarKills", $"{options.Number("--kills", 12)}", "--Battle:TotalWarTime", $"{MaxWarSeconds}", "--Battle:CaptureZonePoints", "150", "--Battle:StandardWarTime", "150", "--Lobby:MatchPlayers", "8", "--Lobby:MatchPatience", "120"));
        lobby.Target = badLobby.Target = _server.App.Services.GetRequiredService<LobbyHost>().Port;
        battle.Target = badBattle.Target = _server.App.Services.GetRequiredService<BattleHost>().Port;
        try
        {
            Gather(lobby.Port);
            foreach (string mode in (options.Text("--only") ?? "war,zones,party,match").Split(','))
                Play(mode, $"{options.Number("--bots", 6)}");
            CompareAccounts();
        }
        finally
        {
            _gamers.ForEach(static game => game.Dispose());
            SignedInGame.RunSync(async () => { await _server.DisposeAsync(); return true; });
        }

        if (_differences.Count > 0)
            throw new InvalidOperationException($"{_differences.Count} differences:\n{string.Join('\n', _differences)}");
    }

    private static LossyUdpProxy NewBadLine(int port) => new(3, loss: 0.05, delay: 75, jitter: 20, near: new IPEndPoint(FarAway, port));

    private void Gather(int lobbyPort)
    {
        string older = PackMod(version: 1), newer = PackMod(version: 2);
        using (IServiceScope scope = _server.App.Services.CreateScope())
        {
            string upload = Path.Combine(_server.Data, "upload");
            File.Copy(newer, upload);
            SignedInGame.RunSync(async () => { await scope.ServiceProvider.GetRequiredService<Publisher>().PublishAsync(null, upload, Path.GetFileName(newer), new PublishForm()); return true; });
        }

        _accounts = [.. Names.Select(name => SignedInGame.RunSync(() => _server.RegisterAsync(name)))];
        SignedInGame.Befriend(_accounts[Anna], _accounts[Ben]);
        for (int i = 0; i < Names.Length; i++)
        {
            IPAddress lobby = i == Carl ? FarAway : IPAddress.Loopback;
            _gamers.Add(new GameProcess(Names[i], _server.Address, lobbyPort, $"{lobby}", [("mods/Installs/mod.modpack", i == Emil ? older : newer)]));
        }

        for (int i = 0; i < Names.Length; i++)
            Enter(i);
    }

    /// <summary>Connects a started game to the lobby.</summary>
    private void Enter(int player)
    {
        GameProcess game = _gamers[player];
        game.Answer();
        game.Do($"tokens {_accounts[player].Tokens.accessToken} {_accounts[player].Tokens.refreshToken}");
        if (game.Do("login") != Names[player])
            _differences.Add($"{game.Name} has no or another name in the lobby");
    }

    private void Play(string mode, string bots)
    {
        // Only vehicles of similar rank are matched, so all players take the same tanks for a match.
        string[] vehicles = mode switch { "war" => AtSea, "match" => [.. Enumerable.Repeat("t34_85", Names.Length)], _ => OnLand };
        string all = string.Join(' ', vehicles);
        if (mode == "match")
        {
            for (int i = 0; i < _gamers.Count; i++)
                _gamers[i].Do($"queue proving-ground {vehicles[i]} m4a3e8");
        }
        else
        {
            _gamers[Anna].Do($"create {mode} {bots} {(mode == "war" ? "coast" : "proving-ground")} {all}");
            uint room = _gamers[Anna].Until(static report => report.IsInBattle, "the battle").Room;
            if (mode == "war" && _gamers[Emil].Report().Notices.Count == 0)
                GetNewerMod(room);
            FollowAnna();
            foreach (GameProcess other in _gamers[(Ben + 1)..])
                other.Do($"join {room}");
        }

        for (int i = 0; i < _gamers.Count; i++)
        {
            _gamers[i].Until(static report => report.IsInBattle, "the battle");
            _gamers[i].Do($"fight {vehicles[i]}{(mode == "match" ? " m4a3e8" : "")}");
        }

        foreach (GameProcess game in _gamers)
            game.Until(static report => report.IsDriving, "the own vehicle");
        Console.WriteLine($"{mode}: all eight fight");
        if (mode == "war")
            DropOut(vehicles[Dora]);

        // A party has no winner, so the games are compared while it goes on.
        if (mode == "party")
            _gamers[Carl].Until(static report => report.Time > 120, "the end of the party");
        else
            _gamers.ForEach(static game => game.Until(static report => report.IsResulted, "the result", MaxWarSeconds + GameProcess.Timeout));
        Compare(mode);
        _gamers.ForEach(static game => game.Tell("leave"));
        _gamers.ForEach(static game => game.Answer());
        _gamers.ForEach(static game => game.Tell("garage"));
        _gamers.ForEach(static game => game.Answer());
    }

    /// <summary>The room refuses the player. He subscribes to the mod, and has its newer version after the next start.</summary>
    private void GetNewerMod(uint room)
    {
        GameProcess emil = _gamers[Emil];
        emil.Do($"join {room}");
        emil.Do($"subscribe {Mod}");
        Console.WriteLine($"Emil was told: {string.Join(" / ", emil.Report().Notices)}");
        emil.Restart();
        Enter(Emil);
    }

    /// <summary>Joins a friend's room, as the button beside the friend's name does.</summary>
    private void FollowAnna()
    {
        string room;
        do
            room = _gamers[Ben].Do($"room-of {_accounts[Anna].Id}");
        while (room == "-1");
        _gamers[Ben].Do($"join {room}");
    }

    private void DropOut(string vehicle)
    {
        uint room = _gamers[Dora].Report().Room;
        _gamers[Dora].Restart();
        Enter(Dora);
        _gamers[Dora].Do($"join {room}");
        _gamers[Dora].Until(static report => report.IsInBattle, "the battle again");
        _gamers[Dora].Do($"fight {vehicle}");
        Console.WriteLine("Dora is back");
    }

    private void Compare(string mode)
    {
        // Repeat while the score changes: the games report in turn, and a party goes on meanwhile.
        PlayerReport[] ends;
        do
            ends = [.. _gamers.Select(static game => game.Report())];
        while (mode == "party" && !_gamers[Anna].Report().Teams.SequenceEqual(ends[Anna].Teams));

        Differ($"{mode}: score", [.. ends.Select(static end => end.Score)]);
        foreach (string fighter in ends.SelectMany(static end => end.Teams.Keys).Distinct())
            Differ($"{mode}: {fighter}", [.. ends.Select(end => end.Teams.GetValueOrDefault(fighter, "unknown"))]);
        for (int i = 0; i < ends.Length; i++)
        {
            Console.WriteLine($"{mode}: {Names[i]}{(ends[i].IsHost ? ", whose game decides," : "")} {ends[i].Result}; was told: {string.Join(" / ", ends[i].Notices)}");
            // Errors of requests that the server refused were reported above.
            _differences.AddRange(ends[i].Errors.Where(static error => !error.StartsWith("Handle error code", StringComparison.Ordinal)).Select(error => $"{mode}: {Names[i]} logged {error}"));
        }
    }

    /// <summary>The server's statistics of each account must match the player's own profile.</summary>
    private void CompareAccounts()
    {
        for (int i = 0; i < _gamers.Count; i++)
        {
            PlayerReport own = _gamers[i].Report();
            BattleStatsContent counted = SignedInGame.RunSync(() => _accounts[i].GetAsync<BattleStatsContent>(WebPaths.Stats)).content!;
            string text = $"{Names[i]}: {own.Kills} kills and {own.Damage} damage in the profile, {counted.totalKills} and {counted.totalDamage} in the account, {counted.wins} of {counted.matches} won";
            Console.WriteLine(text);
            if ((own.Kills, own.Damage) != (counted.totalKills, counted.totalDamage))
                _differences.Add(text);
        }
    }

    private void Differ(string what, string[] seen)
    {
        string[][] views = [.. seen.Index().GroupBy(static view => view.Item, static view => Names[view.Index]).Select(static group => (string[])[group.Key, .. group])];
        string text = $"{what}: {string.Join("; ", views.Select(view => views.Length == 1 ? view[0] : $"{view[0]} ({string.Join(", ", view[1..])})"))}";
        Console.WriteLine(text);
        if (views.Length > 1)
            _differences.Add(text);
    }

    private static string PackMod(int version)
    {
        string example = Path.Combine(GamePaths.GameData, "..", "..", "examples", "ExampleMod"), copy = Path.Combine(TestHome.NewFolder(), "ExampleMod");
        foreach (string file in Directory.EnumerateFiles(example, "*", SearchOption.AllDirectories))
        {
            string path = Path.Combine(copy, Path.GetRelativePath(example, file));
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.Copy(file, path);
        }

        string description = Path.Combine(copy, "mod.json");
        File.WriteAllText(description, File.ReadAllText(description).Replace("\"modVersion\": 1", $"\"modVersion\": {version}"));
        TypeNames.AddAll(typeof(GameStart).Assembly);
        var packer = new ModPacker(copy, TestHome.NewFolder());
        using var terminal = new Terminal();
        string[] problems = [.. SignedInGame.RunSync(() => packer.Pack(terminal))];
        return problems.Length == 0 ? packer.Result : throw new InvalidOperationException(string.Join('\n', problems));
    }
}
