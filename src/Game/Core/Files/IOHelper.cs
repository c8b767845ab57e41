namespace Vantrel.Core;

/// <summary>Small jobs with files that several areas have.</summary>
public static class IOHelper
{
    private const string Unnamed = "Unnamed";
    private const int CopyBlock = 65536;

    /// <summary>Windows refuses them. One rule for all systems: designs and mods travel.</summary>
    private static readonly char[] ForbiddenLetters = ['<', '>', ':', '"', '/', '\\', '|', '?', '*'];

    /// <summary>Names that Windows keeps for devices, whatever ending follows.</summary>
    private static readonly string[] Devices =
        ["CON", "PRN", "AUX", "NUL", .. Enumerable.Range(1, 9).SelectMany(n => new[] { $"COM{n}", $"LPT{n}" })];

    /// <summary>Makes a file name of what a player typed.</summary>
    public static string GetStringWithoutEmpty(string name)
    {
        string rest = string.Concat(name.Where(c => !char.IsWhiteSpace(c) && !char.IsControl(c) && !ForbiddenLetters.Contains(c))).TrimEnd('.');
        if (rest.Length == 0)
            return Unnamed;
        return Devices.Contains(rest.Split('.')[0], StringComparer.OrdinalIgnoreCase) ? "_" + rest : rest;
    }

    /// <summary>Whether a stranger's text names something right within a folder, and nothing outside it.</summary>
    public static bool IsPlainFileName(string name) =>
        name.Trim('.', ' ').Length > 0 && name.AsSpan().IndexOfAny("/\\:\0") < 0;

    /// <summary>Whether a path leads into the game's own data. Upper and lower case differ.</summary>
    public static bool IsStreamingAssetsPath(string path) =>
        path.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(GamePaths.GameData)) + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    /// <summary>The content of a file, or null if there is none.</summary>
    public static async Task<byte[]?> ReadAssetBytesAsync(string path) =>
        File.Exists(path) ? await Work.Run(() => File.ReadAllBytes(path)) : null;

    /// <summary>Copies a file. If that fails, it is logged and nothing half-written stays.</summary>
    public static async Task<bool> DownloadAssetToFileAsync(string source, string destination)
    {
        if (!File.Exists(source))
        {
            GameLog.Error(LogModule.System, "DownloadAssetToFileAsync source missing: " + source);
            return false;
        }

        // Cleaning up after a copy onto itself would delete the only one.
        if (Path.GetFullPath(source) == Path.GetFullPath(destination))
            return true;

        try
        {
            await Work.Run(() => Copy(source, destination));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"DownloadAssetToFileAsync copy failed: {source} -> {destination}: {e.Message}");
            SafeDelete(destination);
            return false;
        }
    }

    /// <summary>Deletes a file if there is one. A failure is only logged.</summary>
    public static void SafeDelete(string path)
    {
        try
        {
            File.Delete(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"SafeDelete failed: {path}: {e.Message}");
        }
    }

    /// <summary>A copy of everything that the record stores.</summary>
    public static T DeepCopyByJson<T>(T record) where T : class => RecordJson.Read<T>(RecordJson.WriteBytes(record));

    private static void Copy(string source, string destination)
    {
        if (Path.GetDirectoryName(destination) is { Length: > 0 } folder)
            Directory.CreateDirectory(folder);
        using var from = new FileStream(source, FileMode.Open, FileAccess.Read, FileShare.Read, CopyBlock);
        using var to = new FileStream(destination, FileMode.Create, FileAccess.Write, FileShare.None, CopyBlock);
        from.CopyTo(to, CopyBlock);
    }
}
