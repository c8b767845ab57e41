/*
 * Converts effect values and colours between JSON and their structs, where the shape of the JSON
 * alone tells a constant, a random range and a curve apart. On reading, the row helper turns any
 * accepted array into a list of float rows, and each converter then picks the form by the number
 * and length of those rows; a shape that fits none raises a mismatch error with the expected
 * format. On writing, each converter picks the shape that its own reader maps back to the same
 * form.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Reads and writes an <see cref="EffectValue"/> in files.</summary>
internal sealed class EffectValueForm : ValueConverter
{
    private const string Wanted = "a number, [lowest, highest] or [[time, number], …]";

    public override object Read(JsonElement json, object? old, IReferenceResolver? resolver)
    {
        if (json.ValueKind == JsonValueKind.Number)
            return new EffectValue((float)Of(typeof(float)).Read(json, null, resolver)!);

        float[][] rows = EffectRows.Read(json) ?? throw Mismatch(Wanted, json);
        // [0.5, 2] arrives as one row of two numbers and becomes a range; [[0, 1], [1, 0]] arrives
        // as two rows and becomes a curve that falls from 1 to 0. [1, 2, 3] is one row of three
        // and is rejected.
        return rows switch
        {
            [[var low, var high]] => new EffectValue(low, high),
            { Length: > 1 } when EffectRows.AreTimed(rows, length: 2) => new EffectValue([.. rows.Select(static row => (row[0], row[1]))]),
            _ => throw Mismatch(Wanted, json)
        };
    }

    public override void Write(object? value, RecordOutput output)
    {
        var number = (EffectValue)value!;
        if (number.Points is { } points)
            EffectRows.Write(points.Select(static point => new[] { point.Time, point.Value }), output);
        else if (number.Low == number.High)
            PrimitiveConverters.WriteFloat(number.Low, output);
        else
            EffectRows.WriteRow([number.Low, number.High], output);
    }
}

/// <summary>Reads and writes an <see cref="EffectColor"/> in files.</summary>
internal sealed class EffectColorForm : ValueConverter
{
    private const string Wanted = "[red, green, blue, alpha], two of them, or some with a time in front";

    public override object Read(JsonElement json, object? old, IReferenceResolver? resolver)
    {
        float[][] rows = EffectRows.Read(json) ?? throw Mismatch(Wanted, json);
        // The row length separates the two nested forms: rows of four are plain colours, rows of
        // five carry a time first, which row[1..] cuts off before the colour is built.
        return rows switch
        {
            [{ Length: 4 } only] => new EffectColor(Color(only)),
            [{ Length: 4 } low, { Length: 4 } high] => new EffectColor(Color(low), Color(high)),
            { Length: > 1 } when EffectRows.AreTimed(rows, length: 5) => new EffectColor([.. rows.Select(static row => (row[0], Color(row[1..])))]),
            _ => throw Mismatch(Wanted, json)
        };
    }

    public override void Write(object? value, RecordOutput output)
    {
        var color = (EffectColor)value!;
        // The curve must be tested first. Low and High are only its ends, so a colour that fades
        // in and out again has equal ones and would be written as a constant.
        if (color.Points is { } points)
            EffectRows.Write(points.Select(static point => new[] { point.Time, point.Value.R, point.Value.G, point.Value.B, point.Value.A }), output);
        else if (color.Low == color.High)
            EffectRows.WriteRow(Parts(color.Low), output);
        else
            EffectRows.Write([Parts(color.Low), Parts(color.High)], output);
    }

    private static Color Color(float[] row) => new(row[0], row[1], row[2], row[3]);
    private static float[] Parts(Color color) => [color.R, color.G, color.B, color.A];
}

/// <summary>Reads and writes JSON arrays of numbers, and arrays of these.</summary>
internal static class EffectRows
{
    /// <summary>Returns one row, or several. Null for anything else.</summary>
    public static float[][]? Read(JsonElement json)
    {
        // The test for an empty array also protects json[0] below, which would throw.
        if (json.ValueKind != JsonValueKind.Array || json.GetArrayLength() == 0)
            return null;
        // The first element decides: a number means that the array itself is the only row, so a
        // mixture such as [1, [2]] fails in ReadRow.
        if (json[0].ValueKind == JsonValueKind.Number)
            return ReadRow(json) is { } only ? [only] : null;

        var rows = new List<float[]>();
        foreach (JsonElement row in json.EnumerateArray())
        {
            if (ReadRow(row) is not { } numbers)
                return null;
            rows.Add(numbers);
        }

        return [.. rows];
    }

    /// <summary>Whether each row has this length and a later time than the one before.</summary>
    public static bool AreTimed(float[][] rows, int length)
    {
        for (int i = 0; i < rows.Length; i++)
        {
            // Times must rise strictly, so two rows with the same time are refused. The first row
            // has no predecessor and is only checked for its length.
            if (rows[i].Length != length || i > 0 && rows[i][0] <= rows[i - 1][0])
                return false;
        }

        return true;
    }

    public static void Write(IEnumerable<float[]> rows, RecordOutput output)
    {
        output.Json.WriteStartArray();
        foreach (float[] row in rows)
            WriteRow(row, output);
        output.Json.WriteEndArray();
    }

    public static void WriteRow(float[] row, RecordOutput output)
    {
        output.Json.WriteStartArray();
        foreach (float number in row)
            PrimitiveConverters.WriteFloat(number, output);
        output.Json.WriteEndArray();
    }

    private static float[]? ReadRow(JsonElement json)
    {
        if (json.ValueKind != JsonValueKind.Array)
            return null;

        var row = new float[json.GetArrayLength()];
        for (int i = 0; i < row.Length; i++)
        {
            // The kind is checked first because TryGetSingle throws on anything but a number. A
            // number beyond the range of float, such as 1e40, can come back as infinity, which
            // IsFinite refuses.
            if (json[i].ValueKind != JsonValueKind.Number || !json[i].TryGetSingle(out row[i]) || !float.IsFinite(row[i]))
                return null;
        }

        return row;
    }
}
