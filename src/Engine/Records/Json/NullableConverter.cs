/*
 * Handles null itself and leaves any other value to the converter of the underlying type, so
 * filling in place still works: {"y": 5} over a stored vector changes y alone, and over null it
 * starts from zeros.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>A number or a struct that may be missing.</summary>
internal sealed class NullableConverter(Type type) : ValueConverter
{
    private readonly ValueConverter _form = Of(type);

    public override bool FillsInPlace => _form.FillsInPlace;
    public override bool AcceptsNull => true;

    public override object? Read(JsonElement json, object? old, IReferenceResolver? resolver) =>
        json.ValueKind == JsonValueKind.Null ? null : _form.Read(json, old, resolver);

    public override void Write(object? value, RecordOutput output)
    {
        if (value is null)
            output.Json.WriteNullValue();
        else
            _form.Write(value, output);
    }
}
