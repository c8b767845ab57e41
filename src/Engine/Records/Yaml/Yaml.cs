using YamlDotNet.Core;
using YamlDotNet.Serialization;
using YamlDotNet.Serialization.NamingConventions;
using YamlDotNet.Serialization.NodeDeserializers;

namespace Vantrel.Engine;

/// <summary>
/// The YAML of vehicle and map designs and of the battle configuration: the stored fields of a record in camel case, enums by name. By
/// default, an object that occurs twice is written once and referred to.
/// </summary>
public static class Yaml
{
    private static readonly ISerializer Serializer = NewWriter().Build();
    private static readonly IDeserializer Tolerant = NewReader().IgnoreUnmatchedProperties().Build();
    private static readonly IDeserializer Strict = NewReader().Build();

    public static string Write(object record) => Serializer.Serialize(record);

    /// <summary>Null for a text without content. Throws <see cref="BadDataException"/> for one that does not fit.</summary>
    /// <param name="isStrict">Refuses names that the record does not have, so that players learn of their typing errors.</param>
    public static T? Read<T>(string text, bool isStrict = false) where T : class
    {
        try
        {
            var parser = new BoundedParser(new Parser(new StringReader(text)));
            return (isStrict ? Strict : Tolerant).Deserialize<T>(parser);
        }
        catch (YamlException e)
        {
            throw new BadDataException($"line {e.Start.Line}: {e.Message} {e.InnerException?.Message}".TrimEnd(), e) { Line = (int)e.Start.Line };
        }
        catch (Exception e) when (e is ArgumentException or InvalidOperationException)
        {
            // YamlDotNet does not wrap every error of its scanner, such as "\UFFFFFFFF", which is no character.
            throw new BadDataException($"it is not valid YAML: {e.Message}", e);
        }
    }

    /// <inheritdoc cref="Read{T}(string, bool)"/>
    public static T? Read<T>(byte[] file, bool isStrict = false) where T : class
    {
        using var text = new StreamReader(new MemoryStream(file));
        return Read<T>(text.ReadToEnd(), isStrict);
    }

    /// <summary>The settings of <see cref="Write"/>, for files that want more, such as comments.</summary>
    public static SerializerBuilder NewWriter() => new SerializerBuilder()
        // Quote texts that would be read as something else: a tank may be called "Null".
        .WithQuotingNecessaryStrings()
        .WithNamingConvention(CamelCaseNamingConvention.Instance)
        .WithTypeInspector(static inner => new StoredFieldInspector(inner), static place => place.OnBottom());

    private static DeserializerBuilder NewReader() => new DeserializerBuilder()
        .WithNamingConvention(CamelCaseNamingConvention.Instance)
        .WithTypeInspector(static inner => new StoredFieldInspector(inner), static place => place.OnBottom())
        .WithNodeDeserializer(new StringDeserializer(), static place => place.Before<NullNodeDeserializer>())
        .WithNodeDeserializer(static inner => new FiniteNumberDeserializer(inner), static place => place.InsteadOf<ScalarNodeDeserializer>())
        .WithNodeDeserializer(static inner => new NullDefaultingDeserializer(inner), static place => place.InsteadOf<ObjectNodeDeserializer>());
}
