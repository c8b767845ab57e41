namespace Vantrel.Core.Data;

/// <summary>A design that the player has saved.</summary>
public sealed class YamlDIYVehicleInfo : AbstractMetaDIYVehicleInfo
{
    [NotStored] public required string yamlFilePath;

    /// <summary>Reads a design file, or a plain text that somebody has written. Null if it is none; why is in the log.</summary>
    public static DIYUserDefined? ParseUserDefinedFromFile(string file)
    {
        string path = Path.GetFullPath(file);
        byte[] content = File.ReadAllBytes(path);
        try
        {
            if (DesignFile.Read(content) is { } design)
                return design;

            GameLog.Error(LogModule.DIY, $"File: {path} does not contain valid YAML content.");
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.DIY, $"File: {path} YAML Format error:", e);
        }

        return null;
    }

    /// <summary>The player can change the file in any editor.</summary>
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

    protected override DIYUserDefined? Read() => ParseUserDefinedFromFile(yamlFilePath);
}
