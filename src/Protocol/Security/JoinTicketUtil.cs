/*
 * Writes, signs and checks the tickets that admit a player to a battle room. Sign turns a payload
 * into a binary body and appends an HMAC over it; Verify recomputes that HMAC with the same
 * secret, and only then reads the body and compares room, server and time. WriteBody and
 * TryReadBody describe the same layout, field by field, so they have to change together, along
 * with VERSION.
 */
using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;

namespace GServerSharedLibs.Security;

/// <summary>Ticket for a battle room, signed with HMAC-SHA-256: the lobby issues it, and the player shows it to the battle server.</summary>
public sealed class JoinTicketPayload
{
    public uint RoomUid { get; set; }
    public long ExpireAtUnixSeconds { get; set; }
    public byte UserRole { get; set; }
    public string UserToken { get; set; } = "";
    public string NickName { get; set; } = "";
    public string ContainerGuid { get; set; } = "";
}

/// <summary>
/// Verify returns the first reason that applies, in the order of its checks and not of these
/// numbers: a ticket that is both expired and for another room gives RoomMismatch.
/// </summary>
public enum JoinTicketResult
{
    Valid = 0,
    Missing = 1,
    Malformed = 2,
    BadSignature = 3,
    Expired = 4,
    RoomMismatch = 5,
    ContainerMismatch = 6
}

public static class JoinTicketUtil
{
    public const byte VERSION = 1;
    public const int MAX_STRING_BYTES = 512, HMAC_SIZE = 32, DEFAULT_LIFETIME_SECONDS = 1800;

    /// <summary>
    /// Bytes before the first string: version 1, room 4, expiry 8 and role 1, which makes 14.
    /// </summary>
    private const int FixedBytes = 14;

    /// <summary>Signs a ticket. The result is empty without a secret, so that nobody gets in.</summary>
    public static byte[] Sign(JoinTicketPayload payload, string secret)
    {
        if (secret.Length == 0)
            return [];

        byte[] body = WriteBody(payload);
        // The HMAC has a fixed size and comes last, so Verify can split the ticket without a
        // length field.
        return [.. body, .. ComputeHmac(body, secret)];
    }

    /// <param name="containerGuid">GUID of the battle server that the ticket must be for; empty to accept tickets for any.</param>
    public static JoinTicketResult Verify(ReadOnlySpan<byte> ticket, string secret, uint roomUid, string containerGuid, long nowUnixSeconds, out JoinTicketPayload payload)
    {
        // Callers get an object even on failure. It stays blank until the signature has matched;
        // after a mismatch of room or server, or after expiry, it holds the ticket's values.
        payload = new JoinTicketPayload();
        if (ticket.IsEmpty)
            return JoinTicketResult.Missing;
        if (ticket.Length <= HMAC_SIZE)
            return JoinTicketResult.Malformed;

        ReadOnlySpan<byte> body = ticket[..^HMAC_SIZE];
        // The comparison takes the same time wherever the bytes differ, so its duration does not
        // reveal how much of a guessed signature is right. An empty secret refuses all tickets, to
        // match Sign.
        if (secret.Length == 0 || !CryptographicOperations.FixedTimeEquals(ComputeHmac(body, secret), ticket[^HMAC_SIZE..]))
            return JoinTicketResult.BadSignature;
        if (!TryReadBody(body, payload))
            return JoinTicketResult.Malformed;
        if (payload.RoomUid != roomUid)
            return JoinTicketResult.RoomMismatch;
        if (containerGuid.Length > 0 && payload.ContainerGuid != containerGuid)
            return JoinTicketResult.ContainerMismatch;
        // The ticket is no longer valid in the very second of its expiry.
        return nowUnixSeconds >= payload.ExpireAtUnixSeconds ? JoinTicketResult.Expired : JoinTicketResult.Valid;
    }

    private static byte[] WriteBody(JoinTicketPayload payload)
    {
        var body = new List<byte>(128) { VERSION };
        // One buffer serves all numbers; each use appends only the bytes that it has just written.
        Span<byte> number = stackalloc byte[sizeof(long)];
        BinaryPrimitives.WriteUInt32LittleEndian(number, payload.RoomUid);
        body.AddRange(number[..sizeof(uint)]);
        BinaryPrimitives.WriteInt64LittleEndian(number, payload.ExpireAtUnixSeconds);
        body.AddRange(number);
        body.Add(payload.UserRole);
        foreach (string text in (string[])[payload.UserToken, payload.NickName, payload.ContainerGuid])
        {
            ReadOnlySpan<byte> bytes = Encoding.UTF8.GetBytes(text);
            // The limit counts UTF-8 bytes, not characters, and keeps the length within the two
            // bytes written for it.
            bytes = bytes[..Math.Min(bytes.Length, MAX_STRING_BYTES)];
            BinaryPrimitives.WriteUInt16LittleEndian(number, (ushort)bytes.Length);
            body.AddRange(number[..sizeof(ushort)]);
            body.AddRange(bytes);
        }

        return [.. body];
    }

    /// <summary>
    /// Reads what WriteBody wrote, at fixed offsets: room at 1, expiry at 5, role at 13, strings
    /// from 14. The texts are assigned only once all three have been read.
    /// </summary>
    private static bool TryReadBody(ReadOnlySpan<byte> body, JoinTicketPayload payload)
    {
        if (body.Length < FixedBytes || body[0] != VERSION)
            return false;

        payload.RoomUid = BinaryPrimitives.ReadUInt32LittleEndian(body[1..]);
        payload.ExpireAtUnixSeconds = BinaryPrimitives.ReadInt64LittleEndian(body[5..]);
        payload.UserRole = body[13];
        body = body[FixedBytes..];
        if (!TryReadString(ref body, out string token) || !TryReadString(ref body, out string name) || !TryReadString(ref body, out string container))
            return false;

        payload.UserToken = token;
        payload.NickName = name;
        payload.ContainerGuid = container;
        return true;
    }

    /// <summary>
    /// Reads a string with its length in front, and moves the span past it, so that the next call
    /// begins at the next string. False if the length or the text is cut off.
    /// </summary>
    private static bool TryReadString(ref ReadOnlySpan<byte> from, out string text)
    {
        text = "";
        if (from.Length < sizeof(ushort))
            return false;

        int length = BinaryPrimitives.ReadUInt16LittleEndian(from);
        from = from[sizeof(ushort)..];
        if (length > from.Length)
            return false;

        text = Encoding.UTF8.GetString(from[..length]);
        from = from[length..];
        return true;
    }

    private static byte[] ComputeHmac(ReadOnlySpan<byte> body, string secret) => HMACSHA256.HashData(Encoding.UTF8.GetBytes(secret), body);
}
