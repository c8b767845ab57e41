/*
 * Seals the bytes of a cache record and opens them again, for CacheCodec. Encrypt and Decrypt both
 * take their keys from EnsureKeys, which keeps one derived pair until the device id changes.
 * Decrypt checks the signature before it deciphers, and throws if anything is wrong; CacheCodec
 * logs that and returns null.
 */
using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Encrypts and authenticates cache entries: a random IV, an HMAC-SHA-256 of IV and content, then the content in AES-256-CBC. The keys
/// belong to this device, so that entries which were changed, or copied from elsewhere, are detected.
/// </summary>
public static class AssetCacheCrypto
{
    public const int IvSize = 16, MacSize = 32;

    private static Keys? _keys;

    public static byte[] Encrypt(byte[] plaintext)
    {
        Keys keys = EnsureKeys();
        byte[] vector = RandomNumberGenerator.GetBytes(IvSize);
        using Aes aes = keys.NewCipher();
        byte[] content = aes.EncryptCbc(plaintext, vector);
        return [.. vector, .. keys.Sign(vector, content), .. content];
    }

    public static byte[] Decrypt(byte[] envelope)
    {
        // Below 48 bytes (16 of IV and 32 of MAC), the slices that follow would be out of range.
        if (envelope.Length < IvSize + MacSize)
            throw new InvalidDataException("payload too short for AES-CBC+HMAC envelope");

        Keys keys = EnsureKeys();
        ReadOnlySpan<byte> vector = envelope.AsSpan(0, IvSize), content = envelope.AsSpan(IvSize + MacSize);
        if (!CryptographicOperations.FixedTimeEquals(envelope.AsSpan(IvSize, MacSize), keys.Sign(vector, content)))
            throw new CryptographicException("HMAC verification failed");

        using Aes aes = keys.NewCipher();
        return aes.DecryptCbc(content, vector);
    }

    private static Keys EnsureKeys()
    {
        string device = DeviceIdentity.Id;
        return _keys is { } known && known.Device == device ? known : _keys = new Keys(device);
    }

    private sealed class Keys(string device)
    {
        private readonly byte[] _cipher = Derive(device, "AesKeyTag"), _mac = Derive(device, "MacKeyTag");

        public string Device => device;

        public Aes NewCipher()
        {
            var aes = Aes.Create();
            aes.Key = _cipher;
            return aes;
        }

        /// <summary>
        /// The IV is signed as well: in CBC, a changed IV would alter the first block of the
        /// plaintext without touching the content.
        /// </summary>
        public byte[] Sign(ReadOnlySpan<byte> vector, ReadOnlySpan<byte> content) => HMACSHA256.HashData(_mac, (byte[])[.. vector, .. content]);

        /// <summary>
        /// The digest has 32 bytes, the key length of AES-256. Another device id or salt gives
        /// other keys, so entries written before no longer pass verification.
        /// </summary>
        private static byte[] Derive(string device, string tag) => SHA256.HashData(Encoding.UTF8.GetBytes(device + BuildSetting.Get("KeySalt") + BuildSetting.Get(tag)));
    }
}
