using System.Text.Encodings.Web;
using System.Text.Json;

namespace Vantrel.Protocol;

/// <summary>
/// The JSON that web services speak: every public field under its own name, missing values as null, maps as objects.
/// Replies may leave fields out and have others that nobody knows here.
/// </summary>
public static class WebJson
{
    private static readonly JsonSerializerOptions Options = new()
    {
        IncludeFields = true,
        IgnoreReadOnlyProperties = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping
    };

    public static string Write<T>(T value) => JsonSerializer.Serialize(value, Options);

    /// <summary>Null if the text says null. Throws <see cref="BadDataException"/> if it does not fit.</summary>
    public static T? Read<T>(string json)
    {
        try
        {
            return JsonSerializer.Deserialize<T>(json, Options);
        }
        catch (JsonException e)
        {
            throw new BadDataException(e.Message, e);
        }
    }
}
