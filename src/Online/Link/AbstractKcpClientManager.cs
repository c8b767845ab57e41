using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message;
using GServerSharedLibs.Message.Recycle;

namespace Frontend.Runtime.KcpClientManager;

/// <summary>
/// The game's end of a link to a server. Messages are packed by whoever sends them, travel and are read on a thread of the link's own,
/// which begins with the first connection, and are handled once a frame.
/// </summary>
public abstract class AbstractKcpClientManager<T> : IManager<T> where T : AbstractKcpClientManager<T>
{
    private const float ConnectTimeout = 5;

    /// <summary>A newer server may say a few things that this game does not know. One that says nothing else is no server for it.</summary>
    private const int MaxUnreadableMessages = 200;

    /// <summary>Empty without a server: then nothing is opened, and every attempt fails at once.</summary>
    public string ip = "127.0.0.1";
    public ushort port = DefaultPorts.Lobby;

    private readonly ThreadSafeMessageSender _threadSafeMessageSender = new();
    private MainThreadMessageHandler _messageHandler = null!;
    private UdpClientLink? _kcpClient;
    private SceneHost _host = null!;
    private Action? _onConnected;
    private bool _isConnecting, _isConnectCancelled;

    /// <summary>Messages since the last one that could be read.</summary>
    private int _unreadableInARow;

    /// <summary>The server has answered, and nobody has closed the link since.</summary>
    public bool IsConnected => _kcpClient is { IsConnected: true };

    /// <summary>Returns at once.</summary>
    /// <param name="onConnected">Called each time when the link comes up, until the next call.</param>
    public void Connect(Action? onConnected = null)
    {
        _onConnected = onConnected;
        if (ip.Length > 0)
            Client().Connect(ip, port);
    }

    /// <summary>
    /// Waits a few seconds at most. True as soon as the link is up, or if it was; one connects for all who ask at once. A link that has
    /// ended again by then was up, too: whoever hears of its end has seen to that.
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

            // Not game time: that stands still in a game that is paused.
            double end = SceneHost.Current.RealNow + ConnectTimeout;
            await Frame.Until(() => wasUp || _isConnectCancelled || _kcpClient!.HasEnded || SceneHost.Current.RealNow >= end, Object.Token);

            // The end of the last connection may still wait to be told. Told later, it would pass for the end of this one.
            await Frame.Next(Object.Token);
            return wasUp;
        }
        finally
        {
            _isConnecting = false;
        }
    }

    /// <summary>Closes the link, or ends the attempt to open it.</summary>
    public void DisConnect()
    {
        _isConnectCancelled = true;
        _kcpClient?.Disconnect();
    }

    /// <summary>The message stays the caller's.</summary>
    public void SendMessage<TMessage>(TMessage message, KcpChannel channel = KcpChannel.Reliable) where TMessage : WireRecord => TrySend(message, channel);

    /// <summary>For messages from the pools: they go back there, and the caller must not touch them any more.</summary>
    public void SendRecycleMessage<TMessage>(TMessage message, KcpChannel channel = KcpChannel.Reliable) where TMessage : WireRecord, IRecyclableMessage
    {
        if (TrySend(message, channel))
            AbstractMessageHandler.CompletePackMessage(message);
    }

    protected abstract MainThreadMessageHandler GetMessageHandler();

    protected virtual void OnConnectedOnMainThread() => _onConnected?.Invoke();

    /// <summary>The server or the line has ended it, or there was no answer.</summary>
    protected virtual void UnexpectedDisconnectMainThreadCallback() =>
        GameDialog.Tell(LocalizationManager.Get("NetworkDisconnect"));

    /// <summary>We have ended it.</summary>
    protected virtual void NormalDisconnectMainThreadCallback()
    {
    }

    protected virtual void OnMessageQueued()
    {
    }

    /// <summary>Runs on the link's thread.</summary>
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

    /// <summary>Runs on the link's thread. Whatever was meant for a connection that has ended is dropped.</summary>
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
        // A server that does not answer is no fault of the game's.
        if (error is LinkError.Timeout or LinkError.DnsResolve)
            IService<LogService>.Instance.Info($"Network timeout ... {text}");
        else
            IService<LogService>.Instance.Error($"Network OnError: {text}");
    }
}
