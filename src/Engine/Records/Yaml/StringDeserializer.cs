using YamlDotNet.Core;
using YamlDotNet.Core.Events;
using YamlDotNet.Serialization;

namespace Vantrel.Engine;

/// <summary>Reads "Null" and "~" as plain texts. Earlier games wrote the names of designs without quotes.</summary>
internal sealed class StringDeserializer : INodeDeserializer
{
    public bool Deserialize(IParser reader, Type expectedType, Func<IParser, Type, object?> nestedObjectDeserializer, out object? value, ObjectDeserializer rootDeserializer)
    {
        value = null;
        if (expectedType != typeof(string) || reader.Current is not Scalar { Value.Length: > 0, Tag.IsEmpty: true } word)
            return false;

        reader.MoveNext();
        value = word.Value;
        return true;
    }
}
