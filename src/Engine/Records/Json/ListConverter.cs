using System.Collections;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// Arrays and lists. A text that names one replaces it as a whole. Only references and nullable values may be null in a list: code that iterates
/// over records or texts meets no null.
/// </summary>
internal sealed class ListConverter(Type type, Type element) : ValueConverter
{
    // The converter of the elements. Found on first use, since a record may hold a list of its own class.
    private ValueConverter? _form;

    private ValueConverter Form => _form ??= Of(element);

    public override object? Read(JsonElement json, object? old, IReferenceResolver? resolver)
    {
        if (json.ValueKind == JsonValueKind.Null)
            return null;
        if (json.ValueKind != JsonValueKind.Array)
            throw Mismatch("a list", json);

        if (type == typeof(float[]))
            return ReadFloats(json);

        int count = json.GetArrayLength(), i = 0;

        // Create the list without its count: calls with arguments are compiled anew now and then, and a vehicle that respawns would wait for
        // that.
        IList list = type.IsArray ? Array.CreateInstance(element, count) : (IList)Activator.CreateInstance(type)!;
        foreach (JsonElement item in json.EnumerateArray())
        {
            try
            {
                object? value = Form.Read(item, null, resolver);
                if (value is null && !Form.AcceptsNull)
                    throw Mismatch($"a {element.Name}", item);

                if (type.IsArray)
                    list[i] = value;
                else
                    list.Add(value);
                i++;
            }
            catch (BadDataException e)
            {
                throw new BadDataException($"item {i}: {e.Message}", e);
            }
        }

        return list;
    }

    public override void Write(object? value, RecordOutput output)
    {
        if (value is null && output.Style.KeepsNull)
        {
            output.Json.WriteNullValue();
            return;
        }

        output.Json.WriteStartArray();
        foreach (object? item in (IList?)value ?? Array.Empty<object>())
        {
            // Write no nulls that could not be read again.
            if (item is not null || Form.AcceptsNull)
                Form.Write(item, output);
            else if (element == typeof(string))
                output.Json.WriteStringValue("");
        }

        output.Json.WriteEndArray();
    }

    /// <summary>The trees of a map are thousands of numbers, too many to be boxed one by one.</summary>
    private static float[] ReadFloats(JsonElement json)
    {
        float[] numbers = new float[json.GetArrayLength()];
        int i = 0;
        foreach (JsonElement item in json.EnumerateArray())
            numbers[i++] = item.ValueKind == JsonValueKind.Number && item.TryGetSingle(out float number) && float.IsFinite(number) ? number : throw Mismatch("a number", item);
        return numbers;
    }
}
