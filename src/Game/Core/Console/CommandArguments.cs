/*
 * Turns console text into typed arguments in two stages. Split cuts a line into words, of which
 * GameLogCommand takes the first as the command's name; TryRead then converts each other word to
 * the type of its parameter. A word that doesn't fit gives false rather than an exception, so that
 * the caller can try another command with the same name and parameter count. TryRead relies on
 * CanRead, which AddCommand checks before it registers a command.
 */
using System.Globalization;

namespace Vantrel.Core;

/// <summary>Splits a line of the console into words, and parses them as values.</summary>
internal static class CommandArguments
{
    /// <summary>Text between these delimiters is one word, even with blanks.</summary>
    private static readonly string[] Groups = ["\"\"", "''", "{}", "()", "[]"];

    /// <summary>
    /// A type listed here passes CanRead, so a new entry also needs a branch in TryRead or
    /// ReadNumber: without one, its words would be parsed as doubles.
    /// </summary>
    private static readonly Dictionary<Type, string> Names = new()
    {
        [typeof(string)] = "String",
        [typeof(bool)] = "Boolean",
        [typeof(int)] = "Integer",
        [typeof(uint)] = "Unsigned Integer",
        [typeof(long)] = "Long",
        [typeof(ulong)] = "Unsigned Long",
        [typeof(float)] = "Float",
        [typeof(double)] = "Double",
        [typeof(Vector2)] = "Vector2",
        [typeof(Vector3)] = "Vector3",
        [typeof(Vector4)] = "Vector4"
    };

    public static bool CanRead(Type type) => type.IsEnum || Names.ContainsKey(type);

    /// <summary>
    /// Unsupported types need a name too, since CommandInfo builds its signature before AddCommand
    /// rejects them.
    /// </summary>
    public static string NameOf(Type type) => Names.GetValueOrDefault(type, type.Name);

    /// <summary>
    /// Delimiters are dropped, along with one comma right after a group: Go (1, 2),"a b" gives the
    /// words Go, then 1, 2 as one word, then a b.
    /// </summary>
    public static List<string> Split(string line)
    {
        var words = new List<string>();
        for (int at = 0; at < line.Length;)
        {
            if (char.IsWhiteSpace(line[at]))
            {
                at++;
                continue;
            }

            // A group opens only at the start of a word; later delimiters are plain text.
            string? group = Array.Find(Groups, group => group[0] == line[at]);
            int start = group is null ? at : at + 1;
            int end = group is null ? line.IndexOf(' ', at) : EndOfGroup(line, start, group);
            // Without a blank or closing delimiter, the word runs to the end of the line.
            if (end < 0)
                end = line.Length;
            words.Add(line[start..end]);
            at = end + 1;
            if (group is not null && at < line.Length && line[at] == ',')
                at++;
        }

        return words;
    }

    /// <summary>
    /// Null marks failure in each branch, while an empty word is still a valid string. Enums accept
    /// numbers as well as names.
    /// </summary>
    public static bool TryRead(string word, Type type, out object? value)
    {
        value = null;
        if (type == typeof(string))
            value = word;
        else if (type == typeof(bool))
            value = word.ToLowerInvariant() switch { "1" or "true" => true, "0" or "false" => false, _ => null };
        else if (type.IsEnum)
            value = Enum.TryParse(type, word, ignoreCase: true, out object? named) ? named : null;
        else if (type == typeof(Vector2) || type == typeof(Vector3) || type == typeof(Vector4))
            value = ReadVector(word, type);
        else
            value = ReadNumber(word, type);
        return value is not null;
    }

    /// <summary>
    /// Counts nested pairs of the same kind: in (a (b) c) the depth goes 1, 2, 1, 0, so the last
    /// parenthesis ends the group.
    /// </summary>
    private static int EndOfGroup(string line, int start, string group)
    {
        int depth = 1;
        for (int i = start; i < line.Length; i++)
        {
            // Check the closing delimiter first: quotes are the same at both ends.
            if (line[i] == group[1] && --depth == 0)
                return i;
            if (line[i] == group[0])
                depth++;
        }

        return -1;
    }

    /// <summary>Parses a number, which may have a suffix as in C#: 5L, 0.5f.</summary>
    private static object? ReadNumber(string word, Type type)
    {
        CultureInfo plain = CultureInfo.InvariantCulture;
        if (type == typeof(int))
            return int.TryParse(word, plain, out int number) ? number : null;
        if (type == typeof(uint))
            return uint.TryParse(word, plain, out uint number) ? number : null;
        if (type == typeof(long))
            return long.TryParse(WithoutEnd(word, 'l'), plain, out long number) ? number : null;
        if (type == typeof(ulong))
            return ulong.TryParse(WithoutEnd(word, 'l'), plain, out ulong number) ? number : null;
        if (type == typeof(float))
            return float.TryParse(WithoutEnd(word, 'f'), plain, out float number) ? number : null;
        return double.TryParse(WithoutEnd(word, 'f'), plain, out double real) ? real : null;
    }

    /// <summary>
    /// Drops one letter at most, in either case: 5L becomes 5, but 5UL becomes 5U, which doesn't
    /// parse.
    /// </summary>
    private static string WithoutEnd(string word, char end) =>
        word.Length > 0 && char.ToLowerInvariant(word[^1]) == end ? word[..^1] : word;

    private static object? ReadVector(string word, Type type)
    {
        var numbers = new List<float>();
        foreach (string part in word.Split([' ', ','], StringSplitOptions.RemoveEmptyEntries))
        {
            // Suffixes aren't removed here, so one part such as 1f fails the whole vector.
            if (!float.TryParse(part, CultureInfo.InvariantCulture, out float number))
                return null;
            numbers.Add(number);
        }

        float[] v = [.. numbers];
        if (type == typeof(Vector2))
            return v.Length >= 2 ? new Vector2(v) : null;
        if (type == typeof(Vector3))
            return v.Length >= 3 ? new Vector3(v) : null;
        return v.Length >= 4 ? new Vector4(v) : null;
    }
}
