using System.Collections.Concurrent;
using System.Reflection;

namespace Vantrel.Engine;

/// <summary>
/// The stored fields of a class, base classes first. Scene files, records and copies all go by this table: most public fields, and
/// private ones and properties marked with <see cref="StoredAttribute"/>.
/// </summary>
public sealed class StoredFields
{
    private const BindingFlags OwnMembers = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
    private static readonly ConcurrentDictionary<Type, StoredFields> Tables = new();

    private readonly Dictionary<string, StoredField> _byName = new(StringComparer.OrdinalIgnoreCase);
    private readonly List<StoredField> _all = [];
    private Action<object, object>? _copy;

    private StoredFields(Type type)
    {
        Type = type;
        AddFrom(type);
    }

    public Type Type { get; }
    public IReadOnlyList<StoredField> All => _all;

    public static StoredFields Of(Type type) => Tables.GetOrAdd(type, static t => new StoredFields(t));

    /// <summary>Finds a field by its name in files; upper and lower case are the same.</summary>
    public StoredField? Find(string name) => _byName.GetValueOrDefault(name);

    /// <summary>Copies all stored values from <paramref name="source"/> to <paramref name="copy"/>, an object of the same class.</summary>
    internal void Copy(object source, object copy) => (_copy ??= StoredCopy.Compile(this))(source, copy);

    private void AddFrom(Type type)
    {
        if (type.BaseType is { } parent && parent != typeof(object) && parent != typeof(ValueType))
            AddFrom(parent);

        foreach (FieldInfo field in type.GetFields(OwnMembers))
        {
            if (StoredKinds.IsStored(field))
                Add(new StoredField(field));
        }

        foreach (PropertyInfo property in type.GetProperties(OwnMembers))
        {
            if (!property.IsDefined(typeof(StoredAttribute)))
                continue;
            if (!property.CanRead || !property.CanWrite)
                throw new ArgumentException($"{type.Name}.{property.Name} is marked as stored, but cannot be both read and set.");
            Add(new StoredField(property));
        }
    }

    private void Add(StoredField field)
    {
        if (!_byName.TryAdd(field.Name, field))
            throw new ArgumentException($"{field} and {_byName[field.Name]} have one name in files. Rename one of them or exclude it with [NotStored].");
        _all.Add(field);
    }
}
