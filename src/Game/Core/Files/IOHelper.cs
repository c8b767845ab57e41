using System.Security.Cryptography;

namespace Vantrel.Core;

/// <summary>Small jobs with files that several areas have.</summary>
public static class IOHelper
{
    private const string Unnamed = "Unnamed";
    private const int CopyBlock = 65536;

    /// <summary>Makes a file name of what a player typed.</summary>
    public static string GetStringWithoutEmpty(string name)
    {
        string rest = string.Concat(name.Where(c => !char.IsWhiteSpace(c) && !char.IsControl(c) && !PortableName.ForbiddenLetters.Contains(c))).TrimEnd('.');
        if (rest.Length == 0)
            return Unnamed;
        return PortableName.IsDevice(rest) ? "_" + rest : rest;
    }

    /// <summary>Puts a line where a letter cannot stand in the name of a file.</summary>
    public static string ReplaceInvalidFileNameChars(string name) => string.Concat(name.Select(static c => char.IsControl(c) || PortableName.ForbiddenLetters.Contains(c) ? '_' : c));

    /// <summary>
    /// A path for something new of the player's. Different names may make one file name, and a file that could not be read is nobody's
    /// to replace. That one moves aside: what is called like its file comes first, should somebody mend the old one.
    /// </summary>
    public static string GetFreePath(string stem, string ending, Func<string, bool> isInUse)
    {
        string path = stem + ending, free = path;
        for (int i = 2; File.Exists(free); i++)
            free = $"{stem}_{i}{ending}";
        if (free == path || isInUse(path))
            return free;

        GameLog.Info(LogModule.System, $"{path} is not known to this game and is now called {free}");
        RetryingFile.Move(path, free);
        return path;
    }

    /// <summary>Whether a stranger's text names something right within a folder, and nothing outside it.</summary>
    public static bool IsPlainFileName(string name) =>
        name.Trim('.', ' ').Length > 0 && name.AsSpan().IndexOfAny("/\\:\0") < 0;

    /// <summary>Whether a path leads into the game's own data. Upper and lower case differ.</summary>
    public static bool IsStreamingAssetsPath(string path) =>
        path.StartsWith(GamePaths.GameData.TrimEnd(Path.DirectorySeparatorChar) + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    /// <summary>Always empty: only the tools know from which source file something was made.</summary>
    public static string GetAssetPath(EngineObject asset) => "";

    /// <summary>What follows a word on the command line.</summary>
    public static string GetArg(string name, string missing) => GetArg(Environment.GetCommandLineArgs(), name, missing);

    public static string GetArg(string[] arguments, string name, string missing) =>
        Array.IndexOf(arguments, name) is >= 0 and var place && place + 1 < arguments.Length ? arguments[place + 1] : missing;

    /// <summary>The way to a file from the folder around the game's data, as in an address of the web.</summary>
    public static string MakeProjectRelative(string filePath) => MakeRelative(filePath, Path.TrimEndingDirectorySeparator(GamePaths.GameData));

    /// <param name="referencePath">Without a separator at its end, the way begins in the folder around it.</param>
    public static string MakeRelative(string filePath, string referencePath) => new Uri(referencePath).MakeRelativeUri(new Uri(filePath)).OriginalString;

    public static void CopyFile(string sourceFile, string destinationFolder, bool overwrite) =>
        File.Copy(sourceFile, Path.Combine(destinationFolder, Path.GetFileName(sourceFile)), overwrite);

    /// <summary>Copies a whole tree, without anything that has ".git" in its path. A file that fails is logged, and the others go on.</summary>
    /// <param name="dstFolderAsName">The destination is the copy; otherwise the copy goes into it.</param>
    public static void CopyFolder(string source, string destination, bool overwrite, bool dstFolderAsName)
    {
        if (source.Contains(".git", StringComparison.Ordinal))
        {
            GameLog.Info(LogModule.System, "Ignore source folder " + source);
            return;
        }

        var folder = new DirectoryInfo(source);
        FileSystemInfo[] entries = folder.GetFileSystemInfos();
        string copy = Directory.CreateDirectory(dstFolderAsName ? destination : Path.Combine(destination, folder.Name)).FullName;
        foreach (FileSystemInfo entry in entries)
        {
            try
            {
                if (entry is DirectoryInfo)
                    CopyFolder(entry.FullName, copy, overwrite, dstFolderAsName: false);
                else
                    CopyFile(entry.FullName, copy, overwrite);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.System, "Copy file error: " + e.Message);
            }
        }
    }

    /// <summary>As 32 hexadecimal digits.</summary>
    public static string CreateFileMd5(string fileName, MD5? hasher = null)
    {
        using FileStream file = File.OpenRead(fileName);
        return Convert.ToHexStringLower(hasher?.ComputeHash(file) ?? MD5.HashData(file));
    }

    /// <summary>The content of a file, or null if there is none.</summary>
    public static async Task<byte[]?> ReadAssetBytesAsync(string path) =>
        File.Exists(path) ? await Work.Run(() => File.ReadAllBytes(path)) : null;

    /// <summary>Copies a file. If that fails, it is logged and nothing half-written stays.</summary>
    public static async Task<bool> DownloadAssetToFileAsync(string source, string destination)
    {
        if (source.Length == 0 || destination.Length == 0)
            return false;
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
            RetryingFile.Delete(path);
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
