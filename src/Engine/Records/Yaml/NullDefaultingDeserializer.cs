/*
 * Wraps another deserializer and repairs the object it returns: stored fields left null are
 * refilled from a newly made instance, and resizable lists are closed up by RemoveGaps.
 */
using System.Collections;
using YamlDotNet.Core;
using YamlDotNet.Serialization;

namespace Vantrel.Engine;

/// <summary>A field that would be null keeps its default. Nulls in lists are removed.</summary>
internal sealed class NullDefaultingDeserializer(INodeDeserializer inner) : INodeDeserializer
{
    public bool Deserialize(IParser reader, Type expectedType, Func<IParser, Type, object?> nestedObjectDeserializer, out object? value, ObjectDeserializer rootDeserializer)
    {
        if (!inner.Deserialize(reader, expectedType, nestedObjectDeserializer, out value, rootDeserializer))
            return false;
        if (value is null)
            return true;

        // Made at the first null field and used for the later ones, so a record without nulls
        // costs no second object.
        object? fresh = null;
        foreach (StoredField field in StoredFields.Of(value.GetType()).All)
        {
            object? found = field.Get(value);
            if (found is null)
                field.Set(value, field.Get(fresh ??= Activator.CreateInstance(value.GetType())!));
            else if (found is IList { IsFixedSize: false } list)
                RemoveGaps(list);
        }

        return true;
    }

    private static void RemoveGaps(IList list)
    {
        // Compacts in place, keeping the order: [a, null, b] becomes [a, b, b] with kept = 2, then
        // the tail is cut to [a, b].
        int kept = 0;
        for (int i = 0; i < list.Count; i++)
        {
            if (list[i] is { } item)
                list[kept++] = item;
        }

        while (list.Count > kept)
            list.RemoveAt(list.Count - 1);
    }
}
