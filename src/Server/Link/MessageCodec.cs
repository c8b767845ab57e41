/*
 * Turns message records into byte envelopes and back. Pack serializes the body and adds the
 * message id and a hash of the body; Unpack checks both before it deserializes. They share one
 * table of codecs by id, which lets callers that know only WireRecord reach the generic Wire
 * methods.
 */
using System.IO.Hashing;
using GServerSharedLibs.Message;
using Network.MessageID;

namespace Vantrel.Server;

/// <summary>Puts messages into envelopes and takes them out. Servers keep what they receive, so nothing here is pooled.</summary>
internal static class MessageCodec
{
    /// <summary>
    /// Reflection runs once per message type here, not per message. A type that breaks the
    /// constraints of RecordCodec&lt;T&gt; makes this initializer throw.
    /// </summary>
    private static readonly Dictionary<uint, RecordCodec> ById = MessageTypes.IdToName.ToDictionary(
        static pair => (uint)pair.Key, static pair => (RecordCodec)Activator.CreateInstance(typeof(RecordCodec<>).MakeGenericType(pair.Value))!);

    public static byte[] Pack(WireRecord message)
    {
        uint id = (uint)MessageTypes.NameToId[message.GetType()];
        var stream = new MemoryStream();
        ById[id].Write(message, stream);
        // GetBuffer also returns unused capacity, which must stay out of body and hash.
        ReadOnlySpan<byte> body = stream.GetBuffer().AsSpan(0, (int)stream.Length);
        // Allocates for the largest overhead, then trims to the length returned.
        byte[] envelope = new byte[body.Length + AbstractMessageHandler.MAX_ENVELOPE_OVERHEAD];
        Array.Resize(ref envelope, AbstractMessageHandler.WriteGameMessageEnvelope(envelope, body, id, XxHash32.HashToUInt32(body)));
        return envelope;
    }

    /// <summary>Throws <see cref="BadDataException"/> for anything but a sound message.</summary>
    public static WireRecord Unpack(ReadOnlySpan<byte> envelope)
    {
        if (!AbstractMessageHandler.TryParseMessageEnvelope(envelope, out ReadOnlySpan<byte> body, out uint id, out ulong nonce))
            throw new BadDataException("it is no envelope");
        if (!ById.TryGetValue(id, out RecordCodec? codec))
            throw new BadDataException($"there is no message {id}");
        // The hash widens to 64 bits, so a nonce above uint.MaxValue fails too.
        if (nonce != XxHash32.HashToUInt32(body))
            throw new BadDataException($"message {id} is damaged");
        return codec.Read(body);
    }

    private abstract class RecordCodec
    {
        public abstract WireRecord Read(ReadOnlySpan<byte> body);

        public abstract void Write(WireRecord record, Stream to);
    }

    private sealed class RecordCodec<T> : RecordCodec where T : WireRecord, new()
    {
        public override WireRecord Read(ReadOnlySpan<byte> body) => Wire.Read<T>(body);

        public override void Write(WireRecord record, Stream to) => Wire.Write((T)record, to);
    }
}
