#pragma warning disable RS0030 // The server must not wait for the game's frames.
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;

namespace Vantrel.Tests;

/// <summary>A game whose player is signed in at a real server. Both live in this process, at the pace of the wall clock.</summary>
internal sealed class SignedInGame : IDisposable
{
    public SignedInGame(string nickName = "Ann", Action<TestServer>? prepare = null)
    {
        Server = RunSync(() => TestServer.StartAsync());
        Me = Register(nickName);
        prepare?.Invoke(Server);
        Name(Server);
        Game = HeadlessGame.Start(1, isPaced: true);
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        TokenStorage.SetTokens(Me.Tokens.accessToken, Me.Tokens.refreshToken);
        AccountManager.Instance.ApplyLoginSession(Me.Email, nickName, isHttpSession: true);
    }

    public TestServer Server { get; }
    public HeadlessGame Game { get; }
    public TestPlayer Me { get; }

    /// <summary>Writes a server list for the next game of this process, whose player has agreed to connect.</summary>
    public static void Name(TestServer? server)
    {
        File.WriteAllText(Path.Combine(GamePaths.User, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers = server is null ? [] : [new ServerEntry { web = server.Address, lobbyPort = server.App.Services.GetRequiredService<LobbyHost>().Port }]
        }));
        Servers.Configure([]);
        PrivacyPromptCtrl.Accept();
    }

    /// <summary>Waits for a task outside the game.</summary>
    public static T RunSync<T>(Func<Task<T>> work) => Task.Run(work).GetAwaiter().GetResult();

    public TestPlayer Register(string nickName) => RunSync(() => Server.RegisterAsync(nickName));

    public void Befriend(TestPlayer other) => Befriend(other, Me);

    public static void Befriend(TestPlayer one, TestPlayer other)
    {
        RunSync(() => one.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = other.Id }));
        RunSync(() => other.PostAsync<object>(WebPaths.FriendAccept, new RequesterIdRequest { requesterId = one.Id }));
    }

    public T Await<T>(Task<T> task)
    {
        Game.RunUntil(() => task.IsCompleted, 10);
        return task.GetAwaiter().GetResult();
    }

    public void Dispose()
    {
        TokenStorage.ClearAll();
        Game.Dispose();
        Name(null);
        RunSync(async () => { await Server.DisposeAsync(); return true; });
    }
}
