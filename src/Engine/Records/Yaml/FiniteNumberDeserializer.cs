using YamlDotNet.Core;
using YamlDotNet.Serialization;

namespace Vantrel.Engine;

/// <summary>Rejects infinity and NaN, which YAML can express. In a design they would spread through the physics.</summary>
internal sealed class FiniteNumberDeserializer(INodeDeserializer inner) : INodeDeserializer
{
    public bool Deserialize(IParser reader, Type expectedType, Func<IParser, Type, object?> nestedObjectDeserializer, out object? value, ObjectDeserializer rootDeserializer)
    {
        Mark position = reader.Current?.Start ?? Mark.Empty;
        if (!inner.Deserialize(reader, expectedType, nestedObjectDeserializer, out value, rootDeserializer))
            return false;
        if (value is float single && !float.IsFinite(single) || value is double number && !double.IsFinite(number))
            throw new YamlException(position, position, "A plain number is wanted here.");
        return true;
    }
}
