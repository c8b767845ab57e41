using System.IO.Hashing;
using GServerSharedLibs.Message;

namespace Vantrel.Tests;

/// <summary>Takes a message out of its envelope, so that it can be altered, and wraps it again with the right hash.</summary>
internal static class MessageContent
{
    /// <summary>Returns the message's ID and its body.</summary>
    public static byte[] Open(byte[] envelope)
    {
        AbstractMessageHandler.TryParseMessageEnvelope(envelope, out ReadOnlySpan<byte> body, out uint id, out _);
        return [.. BitConverter.GetBytes(id), .. body];
    }

    public static byte[] Close(byte[] content)
    {
        Array.Resize(ref content, Math.Max(content.Length, sizeof(uint)));
        ReadOnlySpan<byte> body = content.AsSpan(sizeof(uint));
        byte[] envelope = new byte[body.Length + AbstractMessageHandler.MAX_ENVELOPE_OVERHEAD];
        return envelope[..AbstractMessageHandler.WriteGameMessageEnvelope(envelope, body, BitConverter.ToUInt32(content), XxHash32.HashToUInt32(body))];
    }
}
