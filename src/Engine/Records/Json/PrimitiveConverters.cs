/*
 * Supplies the table with which ValueConverter starts its cache, so that these types are found
 * there and are not taken for records by its fallback. An entry pairs a type with a form that
 * checks the kind of the JSON value, converts it and reports a misfit through Mismatch. Whole and
 * Parts build the entries for integers and for structs of floats. The parts of such a struct are
 * read through the float entry of that same cache and written through WriteFloat, so they follow
 * the same rules as single floats.
 */
using System.Globalization;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Converters for numbers, texts and small structs of numbers.</summary>
internal static class PrimitiveConverters
{
    /// <summary>A getter of the JSON reader: false if the number does not fit the type.</summary>
    private delegate bool Getter<T>(JsonElement json, out T value);

    /// <summary>
    /// ulong has a writer of its own, because ToInt64 throws for values above long.MaxValue. The
    /// getters for float and double also check for finite values, since the JSON reader can succeed
    /// with infinity for a number as large as 1e999.
    /// </summary>
    public static IEnumerable<KeyValuePair<Type, ValueConverter>> All { get; } =
    [
        Whole<byte>(static (JsonElement json, out byte value) => json.TryGetByte(out value)),
        Whole<sbyte>(static (JsonElement json, out sbyte value) => json.TryGetSByte(out value)),
        Whole<short>(static (JsonElement json, out short value) => json.TryGetInt16(out value)),
        Whole<ushort>(static (JsonElement json, out ushort value) => json.TryGetUInt16(out value)),
        Whole<int>(static (JsonElement json, out int value) => json.TryGetInt32(out value)),
        Whole<uint>(static (JsonElement json, out uint value) => json.TryGetUInt32(out value)),
        Whole<long>(static (JsonElement json, out long value) => json.TryGetInt64(out value)),
        new(typeof(ulong), new NumberForm<ulong>(
            static (JsonElement json, out ulong value) => json.TryGetUInt64(out value), static (value, output) => output.Json.WriteNumberValue(value))),
        new(typeof(float), new NumberForm<float>(static (JsonElement json, out float value) => json.TryGetSingle(out value) && float.IsFinite(value), WriteFloat)),
        new(typeof(double), new NumberForm<double>(static (JsonElement json, out double value) => json.TryGetDouble(out value) && double.IsFinite(value), WriteDouble)),
        new(typeof(bool), new BoolForm()),
        new(typeof(string), new TextForm()),
        Parts<Vector2>(["x", "y"], static p => new Vector2(p), static v => [v.X, v.Y]),
        Parts<Vector3>(["x", "y", "z"], static p => new Vector3(p), static v => [v.X, v.Y, v.Z]),
        Parts<Vector4>(["x", "y", "z", "w"], static p => new Vector4(p), static v => [v.X, v.Y, v.Z, v.W]),
        Parts<Quaternion>(["x", "y", "z", "w"], static p => new Quaternion(p[0], p[1], p[2], p[3]), static q => [q.X, q.Y, q.Z, q.W]),
        Parts<Color>(["r", "g", "b", "a"], static p => new Color(p[0], p[1], p[2], p[3]), static c => [c.R, c.G, c.B, c.A]),
        Parts<RectF>(["x", "y", "width", "height"], static p => new RectF(p[0], p[1], p[2], p[3]), static r => [r.X, r.Y, r.Width, r.Height]),
        new(typeof(EffectValue), new EffectValueForm()),
        new(typeof(EffectColor), new EffectColorForm())
    ];

    /// <summary>JSON cannot express infinity and NaN. They become 0, since one of them must not keep a whole profile from being saved.</summary>
    public static void WriteFloat(float value, RecordOutput output)
    {
        // WriteNumberValue throws for infinity and NaN, so the replacement has to come before
        // either way of writing.
        float number = float.IsFinite(value) ? value : 0;
        // Only whole numbers equal their truncation: with KeepsPoint, 5 is written as 5.0, while
        // 2.5 shows its point anyway and takes the ordinary way.
        if (output.Style.KeepsPoint && number == MathF.Truncate(number))
            WriteWithPoint(number.ToString(CultureInfo.InvariantCulture), output);
        else
            output.Json.WriteNumberValue(number);
    }

    private static void WriteDouble(double value, RecordOutput output)
    {
        // The same replacement as for floats, and needed for the same reason: the JSON writer
        // refuses numbers that are not finite.
        double number = double.IsFinite(value) ? value : 0;
        if (output.Style.KeepsPoint && number == Math.Truncate(number))
            WriteWithPoint(number.ToString(CultureInfo.InvariantCulture), output);
        else
            output.Json.WriteNumberValue(number);
    }

    /// <summary>Very large numbers have an exponent, which marks them as floats as well.</summary>
    private static void WriteWithPoint(string number, RecordOutput output) =>
        output.Json.WriteRawValue(number.Contains('E') ? number : number + ".0", skipInputValidation: true);

    /// <summary>
    /// One writer serves these types because their whole range fits into a long: the largest uint,
    /// 4294967295, passes through unchanged. A type with larger values needs its own entry.
    /// </summary>
    private static KeyValuePair<Type, ValueConverter> Whole<T>(Getter<T> get) where T : struct, IConvertible =>
        new(typeof(T), new NumberForm<T>(get, static (value, output) => output.Json.WriteNumberValue(value.ToInt64(CultureInfo.InvariantCulture))));

    /// <summary>
    /// The position is all that links a name to its number, so names, join and split must agree in
    /// count and order.
    /// </summary>
    private static KeyValuePair<Type, ValueConverter> Parts<T>(string[] names, Func<float[], T> join, Func<T, float[]> split) where T : struct =>
        new(typeof(T), new PartsForm<T>(names, join, split));

    private sealed class NumberForm<T>(Getter<T> get, Action<T, RecordOutput> write) : ValueConverter where T : struct
    {
        /// <summary>
        /// The kind is tested first, since the getters throw on anything but a number. A getter
        /// returns false for what does not fit, so 300 or 1.5 for a byte is refused and not wrapped
        /// or rounded.
        /// </summary>
        public override object Read(JsonElement json, object? old, IReferenceResolver? resolver) =>
            json.ValueKind == JsonValueKind.Number && get(json, out T value) ? value : throw Mismatch($"a number ({typeof(T).Name})", json);

        /// <summary>
        /// Unboxing demands exactly T: a boxed int handed to the form for long throws
        /// InvalidCastException.
        /// </summary>
        public override void Write(object? value, RecordOutput output) => write((T)value!, output);
    }

    private sealed class BoolForm : ValueConverter
    {
        /// <summary>
        /// Nothing is converted: 0, 1 and "true" are refused.
        /// </summary>
        public override object Read(JsonElement json, object? old, IReferenceResolver? resolver) =>
            json.ValueKind is JsonValueKind.True or JsonValueKind.False ? json.ValueKind == JsonValueKind.True : throw Mismatch("true or false", json);

        public override void Write(object? value, RecordOutput output) => output.Json.WriteBooleanValue((bool)value!);
    }

    private sealed class TextForm : ValueConverter
    {
        /// <summary>
        /// Null is let through, but AcceptsNull stays false here. A record therefore keeps the text
        /// it has, and a list refuses the item.
        /// </summary>
        public override object? Read(JsonElement json, object? old, IReferenceResolver? resolver) => json.ValueKind switch
        {
            JsonValueKind.String => json.GetString(),
            JsonValueKind.Null => null,
            _ => throw Mismatch("a text", json)
        };

        public override void Write(object? value, RecordOutput output)
        {
            // Without KeepsNull a null text is written as "" and so comes back as an empty text,
            // not as null.
            if (value is null && output.Style.KeepsNull)
                output.Json.WriteNullValue();
            else
                output.Json.WriteStringValue((string?)value ?? "");
        }
    }

    /// <summary>A few floats with names, or in a row: {"x": 1, "y": 2} or [1, 2].</summary>
    private sealed class PartsForm<T>(string[] names, Func<float[], T> join, Func<T, float[]> split) : ValueConverter where T : struct
    {
        /// <summary>
        /// Makes RecordConverter pass the current value of the field to Read, so that {"y": 5} over
        /// (1, 2) gives (1, 5).
        /// </summary>
        public override bool FillsInPlace => true;

        public override object Read(JsonElement json, object? old, IReferenceResolver? resolver)
        {
            // Without an old value the parts come from the default of the struct: {"y": 5} then
            // gives (0, 5) for a Vector2.
            float[] parts = split(old is T known ? known : default);
            if (json.ValueKind == JsonValueKind.Object)
            {
                foreach (JsonProperty member in json.EnumerateObject())
                {
                    // Names must match exactly, including case. Unknown ones give -1 and are
                    // passed over; if a name occurs twice, the last value counts.
                    int part = Array.FindIndex(names, member.NameEquals);
                    if (part >= 0)
                        parts[part] = Number(member.Value);
                }

                return join(parts);
            }

            // A row has no names to tell which parts are meant, so it must hold all of them: [1,
            // 2] is refused for a Vector3, and the old value plays no role.
            if (json.ValueKind != JsonValueKind.Array || json.GetArrayLength() != names.Length)
                throw Mismatch($"[{string.Join(", ", names)}]", json);
            return join([.. json.EnumerateArray().Select(Number)]);
        }

        public override void Write(object? value, RecordOutput output)
        {
            // The parts are written in full, even those that are zero, so reading them back does
            // not depend on what the field held before.
            float[] parts = split((T)value!);
            output.Json.WriteStartObject();
            for (int i = 0; i < parts.Length; i++)
            {
                output.Json.WritePropertyName(names[i]);
                WriteFloat(parts[i], output);
            }

            output.Json.WriteEndObject();
        }

        /// <summary>
        /// The lookup has to wait until a value is read: while the forms are constructed, the cache
        /// is still being built from their table.
        /// </summary>
        private static float Number(JsonElement json) => (float)Of(typeof(float)).Read(json, null, null)!;
    }
}
