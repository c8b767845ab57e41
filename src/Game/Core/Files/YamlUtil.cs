using System.Text;
using YamlDotNet.Serialization;

namespace Vantrel.Core;

/// <summary>Converts records to YAML and back: texts of designs, and files that players write by hand.</summary>
public static class YamlUtil
{
    private static readonly ISerializer Commented = Yaml.NewWriter()
        .DisableAliases()
        .WithEmissionPhaseObjectGraphVisitor(visitors => new YamlCommentVisitor(visitors.InnerVisitor))
        .Build();

    /// <summary>Converts a record to YAML. An object that occurs twice is written once, with an alias.</summary>
    public static string SerializeYaml<T>(T value) where T : class => Yaml.Write(value);

    /// <summary>Reads a record from YAML, and ignores unknown names. Throws <see cref="BadDataException"/> if the text is invalid.</summary>
    public static T? DeserializeYaml<T>(string text) where T : class => Yaml.Read<T>(text);

    /// <summary>Reads a record from a file. Null if there is none, or if the file is invalid. Unknown names are errors, too.</summary>
    /// <param name="storage">The file.</param>
    /// <param name="leaveOut">Called with the path and the error if the file is invalid.</param>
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

    /// <summary>Writes a record. The comments above its fields come from their <see cref="YamlCommentAttribute"/> or label.</summary>
    public static void SerializeYamlWithCommentToFile<T>(string storage, T target) where T : class =>
        File.WriteAllText(storage, Commented.Serialize(target), new UTF8Encoding(encoderShouldEmitUTF8Identifier: false));
}
