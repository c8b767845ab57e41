using System.Text;

namespace Vantrel.Core;

/// <summary>
/// How the player's files are packed. It keeps them from being edited by accident and protects nothing: the key is in every
/// copy of the game, so no secret may go into them.
/// </summary>
public static class ProfileFormat
{
    private static readonly string Key = BuildSetting.Get("ProfileKey");
    private static readonly DES Cipher = new(Convert.FromHexString(BuildSetting.Get("ProfileVector")));

    public static byte[] Pack(ReadOnlySpan<byte> json) => Encoding.ASCII.GetBytes(Cipher.DesEncrypt(Encoding.UTF8.GetString(json), Key));

    public static string Unpack(byte[] packed) =>
        Cipher.DesDecrypt(Encoding.ASCII.GetString(packed), Key) is { Length: > 0 } json ? json : throw new BadDataException("it cannot be unpacked");
}
