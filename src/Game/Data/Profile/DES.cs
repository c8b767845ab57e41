using System.Text;
using Org.BouncyCastle.Crypto;
using Org.BouncyCastle.Crypto.Engines;
using Org.BouncyCastle.Crypto.Modes;
using Org.BouncyCastle.Crypto.Paddings;
using Org.BouncyCastle.Crypto.Parameters;

namespace Vantrel.Core;

/// <summary>
/// The game's DES cipher. It is not the runtime's: many systems no longer offer that one, and without it the game could not read its own
/// saves.
/// </summary>
public sealed class DES(byte[] keyVector)
{
    private const int KeyLetters = 8;

    /// <summary>
    /// Encrypts a text and returns it as Base64. Only the first eight characters of the key count; a shorter one is padded with zeros in
    /// front.
    /// </summary>
    public string DesEncrypt(string text, string key) => Convert.ToBase64String(Crypt(Encoding.UTF8.GetBytes(text), key, isEncrypting: true));

    /// <summary>The reverse of <see cref="DesEncrypt"/>. Returns an empty text if that fails.</summary>
    public string DesDecrypt(string base64, string key)
    {
        try
        {
            return Encoding.UTF8.GetString(Crypt(Convert.FromBase64String(base64), key, isEncrypting: false));
        }
        catch (Exception e) when (e is FormatException or CryptoException)
        {
            GameLog.Info(LogModule.Security, "DES Excepiton: " + e.Message);
            return "";
        }
    }

    private byte[] Crypt(byte[] data, string key, bool isEncrypting)
    {
        var cipher = new PaddedBufferedBlockCipher(new CbcBlockCipher(new DesEngine()), new Pkcs7Padding());
        cipher.Init(isEncrypting, new ParametersWithIV(new KeyParameter(Encoding.UTF8.GetBytes(key.PadLeft(KeyLetters, '0')), 0, KeyLetters), keyVector));
        return cipher.DoFinal(data);
    }
}
