using System.IO.Hashing;
using GServerCrossPlatformGameImplSharedLibs.Message;
using GServerSharedLibs.Message;
using Network.MessageID;

namespace Vantrel.Protocol;

/// <summary>Serializes messages of games and servers into envelopes, and reads them again. Nothing is pooled, so the caller may keep what it receives.</summary>
public static class MessageCodec
{
    private static readonly Dictionary<uint, RecordCodec> Game = Codecs(MessageTypes.IdToName.Select(static pair => ((uint)pair.Key, pair.Value)));
    private static readonly Dictionary<uint, RecordCodec> Workshop = Codecs(WorkshopNetwork.MessageID.MessageTypes.IdToName.Select(static pair => ((uint)pair.Key, pair.Value)));
    private static readonly Dictionary<Type, RecordCodec> ByType = Game.Values.Concat(Workshop.Values).ToDictionary(static codec => codec.Type);

    public static byte[] Pack(WireRecord message)
    {
        RecordCodec codec = ByType[message.GetType()];
        uint id = codec.Id;
        var stream = new MemoryStream();
        codec.Write(message, stream);
        ReadOnlySpan<byte> body = stream.GetBuffer().AsSpan(0, (int)stream.Length);
        byte[] envelope = new byte[body.Length + AbstractMessageHandler.MAX_ENVELOPE_OVERHEAD];
        Array.Resize(ref envelope, AbstractMessageHandler.WriteGameMessageEnvelope(envelope, body, id, XxHash32.HashToUInt32(body)));
        return envelope;
    }

    /// <summary>Reads a message. Throws <see cref="BadDataException"/> for anything but a valid one.</summary>
    public static WireRecord Unpack(ReadOnlySpan<byte> envelope) => Unpack(envelope, Game);

    /// <summary>
    /// Reads an untrusted message. It may not be longer than such a message ever is, see <see cref="MessageBounds.LongestBody"/>. Unknown fields
    /// are dropped, since many messages are forwarded to other players.
    /// </summary>
    public static WireRecord UnpackUntrusted(ReadOnlySpan<byte> envelope) => Unpack(envelope, Game, static id => MessageBounds.LongestBody((MessageID)id));

    /// <summary>Reads a message of the workshop's link, which has IDs of its own.</summary>
    public static WireRecord UnpackWorkshop(ReadOnlySpan<byte> envelope) => Unpack(envelope, Workshop);

    private static WireRecord Unpack(ReadOnlySpan<byte> envelope, Dictionary<uint, RecordCodec> byId, Func<uint, int>? longestOf = null)
    {
        if (!AbstractMessageHandler.TryParseMessageEnvelope(envelope, out ReadOnlySpan<byte> body, out uint id, out ulong nonce))
            throw new BadDataException("it is no envelope");
        if (!byId.TryGetValue(id, out RecordCodec? codec))
            throw new BadDataException($"there is no message {id}");
        if (body.Length > longestOf?.Invoke(id))
            throw new BadDataException($"message {id} has {body.Length} bytes, more than any game would send");
        if (nonce != XxHash32.HashToUInt32(body))
            throw new BadDataException($"message {id} is damaged");
        return codec.Read(body, isKnownOnly: longestOf is not null);
    }

    private static Dictionary<uint, RecordCodec> Codecs(IEnumerable<(uint Id, Type Type)> records) =>
        records.ToDictionary(static record => record.Id, static record => (RecordCodec)Activator.CreateInstance(typeof(RecordCodec<>).MakeGenericType(record.Type), record.Id)!);

    private abstract class RecordCodec(uint id)
    {
        public uint Id => id;
        public abstract Type Type { get; }

        public abstract WireRecord Read(ReadOnlySpan<byte> body, bool isKnownOnly);

        public abstract void Write(WireRecord record, Stream to);
    }

    private sealed class RecordCodec<T>(uint id) : RecordCodec(id) where T : WireRecord, new()
    {
        public override Type Type => typeof(T);

        public override WireRecord Read(ReadOnlySpan<byte> body, bool isKnownOnly) => isKnownOnly ? Wire.ReadKnownFields<T>(body) : Wire.Read<T>(body);

        public override void Write(WireRecord record, Stream to) => Wire.Write((T)record, to);
    }
}
