using System.Diagnostics.CodeAnalysis;
using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Protocol;

/// <summary>
/// Envelope around requests and replies: <c>{"_enc":"…"}</c>. Clients that use it send the <see cref="Header"/>. It is a format, not a secret:
/// both sides know the key, and TLS protects what nobody else may read.
/// </summary>
public sealed class WebEnvelope(string key, string iv)
{
    public const string Header = "X-Web-Encrypted", HeaderValue = "1";

    /// <summary>Used by servers and games whose settings contain no other key.</summary>
    public const string DefaultKey = "tarnhold-web-envelope-32-letters", DefaultIv = "tarnhold-iv-16ch";

    private readonly byte[] _key = Encoding.UTF8.GetBytes(key);
    private readonly byte[] _iv = Encoding.UTF8.GetBytes(iv);

    private sealed class Content
    {
        public string? _enc;
    }

    public string WrapJson(string? json) => WebJson.Write(new Content { _enc = EncryptToBase64(json ?? "") });

    public string EncryptToBase64(string text)
    {
        using Aes aes = Aes.Create();
        aes.Key = _key;
        return Convert.ToBase64String(aes.EncryptCbc(Encoding.UTF8.GetBytes(text), _iv));
    }

    /// <summary>
    /// Decrypts the content of an envelope. Throws <see cref="BadDataException"/> if it cannot be decrypted. Text that was wrapped with other
    /// keys nearly always throws, but may also return garbage.
    /// </summary>
    public string DecryptFromBase64(string text)
    {
        try
        {
            using Aes aes = Aes.Create();
            aes.Key = _key;
            return Encoding.UTF8.GetString(aes.DecryptCbc(Convert.FromBase64String(text), _iv));
        }
        catch (Exception e) when (e is FormatException or CryptographicException)
        {
            throw new BadDataException(e.Message, e);
        }
    }

    /// <summary>Whether the text is an envelope, and its encrypted content.</summary>
    public static bool IsEnvelope([NotNullWhen(true)] string? text, [NotNullWhen(true)] out string? content)
    {
        content = null;
        if (text?.Contains("\"_enc\"", StringComparison.Ordinal) != true)
            return false;

        try
        {
            content = WebJson.Read<Content>(text)?._enc;
        }
        catch (BadDataException)
        {
            return false;
        }

        return content is { Length: > 0 };
    }
}
