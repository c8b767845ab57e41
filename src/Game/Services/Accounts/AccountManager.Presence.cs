using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// While the player is signed in, the server hears now and then that he is here. His friends see it.
public sealed partial class AccountManager
{
    private const float PresenceInterval = 300;

    private bool _presenceRunning;

    public void StartPresencePing()
    {
        if (_presenceRunning)
            return;

        _presenceRunning = true;
        PresencePingLoop().Forget("Telling the server that the player is here");
    }

    public void StopPresencePing() => _presenceRunning = false;

    private async Task PresencePingLoop()
    {
        if (await GetInfo() is not { id.Length: > 0 } info)
        {
            _presenceRunning = false;   // the next login tries again
            return;
        }

        while (_presenceRunning && TokenStorage.HasRefreshToken)
        {
            await PostAsync(WebPaths.OnlinePing, new OnlinePingRequest { userId = info.id, roomId = NetworkDelegateUtil.GetCurrentRoomIdDelegate?.Invoke() ?? -1 });
            await Frame.Delay(PresenceInterval, Object.Token);
        }

        _presenceRunning = false;
    }
}
