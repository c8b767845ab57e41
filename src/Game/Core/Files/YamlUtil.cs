using System.Text;
using YamlDotNet.Serialization;

namespace Vantrel.Core;

/// <summary>Records as YAML: texts of designs, and files that players write by hand.</summary>
public static class YamlUtil
{
    private static readonly ISerializer Commented = Yaml.NewWriter()
        .DisableAliases()
        .WithEmissionPhaseObjectGraphVisitor(visitors => new YamlCommentVisitor(visitors.InnerVisitor))
        .Build();

    /// <summary>What occurs twice is written once and referred to.</summary>
    public static string SerializeYaml<T>(T value) where T : class => Yaml.Write(value);

    /// <summary>Passes over names that the record has not got. Throws <see cref="BadDataException"/> for a text that does not fit.</summary>
    public static T? DeserializeYaml<T>(string text) where T : class => Yaml.Read<T>(text);

    /// <summary>Null if there is no such file, or if it does not fit: names that the record has not got are mistakes too.</summary>
    /// <param name="storage">The file.</param>
    /// <param name="leaveOut">Told of the mistake.</param>
    public static T? DeserializeYamlFromFile<T>(string storage, Action<string, Exception>? leaveOut = null) where T : class
    {
        if (!File.Exists(storage))
            return null;

        try
        {
            return Yaml.Read<T>(RetryingFile.ReadAllBytes(storage), isStrict: true);
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.System, $"Yaml Format error: {e.Message} ({storage})");
            leaveOut?.Invoke(storage, e);
            return null;
        }
    }

    /// <summary>Writes a record with a comment above each field that has a <see cref="YamlCommentAttribute"/> or a label.</summary>
    public static void SerializeYamlWithCommentToFile<T>(string storage, T target) where T : class =>
        File.WriteAllText(storage, Commented.Serialize(target), new UTF8Encoding(encoderShouldEmitUTF8Identifier: false));
}
