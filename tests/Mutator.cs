using System.Text;

namespace Vantrel.Tests;

/// <summary>
/// Mutation-based fuzzing: truncates and alters files as aborted transfers, full disks and attackers do. The same number always gives the same bytes.
/// </summary>
internal static class Mutator
{
    /// <summary>Number of rounds of a test with random input. The usual number finds regressions; 100,000 find new faults.</summary>
    public static int Rounds(int usual) => int.TryParse(Environment.GetEnvironmentVariable("TARNHOLD_TEST_ROUNDS"), out int rounds) ? rounds : usual;

    /// <summary>Values that readers might trust by mistake: counts, lengths, offsets.</summary>
    private static readonly long[] Numbers = [0, 1, -1, 0x7F, 0x80, 0xFF, 0x7FFF, 0xFFFF, int.MaxValue, int.MaxValue / 4, int.MinValue, uint.MaxValue, 1 << 24, long.MaxValue, long.MinValue, 0x7FC00000, 0x7F800000];

    private static readonly byte[][] Values =
    [
        .. new[]
        {
            "null", "~", "", "0", "-1", "1e39", "-1e39", "1e999", "NaN", ".nan", ".inf", "2147483647", "-2147483648", "4294967296", "99999999999999999999", "0.5", "true", "\"\"", "\"x\"", "[]", "{}", "[null]", "{\"$type\":\"Transform\"}",
            "\"\\ud800\"", "\"../../x\"", "\"/\"", "\"a\\u0000b\"", "*a", "&a [*a]", "!!binary x", "\"NUL\"", "'{0'"
        }.Select(Encoding.UTF8.GetBytes),
        Encoding.UTF8.GetBytes(new string('[', 2000)), Encoding.UTF8.GetBytes(string.Concat(Enumerable.Repeat("{\"a\":", 2000))), Encoding.UTF8.GetBytes(new string('9', 400))
    ];

    /// <param name="files">Valid files of the same kind. Pieces of one may end up in another.</param>
    public static byte[] Alter(byte[][] files, int number)
    {
        var random = new Random(number);
        byte[] file = files[random.Next(files.Length)];
        for (int changes = random.Next(1, 5); changes > 0 && file.Length > 0; changes--)
            file = Change(file, files, random);
        return file;
    }

    private static byte[] Change(byte[] file, byte[][] files, Random random)
    {
        int at = random.Next(file.Length), length = Math.Min(file.Length - at, 1 + random.Next(1 << random.Next(1, 12)));
        switch (random.Next(12))
        {
            case 0:
                return file[..at];
            case 1:
                return [.. file[..at], .. file[(at + length)..]];
            case 2:
                return [.. file[..(at + length)], .. file[at..]];
            case 3:
                byte[] other = files[random.Next(files.Length)];
                int from = random.Next(other.Length);
                return [.. file[..at], .. other.AsSpan(from, Math.Min(length, other.Length - from)), .. file[(at + length)..]];
            case 4 or 5:
                byte[] number = BitConverter.GetBytes(Numbers[random.Next(Numbers.Length)])[..Math.Min(file.Length - at, 1 << random.Next(4))];
                return [.. file[..at], .. number, .. file[(at + number.Length)..]];
            case 6 or 7 or 8 or 9 when FindValue(file, at) is var (start, end):
                return [.. file[..start], .. Values[random.Next(Values.Length)], .. file[end..]];
            default:
                return [.. file[..at], (byte)random.Next(256), .. file[(at + 1)..]];
        }
    }

    /// <summary>Finds the next value of a JSON or YAML text, so that the altered text can often still be parsed.</summary>
    private static (int Start, int End)? FindValue(byte[] file, int at)
    {
        int start = Array.IndexOf(file, (byte)':', at) + 1;
        if (start == 0 || start == file.Length)
            return null;
        if (file[start] == ' ')
            start++;
        int length = file.AsSpan(start).IndexOfAny(",}]\n"u8);
        return length is >= 0 and < 200 ? (start, start + length) : null;
    }
}
