#pragma warning disable RS0030 // Tests that step a game cannot await the server on its thread.
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;

namespace Vantrel.Tests.Services;

/// <summary>The real server, and games of one player who has agreed to connect to it. Their files stay from one game to the next.</summary>
internal sealed class OnlineHome : IDisposable
{
    private readonly string _urls;
    private readonly int _lobbyPort;

    public OnlineHome()
    {
        Server = Finish(() => TestServer.StartAsync());
        _urls = Server.Address;
        _lobbyPort = Server.App.Services.GetRequiredService<LobbyHost>().Port;
        Servers.Configure(["--server", $"{_urls}#lobby={_lobbyPort}"]);
        PrivacyPromptCtrl.Accept();
    }

    public TestServer Server { get; private set; }

    public TestPlayer Register(string nickName) => Finish(() => Server.RegisterAsync(nickName));

    public void Ban(TestPlayer player) =>
        Finish(() => Server.App.Services.GetRequiredService<IAccounts>().BanAsync(player.Id, DateTimeOffset.UtcNow.AddDays(1)));

    /// <summary>Starts the game for a player who is not signed in yet.</summary>
    public HeadlessGame StartAsPlayer() => HeadlessGame.StartAsPlayer(1, isPaced: true);

    /// <summary>Starts the game, signed in with this account.</summary>
    public HeadlessGame Start(TestPlayer player)
    {
        TokenStorage.SetTokens(player.Tokens.accessToken, player.Tokens.refreshToken);
        TokenStorage.TokenOwnerEmail = player.Email;
        HeadlessGame game = HeadlessGame.Start(1, isPaced: true);
        AccountManager.Instance.ApplyLoginSession(player.Email, player.Info.nickName, isHttpSession: true);
        return game;
    }

    /// <summary>Stops the server, as in an outage.</summary>
    public void StopServer() => Finish(() => Server.App.StopAsync());

    /// <summary>Starts the server again at the same address, with all its data.</summary>
    public void RestartServer()
    {
        TestServer old = Server;
        Finish(() => old.App.DisposeAsync().AsTask());
        Server = Finish(() => TestServer.StartInAsync(old.Data, null, "--urls", _urls, "--Lobby:Port", $"{_lobbyPort}"));
    }

    public void Dispose()
    {
        Finish(() => Server.DisposeAsync().AsTask());
        TokenStorage.ClearAll();
        KeyValueStore.Shared.Delete(AccountManager.LastAccountKey);
        KeyValueStore.Shared.Delete("EULA_ACCEPT");
        Servers.Configure([]);
    }

    private static T Finish<T>(Func<Task<T>> work) => Task.Run(work).GetAwaiter().GetResult();
    private static void Finish(Func<Task> work) => Task.Run(work).GetAwaiter().GetResult();
}
