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

        FileSystemInfo at = luaPath!;
        for (int i = 0; i < steps.Length; i++)
        {
            string next = Path.Combine(at.FullName, steps[i]);
            at = i < steps.Length - 1 ? new DirectoryInfo(next) : new FileInfo(next);
            if (!at.Exists || at.LinkTarget is not null)
                return null;
        }
        return File.ReadAllText(at.FullName);
    }

    /// <summary>All scripts below one of its folders, in the order of their names.</summary>
    internal IEnumerable<string> ScriptsIn(string folder)
    {
        if (preloadedFiles is not null)
            return preloadedFiles.Keys.Where(path => path.StartsWith(folder + "/", StringComparison.Ordinal) && path.EndsWith(".lua", StringComparison.Ordinal));

        var place = new DirectoryInfo(Path.Combine(luaPath!.FullName, folder));
        if (!place.Exists || place.LinkTarget is not null)
            return [];
        return FileTree.Below(place, "*.lua").Select(file => Path.GetRelativePath(luaPath.FullName, file.FullName).Replace('\\', '/')).Order(StringComparer.Ordinal);
    }
}
