namespace Vantrel.Core.Data;

/// <summary>A design in the player's folder.</summary>
public sealed class YamlDIYVehicleInfo : AbstractMetaDIYVehicleInfo
{
    [NotStored] public required string yamlFilePath;

    /// <summary>Reads a design file, or a plain text written by a player. Null if it is invalid; the log says why.</summary>
    /// <param name="file">Path of the file.</param>
    /// <param name="leaveOut">Called with the path and the error.</param>
    public static DIYUserDefined? ParseUserDefinedFromFile(string file, Action<string, Exception>? leaveOut = null)
    {
        string path = Path.GetFullPath(file);
        try
        {
            return ReadFile(path);
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.DIY, $"File: {path} YAML Format error:", e);
            leaveOut?.Invoke(path, e);
            return null;
        }
    }

    /// <summary>Whether the file is plain text, which the player can change in any editor.</summary>
    public bool IsText()
    {
        try
        {
            using FileStream file = File.OpenRead(yamlFilePath);
            Span<byte> start = stackalloc byte[sizeof(long)];
            return DesignFile.IsText(start[..file.ReadAtLeast(start, start.Length, throwOnEndOfStream: false)]);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    protected override DIYUserDefined? Read() => ReadFile(yamlFilePath);

    private static DIYUserDefined ReadFile(string path) => DesignFile.Read(RetryingFile.ReadAllBytes(path)) ?? throw new BadDataException("it is empty");
}
