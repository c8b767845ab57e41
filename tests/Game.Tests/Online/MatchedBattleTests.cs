/*
 * Starts a server in this process and two separate games, has the server match them for two
 * battles in a row, and checks that no room, growing thread count or error remains. The games are
 * steered by text commands and observed through their reports. The length of a battle is set
 * directly in the server's settings object.
 */
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Players who only name a map and their vehicles, and whom the server matches.</summary>
public sealed class MatchedBattleTests : IDisposable
{
    private readonly TestServer _server = TestServer.StartAsync(null, "--Lobby:MatchPatience", "10")
        .GetAwaiter().GetResult();
    private readonly List<GameProcess> _gamers = [];

    public void Dispose()
    {
        _gamers.ForEach(static game => game.Dispose());
        _server.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    [Fact]
    public void Matches_end_and_leave_nothing_behind()
    {
        int port = _server.App.Services.GetRequiredService<LobbyHost>().Port;
        _gamers.AddRange([new GameProcess("Anna", "", port), new GameProcess("Ben", "", port)]);
        _gamers.ForEach(static game => game.Answer());
        _gamers.ForEach(static game => Assert.NotEqual("", game.Do("login")));

        // IOptions hands out one shared instance, so a change made here reaches the running
        // server.
        BattleSettings settings = _server.App.Services.GetRequiredService<IOptions<BattleSettings>>().Value;
        double time = settings.StandardWarTime;
        int threads = 0;
        for (int round = 0; round < 2; round++)
        {
            // The previous round set this to 0, which would end the second battle at once.
            settings.StandardWarTime = time;
            // The first player's answer is collected after the second has queued, so that both
            // wait for a match together.
            _gamers[0].Tell("queue proving-ground t34_85 m4a3e8");
            _gamers[1].Do("queue proving-ground t34_85 hummel");
            _gamers[0].Answer();
            Assert.Single(_gamers.Select(static game => game.Until(static report => report.IsInBattle, "the match").Room).Distinct());
            _gamers.ForEach(static game => game.Do("pick t34_85"));
            // Ten players are expected although two processes play, so the other eight places must
            // be filled too.
            foreach (GameProcess game in _gamers)
                Assert.Equal(10, game.Until(static report => report.IsDriving, "the own tank").Players);

            // Ends the battle now, however long the players took to join.
            settings.StandardWarTime = 0;
            _gamers.ForEach(static game => game.Until(static report => report.IsResulted, "the result"));
            _gamers.ForEach(static game => game.Do("leave"));
            _gamers.ForEach(static game => game.Do("garage"));
            int now = _gamers[0].Until(static report => report is { IsInGarage: true, IsInBattle: false }, "the garage").Threads;
            // The first round sets the baseline. If it ends with 40 threads, the second may end
            // with 43 at most.
            threads = round == 0 ? now : threads;
            Assert.InRange(now, 0, threads + 3);
        }

        Assert.Equal(0, _server.App.Services.GetRequiredService<BattleRooms>().RoomCount);
        Assert.All(_gamers, static game => Assert.Empty(game.Report().Errors));
    }
}
