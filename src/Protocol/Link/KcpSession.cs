using System.Buffers.Binary;

namespace Vantrel.Protocol;

/// <summary>
/// KCP session: a reliable, ordered channel over datagrams that get lost (ARQ with selective and cumulative acknowledgements). Compatible with
/// the original protocol. It has no sockets or clocks: its owner passes in datagrams and the time, and sends what it produces.
/// </summary>
/// <param name="mtu">Maximum length of a sent datagram, in bytes.</param>
public sealed class KcpSession(uint conversation, int mtu, Action<ReadOnlySpan<byte>> send)
{
    public const int HeaderSize = 24;

    /// <summary>
    /// Maximum number of segments in flight, and of those in the receive queue. A round trip of 250 ms takes about 300 ms with the client's
    /// cycle of 50 ms. That allows some 800 segments a second, as many as the client with authority over damage sends while thirty players
    /// fire.
    /// </summary>
    public const int ReceiveWindow = 256;

    /// <summary>Maximum number of segments in a message. Older games accept at most 128.</summary>
    public const int MaxFragments = 127;

    /// <summary>
    /// After this many transmissions of one segment without an acknowledgement, the link counts as dead, even if other datagrams still arrive.
    /// Even on a link that loses most datagrams, one of so many transmissions nearly always arrives.
    /// </summary>
    public const int DeadLinkAfter = 60;

    /// <summary>
    /// Congestion window: maximum number of datagrams of full length in flight. During a battle the messages are short, so it has room for many
    /// more segments.
    /// </summary>
    private const int MaxDatagramsInFlight = 32;

    private const int Interval = 10, FirstTimeout = 200, MinTimeout = 30, MaxTimeout = 60_000;

    /// <summary>Longest wait between two retransmissions, in milliseconds, unless the retransmission timeout is longer.</summary>
    private const int MaxBackoff = 1_500;

    private const int FirstProbe = 7_000, MaxProbeInterval = 120_000;

    private readonly Queue<Segment> _sendQueue = new();
    private readonly List<Segment> _inFlight = [];
    private readonly Dictionary<uint, Segment> _outOfOrder = [];
    private readonly Queue<Segment> _receiveQueue = new();
    private readonly Stack<Segment> _segmentPool = new();
    private readonly List<(uint Number, uint SentAt)> _acknowledgements = [];
    private readonly byte[] _datagram = new byte[mtu];
    private int _filled;
    private byte[] _message = [];

    private int _bytesInFlight;
    private uint _nextFlush;
    private bool _started;

    /// <summary>Sequence numbers: the next one to send, the oldest one without an acknowledgement, and the next one to receive.</summary>
    private uint _sendNext, _sendUnacknowledged, _receiveNext;

    private int _smoothedRtt, _rttVariation, _retransmissionTimeout = FirstTimeout;
    private int _peerWindow = ReceiveWindow;
    private bool _askWindow, _tellWindow;
    private uint _probeAt;
    private int _probeWait;

    private enum Command : byte { Push = 81, Acknowledge = 82, AskWindow = 83, TellWindow = 84 }

    private sealed class Segment(int size)
    {
        public byte[] Data = new byte[size];
        public int Length;

        /// <summary>Number of fragments that follow in the same message.</summary>
        public byte Fragment;
        public uint Number, ResendAt;
        public int Timeout, Sent;
        public int Size => HeaderSize + Length;
        public ReadOnlySpan<byte> Bytes => Data.AsSpan(0, Length);
    }

    /// <summary>Milliseconds of any monotonic clock; it may wrap. Must be set before <see cref="Input"/>, which measures the round trip by it.</summary>
    public uint Now { private get; set; }

    /// <summary>Whether a segment was sent <see cref="DeadLinkAfter"/> times without an acknowledgement.</summary>
    public bool IsDead { get; private set; }

    /// <summary>Segments in the queues of both directions.</summary>
    public int Queued => _sendQueue.Count + _inFlight.Count + _outOfOrder.Count + _receiveQueue.Count;

    /// <summary>Whether the other side has acknowledged everything.</summary>
    public bool IsAllDelivered => _sendQueue.Count == 0 && _inFlight.Count == 0;

    /// <summary>Whether <see cref="TryReceive"/> has a message.</summary>
    public bool HasMessage => _receiveQueue.Count > 0 && _receiveQueue.Count > _receiveQueue.Peek().Fragment;

    private int MaxSegmentData => mtu - HeaderSize;

    /// <summary>Maximum length of a message in bytes, for datagrams of at most the given length.</summary>
    public static int GetMaxMessageLength(int mtu) => (mtu - HeaderSize) * MaxFragments;

    /// <summary>Time stamp of the first segment.</summary>
    internal static uint SentAtOf(ReadOnlySpan<byte> datagram) => BinaryPrimitives.ReadUInt32LittleEndian(datagram[8..]);

    internal static int WindowOf(ReadOnlySpan<byte> datagram) => BinaryPrimitives.ReadUInt16LittleEndian(datagram[6..]);

    /// <summary>Whether the datagram acknowledges a segment with this time stamp.</summary>
    internal static bool Acknowledges(ReadOnlySpan<byte> datagram, uint sentAt)
    {
        // A datagram begins with its acknowledgements.
        for (; datagram.Length >= HeaderSize && datagram[4] == (byte)Command.Acknowledge; datagram = datagram[HeaderSize..])
        {
            if (SentAtOf(datagram) == sentAt)
                return true;
        }

        return false;
    }

    /// <summary>
    /// Whether the datagram's acknowledgement number is possible: not lower than the last one, and not higher than what this side has sent.
    /// </summary>
    internal bool IsWithinSendWindow(ReadOnlySpan<byte> datagram)
    {
        uint unacknowledged = BinaryPrimitives.ReadUInt32LittleEndian(datagram[16..]);
        return Since(unacknowledged, _sendUnacknowledged) >= 0 && Since(_sendNext, unacknowledged) >= 0;
    }

    /// <summary>Writes the first segment of a session, with a message of one byte.</summary>
    internal static void WriteFirst(byte message, uint sentAt, int window, Span<byte> to)
    {
        WriteHeader(to, conversation: 0, Command.Push, 0, window, sentAt, number: 0, unacknowledged: 0, length: 1);
        to[HeaderSize] = message;
    }

    public void Send(ReadOnlySpan<byte> message)
    {
        if (message.Length > GetMaxMessageLength(mtu))
            throw new ArgumentException($"a message of {message.Length} bytes is too long", nameof(message));

        int pieces = Math.Max(1, (message.Length + MaxSegmentData - 1) / MaxSegmentData);
        for (int left = pieces - 1; left >= 0; left--)
        {
            int length = Math.Min(MaxSegmentData, message.Length);
            _sendQueue.Enqueue(NewSegment(message[..length], (byte)left, number: 0));
            message = message[length..];
        }
    }

    /// <summary>Ends the session and drops all its data, as other objects may still refer to the session.</summary>
    public void Clear()
    {
        _sendQueue.Clear();
        _inFlight.Clear();
        _outOfOrder.Clear();
        _receiveQueue.Clear();
        _segmentPool.Clear();
        _acknowledgements.Clear();
        _message = [];
    }

    /// <param name="message">Valid until the next call.</param>
    public bool TryReceive(out ReadOnlySpan<byte> message)
    {
        message = default;
        if (!HasMessage)
            return false;

        bool wasFull = _receiveQueue.Count >= ReceiveWindow;
        int length = 0;
        bool isLast;
        do
        {
            Segment segment = _receiveQueue.Dequeue();
            if (_message.Length < length + segment.Length)
                Array.Resize(ref _message, Math.Max(length + segment.Length, _message.Length * 2));
            segment.Bytes.CopyTo(_message.AsSpan(length));
            length += segment.Length;
            isLast = segment.Fragment == 0;
            Free(segment);
        }
        while (!isLast && _receiveQueue.Count > 0);

        TakeInOrder();
        _tellWindow |= wasFull && _receiveQueue.Count < ReceiveWindow;
        message = _message.AsSpan(0, length);
        return true;
    }

    /// <summary>Handles a datagram. False if it is damaged or of another session; segments before the fault have been handled then.</summary>
    public bool Input(ReadOnlySpan<byte> datagram)
    {
        if (datagram.Length < HeaderSize)
            return false;

        while (datagram.Length >= HeaderSize)
        {
            if (BinaryPrimitives.ReadUInt32LittleEndian(datagram) != conversation)
                return false;

            var command = (Command)datagram[4];
            byte fragment = datagram[5];
            int window = BinaryPrimitives.ReadUInt16LittleEndian(datagram[6..]);
            uint sentAt = BinaryPrimitives.ReadUInt32LittleEndian(datagram[8..]);
            uint number = BinaryPrimitives.ReadUInt32LittleEndian(datagram[12..]);
            uint unacknowledged = BinaryPrimitives.ReadUInt32LittleEndian(datagram[16..]);
            uint length = BinaryPrimitives.ReadUInt32LittleEndian(datagram[20..]);
            datagram = datagram[HeaderSize..];
            if (length > datagram.Length || command is < Command.Push or > Command.TellWindow)
                return false;

            _peerWindow = window;
            while (_inFlight.Count > 0 && Since(unacknowledged, _inFlight[0].Number) > 0)
                Arrived(0);

            switch (command)
            {
                case Command.Acknowledge:
                    Acknowledge(number, sentAt);
                    break;
                case Command.Push:
                    Take(datagram[..(int)length], fragment, number, sentAt);
                    break;
                case Command.AskWindow:
                    _tellWindow = true;
                    break;
            }

            _sendUnacknowledged = _inFlight.Count > 0 ? _inFlight[0].Number : _sendNext;
            datagram = datagram[(int)length..];
        }

        return true;
    }

    /// <summary>Retransmits everything in flight with the next update. This counts as the second transmission of each segment.</summary>
    public void RetransmitAll()
    {
        foreach (Segment segment in _inFlight)
            (segment.ResendAt, segment.Timeout, segment.Sent) = (Now, _retransmissionTimeout, 1);
    }

    /// <summary>Sends what is due. Must be called regularly.</summary>
    /// <param name="now">See <see cref="Now"/>.</param>
    public void Update(uint now)
    {
        Now = now;
        if (!_started)
        {
            _started = true;
            _nextFlush = now;
        }

        if (Since(now, _nextFlush) < 0)
            return;

        _nextFlush += Interval;
        if (Since(now, _nextFlush) >= 0)
            _nextFlush = now + Interval;
        Flush();
    }

    /// <summary>Sends at once what the next update would send.</summary>
    public void Flush()
    {
        int free = Math.Max(0, ReceiveWindow - _receiveQueue.Count);
        foreach ((uint number, uint sentAt) in _acknowledgements)
            Put(Command.Acknowledge, 0, free, sentAt, number, default);
        _acknowledgements.Clear();

        ProbeClosedWindow();
        if (_askWindow)
            Put(Command.AskWindow, 0, free, 0, 0, default);
        if (_tellWindow)
            Put(Command.TellWindow, 0, free, 0, 0, default);
        _askWindow = _tellWindow = false;

        int allowed = Math.Min(ReceiveWindow, _peerWindow);
        while (_sendQueue.Count > 0 && _bytesInFlight + _sendQueue.Peek().Size <= MaxDatagramsInFlight * mtu && Since(_sendNext, _sendUnacknowledged + (uint)allowed) < 0)
        {
            Segment segment = _sendQueue.Dequeue();
            segment.Number = _sendNext++;
            _inFlight.Add(segment);
            _bytesInFlight += segment.Size;
        }

        foreach (Segment segment in _inFlight)
        {
            if (segment.Sent > 0 && Since(Now, segment.ResendAt) < 0)
                continue;

            segment.Timeout = segment.Sent == 0 ? _retransmissionTimeout : Math.Min(segment.Timeout + segment.Timeout / 2, Math.Max(MaxBackoff, _retransmissionTimeout));
            segment.ResendAt = Now + (uint)segment.Timeout;
            IsDead |= ++segment.Sent >= DeadLinkAfter;
            Put(Command.Push, segment.Fragment, free, Now, segment.Number, segment.Bytes);
        }

        SendDatagram();
    }

    /// <summary>Difference of two values that may have wrapped (serial number arithmetic, RFC 1982).</summary>
    private static int Since(uint later, uint earlier) => (int)(later - earlier);

    private void Take(ReadOnlySpan<byte> data, byte fragment, uint number, uint sentAt)
    {
        if (Since(number, _receiveNext + ReceiveWindow) >= 0)
            return;

        // Duplicates are acknowledged again, as the first acknowledgement may be lost.
        _acknowledgements.Add((number, sentAt));
        if (Since(number, _receiveNext) < 0 || _outOfOrder.ContainsKey(number))
            return;

        _outOfOrder.Add(number, NewSegment(data, fragment, number));
        TakeInOrder();
    }

    private void TakeInOrder()
    {
        while (_receiveQueue.Count < ReceiveWindow && _outOfOrder.Remove(_receiveNext, out Segment? segment))
        {
            _receiveQueue.Enqueue(segment);
            _receiveNext++;
        }
    }

    private void Acknowledge(uint number, uint sentAt)
    {
        int roundTrip = Since(Now, sentAt);
        if (roundTrip is >= 0 and <= MaxTimeout)
            UpdateRtt(roundTrip);

        int index = _inFlight.FindIndex(segment => segment.Number == number);
        if (index >= 0)
            Arrived(index);
    }

    private void Arrived(int index)
    {
        _bytesInFlight -= _inFlight[index].Size;
        Free(_inFlight[index]);
        _inFlight.RemoveAt(index);
    }

    /// <summary>Updates round-trip time and retransmission timeout as in RFC 6298 (Jacobson/Karels).</summary>
    private void UpdateRtt(int roundTrip)
    {
        if (_smoothedRtt == 0)
        {
            _smoothedRtt = Math.Max(1, roundTrip);
            _rttVariation = roundTrip / 2;
        }
        else
        {
            _rttVariation = (int)((3L * _rttVariation + Math.Abs(roundTrip - _smoothedRtt)) / 4);
            _smoothedRtt = (int)Math.Max(1, (7L * _smoothedRtt + roundTrip) / 8);
        }

        _retransmissionTimeout = (int)Math.Clamp(_smoothedRtt + Math.Max(Interval, 4L * _rttVariation), MinTimeout, MaxTimeout);
    }

    /// <summary>Zero-window probe: asks whether the other side has room again, since its announcement of that may get lost.</summary>
    private void ProbeClosedWindow()
    {
        if (_peerWindow > 0)
        {
            _probeWait = 0;
        }
        else if (_probeWait == 0)
        {
            _probeWait = FirstProbe;
            _probeAt = Now + FirstProbe;
        }
        else if (Since(Now, _probeAt) >= 0)
        {
            _probeWait = Math.Min(MaxProbeInterval, _probeWait + _probeWait / 2);
            _probeAt = Now + (uint)_probeWait;
            _askWindow = true;
        }
    }

    private void Put(Command command, byte fragment, int window, uint time, uint number, ReadOnlySpan<byte> data)
    {
        if (_filled + HeaderSize + data.Length > mtu)
            SendDatagram();

        Span<byte> to = _datagram.AsSpan(_filled);
        WriteHeader(to, conversation, command, fragment, window, time, number, _receiveNext, data.Length);
        data.CopyTo(to[HeaderSize..]);
        _filled += HeaderSize + data.Length;
    }

    private static void WriteHeader(Span<byte> to, uint conversation, Command command, byte fragment, int window, uint time, uint number, uint unacknowledged, int length)
    {
        BinaryPrimitives.WriteUInt32LittleEndian(to, conversation);
        to[4] = (byte)command;
        to[5] = fragment;
        BinaryPrimitives.WriteUInt16LittleEndian(to[6..], (ushort)window);
        BinaryPrimitives.WriteUInt32LittleEndian(to[8..], time);
        BinaryPrimitives.WriteUInt32LittleEndian(to[12..], number);
        BinaryPrimitives.WriteUInt32LittleEndian(to[16..], unacknowledged);
        BinaryPrimitives.WriteUInt32LittleEndian(to[20..], (uint)length);
    }

    private void SendDatagram()
    {
        if (_filled == 0)
            return;

        int length = _filled;
        _filled = 0;
        send(_datagram.AsSpan(0, length));
    }

    private Segment NewSegment(ReadOnlySpan<byte> data, byte fragment, uint number)
    {
        Segment segment = _segmentPool.Count > 0 ? _segmentPool.Pop() : new Segment(MaxSegmentData);
        if (segment.Data.Length < data.Length)
            segment.Data = new byte[data.Length];
        data.CopyTo(segment.Data);
        segment.Length = data.Length;
        segment.Fragment = fragment;
        segment.Number = number;
        segment.Sent = 0;
        return segment;
    }

    private void Free(Segment segment)
    {
        if (_segmentPool.Count < MaxDatagramsInFlight)
            _segmentPool.Push(segment);
    }
}
