/*
 * Runs one scenario across two server lifetimes that share a single data folder, which carries the
 * reported battle from the first to the second. Two game processes fight and one accuses the
 * other; a third, signed in with a registered account, then watches and condemns on the restarted
 * server. Enter reads the port of the server it is given, so a game can only join after Start has
 * returned that server.
 */
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>One player reports another, and the server stops. After its restart, another player watches their battle and decides.</summary>
public sealed class ReviewedBattleTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
    private readonly List<GameProcess> _gamers = [];

    public void Dispose()
    {
        _gamers.ForEach(static game => game.Dispose());
        Directory.Delete(_data, recursive: true);
    }

    [Fact]
    public void A_reported_battle_is_watched_and_judged_after_the_server_has_been_away()
    {
        TestServer server = Start();
        GameProcess[] two = [Enter("Anna", "", server), Enter("Ben", "", server)];
        GameProcess.Meet(two, "create war 2 proving-ground t34_85");
        // This snapshot is used twice: its Time is the baseline for the wait below, so 10 would
        // mean waiting until past 12, and its tanks are what the judge must see later.
        PlayerReport last = two[1].Until(static report => report.Vehicles.Count >= 3 && report.Vehicles.Exists(static tank => tank.Speed > 3), "tanks on their way");
        two[1].Do($"accuse {two[0].Report().Self}");
        // After two more seconds of battle, the server has received the report.
        two[1].Until(report => report.Time > last.Time + 2, "two more seconds of battle");
        SignedInGame.RunSync(async () => { await server.App.StopAsync(); await server.DisposeAsync(); return true; });
        foreach (GameProcess game in two)
            game.Until(static report => !report.IsInLobby, "the end of the lobby");

        // The variable is reused because the first server is already disposed, so the finally
        // block disposes the second.
        server = Start();
        try
        {
            TestPlayer account = SignedInGame.RunSync(() => server.RegisterAsync("Judge"));
            GameProcess judge = Enter("Judge", server.Address, server, $"tokens {account.Tokens.accessToken} {account.Tokens.refreshToken}");
            judge.Do("watch 1");
            // Each earlier tank must reappear with equal Id, Guid and Player; additional tanks are
            // allowed. The speed condition rejects a scene that has loaded but stands still.
            PlayerReport seen = judge.Until(report => last.Vehicles.TrueForAll(tank => report.Vehicles.Exists(same => (same.Id, same.Guid, same.Player) == (tank.Id, tank.Guid, tank.Player)))
                && report.Vehicles.Exists(static tank => tank.Speed > 3), "the same tanks");
            Assert.DoesNotContain(seen.Vehicles, static tank => tank.IsDrivenHere);

            judge.Do("condemn");
            judge.Until(static report => !report.IsInBattle, "the end of the review");
            // The verdict must leave no report open in the store.
            Assert.Empty(SignedInGame.RunSync(() => server.App.Services.GetRequiredService<ReportStore>().ListOpenAsync()));
            Assert.Equal([], judge.Report().Errors);
        }
        finally
        {
            SignedInGame.RunSync(async () => { await server.DisposeAsync(); return true; });
        }
    }

    private TestServer Start() => SignedInGame.RunSync(() => TestServer.StartInAsync(_data, null, "--Lobby:ReviewLead", "1", "--Lobby:ReviewAccountDays", "0"));

    private GameProcess Enter(string name, string web, TestServer server, string? first = null)
    {
        var game = new GameProcess(name, web, server.App.Services.GetRequiredService<LobbyHost>().Port);
        // Registered before the first call that can fail, so Dispose still reaches the process.
        _gamers.Add(game);
        game.Answer();
        // Runs before login so that the judge's tokens are in place when it signs in.
        if (first is not null)
            game.Do(first);
        Assert.NotEqual("", game.Do("login"));
        return game;
    }
}
