using System.Text;
using YamlDotNet.Serialization;

namespace Vantrel.Core;

/// <summary>YAML files that players write by hand. For texts without a file there is <see cref="Yaml"/>.</summary>
public static class YamlUtil
{
    private static readonly ISerializer Commented = Yaml.NewWriter()
        .DisableAliases()
        .WithEmissionPhaseObjectGraphVisitor(visitors => new YamlCommentVisitor(visitors.InnerVisitor))
        .Build();

    /// <summary>Null if there is no such file, or if it does not fit: names that the record has not got are mistakes too.</summary>
    public static T? DeserializeYamlFromFile<T>(string storage) where T : class
    {
        if (!File.Exists(storage))
            return null;

        try
        {
            return Yaml.Read<T>(File.ReadAllText(storage), knowsAll: true);
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.System, $"Yaml Format error: {e.Message} ({storage})");
            return null;
        }
    }

    /// <summary>Writes a record with a comment above each field that has a <see cref="YamlCommentAttribute"/>.</summary>
    public static void SerializeYamlWithCommentToFile<T>(string storage, T target) where T : class =>
        File.WriteAllText(storage, Commented.Serialize(target), new UTF8Encoding(encoderShouldEmitUTF8Identifier: false));
}
