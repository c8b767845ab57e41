namespace Vantrel.Engine;

/// <summary>The GLSL files of a shader. A file that is missing here is looked for among the built-in ones.</summary>
public interface IShaderFiles
{
    /// <summary>Owner to name when a file does not compile: a package, or empty for the game itself.</summary>
    string Owner { get; }

    string? Read(string name);

    /// <summary>Time of a file's last change, for files that may change while the game runs.</summary>
    DateTime? EditedAt(string name);
}

/// <summary>Shader files in a folder. Where the device reloads edited shaders, edits take effect in the running game.</summary>
public sealed class ShaderFolder(string path, string owner = "") : IShaderFiles
{
    public string Owner => owner;

    public string? Read(string name) => Find(name) is { } file ? File.ReadAllText(file) : null;

    public DateTime? EditedAt(string name) => Find(name) is { } file ? File.GetLastWriteTimeUtc(file) : null;

    /// <summary>The file's path, or null. Packages can include any name, even a path to another computer, so files outside of the folder are not found.</summary>
    private string? Find(string name) => Path.GetFileName(name) == name && Path.Combine(path, name) is var file && File.Exists(file) ? file : null;
}

/// <summary>Shader files of a package.</summary>
public sealed class PackageShaderFiles(string owner, IReadOnlyDictionary<string, string> texts) : IShaderFiles
{
    public string Owner => owner;

    public static bool IsProgram(string path) => Path.GetExtension(path) is ".vert" or ".frag" or ".glsl" or ".tesc" or ".tese";

    public string? Read(string name) => texts.GetValueOrDefault(name);
    public DateTime? EditedAt(string name) => null;
}
