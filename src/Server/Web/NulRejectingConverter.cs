/*
 * Checks each string that it reads from JSON and throws a JsonException on a NUL, so the text does
 * not get as far as the database; writing is unchanged.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Vantrel.Server;

/// <summary>Refuses texts with a NUL character, which PostgreSQL cannot store.</summary>
internal sealed class NulRejectingConverter : JsonConverter<string>
{
    /// <summary>
    /// Null fits: the comparison with true also holds for a null result.
    /// </summary>
    public static bool Fits(string? text) => text?.Contains('\0') != true;

    public override string? Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        string? text = reader.GetString();
        return Fits(text) ? text : throw new JsonException("A text has the letter 0.");
    }

    public override void Write(Utf8JsonWriter writer, string value, JsonSerializerOptions options) => writer.WriteStringValue(value);
}
