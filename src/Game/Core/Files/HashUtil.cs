using System.IO.Hashing;
using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core;

/// <summary>Hashes of texts and files.</summary>
public static class HashUtil
{
    /// <summary>The MD5 of a text, as 32 hexadecimal digits.</summary>
    public static string GetHash(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    /// <summary>The 32-bit xxHash of a file.</summary>
    public static uint CalculateFileHash(string filePath, int bufferSize = 8192)
    {
        using var file = new FileStream(filePath, FileMode.Open, FileAccess.Read, FileShare.Read, bufferSize);
        var hash = new XxHash32();
        hash.Append(file);
        return hash.GetCurrentHashAsUInt32();
    }

    /// <summary>Calculates the 32-bit xxHash of a file in the background.</summary>
    public static Task<uint> CalculateFileHashAsync(string filePath, int bufferSize = 8192) => Work.Run(() => CalculateFileHash(filePath, bufferSize));
}
