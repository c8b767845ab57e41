using System.Text;

namespace Vantrel.Core;

/// <summary>
/// How the player's files are packed. It keeps them from being edited by accident and protects nothing: the key is in every
/// copy of the game, so no secret may go into them.
/// </summary>
public static class ProfileFormat
{
    // Stored files can only be read with these.
    private const string Key = "kestrel_bay_dim";
    private static readonly DES Cipher = new([0x09, 0x06, 0x08, 0x0b, 0x07, 0x0a, 0x06, 0x09]);

    public static byte[] Pack(ReadOnlySpan<byte> json) => Encoding.ASCII.GetBytes(Cipher.DesEncrypt(Encoding.UTF8.GetString(json), Key));

    public static string Unpack(byte[] packed) =>
        Cipher.DesDecrypt(Encoding.ASCII.GetString(packed), Key) is { Length: > 0 } json ? json : throw new BadDataException("it cannot be unpacked");
}
