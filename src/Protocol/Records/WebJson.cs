using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Vantrel.Protocol;

/// <summary>
/// The JSON of web services: every public field under its own name, missing values as null, dictionaries as objects. Replies may lack fields,
/// and have unknown ones. A null counts as missing in a text, list or record that cannot be null.
/// </summary>
public static class WebJson
{
    private static readonly JsonSerializerOptions Options = Configure(new JsonSerializerOptions());

    /// <summary>Applies the settings of this class to other options.</summary>
    public static JsonSerializerOptions Configure(JsonSerializerOptions options)
    {
        options.IncludeFields = true;
        options.IgnoreReadOnlyProperties = true;
        options.PropertyNamingPolicy = null;
        options.Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping;
        options.TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { KeepDefaultsForNull } };
        return options;
    }

    public static string Write<T>(T value) => JsonSerializer.Serialize(value, Options);

    /// <summary>Reads a value. Null if the text says null. Throws <see cref="BadDataException"/> if it does not match the type.</summary>
    public static T? Read<T>(string json)
    {
        try
        {
            return JsonSerializer.Deserialize<T>(json, Options);
        }
        catch (JsonException e)
        {
            throw new BadDataException(Describe(e), e);
        }
    }

    /// <inheritdoc cref="Read{T}(string)"/>
    /// <param name="json">In UTF-8.</param>
    /// <param name="maxObjects">Throws if there are more: each may become a row on a screen, and an empty one takes only 3 bytes.</param>
    /// <param name="maxValues">Throws if there are more values, objects among them.</param>
    public static T? Read<T>(ReadOnlySpan<byte> json, int maxObjects = int.MaxValue, int maxValues = int.MaxValue)
    {
        try
        {
            if (maxObjects < int.MaxValue || maxValues < int.MaxValue)
                CheckCounts(json, maxObjects, maxValues);
            return JsonSerializer.Deserialize<T>(json, Options);
        }
        catch (JsonException e)
        {
            throw new BadDataException(Describe(e), e);
        }
    }

    /// <summary>The parser's message, with lines counted from 1, as in editors, and not from 0.</summary>
    public static string Describe(JsonException e) => e.Message.Replace($"LineNumber: {e.LineNumber} ", $"LineNumber: {e.LineNumber + 1} ");

    /// <summary>
    /// Counts what the parser finds instead of braces and commas. Texts contain these, too: with a description full of them, a player could hide a
    /// list from everybody.
    /// </summary>
    private static void CheckCounts(ReadOnlySpan<byte> json, int maxObjects, int maxValues)
    {
        int objects = 0, values = 0;
        var reader = new Utf8JsonReader(json);
        while (reader.Read())
        {
            if (reader.TokenType == JsonTokenType.StartObject)
                objects++;
            if (reader.TokenType is not (JsonTokenType.PropertyName or JsonTokenType.EndObject or JsonTokenType.EndArray))
                values++;
            if (objects > maxObjects || values > maxValues)
                throw new BadDataException("it holds too many values");
        }
    }

    private static void KeepDefaultsForNull(JsonTypeInfo type)
    {
        foreach (JsonPropertyInfo field in type.Properties)
        {
            if (field is { IsSetNullable: false, PropertyType.IsValueType: false, Set: { } set })
            {
                field.Set = (record, value) =>
                {
                    if (value is not null)
                        set(record, value);
                };
            }
        }
    }
}
