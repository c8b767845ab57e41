using System.Collections.Concurrent;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Converts the values of one type from and to JSON.</summary>
internal abstract class ValueConverter
{
    private static readonly ConcurrentDictionary<Type, ValueConverter> Known = new(PrimitiveConverters.All);

    /// <summary>Whether a text may name only parts of the value; the rest stays as it is.</summary>
    public virtual bool FillsInPlace => false;

    /// <summary>Whether null resets the value. Otherwise null is ignored or refused.</summary>
    public virtual bool AcceptsNull => false;

    public static ValueConverter Of(Type type) => Known.GetOrAdd(type, Make);

    /// <param name="old">The value to fill in place, or null.</param>
    public abstract object? Read(JsonElement json, object? old, IReferenceResolver? resolver);

    public abstract void Write(object? value, RecordOutput output);

    protected static BadDataException Mismatch(string wanted, JsonElement json)
    {
        string found = json.GetRawText();
        return new BadDataException($"{wanted} is wanted here, not {(found.Length > 40 ? found[..40] + "…" : found)}");
    }

    private static ValueConverter Make(Type type)
    {
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return new NullableConverter(inner);
        if (type.IsEnum)
            return new EnumConverter(type);
        if (type.IsSZArray)
            return new ListConverter(type, type.GetElementType()!);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return new ListConverter(type, type.GetGenericArguments()[0]);
        return type.IsInterface || type == typeof(Transform) || type.IsAssignableTo(typeof(EngineObject)) ? new ReferenceConverter(type) : new RecordConverter(type);
    }
}
