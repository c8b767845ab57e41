using System.IO.Hashing;
using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core;

/// <summary>Short marks by which texts and files are told apart.</summary>
public static class HashUtil
{
    /// <summary>The MD5 of a text, as 32 hexadecimal digits.</summary>
    public static string GetHash(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    public static uint CalculateFileHash(string filePath)
    {
        using FileStream file = File.OpenRead(filePath);
        var hash = new XxHash32();
        hash.Append(file);
        return hash.GetCurrentHashAsUInt32();
    }
}
