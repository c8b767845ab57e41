using System.Security.Cryptography;

namespace Vantrel.Core;

/// <summary>Helpers, most of them for files.</summary>
public static class IOHelper
{
    private const string Unnamed = "Unnamed";
    private const int CopyBlock = 65536;

    /// <summary>Makes a file name from any text.</summary>
    public static string GetStringWithoutEmpty(string name)
    {
        string rest = string.Concat(name.Where(c => !char.IsWhiteSpace(c) && !char.IsControl(c) && !PortableName.ForbiddenLetters.Contains(c))).TrimEnd('.');
        if (rest.Length == 0)
            return Unnamed;
        return PortableName.IsDevice(rest) ? "_" + rest : rest;
    }

    /// <summary>Replaces characters that file names must not contain by underscores.</summary>
    public static string ReplaceInvalidFileNameChars(string name) => string.Concat(name.Select(static c => char.IsControl(c) || PortableName.ForbiddenLetters.Contains(c) ? '_' : c));

    /// <summary>
    /// Finds a path for a new file that overwrites no other item of the player: different names may result in the same file name. If a
    /// file that the game does not use has the path, it is renamed, so that the new item has precedence.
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

    /// <summary>Whether an untrusted text is a plain file name, which cannot lead out of its folder.</summary>
    public static bool IsPlainFileName(string name) =>
        name.Trim('.', ' ').Length > 0 && name.AsSpan().IndexOfAny("/\\:\0") < 0;

    /// <summary>Whether a path is in the game's own data folder. Case-sensitive.</summary>
    public static bool IsStreamingAssetsPath(string path) =>
        path.StartsWith(GamePaths.GameData.TrimEnd(Path.DirectorySeparatorChar) + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    /// <summary>Always empty: only the authoring tools know the source file of an asset.</summary>
    public static string GetAssetPath(EngineObject asset) => "";

    /// <summary>The argument after an option on the command line, or <paramref name="missing"/> if there is none.</summary>
    public static string GetArg(string name, string missing) => GetArg(Environment.GetCommandLineArgs(), name, missing);

    public static string GetArg(string[] arguments, string name, string missing) =>
        Array.IndexOf(arguments, name) is >= 0 and var place && place + 1 < arguments.Length ? arguments[place + 1] : missing;

    /// <summary>The relative URI of a file, from the parent of the game's data folder.</summary>
    public static string MakeProjectRelative(string filePath) => MakeRelative(filePath, Path.TrimEndingDirectorySeparator(GamePaths.GameData));

    /// <param name="referencePath">Without a trailing separator, the result is relative to its parent folder.</param>
    public static string MakeRelative(string filePath, string referencePath) => new Uri(referencePath).MakeRelativeUri(new Uri(filePath)).OriginalString;

    public static void CopyFile(string sourceFile, string destinationFolder, bool overwrite) =>
        File.Copy(sourceFile, Path.Combine(destinationFolder, Path.GetFileName(sourceFile)), overwrite);

    /// <summary>
    /// Copies a folder with its subfolders, except folders whose path contains ".git". If a file fails, that is logged and the others are
    /// still copied.
    /// </summary>
    /// <param name="dstFolderAsName">Whether the destination itself becomes the copy. If false, the copy is created inside it.</param>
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

    /// <summary>The MD5 of a file, as 32 hexadecimal digits.</summary>
    public static string CreateFileMd5(string fileName, MD5? hasher = null)
    {
        using FileStream file = File.OpenRead(fileName);
        return Convert.ToHexStringLower(hasher?.ComputeHash(file) ?? MD5.HashData(file));
    }

    /// <summary>The content of a file, or null if it does not exist.</summary>
    public static async Task<byte[]?> ReadAssetBytesAsync(string path) =>
        File.Exists(path) ? await Work.Run(() => File.ReadAllBytes(path)) : null;

    /// <summary>Copies a file. A failure leaves no partial copy.</summary>
    public static async Task<bool> DownloadAssetToFileAsync(string source, string destination)
    {
        if (source.Length == 0 || destination.Length == 0)
            return false;
        if (!File.Exists(source))
        {
            GameLog.Error(LogModule.System, "DownloadAssetToFileAsync source missing: " + source);
            return false;
        }

        // A failed copy deletes its destination, which would be the source here.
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

    /// <summary>Deletes a file if it exists. A failure is only logged.</summary>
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

    /// <summary>A deep copy of all stored fields.</summary>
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
