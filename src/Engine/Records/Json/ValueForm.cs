using System.Collections.Concurrent;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>How values of one type stand in JSON.</summary>
internal abstract class ValueForm
{
    private static readonly ConcurrentDictionary<Type, ValueForm> Known = new(PlainForms.All);

    /// <summary>A text may name only parts of the value; the rest stays as it is.</summary>
    public virtual bool FillsInPlace => false;

    /// <summary>A text can take the value back with null. A missing text or list says nothing instead.</summary>
    public virtual bool TakesNull => false;

    public static ValueForm Of(Type type) => Known.GetOrAdd(type, Make);

    /// <param name="old">What the field holds so far, if values <see cref="FillsInPlace"/>.</param>
    public abstract object? Read(JsonElement json, object? old, IReferences? references);

    public abstract void Write(object? value, RecordOutput output);

    protected static BadDataException Unfit(string wanted, JsonElement json)
    {
        string found = json.GetRawText();
        return new BadDataException($"{wanted} is wanted here, not {(found.Length > 40 ? found[..40] + "…" : found)}");
    }

    private static ValueForm Make(Type type)
    {
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return new OptionalForm(inner);
        if (type.IsEnum)
            return new EnumForm(type);
        if (type.IsSZArray)
            return new ListForm(type, type.GetElementType()!);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return new ListForm(type, type.GetGenericArguments()[0]);
        return type.IsInterface || type == typeof(Transform) || type.IsAssignableTo(typeof(EngineObject)) ? new ReferenceForm(type) : new RecordForm(type);
    }
}
