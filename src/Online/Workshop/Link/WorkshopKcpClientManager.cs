using Frontend.Runtime.Impl.WorkshopImpl.Message;
using Frontend.Runtime.KcpClientManager;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>The connection to the workshop. Opened by a request, and closed after some time without traffic.</summary>
public sealed class WorkshopKcpClientManager : AbstractKcpClientManager<WorkshopKcpClientManager>
{
    private const double _maxActiveTime = 30;

    /// <summary>Time of the last traffic, in ticks of the machine's clock. Also written by the connection's thread.</summary>
    private long _lastActive;

    /// <summary>Connects to the workshop if necessary. False if that fails.</summary>
    public Task<bool> AsyncEnsureConnectServer()
    {
        Touch();
        return IsConnected ? Task.FromResult(true) : ImplAsyncConnectServer();
    }

    protected override MainThreadMessageHandler GetMessageHandler() => new WorkshopLobbyMessageHandler();

    protected override void OnConnectedOnMainThread()
    {
        base.OnConnectedOnMainThread();
        Touch();
    }

    protected override void UnexpectedDisconnectMainThreadCallback()
    {
        GameLog.Info(LogModule.Network, "Workshop disconnected due to unexpected reason ...");
        FailPendingRequests();
    }

    protected override void NormalDisconnectMainThreadCallback() => FailPendingRequests();

    protected override void OnMessageQueued() => Touch();

    protected override void OnMessageUnpacked() => Touch();

    protected override void OnLateFrame(float dt)
    {
        if (!IsConnected || TimeProvider.System.GetElapsedTime(Interlocked.Read(ref _lastActive)).TotalSeconds < _maxActiveTime)
            return;

        GameLog.Info(LogModule.Network, "Workshop disconnected due to inactivity ...");
        DisConnect();
    }

    private static void FailPendingRequests() => WorkshopService.Registered?.GServerQuery.OnDisconnected();

    private void Touch() => Interlocked.Exchange(ref _lastActive, TimeProvider.System.GetTimestamp());
}
