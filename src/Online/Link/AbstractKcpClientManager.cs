using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message;
using GServerSharedLibs.Message.Recycle;

namespace Frontend.Runtime.KcpClientManager;

/// <summary>
/// Client side of a KCP connection to a server. The sender serializes messages; the connection's own thread, which starts with the first
/// connection, transmits and parses them; the main thread handles them once a frame.
/// </summary>
public abstract class AbstractKcpClientManager<T> : IManager<T> where T : AbstractKcpClientManager<T>
{
    private const float ConnectTimeout = 5;

    /// <summary>
    /// Limit of unreadable messages in a row. A newer server may send a few that this game does not know, but if it sends no others, the
    /// game disconnects.
    /// </summary>
    private const int MaxUnreadableMessages = 200;

    /// <summary>Empty without a server: then no connection is opened.</summary>
    public string ip = "127.0.0.1";
    public ushort port = DefaultPorts.Lobby;

    private readonly ThreadSafeMessageSender _threadSafeMessageSender = new();
    private MainThreadMessageHandler _messageHandler = null!;
    private UdpClientLink? _kcpClient;
    private SceneHost _host = null!;
    private Action? _onConnected;
    private bool _isConnecting, _isConnectCancelled;

    /// <summary>Number of messages since the last readable one.</summary>
    private int _unreadableInARow;

    /// <summary>True from the server's first answer until the connection ends.</summary>
    public bool IsConnected => _kcpClient is { IsConnected: true };

    /// <summary>Starts to connect, and returns at once.</summary>
    /// <param name="onConnected">Called each time the connection is established, until the next call of this method.</param>
    public void Connect(Action? onConnected = null)
    {
        _onConnected = onConnected;
        if (ip.Length > 0)
            Client().Connect(ip, port);
    }

    /// <summary>
    /// Connects, and waits a few seconds at most. True as soon as the connection is up, or if it was already. During another attempt it waits for
    /// the result, and begins its own only if that has failed. Also true if the connection has been lost again by then: that is reported
    /// separately.
    /// </summary>
    /// <param name="onConnected">As for <see cref="Connect"/>.</param>
    public async Task<bool> ImplAsyncConnectServer(Action? onConnected = null)
    {
        while (_isConnecting)
            await Frame.Until(() => !_isConnecting, Object.Token);
        if (IsConnected || ip.Length == 0)
            return IsConnected;

        _isConnecting = true;
        _isConnectCancelled = false;
        try
        {
            bool wasUp = false;
            Connect(() =>
            {
                wasUp = true;
                onConnected?.Invoke();
            });

            // Use real time: game time stands still during a pause.
            double end = SceneHost.Current.RealNow + ConnectTimeout;
            await Frame.Until(() => wasUp || _isConnectCancelled || _kcpClient!.HasEnded || SceneHost.Current.RealNow >= end, Object.Token);

            // Wait a frame, so that the end of the previous connection leaves the queue. Reported later, it would be taken for the end of this
            // one.
            await Frame.Next(Object.Token);
            return wasUp;
        }
        finally
        {
            _isConnecting = false;
        }
    }

    /// <summary>Closes the connection, or cancels the attempt to open it.</summary>
    public void DisConnect()
    {
        _isConnectCancelled = true;
        _kcpClient?.Disconnect();
    }

    /// <summary>Sends a message. The caller keeps it: it does not return to a pool.</summary>
    public void SendMessage<TMessage>(TMessage message, KcpChannel channel = KcpChannel.Reliable) where TMessage : WireRecord => TrySend(message, channel);

    /// <summary>Sends a pooled message and returns it to its pool, so the caller must not use it any more.</summary>
    public void SendRecycleMessage<TMessage>(TMessage message, KcpChannel channel = KcpChannel.Reliable) where TMessage : WireRecord, IRecyclableMessage
    {
        if (TrySend(message, channel))
            AbstractMessageHandler.CompletePackMessage(message);
    }

    protected abstract MainThreadMessageHandler GetMessageHandler();

    protected virtual void OnConnectedOnMainThread() => _onConnected?.Invoke();

    /// <summary>Called if the connection has ended or failed, unless this game has closed it.</summary>
    protected virtual void UnexpectedDisconnectMainThreadCallback() =>
        GameDialog.Tell(LocalizationManager.Get("NetworkDisconnect"));

    /// <summary>Called if this game has ended the connection.</summary>
    protected virtual void NormalDisconnectMainThreadCallback()
    {
    }

    protected virtual void OnMessageQueued()
    {
    }

    /// <summary>Called after each received message, on the connection's thread.</summary>
    protected virtual void OnMessageUnpacked()
    {
    }

    protected override void OnFrame(float dt)
    {
        if (!IsConnected)
            return;

        using (NetworkProfiler.Begin())
            _messageHandler.TickOnMainThread();
    }

    protected override void OnRemoved()
    {
        _kcpClient?.Dispose();
        base.OnRemoved();
    }

    protected override void OnApplicationWillQuit()
    {
        base.OnApplicationWillQuit();
        DisConnect();
    }

    private bool TrySend<TMessage>(TMessage message, KcpChannel channel) where TMessage : WireRecord
    {
        if (!IsConnected)
        {
            IService<LogService>.Instance.Error("The kcp network is not connected...");
            return false;
        }

        if (_messageHandler.TryPackMessagePooled(message, out byte[]? buffer, out int length))
            _threadSafeMessageSender.Enqueue(new ThreadSafeMessage(new ArraySegment<byte>(buffer, 0, length), channel, IsPooledBuffer: true));
        OnMessageQueued();
        return true;
    }

    private UdpClientLink Client()
    {
        if (_kcpClient is not null)
            return _kcpClient;

        _host = SceneHost.Current;
        _messageHandler = GetMessageHandler();
        _kcpClient = new UdpClientLink(GetType().Name);
        _kcpClient.Connected += _ => OnMainThread(() =>
        {
            GameLog.Info(LogModule.Network, "On Connected");
            OnConnectedOnMainThread();
        });
        _kcpClient.Disconnected += peer =>
        {
            _messageHandler.ClearMessages();
            OnMainThread(() => OnDisconnected(peer.Address, peer.IsClosedHere));
        };
        _kcpClient.Received += (peer, message, _) =>
        {
            _unreadableInARow = _messageHandler.UnpackMessagePooled(connectionId: 0, message) ? 0 : _unreadableInARow + 1;
            if (_unreadableInARow == MaxUnreadableMessages)
                OnMainThread(DisConnect);
            OnMessageUnpacked();
        };
        _kcpClient.Failed += (_, error, text) => OnMainThread(() => Report(error, text));
        _kcpClient.UnhandledException += e => OnMainThread(() => IService<LogService>.Instance.Error($"Network fatal exception: {e.Message} @ {e.StackTrace}"));
        _kcpClient.Cycle += SendQueued;
        _kcpClient.Start();
        return _kcpClient;
    }

    private void OnMainThread(Action action) => _host.Post(_ =>
    {
        if (!IsGone)
            action();
    }, null);

    private void OnDisconnected(string server, bool isClosedHere)
    {
        IService<LogService>.Instance.Info($"[{GetType().FullName}] On Disconnect From Server {server}");
        if (isClosedHere)
            NormalDisconnectMainThreadCallback();
        else
            UnexpectedDisconnectMainThreadCallback();
    }

    /// <summary>Sends the queued messages, on the connection's thread. Drops messages for a connection that has ended.</summary>
    private void SendQueued()
    {
        while (_threadSafeMessageSender.Tick(out ThreadSafeMessage message))
        {
            _kcpClient!.Peer?.Send(message.Buffer, message.Channel);
            if (message.IsPooledBuffer)
                AbstractMessageHandler.ReturnPooledBuffer(message.Buffer.Array!);
        }
    }

    private static void Report(LinkError error, string text)
    {
        // Log these as information only: a timeout or an unknown host is not an error of the game.
        if (error is LinkError.Timeout or LinkError.DnsResolve)
            IService<LogService>.Instance.Info($"Network timeout ... {text}");
        else
            IService<LogService>.Instance.Error($"Network OnError: {text}");
    }
}
