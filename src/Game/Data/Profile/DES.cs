using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core;

/// <summary>
/// The old cipher of the player's files, in blocks that depend on the one before. Many systems no longer offer it,
/// and without it every start would be a first start.
/// </summary>
public sealed partial class DES
{
    private const int BlockBytes = 8;
    private const int Rounds = 16;
    private const int KeyLetters = 8;

    private readonly ulong _vector;

    public DES(ReadOnlySpan<byte> vector) => _vector = BinaryPrimitives.ReadUInt64BigEndian(vector);

    /// <summary>Turns a text into Base64. Of the key the first eight characters count; a shorter one gets zeros in front.</summary>
    public string DesEncrypt(string text, string key)
    {
        byte[] plain = Encoding.UTF8.GetBytes(text);
        int padding = BlockBytes - plain.Length % BlockBytes;
        byte[] data = new byte[plain.Length + padding];
        plain.CopyTo(data, 0);
        data.AsSpan(plain.Length).Fill((byte)padding);

        ulong[] keys = RoundKeys(key);
        ulong before = _vector;
        for (int at = 0; at < data.Length; at += BlockBytes)
        {
            Span<byte> block = data.AsSpan(at, BlockBytes);
            before = Crypt(BinaryPrimitives.ReadUInt64BigEndian(block) ^ before, keys);
            BinaryPrimitives.WriteUInt64BigEndian(block, before);
        }

        return Convert.ToBase64String(data);
    }

    /// <summary>The reverse of <see cref="DesEncrypt"/>; an empty text if that is not possible.</summary>
    public string DesDecrypt(string base64, string key)
    {
        try
        {
            return Decrypt(Convert.FromBase64String(base64), key);
        }
        catch (Exception e) when (e is FormatException or CryptographicException)
        {
            GameLog.Info(LogModule.Security, "DES Excepiton: " + e.Message);
            return "";
        }
    }

    /// <summary>One block. Decrypting is the same with the round keys in reverse.</summary>
    internal static ulong Crypt(ulong block, ulong[] roundKeys)
    {
        ulong mixed = Permute(block, 64, FirstPermutation);
        uint left = (uint)(mixed >> 32), right = (uint)mixed;
        foreach (ulong key in roundKeys)
            (left, right) = (right, left ^ Scramble(right, key));
        return Permute((ulong)right << 32 | left, 64, LastPermutation);
    }

    /// <summary>Sixteen keys of 48 bits from one of 64.</summary>
    internal static ulong[] RoundKeys(ulong key)
    {
        const uint half = (1u << 28) - 1;
        ulong chosen = Permute(key, 64, KeyChoice);
        uint left = (uint)(chosen >> 28), right = (uint)chosen & half;
        ulong[] keys = new ulong[Rounds];
        for (int round = 0; round < Rounds; round++)
        {
            int turn = round is 0 or 1 or 8 or 15 ? 1 : 2;
            left = (left << turn | left >> (28 - turn)) & half;
            right = (right << turn | right >> (28 - turn)) & half;
            keys[round] = Permute((ulong)left << 28 | right, 56, RoundKeyChoice);
        }

        return keys;
    }

    private static ulong[] RoundKeys(string key) =>
        RoundKeys(BinaryPrimitives.ReadUInt64BigEndian(Encoding.UTF8.GetBytes(key.PadLeft(KeyLetters, '0')[..KeyLetters])));

    private string Decrypt(byte[] data, string key)
    {
        if (data.Length == 0 || data.Length % BlockBytes != 0)
            throw new CryptographicException($"{data.Length} bytes are no whole number of blocks.");

        ulong[] keys = RoundKeys(key);
        Array.Reverse(keys);
        ulong before = _vector;
        for (int at = 0; at < data.Length; at += BlockBytes)
        {
            Span<byte> block = data.AsSpan(at, BlockBytes);
            ulong packed = BinaryPrimitives.ReadUInt64BigEndian(block);
            BinaryPrimitives.WriteUInt64BigEndian(block, Crypt(packed, keys) ^ before);
            before = packed;
        }

        int padding = data[^1];
        if (padding is 0 or > BlockBytes || data.AsSpan(data.Length - padding).ContainsAnyExcept((byte)padding))
            throw new CryptographicException("The end is damaged, or the key is another.");
        return Encoding.UTF8.GetString(data, 0, data.Length - padding);
    }

    private static uint Scramble(uint half, ulong key)
    {
        uint result = 0;
        for (int box = 0; box < 8; box++)
        {
            // Each box takes four bits of the half and their two neighbours.
            uint bits = uint.RotateLeft(half, 5 + 4 * box) ^ (uint)(key >> (42 - 6 * box));
            result |= Spread[box][bits & 63];
        }

        return result;
    }

    /// <summary>Takes bits by their numbers, counted from 1 at the high end.</summary>
    private static ulong Permute(ulong value, int width, ReadOnlySpan<byte> places)
    {
        ulong result = 0;
        foreach (byte place in places)
            result = result << 1 | (value >> (width - place) & 1);
        return result;
    }
}
