using System.Text;

namespace Vantrel.Core.AssetSystem;

/// <summary>A main file with its folder of scripts, or with files that were loaded in advance.</summary>
public sealed class LuaEnvInfo
{
    /// <summary>The folder of the scripts; null if the files were loaded in advance.</summary>
    public DirectoryInfo? luaPath;

    public string mainLuaFile = "";

    /// <summary>Scripts with a lower priority run first.</summary>
    public int priority;

    /// <summary>Key: the path within the project, with forward slashes.</summary>
    public IReadOnlyDictionary<string, byte[]>? preloadedFiles;

    public string? label;

    public LuaMod Mod { get; init; } = new("");

    /// <summary>The name of these scripts in the log.</summary>
    public string Label => label is { Length: > 0 } ? label : luaPath?.FullName ?? "(preloaded)";

    /// <summary>Reads a file of the project. Null if it does not exist. Names and links cannot lead out of the project.</summary>
    /// <param name="path">With forward slashes.</param>
    internal string? Read(string path)
    {
        if (preloadedFiles is not null)
            return preloadedFiles.TryGetValue(path, out byte[]? bytes) ? Encoding.UTF8.GetString(bytes) : null;

        string[] steps = path.Split('/');
        return Folders(steps[..^1]).SelectMany(folder => WhereNamed(folder.EnumerateFiles(), steps[^1])).FirstOrDefault() is { } file ? File.ReadAllText(file.FullName) : null;
    }

    /// <summary>Finds the matching folders. On Linux there may be several: the game creates "user/mode" beside a mod's own "User/Mode".</summary>
    private IEnumerable<DirectoryInfo> Folders(string[] steps) =>
        steps.Aggregate<string, IEnumerable<DirectoryInfo>>(Directory.Exists(luaPath!.FullName) ? [luaPath] : [],
            static (found, name) => found.SelectMany(folder => WhereNamed(folder.EnumerateDirectories(), name)));

    /// <summary>Compares names without case, as on Windows, where many mods are made. Skips links.</summary>
    private static IEnumerable<T> WhereNamed<T>(IEnumerable<T> there, string name) where T : FileSystemInfo =>
        there.Where(entry => entry.Name.Equals(name, StringComparison.OrdinalIgnoreCase) && entry.LinkTarget is null).OrderBy(entry => entry.Name != name);

    /// <summary>All scripts below a folder of the project.</summary>
    internal IEnumerable<string> ScriptsIn(string folder)
    {
        if (preloadedFiles is not null)
            return preloadedFiles.Keys.Where(path => path.StartsWith(folder + "/", StringComparison.Ordinal) && path.EndsWith(".lua", StringComparison.Ordinal));

        return Folders(folder.Split('/')).SelectMany(static place => FileTree.Below(place).Where(static file => PackageFiles.Matches("*.lua", file.Name)))
            .Select(file => Path.GetRelativePath(luaPath!.FullName, file.FullName).Replace('\\', '/')).Order(StringComparer.Ordinal);
    }
}
