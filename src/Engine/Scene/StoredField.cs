using System.Reflection;

namespace Vantrel.Engine;

/// <summary>One value that files store and copies take along.</summary>
public sealed class StoredField
{
    private readonly FieldInfo? _field;
    private readonly PropertyInfo? _property;

    internal StoredField(FieldInfo field)
    {
        _field = field;
        Name = field.Name.TrimStart('_');
        Type = field.FieldType;
        Kind = KindOf(Type);
    }

    internal StoredField(PropertyInfo property)
    {
        _property = property;
        Name = property.Name;
        Type = property.PropertyType;
        Kind = KindOf(Type);
    }

    /// <summary>Name in files: that of the field, without the underscore of private ones.</summary>
    public string Name { get; }

    public Type Type { get; }
    public StoredKind Kind { get; }

    internal MemberInfo Member => (MemberInfo?)_field ?? _property!;

    public object? Get(object owner) => _field is not null ? _field.GetValue(owner) : _property!.GetValue(owner);

    public void Set(object owner, object? value)
    {
        if (_field is not null)
            _field.SetValue(owner, value);
        else
            _property!.SetValue(owner, value, BindingFlags.DoNotWrapExceptions, null, null, null);
    }

    // A field whose type cannot be stored is listed only because it was marked on purpose. Its value is shared, not copied.
    private static StoredKind KindOf(Type type) => StoredKinds.Of(type) is var kind and not StoredKind.None ? kind : StoredKind.Asset;

    public override string ToString() => $"{Member.DeclaringType!.Name}.{Name}";
}
