using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// Presence: while the player is signed in, the game tells the server regularly that he is online, and at once when he changes rooms. His
// friends see it and can follow him.
public sealed partial class AccountManager
{
    /// <summary>Seconds between two pings, and after a ping that has failed.</summary>
    private const float PresenceInterval = 300, PresenceRetryInterval = 20;

    private static readonly TimeSpan GoodbyeTimeout = TimeSpan.FromSeconds(1);

    /// <summary>Number of the present ping loop. Loops with another number end.</summary>
    private int _presence;

    private static int CurrentRoom => NetworkDelegateUtil.GetCurrentRoomIdDelegate?.Invoke() ?? -1;

    /// <summary>Starts the pings, the first one at once. Replaces the earlier ones.</summary>
    public void StartPresencePing() => PresencePingLoop(++_presence).Forget("Telling the server that the player is here");

    /// <summary>Ends the pings, and tells the server that the player has left.</summary>
    public void StopPresencePing()
    {
        _presence++;
        if (IsAuthenticated.Get() && TokenStorage.HasRefreshToken)
            PostAsync(WebPaths.OnlinePing, new OnlinePingRequest { online = false }).Forget("Telling the server that the player goes");
    }

    /// <summary>
    /// Tells the server that the player has left. Waits for this request, but only for a moment, since nothing runs in the background any
    /// more.
    /// </summary>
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
