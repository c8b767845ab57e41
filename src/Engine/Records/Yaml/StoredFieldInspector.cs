/*
 * Narrows the properties that another inspector finds to those listed by StoredFields, which also
 * sets their order, and passes questions about enums and parsing on unchanged.
 */
using YamlDotNet.Serialization;
using YamlDotNet.Serialization.TypeInspectors;

namespace Vantrel.Engine;

/// <summary>Restricts YAML to the stored fields of records, in the same order as in JSON files.</summary>
internal sealed class StoredFieldInspector(ITypeInspector inner) : TypeInspectorSkeleton
{
    public override IEnumerable<IPropertyDescriptor> GetProperties(Type type, object? container)
    {
        // Matched by exact name: a stored field that the inner inspector does not list is left out
        // without an error, and two properties of one name would throw.
        Dictionary<string, IPropertyDescriptor> known = inner.GetProperties(type, container).ToDictionary(static property => property.Name);
        return StoredFields.Of(type).All.Where(field => known.ContainsKey(field.Name)).Select(field => known[field.Name]);
    }

    public override string GetEnumName(Type enumType, string name) => inner.GetEnumName(enumType, name);

    public override string GetEnumValue(object enumValue) => inner.GetEnumValue(enumValue);

    public override bool HasParseMethod(Type type) => inner.HasParseMethod(type);

    public override object? Parse(string value, Type type) => inner.Parse(value, type);
}
