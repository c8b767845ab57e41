using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// While the player is signed in, the server hears now and then that he is here, and at once where he goes. His friends see it and follow him.
public sealed partial class AccountManager
{
    /// <summary>In seconds; the second one if the server has not heard of it.</summary>
    private const float PresenceInterval = 300, PresenceRetryInterval = 20;

    private static readonly TimeSpan GoodbyeTimeout = TimeSpan.FromSeconds(1);

    /// <summary>Counts the logins. The server hears of the last one alone.</summary>
    private int _presence;

    private static int CurrentRoom => NetworkDelegateUtil.GetCurrentRoomIdDelegate?.Invoke() ?? -1;

    /// <summary>At once, also if another account was signed in before.</summary>
    public void StartPresencePing() => PresencePingLoop(++_presence).Forget("Telling the server that the player is here");

    /// <summary>The player signs out.</summary>
    public void StopPresencePing()
    {
        _presence++;
        if (IsAuthenticated.Get() && TokenStorage.HasRefreshToken)
            PostAsync(WebPaths.OnlinePing, new OnlinePingRequest { online = false }).Forget("Telling the server that the player goes");
    }

    /// <summary>Nothing goes on in the background any more, so the last word is waited for, if only for a moment.</summary>
    protected override void OnApplicationWillQuit()
    {
        base.OnApplicationWillQuit();
        if (!IsAuthenticated.Get() || !TokenStorage.HasRefreshToken)
            return;

        try
        {
            using HttpRequestMessage goodbye = MakeRequest($"{backendUrl}/{WebPaths.OnlinePing}", MakeJson(WebJson.Write(new OnlinePingRequest { online = false })), isSigned: true);
            using var patience = new CancellationTokenSource(GoodbyeTimeout);
            Web.SendAsync(goodbye, patience.Token).GetAwaiter().GetResult().Dispose();
        }
        catch (Exception e) when (e is HttpRequestException or OperationCanceledException)
        {
            GameLog.Info(LogModule.System, $"The server does not hear that the player goes: {e.Message}");
        }
    }

    private async Task PresencePingLoop(int login)
    {
        while (login == _presence && TokenStorage.HasRefreshToken)
        {
            int room = CurrentRoom;
            bool isTold = await GetOrFetchUserId() is { Length: > 0 } user && login == _presence && await PostAsync(WebPaths.OnlinePing, new OnlinePingRequest { userId = user, roomId = room });
            double next = GameTime.RealNow + (isTold ? PresenceInterval : PresenceRetryInterval);
            await Frame.Until(() => login != _presence || room != CurrentRoom || GameTime.RealNow >= next, Object.Token);
        }
    }
}
