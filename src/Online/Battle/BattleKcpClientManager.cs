using Frontend.Runtime.Impl.GameImpl.Message.Battle;
using Frontend.Runtime.KcpClientManager;
using GServerSharedLibs.Interface;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>The connection to the battle server that the lobby has assigned.</summary>
public sealed class BattleKcpClientManager : AbstractKcpClientManager<BattleKcpClientManager>
{
    private readonly BattleMessageHandler _handler = new();

    protected override MainThreadMessageHandler GetMessageHandler() => _handler;

    protected override void OnConnectedOnMainThread()
    {
        // Call the base first: its callback stores the room, which the service then joins at once.
        base.OnConnectedOnMainThread();
        IService<BattleService>.AddService<BattleService>();
    }

    protected override void UnexpectedDisconnectMainThreadCallback()
    {
        base.UnexpectedDisconnectMainThreadCallback();
        EndBattle();
    }

    protected override void NormalDisconnectMainThreadCallback()
    {
        base.NormalDisconnectMainThreadCallback();
        EndBattle();
    }

    private void EndBattle()
    {
        _handler.ClearQueuedMessages();
        BattleService.Shutdown();
    }
}
