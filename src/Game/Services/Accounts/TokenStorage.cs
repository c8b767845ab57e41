using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core;

/// <summary>
/// Stores the session between starts: both tokens, the password and the account's e-mail. All but the e-mail is encrypted for this device.
/// They can be read only while the game uses the server that they belong to. Storing a session of another server replaces them.
/// </summary>
public static class TokenStorage
{
    private const string
        AccessKey = "tarnhold.secure.access_token",
        RefreshKey = "tarnhold.secure.refresh_token",
        PasswordKey = "tarnhold.secure.password",
        OwnerKey = "tarnhold.token.owner_email",
        ServerKey = "tarnhold.token.server",
        LegacyPasswordKey = "Password";
    private const int IvSize = 16;

    /// <summary>Maximum length of an entry in characters. It is limited because each change writes all stored values to the disk.</summary>
    private const int MaxEntryLength = 8192;

    private static (string Device, byte[] Key) _cachedKey = ("", []);

    public static string? AccessToken
    {
        get => Load(AccessKey);
        set => Store(AccessKey, value);
    }

    public static string? RefreshToken
    {
        get => Load(RefreshKey);
        set => Store(RefreshKey, value);
    }

    public static string? Password
    {
        get => Load(PasswordKey);
        set => Store(PasswordKey, value);
    }

    public static bool HasRefreshToken => !string.IsNullOrEmpty(RefreshToken);

    /// <summary>The e-mail of the account that the tokens belong to. Masked with stars after a QR login.</summary>
    public static string? TokenOwnerEmail
    {
        get => IsOfThisServer && Values.GetString(OwnerKey) is { Length: > 0 } owner ? owner : null;
        set
        {
            ClearIfOtherServer();
            if (string.IsNullOrEmpty(value))
                Values.Delete(OwnerKey);
            else
                Values.Set(OwnerKey, value);
        }
    }

    private static KeyValueStore Values => KeyValueStore.Shared;
    private static string StoredServerId => Values.GetString(ServerKey);
    private static bool IsOfThisServer => Servers.Current?.MatchesId(StoredServerId) ?? StoredServerId.Length == 0;

    public static void SetTokens(string? access, string? refresh)
    {
        AccessToken = access;
        RefreshToken = refresh;
    }

    /// <summary>Ends the stored session. The password stays for the form.</summary>
    public static void ClearTokens()
    {
        if (!IsOfThisServer)
            return;

        Values.Delete(AccessKey);
        Values.Delete(RefreshKey);
        Values.Delete(OwnerKey);
    }

    public static void ClearAll()
    {
        Values.Delete(AccessKey);
        Values.Delete(RefreshKey);
        Values.Delete(OwnerKey);
        Values.Delete(PasswordKey);
    }

    /// <summary>Encrypts a password that an early version has stored as plain text.</summary>
    public static void MigrateLegacyPassword()
    {
        if (!Values.Has(LegacyPasswordKey))
            return;

        if (Values.GetString(LegacyPasswordKey) is { Length: > 0 } password && !Values.Has(PasswordKey))
            Password = password;
        Values.Delete(LegacyPasswordKey);
    }

    /// <summary>Called before anything is stored: removes the tokens of another server.</summary>
    private static void ClearIfOtherServer()
    {
        if (!IsOfThisServer)
            ClearAll();

        string mark = Servers.Current?.ResolveId(StoredServerId) ?? "";
        if (mark != StoredServerId)
            Values.Set(ServerKey, mark);
    }

    private static string? Load(string key) => IsOfThisServer && Values.GetString(key) is { Length: > 0 } entry ? Decrypt(entry) : null;

    private static void Store(string key, string? value)
    {
        ClearIfOtherServer();
        if (value is { Length: > 0 and <= MaxEntryLength } && Encrypt(value) is { } entry)
            Values.Set(key, entry);
        else
            Values.Delete(key);
    }

    private static string? Encrypt(string text)
    {
        try
        {
            using Aes aes = Aes.Create();
            aes.Key = GetKey();
            byte[] iv = RandomNumberGenerator.GetBytes(IvSize);
            return Convert.ToBase64String([.. iv, .. aes.EncryptCbc(Encoding.UTF8.GetBytes(text), iv)]);
        }
        catch (CryptographicException e)
        {
            GameLog.Error(LogModule.System, $"[TokenStorage] Encrypt failed: {e.Message}");
            return null;
        }
    }

    private static string? Decrypt(string entry)
    {
        try
        {
            byte[] bytes = Convert.FromBase64String(entry);
            if (bytes.Length <= IvSize)
                return null;

            using Aes aes = Aes.Create();
            aes.Key = GetKey();
            return Encoding.UTF8.GetString(aes.DecryptCbc(bytes.AsSpan(IvSize), bytes.AsSpan(0, IvSize)));
        }
        catch (Exception e) when (e is FormatException or CryptographicException)
        {
            GameLog.Error(LogModule.System, $"[TokenStorage] Decrypt failed: {e.Message}");
            return null;
        }
    }

    private static byte[] GetKey()
    {
        string device = DeviceIdentity.Id;
        if (_cachedKey.Device != device)
            _cachedKey = (device, SHA256.HashData(Encoding.UTF8.GetBytes(device + BuildSetting.Get("TokenKeySalt"))));
        return _cachedKey.Key;
    }
}
