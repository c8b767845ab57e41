using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Unicode;

namespace Vantrel.Engine;

/// <summary>
/// The JSON of the player's profile, packages, bundles and other files: the stored fields of a record by name,
/// in the order of their declaration. A text changes only the fields that it names: nested records are filled in place,
/// lists are replaced, unknown names are passed over. Written by hand it may have comments, trailing commas and vectors
/// like [1, 2, 3]. Text that does not fit throws <see cref="BadDataException"/>; what was read before the fault stays.
/// </summary>
public static class RecordJson
{
    /// <summary>Limit on nesting: enough for the bones of a long plait, each hanging from the one before.</summary>
    private const int MaxDepth = 256;

    /// <summary>Limit on the values of one text: two characters can stand for a record of a hundred bytes.</summary>
    private const int MaxValues = 2_000_000;

    private static readonly JsonDocumentOptions Relaxed = new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip, MaxDepth = MaxDepth };

    /// <summary>Reads and writes the values of workshop parts, whose files differ slightly.</summary>
    public static DesignJson Designs { get; } = new();

    /// <param name="referenceTo">Names an object that the record only refers to, so that an <see cref="IReferenceResolver"/> can find it.</param>
    public static string Write(object record, bool indented = false, Func<object, string>? referenceTo = null) =>
        Encoding.UTF8.GetString(WriteBytes(record, indented, referenceTo));

    /// <inheritdoc cref="Write"/>
    public static byte[] WriteBytes(object record, bool indented = false, Func<object, string>? referenceTo = null) =>
        WriteBytes(record, record is RecordAsset ? typeof(RecordAsset) : record.GetType(), new RecordStyle(), indented, referenceTo);

    /// <summary>Reads a new record. Fields that the text does not name keep their defaults. The text may name a subclass with "$type".</summary>
    public static T Read<T>(string json, IReferenceResolver? resolver = null) where T : class
    {
        using JsonDocument document = Parse(json);
        return (T)ReadRecord(document.RootElement, typeof(T), resolver);
    }

    /// <summary>Reads a file that the game itself has written for this player. It may hold any number of values.</summary>
    public static T ReadOwn<T>(string json) where T : class
    {
        using JsonDocument document = Parse(Encoding.UTF8.GetBytes(json), maxValues: int.MaxValue);
        return (T)ReadRecord(document.RootElement, typeof(T), null);
    }

    /// <inheritdoc cref="Read{T}(string, IReferenceResolver)"/>
    public static T Read<T>(ReadOnlyMemory<byte> json, IReferenceResolver? resolver = null) where T : class
    {
        using JsonDocument document = Parse(json);
        return (T)ReadRecord(document.RootElement, typeof(T), resolver);
    }

    /// <summary>Reads one value of any type that a stored field can have.</summary>
    public static object? Read(JsonElement json, Type type, IReferenceResolver? resolver = null) =>
        ValueConverter.Of(type).Read(json, null, resolver);

    /// <summary>Puts the values that the text names into a record that exists already.</summary>
    public static void Fill(object record, string json, IReferenceResolver? resolver = null)
    {
        using JsonDocument document = Parse(json);
        Fill(record, document.RootElement, resolver);
    }

    /// <inheritdoc cref="Fill(object, string, IReferenceResolver)"/>
    public static void Fill(object record, ReadOnlyMemory<byte> json, IReferenceResolver? resolver = null)
    {
        using JsonDocument document = Parse(json);
        Fill(record, document.RootElement, resolver);
    }

    /// <inheritdoc cref="Fill(object, string, IReferenceResolver)"/>
    public static void Fill(object record, JsonElement json, IReferenceResolver? resolver = null) => RecordConverter.Fill(record, json, resolver);

    internal static byte[] WriteBytes(object record, Type declared, RecordStyle style, bool indented, Func<object, string>? referenceTo)
    {
        var buffer = new ArrayBufferWriter<byte>(1024);
        using (var json = new Utf8JsonWriter(buffer, new JsonWriterOptions { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, Indented = indented }))
            new RecordConverter(declared).Write(record, new RecordOutput(json, style, referenceTo));
        return buffer.WrittenSpan.ToArray();
    }

    /// <summary>Parses JSON that may have been written by hand. All texts in the result are valid Unicode.</summary>
    internal static JsonDocument Parse(ReadOnlyMemory<byte> json, int maxValues = MaxValues)
    {
        // Skip a byte order mark, with which some editors begin files.
        if (json.Span.StartsWith("\uFEFF"u8))
            json = json["\uFEFF"u8.Length..];
        try
        {
            // Commas also occur within texts, so many commas alone prove nothing: count the values.
            if (json.Span.Count((byte)',') > maxValues && HasMoreValues(json.Span, maxValues))
                throw new BadDataException($"it holds more than {maxValues} values");

            JsonDocument document = JsonDocument.Parse(json, Relaxed);
            return Utf8.IsValid(json.Span) && !HasHalfCharacters(json.Span) ? document : throw new BadDataException("it holds characters that are none");
        }
        catch (JsonException e)
        {
            throw new BadDataException($"it is no JSON: {WebJson.Describe(e)}", e);
        }
    }

    private static bool HasMoreValues(ReadOnlySpan<byte> json, int max)
    {
        int values = 0;
        Utf8JsonReader reader = NewReader(json);
        while (values <= max && reader.Read())
        {
            if (reader.TokenType is not (JsonTokenType.PropertyName or JsonTokenType.EndObject or JsonTokenType.EndArray))
                values++;
        }

        return values > max;
    }

    /// <summary>Whether a text holds half a surrogate pair. The parser accepts one, and fails when the text is read.</summary>
    private static bool HasHalfCharacters(ReadOnlySpan<byte> json)
    {
        if (json.IndexOf("\\u"u8) < 0)
            return false;

        Utf8JsonReader reader = NewReader(json);
        while (reader.Read())
        {
            if (!reader.ValueIsEscaped)
                continue;

            try
            {
                reader.GetString();
            }
            catch (InvalidOperationException)
            {
                return true;
            }
        }

        return false;
    }

    private static Utf8JsonReader NewReader(ReadOnlySpan<byte> json) =>
        new(json, new JsonReaderOptions { AllowTrailingCommas = Relaxed.AllowTrailingCommas, CommentHandling = Relaxed.CommentHandling, MaxDepth = MaxDepth });

    private static JsonDocument Parse(string json) => Parse(Encoding.UTF8.GetBytes(json));

    private static object ReadRecord(JsonElement json, Type type, IReferenceResolver? resolver) =>
        new RecordConverter(type).Read(json, null, resolver) ?? throw new BadDataException("it holds nothing");
}
