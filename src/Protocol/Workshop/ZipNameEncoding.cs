using System.Runtime.InteropServices;
using System.Text;
using System.Text.Unicode;

namespace Vantrel.Protocol;

/// <summary>
/// Decodes file names in archives that do not state their encoding. Most tools use UTF-8. The packer of Windows uses the system's OEM code page,
/// which is used for all names that are not valid UTF-8. If the code page is unknown, each byte becomes a letter of its own: the names look odd,
/// but different names stay different.
/// </summary>
public sealed class ZipNameEncoding : Encoding
{
    private const int FirstOfAll = 437;

    private static readonly Encoding Old = CodePagesEncodingProvider.Instance.GetEncoding(OperatingSystem.IsWindows() ? GetOEMCP() : FirstOfAll)
        ?? CodePagesEncodingProvider.Instance.GetEncoding(FirstOfAll)!;

    private ZipNameEncoding() { }

    public static ZipNameEncoding Instance { get; } = new();

    public override int GetByteCount(char[] chars, int index, int count) => UTF8.GetByteCount(chars, index, count);
    public override int GetBytes(char[] chars, int charIndex, int charCount, byte[] bytes, int byteIndex) => UTF8.GetBytes(chars, charIndex, charCount, bytes, byteIndex);
    public override int GetCharCount(byte[] bytes, int index, int count) => For(bytes.AsSpan(index, count)).GetCharCount(bytes, index, count);
    public override int GetChars(byte[] bytes, int byteIndex, int byteCount, char[] chars, int charIndex) =>
        For(bytes.AsSpan(byteIndex, byteCount)).GetChars(bytes, byteIndex, byteCount, chars, charIndex);
    public override int GetMaxByteCount(int charCount) => UTF8.GetMaxByteCount(charCount);
    public override int GetMaxCharCount(int byteCount) => UTF8.GetMaxCharCount(byteCount);

    private static Encoding For(ReadOnlySpan<byte> name) => Utf8.IsValid(name) ? UTF8 : Old;

    [DllImport("kernel32.dll")]
    private static extern int GetOEMCP();
}
