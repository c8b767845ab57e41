using System.Buffers.Binary;

namespace Vantrel.Protocol;

/// <summary>
/// The other end of a connection: handshake, keep-alive, and both channels in one stream of datagrams. Each datagram begins with its channel
/// and the server's cookie, which proves that the sender receives at its address; a client's hello has 0 instead. For the link's thread only.
/// </summary>
public sealed class LinkPeer
{
    public const int MaxReliableLength = (Mtu - HeaderSize - KcpSession.HeaderSize) * KcpSession.MaxFragments - 1;
    public const int MaxUnreliableLength = Mtu - HeaderSize - 1;

    internal const int Mtu = 1200, HeaderSize = 5, PingInterval = 1_000, ReceiveTimeout = 15_000, MaxQueued = 10_000;

    /// <summary>
    /// After this many milliseconds without any datagram, the connection may be interrupted, or the other side may have another address.
    /// Normally each side sends a datagram every second.
    /// </summary>
    private const int SilenceThreshold = 1_500;

    /// <summary>
    /// Maximum number of unreliable messages that wait to be handled. One game may drive all bots of a room, and reports on all of them at once.
    /// </summary>
    private const int MaxQueuedUnreliable = 512;

    private readonly UdpLink _link;
    private readonly KcpSession _session;
    private readonly bool _isCaller;

    /// <summary>Unreliable messages that have not been handled yet.</summary>
    private readonly Queue<byte[]> _unreliable = new();
    private uint _cookie;
    private bool _isOpen, _hasFreshOutput, _hasLeft;
    private long _lastDatagramAt, _lastMessageAt, _pingedAt, _closeAt = long.MaxValue;

    internal LinkPeer(UdpLink link, int id, string address, uint cookie, bool isCaller, long now)
    {
        _link = link;
        Id = id;
        Address = address;
        _cookie = cookie;
        _isCaller = isCaller;
        _lastMessageAt = now;
        _pingedAt = now;
        _lastDatagramAt = now;
        _session = new KcpSession(conversation: 0, Mtu - HeaderSize, datagram => Transmit(KcpChannel.Reliable, datagram));
        _session.Update((uint)now);
        if (isCaller)
            SendReliable(ReliableHeader.Hello, default);
    }

    private enum ReliableHeader : byte { Hello = 1, Ping = 2, Data = 3 }

    private enum UnreliableHeader : byte { Data = 4, Disconnect = 5 }

    /// <summary>Unique within the link.</summary>
    public int Id { get; }
    public string Address { get; internal set; }

    /// <summary>
    /// The client's subnet, which its owner cannot choose, see <see cref="ClientSubnet"/>. It remains the subnet of the handshake, even if the
    /// client has moved to another address.
    /// </summary>
    public ulong Subnet { get; init; }

    /// <summary>Free for use by the owner of the link.</summary>
    public object? Tag { get; set; }

    public bool IsClosed { get; private set; }

    /// <summary>Whether this side has ended the connection, and not the other one or a fault.</summary>
    public bool IsClosedHere { get; private set; }

    /// <summary>Number of queued segments. A high number shows that the connection cannot keep up.</summary>
    public int Queued => _session.Queued;

    /// <summary>Milliseconds of the link's time that the peer may use before other peers have their turn; negative if it has used more.</summary>
    internal double Credit { get; set; }

    /// <summary>Whether the link has the peer in its queue for handling messages.</summary>
    internal bool IsScheduled { get; set; }

    /// <summary>The number in each datagram by which both sides recognize the connection.</summary>
    internal uint Cookie => _cookie;

    /// <summary>Whether no datagram has arrived for a while.</summary>
    internal bool IsSilent => _link.Now - _lastDatagramAt >= SilenceThreshold;

    /// <summary>Time of the last <see cref="SendAddressChallenge"/>.</summary>
    internal long ChallengedAt { get; private set; }

    /// <summary>Whether <see cref="HandleNext"/> has something to handle.</summary>
    internal bool HasWaiting => !IsClosed && (_unreliable.Count > 0 || _session.HasMessage || _hasLeft);

    private string Side => _isCaller ? "Client" : "Server";

    public void Send(ReadOnlySpan<byte> message, KcpChannel channel)
    {
        if (!_isOpen || IsClosed)
        {
            if (_isCaller)
                LinkLog.Warning("[KCP] Client: can't send because not connected!");
        }
        else if (message.IsEmpty)
        {
            Fail(LinkError.InvalidSend, $"[KCP] {Side}: tried to send an empty message. Disconnecting.");
        }
        else if (channel == KcpChannel.Reliable)
        {
            if (message.Length > MaxReliableLength)
                _link.OnFailed(this, LinkError.InvalidSend, $"{Side}: Failed to send reliable message of size {message.Length} because it's larger than ReliableMaxMessageSize={MaxReliableLength}");
            else
                SendReliable(ReliableHeader.Data, message);
        }
        else if (message.Length > MaxUnreliableLength)
        {
            LinkLog.Error($"[KCP] {Side}: Failed to send unreliable message of size {message.Length} because it's larger than UnreliableMaxMessageSize={MaxUnreliableLength}");
        }
        else
        {
            SendUnreliable(UnreliableHeader.Data, message);
        }
    }

    /// <summary>Ends the connection now. Messages that have not arrived are lost: after a last message, use <see cref="CloseAfter"/>.</summary>
    public void Close()
    {
        IsClosedHere |= !IsClosed;
        End();
    }

    /// <summary>Takes no more messages, and closes after a while, so that the other side can read the last ones and leave.</summary>
    public void CloseAfter(int milliseconds = 10_000) => _closeAt = Math.Min(_closeAt, _link.Now + milliseconds);

    /// <summary>Sends everything in flight again after a change of address, as it may not have arrived.</summary>
    internal void RetransmitAll() => _session.RetransmitAll();

    /// <summary>Whether these segments are a client's hello.</summary>
    internal static bool IsHello(ReadOnlySpan<byte> segments, out uint sentAt)
    {
        Span<byte> hello = stackalloc byte[KcpSession.HeaderSize + 1];
        sentAt = KcpSession.SentAtOf(segments);
        KcpSession.WriteFirst((byte)ReliableHeader.Hello, sentAt, KcpSession.WindowOf(segments), hello);
        return segments.StartsWith(hello);
    }

    /// <summary>Server side of the handshake: answers the client's hello.</summary>
    internal void Greet(uint sentAt)
    {
        Span<byte> hello = stackalloc byte[KcpSession.HeaderSize + 1];
        KcpSession.WriteFirst((byte)ReliableHeader.Hello, sentAt, KcpSession.ReceiveWindow, hello);
        _session.Input(hello);
        _session.TryReceive(out _);
        _isOpen = true;
        SendReliable(ReliableHeader.Hello, default);
        Flush();
    }

    /// <summary>
    /// Whether a datagram from another address can be this client's: its acknowledgement number must fit the session, not only the cookie.
    /// </summary>
    internal bool MatchesConversation(ReadOnlySpan<byte> datagram) => _session.IsWithinSendWindow(datagram[HeaderSize..]);

    /// <summary>
    /// Path validation: sends the hello once more. Every client acknowledges the hello by its time stamp, and ignores it otherwise.
    /// </summary>
    /// <param name="sentAt">A time stamp that only a receiver of the datagram can know.</param>
    internal void SendAddressChallenge(uint sentAt)
    {
        ChallengedAt = _link.Now;
        Span<byte> hello = stackalloc byte[KcpSession.HeaderSize + 1];
        KcpSession.WriteFirst((byte)ReliableHeader.Hello, sentAt, KcpSession.ReceiveWindow, hello);
        Transmit(KcpChannel.Reliable, hello);
    }

    /// <summary>Reads a datagram, but does not handle its messages yet.</summary>
    internal void Input(ReadOnlySpan<byte> datagram)
    {
        // Drop longer datagrams: no game sends them, and they would be stored whole.
        if (datagram.Length is <= HeaderSize or > Mtu || IsClosed)
            return;

        uint cookie = BinaryPrimitives.ReadUInt32LittleEndian(datagram[1..]);
        if (_isCaller && cookie == 0)
            LinkLog.Error($"[KCP] Client {Address}: received message with cookie=0, this should never happen. Server should always include the security cookie.");

        if (_isCaller && _cookie == 0)
        {
            _cookie = cookie;
            LinkLog.Info($"[KCP] Client: received initial cookie: {cookie}");
        }
        else if (cookie != _cookie)
        {
            if (_isCaller)
                LinkLog.Warning($"[KCP] Client: dropping message with mismatching cookie: {cookie} expected: {_cookie}.");
            return;
        }

        _session.Now = (uint)_link.Now;
        if (IsSilent)
            _session.RetransmitAll();
        _lastDatagramAt = _link.Now;
        ReadOnlySpan<byte> content = datagram[HeaderSize..];
        switch ((KcpChannel)datagram[0])
        {
            case KcpChannel.Reliable:
                _session.Input(content);
                break;
            case KcpChannel.Unreliable:
                TakeUnreliable(content);
                break;
            default:
                if (_isCaller)
                    LinkLog.Warning($"[KCP] Client: invalid channel header: {datagram[0]}, likely internet noise");
                break;
        }
    }

    internal void Tick(long now)
    {
        if (IsClosed)
            return;

        if (now >= _closeAt)
            Close();
        else if (now - _lastMessageAt >= ReceiveTimeout)
            Fail(LinkError.Timeout, $"{Side}: Connection timed out after not receiving any message for {ReceiveTimeout}ms. Disconnecting.");
        else if (_session.IsDead)
            Fail(LinkError.Timeout, $"{Side}: dead_link detected: a message was retransmitted {KcpSession.DeadLinkAfter} times without ack. Disconnecting.");
        else if (_session.Queued >= MaxQueued)
            Fail(LinkError.Congestion, $"{Side}: {_session.Queued} segments wait, more than the connection can carry. Disconnecting.");

        if (IsClosed)
            return;

        if (now - _pingedAt >= PingInterval)
        {
            _pingedAt = now;
            SendReliable(ReliableHeader.Ping, default);
        }

        _session.Update((uint)now);
    }

    /// <summary>Sends new messages at once, without waiting for the next tick.</summary>
    internal void Flush()
    {
        if (!_hasFreshOutput || IsClosed)
            return;

        _hasFreshOutput = false;
        _session.Flush();
    }

    /// <summary>Handles one message, or the disconnect after the last.</summary>
    internal void HandleNext()
    {
        if (_unreliable.TryDequeue(out byte[]? fleeting))
        {
            _lastMessageAt = _link.Now;
            Deliver(fleeting, KcpChannel.Unreliable);
        }
        else if (_session.TryReceive(out ReadOnlySpan<byte> message))
        {
            HandleReliable(message);
        }
        else if (_hasLeft)
        {
            End();
        }
    }

    private void HandleReliable(ReadOnlySpan<byte> message)
    {
        if (message.Length is 0 or > MaxReliableLength + 1)
        {
            Fail(LinkError.InvalidReceive, $"[KCP] {Side}: received a message of {message.Length} bytes. Disconnecting the connection.");
            return;
        }

        _lastMessageAt = _link.Now;
        var header = (ReliableHeader)message[0];
        ReadOnlySpan<byte> content = message[1..];
        if (header == ReliableHeader.Ping)
            return;

        if (header == ReliableHeader.Hello && !_isOpen)
        {
            LinkLog.Info($"[KCP] Client: received hello with cookie={_cookie}");
            _isOpen = true;
            _link.OnConnected(this);
        }
        else if (header == ReliableHeader.Data && _isOpen && !content.IsEmpty)
        {
            Deliver(content, KcpChannel.Reliable);
        }
        else
        {
            Fail(LinkError.InvalidReceive, $"[KCP] {Side}: received invalid header {header} while {(_isOpen ? "Authenticated" : "Connected")}. Disconnecting the connection.");
        }
    }

    private void TakeUnreliable(ReadOnlySpan<byte> message)
    {
        switch ((UnreliableHeader)message[0])
        {
            case UnreliableHeader.Data when _isOpen && message.Length > 1 && _unreliable.Count < MaxQueuedUnreliable:
                _unreliable.Enqueue(message[1..].ToArray());
                break;
            case UnreliableHeader.Disconnect when !_hasLeft:
                TellCaller("[KCP] Client: received disconnect message");
                _hasLeft = true;
                break;
        }
    }

    private void Deliver(ReadOnlySpan<byte> message, KcpChannel channel)
    {
        if (_closeAt == long.MaxValue)
            _link.OnReceived(this, message, channel);
    }

    internal void Fail(LinkError error, string text)
    {
        _link.OnFailed(this, error, text);
        End();
    }

    private void End()
    {
        if (IsClosed)
            return;

        // Send the disconnect several times: unreliable datagrams may get lost, and are not acknowledged.
        for (int i = 0; i < 5; i++)
            SendUnreliable(UnreliableHeader.Disconnect, default);
        TellCaller("[KCP] Client: Disconnected.");
        IsClosed = true;
        _isOpen = false;
        _session.Clear();
        _unreliable.Clear();
        _link.OnClosed(this);
    }

    /// <summary>Logs on the client only: a server has many peers that come and go, and its log would hold little else.</summary>
    private void TellCaller(string text)
    {
        if (_isCaller)
            LinkLog.Info(text);
    }

    private void SendReliable(ReliableHeader header, ReadOnlySpan<byte> content)
    {
        _session.Send(WithHeader((byte)header, content));
        _hasFreshOutput = true;
    }

    private void SendUnreliable(UnreliableHeader header, ReadOnlySpan<byte> content) =>
        Transmit(KcpChannel.Unreliable, WithHeader((byte)header, content));

    private ReadOnlySpan<byte> WithHeader(byte header, ReadOnlySpan<byte> content)
    {
        byte[] message = _link.Message;
        message[0] = header;
        content.CopyTo(message.AsSpan(1));
        return message.AsSpan(0, 1 + content.Length);
    }

    private void Transmit(KcpChannel channel, ReadOnlySpan<byte> content)
    {
        Span<byte> datagram = _link.Datagram.AsSpan(0, HeaderSize + content.Length);
        datagram[0] = (byte)channel;
        BinaryPrimitives.WriteUInt32LittleEndian(datagram[1..], _cookie);
        content.CopyTo(datagram[HeaderSize..]);
        _link.Transmit(this, datagram);
    }
}
