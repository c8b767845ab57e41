using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>How files and copies treat a stored value.</summary>
public enum StoredKind
{
    /// <summary>Neither stored nor copied: delegates, tasks, caches, runtime machinery.</summary>
    None,
    /// <summary>Numbers, texts, vectors.</summary>
    Value,
    /// <summary>Something in a scene: an object, a transform, a component.</summary>
    Node,
    /// <summary>A shared asset: a mesh, a material.</summary>
    Asset,
    Array,
    List,
    /// <summary>A plain data class or struct.</summary>
    Record
}

internal static class StoredKinds
{
    private const BindingFlags OwnFields = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    public static StoredKind Of(Type type)
    {
        if (type.IsPointer || type.IsByRef || type.IsByRefLike)
            return StoredKind.None;
        if (type == typeof(string) || type.IsEnum || type.IsValueType && !HoldsReferences(type))
            return StoredKind.Value;
        if (type == typeof(Transform) || type == typeof(SceneObject) || type.IsAssignableTo(typeof(SceneComponent)))
            return StoredKind.Node;
        if (type.IsAssignableTo(typeof(EngineObject)))
            return StoredKind.Asset;
        if (type.IsSZArray)
            return Of(type.GetElementType()!) == StoredKind.None ? StoredKind.None : StoredKind.Array;
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return Of(type.GetGenericArguments()[0]) == StoredKind.None ? StoredKind.None : StoredKind.List;

        // System types are runtime machinery. Our own interfaces may be implemented by components.
        bool isForeign = type.Namespace?.StartsWith("System", StringComparison.Ordinal) ?? false;
        if (type.IsInterface)
            return isForeign ? StoredKind.None : StoredKind.Node;
        return !isForeign && IsRecord(type) ? StoredKind.Record : StoredKind.None;
    }

    public static bool IsStored(FieldInfo field)
    {
        if (field.IsInitOnly || field.IsDefined(typeof(NotStoredAttribute)))
            return false;
        return field.IsDefined(typeof(StoredAttribute)) || field.IsPublic && Of(field.FieldType) != StoredKind.None;
    }

    /// <summary>
    /// Private state makes a class more than a record: a vehicle's public field may well point to half the game,
    /// and that must never be copied along.
    /// </summary>
    private static bool IsRecord(Type type)
    {
        if (type.IsAssignableTo(typeof(Delegate)) || !type.IsValueType && !type.IsAbstract && type.GetConstructor(Type.EmptyTypes) is null)
            return false;

        for (Type? at = type; at is not null && at != typeof(object) && at != typeof(ValueType); at = at.BaseType)
        {
            foreach (FieldInfo field in at.GetFields(OwnFields))
            {
                if (!field.IsPublic && !field.IsDefined(typeof(StoredAttribute)) && !field.IsDefined(typeof(NotStoredAttribute)))
                    return false;
            }
        }

        return true;
    }

    private static bool HoldsReferences(Type type) =>
        (bool)typeof(RuntimeHelpers).GetMethod(nameof(RuntimeHelpers.IsReferenceOrContainsReferences))!.MakeGenericMethod(type).Invoke(null, null)!;
}
