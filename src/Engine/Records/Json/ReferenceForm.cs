/*
 * Reads and writes a name in place of the object itself, for the types that ValueForm does not
 * treat as records. Finding the name and the object is up to ReferenceTo and the given references.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Things that a record only points to: assets, and objects of the same tree.</summary>
internal sealed class ReferenceForm(Type type) : ValueForm
{
    private const string Name = "$ref";

    public override bool TakesNull => true;

    public override object? Read(JsonElement json, object? old, IReferences? references)
    {
        if (json.ValueKind == JsonValueKind.Null)
            return null;

        // Takes the name from the member if there is one, otherwise tries the value itself, so a
        // plain "a" works like {"$ref": "a"}.
        JsonElement text = json.ValueKind == JsonValueKind.Object && json.TryGetProperty(Name, out JsonElement named) ? named : json;
        if (text.ValueKind != JsonValueKind.String)
            throw Unfit($"a reference to a {type.Name}", json);
        // Checked only now, so null can be read even where no references are at hand.
        if (references is null)
            throw new BadDataException($"a {type.Name} cannot be found from here");
        return references.Find(text.GetString()!, type);
    }

    public override void Write(object? value, RecordOutput output)
    {
        if (value is null)
        {
            output.Json.WriteNullValue();
            return;
        }

        string reference = output.ReferenceTo?.Invoke(value) ?? throw new ArgumentException($"{value} cannot be referred to from here.");
        output.Json.WriteStartObject();
        output.Json.WriteString(Name, reference);
        output.Json.WriteEndObject();
    }
}
