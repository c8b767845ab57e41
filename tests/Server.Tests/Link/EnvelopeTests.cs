using System.IO.Hashing;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message;
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;
using Xunit;

namespace Vantrel.Tests;

public sealed class EnvelopeTests
{
    private readonly Handler _handler = new();

    public EnvelopeTests() => IService<LogService>.AddService<QuietLog>();

    [Theory]
    [InlineData("")]
    [InlineData("ready for battle")]
    public void A_record_arrives_as_it_was_packed(string text)
    {
        Assert.True(_handler.TryPackMessagePooled(new Note { Text = text }, out byte[]? buffer, out int length));
        Assert.Equal(0x0A, buffer[0]);
        _handler.UnpackMessagePooled(5, buffer.AsSpan(0, length));
        Assert.Equal([(5, text)], _handler.Heard);
    }

    [Fact]
    public void An_unknown_record_is_not_packed()
    {
        Assert.False(_handler.TryPackMessagePooled(new Unlisted(), out _, out int length));
        Assert.Equal(0, length);
    }

    public static TheoryData<string, string, bool> Envelopes()
    {
        const string body = "0A020A00", type = "1007";
        string nonce = "18" + Varint(XxHash32.HashToUInt32([0x0A, 0]));
        return new TheoryData<string, string, bool>
        {
            { "in order", body + type + nonce, true },
            { "in any order", nonce + type + body, true },
            { "with an unknown fixed field", body + "2D01020304" + type + nonce, true },
            { "with a group", body + "2B" + type + nonce, false },
            { "body beyond the end", type + nonce + "0A030A00", false },
            { "no body", type + nonce, false },
            { "another number", body + "1008" + nonce, false },
            { "no number", body + nonce, false },
            { "wrong hash", body + type + "1801", false },
            { "the hash and 2^32", body + type + "18" + Varint(XxHash32.HashToUInt32([0x0A, 0]) + (1UL << 32)), false },
            { "a number without end", body + "10FFFFFFFFFFFFFFFFFFFF01", false },
            { "nothing", "", false }
        };
    }

    [Theory, MemberData(nameof(Envelopes))]
    public void Only_sound_envelopes_are_taken(string what, string hex, bool isTaken)
    {
        _handler.UnpackMessagePooled(1, Convert.FromHexString(hex));
        Assert.True(_handler.Heard.Count == (isTaken ? 1 : 0), what);
    }

    [Fact]
    public void A_body_that_is_no_record_gives_none()
    {
        byte[] body = [0x0A, 0x7F];
        byte[] envelope = new byte[body.Length + AbstractMessageHandler.MAX_ENVELOPE_OVERHEAD];
        int length = AbstractMessageHandler.WriteGameMessageEnvelope(envelope, body, 7, XxHash32.HashToUInt32(body));
        _handler.UnpackMessagePooled(1, envelope.AsSpan(0, length));
        Assert.Equal([(1, "none")], _handler.Heard);
    }

    [Fact]
    public void Pools_keep_a_limited_number_and_reset_what_returns()
    {
        Note[] notes = Enumerable.Range(0, 300).Select(_ => RecycleMessageManager.Get<Note>()).ToArray();
        foreach (Note note in notes)
        {
            note.Text = "old";
            RecycleMessageManager.Return(note, isNested: false);
        }

        Note[] again = Enumerable.Range(0, 300).Select(_ => RecycleMessageManager.Get<Note>()).ToArray();
        Assert.Equal(256, again.Count(note => Array.IndexOf(notes, note) >= 0));
        Assert.All(again, note => Assert.Equal("", note.Text));
    }

    private static string Varint(ulong value)
    {
        string hex = "";
        for (; value > 0x7F; value >>= 7)
            hex += $"{value & 0x7F | 0x80:X2}";
        return hex + $"{value:X2}";
    }

    [ProtoContract]
    public sealed class Note : WireRecord, IRecyclableMessage
    {
        [ProtoMember(1)] public string Text { get; set; } = "";

        public override void OnRecycled(bool isNested)
        {
            base.OnRecycled(isNested);
            Text = "";
        }
    }

    [ProtoContract]
    public sealed class Unlisted : WireRecord;

    private sealed class Payload : IMessagePayload
    {
        public byte[]? Body { get; set; }
        public int BodyLength { get; set; } = -1;
        public uint MessageType { get; set; }
        public ulong Nonce { get; set; }

        public void OnRecycled(bool isNested) => (Body, BodyLength) = (null, -1);
    }

    private sealed class Handler : AbstractMessageHandler
    {
        public List<(int, string)> Heard { get; } = [];

        protected override void ReturnRecycleGameMessage<T>(T message, bool isNested) => message.OnRecycled(isNested);

        protected override bool HasMessageId(uint id) => id == 7;

        protected override bool TryGetMessageId(Type type, out uint id) => (id = type == typeof(Note) ? 7u : 0) != 0;

        protected override IMessagePayload GetRecycleMessagePayload() => new Payload();

        protected override void HandleMessage(int connectionId, IMessagePayload payload) => Heard.Add((connectionId, GetBody<Note>(payload)?.Text ?? "none"));
    }
}
