using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// While the player is signed in, the server hears now and then that he is here. His friends see it.
public sealed partial class AccountManager
{
    private const float PresenceInterval = 300;

    /// <summary>Counts the logins. The server hears of the last one alone.</summary>
    private int _presence;

    /// <summary>At once, also if another account was signed in before.</summary>
    public void StartPresencePing() => PresencePingLoop(++_presence).Forget("Telling the server that the player is here");

    public void StopPresencePing() => _presence++;

    private async Task PresencePingLoop(int login)
    {
        if (await GetInfo() is not { id.Length: > 0 } info)
            return;

        while (login == _presence && TokenStorage.HasRefreshToken)
        {
            await PostAsync(WebPaths.OnlinePing, new OnlinePingRequest { userId = info.id, roomId = NetworkDelegateUtil.GetCurrentRoomIdDelegate?.Invoke() ?? -1 });
            await Frame.DelayReal(PresenceInterval, Object.Token);
        }
    }
}
