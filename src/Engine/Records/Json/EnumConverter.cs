using System.Globalization;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Enums are stored as numbers, so that JSON files stay valid when a name changes.</summary>
internal sealed class EnumConverter(Type type) : ValueConverter
{
    public override object Read(JsonElement json, object? old, IReferenceResolver? resolver) =>
        json.ValueKind == JsonValueKind.Number && json.TryGetInt64(out long number) ? Enum.ToObject(type, number) : throw Mismatch($"a number ({type.Name})", json);

    public override void Write(object? value, RecordOutput output) =>
        output.Json.WriteNumberValue(((IConvertible)value!).ToInt64(CultureInfo.InvariantCulture));
}
