using System.Buffers;
using System.Diagnostics.CodeAnalysis;
using System.IO.Hashing;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Lib;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message.Recycle;

namespace GServerSharedLibs.Message;

/// <summary>
/// Serializes records into envelopes, and reads them again. An envelope is itself a record of three fields: the bytes, the ID of the record's
/// class, and the hash of the bytes. Thread-safe. A faulty message is logged and dropped.
/// </summary>
public abstract class AbstractMessageHandler
{
    /// <summary>Maximum length of an envelope in bytes, for handlers that check it.</summary>
    public const int MAX_PAYLOAD_SIZE = 1 << 20;
    public const int MAX_ENVELOPE_OVERHEAD = 22;

    private const byte BodyTag = 0x0A, TypeTag = 0x10, NonceTag = 0x18;

    [ThreadStatic] private static PooledWriteStream? _threadWriteStream;

    private static LogService Log => IService<LogService>.Instance;

    protected abstract void ReturnRecycleGameMessage<T>(T message, bool isNested) where T : IRecyclableMessage;

    protected abstract bool HasMessageId(uint id);

    protected abstract bool TryGetMessageId(Type type, out uint id);

    protected virtual bool IsCheckPackageSize() => true;

    protected abstract IMessagePayload GetRecycleMessagePayload();

    /// <summary>Called for each valid envelope. The payload and its body are valid only during the call.</summary>
    protected abstract void HandleMessage(int connectionId, IMessagePayload payload);

    /// <param name="buffer">Rented from a pool: pass it to <see cref="ReturnPooledBuffer"/> once it is sent.</param>
    public bool TryPackMessagePooled<T>(T message, [NotNullWhen(true)] out byte[]? buffer, out int length) where T : WireRecord
    {
        buffer = null;
        length = 0;
        if (!TryGetMessageId(message.GetType(), out uint id))
        {
            Log.Error($"Unknown message type: {message.GetType().FullName}");
            return false;
        }

        PooledWriteStream stream = _threadWriteStream ??= new PooledWriteStream();
        stream.Reset();
        try
        {
            Wire.Write(message, stream);
            ReadOnlySpan<byte> body = stream.GetBuffer().AsSpan(0, (int)stream.Length);
            buffer = ArrayPool<byte>.Shared.Rent(body.Length + MAX_ENVELOPE_OVERHEAD);
            length = WriteGameMessageEnvelope(buffer, body, id, XxHash32.HashToUInt32(body));
        }
        finally
        {
            stream.Clear();
        }

        if (NetworkConfigConst.IsLogPackages)
            Log.Info<AbstractMessageHandler>($"Pack message {id}");
        if (NetworkConfigConst.IsMonitorTraffic)
            Log.Info<AbstractMessageHandler>($"Message {id} has {length} bytes");
        return true;
    }

    public static void ReturnPooledBuffer(byte[] buffer) => ArrayPool<byte>.Shared.Return(buffer);

    /// <returns>The number of written bytes.</returns>
    public static int WriteGameMessageEnvelope(Span<byte> to, ReadOnlySpan<byte> body, uint id, ulong nonce)
    {
        int at = 0;
        to[at++] = BodyTag;
        at += WriteVarint(to[at..], (ulong)body.Length);
        body.CopyTo(to[at..]);
        at += body.Length;
        if (id != 0)
        {
            to[at++] = TypeTag;
            at += WriteVarint(to[at..], id);
        }

        if (nonce != 0)
        {
            to[at++] = NonceTag;
            at += WriteVarint(to[at..], nonce);
        }

        return at;
    }

    /// <returns>False if the envelope is invalid.</returns>
    public bool UnpackMessagePooled(int connectionId, ReadOnlySpan<byte> envelope)
    {
        if (IsCheckPackageSize() && envelope.Length > MAX_PAYLOAD_SIZE)
        {
            Log.Error($"Failed to unpack message due to large payload size {connectionId} with length {envelope.Length}");
            return false;
        }

        if (!TryParseMessageEnvelope(envelope, out ReadOnlySpan<byte> body, out uint id, out ulong nonce))
        {
            Log.Error($"Failed to parse the message envelope from {connectionId} with length {envelope.Length}");
            return false;
        }

        if (!HasMessageId(id))
        {
            Log.Error($"Unknown message type: {id}");
            return false;
        }

        if (nonce != XxHash32.HashToUInt32(body))
        {
            Log.Error($"Message {id} has invalid nonce");
            return false;
        }

        if (NetworkConfigConst.IsLogPackages)
            Log.Info<AbstractMessageHandler>($"Unpack message {id}");

        IMessagePayload payload = GetRecycleMessagePayload();
        byte[]? rented = body.IsEmpty ? null : ArrayPool<byte>.Shared.Rent(body.Length);
        try
        {
            body.CopyTo(rented);
            payload.Body = rented ?? [];
            payload.BodyLength = body.Length;
            payload.MessageType = id;
            payload.Nonce = nonce;
            HandleMessage(connectionId, payload);
        }
        catch (Exception e)
        {
            Log.Error($"Failed to handle the message correctly {e.Message} at {e.StackTrace}");
        }
        finally
        {
            ReturnRecycleGameMessage(payload, isNested: false);
            if (rented is not null)
                ArrayPool<byte>.Shared.Return(rented);
        }

        return true;
    }

    /// <summary>Parses an envelope. Its fields may come in any order, with unknown ones between them. False if it is damaged or has no body.</summary>
    public static bool TryParseMessageEnvelope(ReadOnlySpan<byte> envelope, out ReadOnlySpan<byte> body, out uint id, out ulong nonce)
    {
        body = default;
        id = 0;
        nonce = 0;
        bool hasBody = false;
        while (!envelope.IsEmpty)
        {
            if (!TryReadVarint(ref envelope, out ulong tag))
                return false;

            ulong value = 0;
            switch (tag)
            {
                case BodyTag:
                    if (!TryReadVarint(ref envelope, out ulong length) || length > (ulong)envelope.Length)
                        return false;
                    body = envelope[..(int)length];
                    envelope = envelope[(int)length..];
                    hasBody = true;
                    break;
                case TypeTag:
                    if (!TryReadVarint(ref envelope, out value))
                        return false;
                    id = (uint)value;
                    break;
                case NonceTag:
                    if (!TryReadVarint(ref envelope, out nonce))
                        return false;
                    break;
                default:
                    if (!TrySkipField(ref envelope, (int)(tag & 7)))
                        return false;
                    break;
            }
        }

        return hasBody;
    }

    public static bool TryPeekMessageType(ReadOnlySpan<byte> envelope, out uint id) => TryParseMessageEnvelope(envelope, out _, out id, out _);

    public static int GetBodySize(IMessagePayload payload) => payload.BodyLength >= 0 ? payload.BodyLength : payload.Body?.Length ?? 0;

    /// <summary>Reads the body into a new record. Null, with a line in the log, if it is invalid.</summary>
    public static T? GetBody<T>(IMessagePayload payload) where T : WireRecord, new()
    {
        var record = new T();
        return TryMerge(payload, record) ? record : null;
    }

    /// <summary>
    /// Reads the body into a pooled record, for <see cref="CompleteHandleRecycleBody"/> once it is handled. Null, with a line in the log, if
    /// it is invalid.
    /// </summary>
    public static T? GetRecycleBody<T>(IMessagePayload payload) where T : WireRecord, IRecyclableMessage, new()
    {
        T record = RecycleMessageManager.Get<T>();
        if (TryMerge(payload, record))
            return record;

        // Do not return a half-filled record to the pool.
        return null;
    }

    /// <summary>Returns a sent record to its pool. The records inside it still belong to the sender.</summary>
    public static void CompletePackMessage(IRecyclableMessage message) => RecycleMessageManager.Return(message, isNested: false);

    /// <summary>Recycles a received record, with the records inside it.</summary>
    public static void CompleteHandleRecycleBody(IRecyclableMessage message) => RecycleMessageManager.Return(message, isNested: true);

    private static bool TryMerge<T>(IMessagePayload payload, T record) where T : WireRecord
    {
        ReadOnlySpan<byte> body = payload.Body.AsSpan(0, GetBodySize(payload));
        if (NetworkConfigConst.IsMonitorTraffic)
            Log.Info<AbstractMessageHandler>($"{typeof(T).Name} has {body.Length} bytes");

        try
        {
            Wire.Merge(body, record);
            return true;
        }
        catch (BadDataException e)
        {
            Log.Error($"Failed to deserialize the message {typeof(T).FullName} due to {e.Message} at {e.StackTrace}");
            return false;
        }
    }

    private static int WriteVarint(Span<byte> to, ulong value)
    {
        int at = 0;
        for (; value > 0x7F; value >>= 7)
            to[at++] = (byte)(value | 0x80);
        to[at++] = (byte)value;
        return at;
    }

    private static bool TryReadVarint(ref ReadOnlySpan<byte> from, out ulong value)
    {
        value = 0;
        for (int i = 0; i < 10 && i < from.Length; i++)
        {
            value |= (ulong)(from[i] & 0x7F) << (7 * i);
            if ((from[i] & 0x80) != 0)
                continue;

            from = from[(i + 1)..];
            return true;
        }

        return false;
    }

    private static bool TrySkipField(ref ReadOnlySpan<byte> from, int wireType)
    {
        ulong length;
        switch (wireType)
        {
            case 0:
                return TryReadVarint(ref from, out _);
            case 1:
                length = 8;
                break;
            case 2:
                if (!TryReadVarint(ref from, out length))
                    return false;
                break;
            case 5:
                length = 4;
                break;
            default:
                return false;
        }

        if (length > (ulong)from.Length)
            return false;
        from = from[(int)length..];
        return true;
    }
}
