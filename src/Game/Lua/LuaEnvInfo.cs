using System.Text;

namespace Vantrel.Core.AssetSystem;

/// <summary>A main file and the scripts beside it, in a folder or read ahead.</summary>
public sealed class LuaEnvInfo
{
    /// <summary>Null if its files were read ahead.</summary>
    public DirectoryInfo? luaPath;

    public string mainLuaFile = "";

    /// <summary>Lower ones run first.</summary>
    public int priority;

    /// <summary>By their path within the project, with forward slashes.</summary>
    public IReadOnlyDictionary<string, byte[]>? preloadedFiles;

    public string? label;

    public LuaMod Mod { get; init; } = new("");

    /// <summary>How the log calls it.</summary>
    public string Label => label is { Length: > 0 } ? label : luaPath?.FullName ?? "(preloaded)";

    /// <summary>A file of the project, or null. No name leads out of it, not by a link either.</summary>
    /// <param name="path">With forward slashes.</param>
    internal string? Read(string path)
    {
        if (preloadedFiles is not null)
            return preloadedFiles.TryGetValue(path, out byte[]? bytes) ? Encoding.UTF8.GetString(bytes) : null;

        string[] steps = path.Split('/');
        if (Array.Exists(steps, static step => step.Trim(' ', '.').Length == 0 || step.AsSpan().IndexOfAny("\\:\0") >= 0))
            return null;

        DirectoryInfo? folder = steps.SkipLast(1).Aggregate(luaPath, Find);
        return folder is not null && Find(folder, steps[^1], static name => new FileInfo(name)) is { } file ? File.ReadAllText(file.FullName) : null;
    }

    private static DirectoryInfo? Find(DirectoryInfo? folder, string name) => folder is null ? null : Find(folder, name, static name => new DirectoryInfo(name));

    /// <summary>Null for a link. On Windows, where many mods are made, capitals make no difference.</summary>
    private static T? Find<T>(DirectoryInfo folder, string name, Func<string, T> make) where T : FileSystemInfo
    {
        T found = make(Path.Combine(folder.FullName, name));
        if (!found.Exists && folder.Exists)
            found = folder.EnumerateFileSystemInfos().OfType<T>().FirstOrDefault(other => other.Name.Equals(name, StringComparison.OrdinalIgnoreCase)) ?? found;
        return found.Exists && found.LinkTarget is null ? found : null;
    }

    /// <summary>All scripts below one of its folders, in the order of their names.</summary>
    internal IEnumerable<string> ScriptsIn(string folder)
    {
        if (preloadedFiles is not null)
            return preloadedFiles.Keys.Where(path => path.StartsWith(folder + "/", StringComparison.Ordinal) && path.EndsWith(".lua", StringComparison.Ordinal));

        if (folder.Split('/').Aggregate(luaPath, Find) is not { } place)
            return [];
        return FileTree.Below(place, "*.lua").Select(file => Path.GetRelativePath(luaPath!.FullName, file.FullName).Replace('\\', '/')).Order(StringComparer.Ordinal);
    }
}
