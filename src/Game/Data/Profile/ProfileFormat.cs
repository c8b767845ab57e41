using System.Text;

namespace Vantrel.Core;

/// <summary>
/// Packs the player's files so that they are not edited by accident. It protects nothing: the key is in every copy of the game. Do not store
/// secrets in these files.
/// </summary>
public static class ProfileFormat
{
    private static readonly string Key = BuildSetting.Get("ProfileKey");
    private static readonly DES Cipher = new(Convert.FromHexString(BuildSetting.Get("ProfileVector")));

    public static byte[] Pack(ReadOnlySpan<byte> json) => Encoding.ASCII.GetBytes(Cipher.DesEncrypt(Encoding.UTF8.GetString(json), Key));

    public static string Unpack(byte[] packed) =>
        Cipher.DesDecrypt(Encoding.ASCII.GetString(packed), Key) is { Length: > 0 } json ? json : throw new BadDataException("it cannot be unpacked");
}
