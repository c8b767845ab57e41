using Frontend.Runtime.Impl.GameImpl.Message.Battle;
using Frontend.Runtime.KcpClientManager;
using GServerSharedLibs.Interface;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>The line to the battle server that the lobby has named.</summary>
public sealed class BattleKcpClientManager : AbstractKcpClientManager<BattleKcpClientManager>
{
    private readonly BattleMessageHandler _handler = new();

    protected override MainThreadMessageHandler GetMessageHandler() => _handler;

    protected override void OnConnectedOnMainThread()
    {
        // First whoever connected stores which room it is: the service joins that one at once.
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
