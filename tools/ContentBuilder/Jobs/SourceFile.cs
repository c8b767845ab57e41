using System.Text;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;

namespace Vantrel.ContentBuilder;

/// <summary>A source file whose values can be invalid although its format is correct.</summary>
public interface ICheckedFile
{
    /// <summary>Each fault's place, written as "gear.wheels", and how to correct it.</summary>
    IEnumerable<(string Place, string WayOut)> FindFaults();
}

/// <summary>Reads the JSON that people write: comments are fine, unknown names are not, and vectors are written as lists of numbers.</summary>
public static class SourceFile
{
    /// <summary>Options for code that reads a source file without a record.</summary>
    public static readonly JsonDocumentOptions Reading = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web)
    {
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        RespectNullableAnnotations = true,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        Converters = { new PairConverter(), new TripleConverter() }
    };

    public static T Read<T>(string path) where T : class
    {
        try
        {
            ReadOnlySpan<byte> text = File.ReadAllBytes(path);
            // Some editors and shells begin a file with a UTF-8 byte order mark.
            text = text.StartsWith(Encoding.UTF8.Preamble) ? text[Encoding.UTF8.Preamble.Length..] : text;
            T record = JsonSerializer.Deserialize<T>(text, Format) ?? throw new ContentException("The file holds nothing but 'null'.", path);
            RejectNullItems(text, path);
            if ((record as ICheckedFile)?.FindFaults().FirstOrDefault() is { Place: not null } fault)
                throw new ContentException($"$.{fault.Place}: {fault.WayOut}", path, LineOf(path, fault.Place));
            return record;
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException || Directory.Exists(path))
        {
            throw new ContentException("There is no such file. Is its name spelt right?", path);
        }
        catch (JsonException e)
        {
            throw new ContentException($"{e.Path}: {InPlainWords(WebJson.Describe(e))}", path, (int)(e.LineNumber ?? -1) + 1);
        }
    }

    /// <summary>The JSON reader accepts null as an item of a list, and code that walks the list would fail on it.</summary>
    private static void RejectNullItems(ReadOnlySpan<byte> text, string path)
    {
        var reader = new Utf8JsonReader(text, new JsonReaderOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true });
        for (JsonTokenType before = JsonTokenType.None; reader.Read(); before = reader.TokenType)
        {
            if (reader.TokenType == JsonTokenType.Null && before != JsonTokenType.PropertyName)
                throw new ContentException("A list holds 'null'. Leave that item out.", path, text[..(int)reader.TokenStartIndex].Count((byte)'\n') + 1);
        }
    }

    /// <summary>Line of a value such as "gear.wheels", found by searching the text for each name in turn.</summary>
    private static int LineOf(string path, string place)
    {
        string text = File.ReadAllText(path);
        int at = 0;
        foreach (string name in place.Split('.'))
            at = Math.Max(at, text.IndexOf($"\"{name}\"", at, StringComparison.OrdinalIgnoreCase));
        return text.AsSpan(0, at).Count('\n') + 1;
    }

    /// <summary>
    /// Rewrites the JSON reader's message about an unknown name, which speaks of classes and members: the author needs the names that exist.
    /// </summary>
    private static string InPlainWords(string message) =>
        Regex.Match(message, "property '(.*)' could not be mapped .* type '(.*)'") is { Success: true } typo && Type.GetType(typo.Groups[2].Value) is { } record
            ? $"There is no value '{typo.Groups[1]}'. Known here are {string.Join(", ", Format.GetTypeInfo(record).Properties.Select(static value => value.Name))}."
            : message;

    private static float[] ReadNumbers(ref Utf8JsonReader reader, int count)
    {
        var numbers = new List<float>();
        if (reader.TokenType == JsonTokenType.StartArray)
        {
            while (reader.Read() && reader.TokenType == JsonTokenType.Number)
                numbers.Add(reader.GetSingle());
        }

        return reader.TokenType == JsonTokenType.EndArray && numbers.Count == count
            ? [.. numbers]
            : throw new JsonException($"This takes {count} numbers in square brackets.");
    }

    private sealed class PairConverter : JsonConverter<Vector2>
    {
        public override Vector2 Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => new(ReadNumbers(ref reader, 2));

        public override void Write(Utf8JsonWriter writer, Vector2 value, JsonSerializerOptions options) => throw new NotSupportedException();
    }

    private sealed class TripleConverter : JsonConverter<Vector3>
    {
        public override Vector3 Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => new(ReadNumbers(ref reader, 3));

        public override void Write(Utf8JsonWriter writer, Vector3 value, JsonSerializerOptions options) => throw new NotSupportedException();
    }
}
