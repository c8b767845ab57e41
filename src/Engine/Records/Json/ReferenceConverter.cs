/*
 * Stores only a name for an object and leaves the lookup to the caller: ReferenceTo supplies the
 * name on writing, and the resolver finds the object on reading.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>References to objects that the record does not contain: assets, and objects of the same tree.</summary>
internal sealed class ReferenceConverter(Type type) : ValueConverter
{
    private const string Name = "$ref";

    public override bool AcceptsNull => true;

    public override object? Read(JsonElement json, object? old, IReferenceResolver? resolver)
    {
        if (json.ValueKind == JsonValueKind.Null)
            return null;

        // {"$ref": "a"} and a plain "a" mean the same. An object without that member stays as it
        // is and fails the test for a string.
        JsonElement text = json.ValueKind == JsonValueKind.Object && json.TryGetProperty(Name, out JsonElement named) ? named : json;
        if (text.ValueKind != JsonValueKind.String)
            throw Mismatch($"a reference to a {type.Name}", json);
        if (resolver is null)
            throw new BadDataException($"a {type.Name} cannot be found from here");
        return resolver.Find(text.GetString()!, type);
    }

    public override void Write(object? value, RecordOutput output)
    {
        if (value is null)
        {
            output.Json.WriteNullValue();
            return;
        }

        // A missing ReferenceTo and a null name both end here, before any part of the reference is
        // written.
        string reference = output.ReferenceTo?.Invoke(value) ?? throw new ArgumentException($"{value} cannot be referred to from here.");
        output.Json.WriteStartObject();
        output.Json.WriteString(Name, reference);
        output.Json.WriteEndObject();
    }
}
