namespace Vantrel.Engine;

/// <summary>Where the GLSL texts of a shader lie. What is missing here is looked for among the built-in ones.</summary>
public interface IShaderFiles
{
    /// <summary>Whom to name when a text does not compile: a package, or empty for the game itself.</summary>
    string Owner { get; }

    string? Read(string name);

    /// <summary>When a file was last edited, for those that may change while the game runs.</summary>
    DateTime? EditedAt(string name);
}

/// <summary>Shader texts in a folder; editing them changes the running game.</summary>
public sealed class ShaderFolder(string path, string owner = "") : IShaderFiles
{
    public string Owner => owner;

    public string? Read(string name)
    {
        string file = Path.Combine(path, name);
        return File.Exists(file) ? File.ReadAllText(file) : null;
    }

    public DateTime? EditedAt(string name)
    {
        string file = Path.Combine(path, name);
        return File.Exists(file) ? File.GetLastWriteTimeUtc(file) : null;
    }
}

/// <summary>Shader texts that came with a package.</summary>
public sealed class PackageShaderFiles(string owner, IReadOnlyDictionary<string, string> texts) : IShaderFiles
{
    public string Owner => owner;

    public static bool IsProgram(string path) => Path.GetExtension(path) is ".vert" or ".frag" or ".glsl" or ".tesc" or ".tese";

    public string? Read(string name) => texts.GetValueOrDefault(name);
    public DateTime? EditedAt(string name) => null;
}
