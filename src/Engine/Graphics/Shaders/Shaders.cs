namespace Vantrel.Engine;

/// <summary>Registry of shaders by name: the built-in ones, and those that were added. Can be used on any thread.</summary>
public static class Shaders
{
    private static readonly Lock Gate = new();
    private static readonly Dictionary<string, Shader> ByName = [];
    private static bool _hasBuiltIn;

    /// <summary>The built-in files, which every shader may include.</summary>
    public static IShaderFiles BuiltIn { get; } = new ShaderFolder(GamePaths.Shaders);

    public static IReadOnlyList<Shader> All
    {
        get
        {
            lock (Gate)
            {
                ReadBuiltIn();
                return [.. ByName.Values];
            }
        }
    }

    /// <summary>The shader of this name, or null.</summary>
    public static Shader? Find(string name)
    {
        lock (Gate)
        {
            ReadBuiltIn();
            return ByName.GetValueOrDefault(name);
        }
    }

    /// <summary>Returns a shader that comes with the game, and therefore must exist.</summary>
    public static Shader Get(string name) =>
        Find(name) ?? throw new InvalidOperationException($"The shader '{name}' is missing in {GamePaths.Shaders}.");

    /// <summary>Adds a shader. Its name must be free.</summary>
    public static Shader Add(string fileName, string json, IShaderFiles files)
    {
        Shader shader = ShaderFile.Read(fileName, json, files);
        lock (Gate)
        {
            ReadBuiltIn();
            if (!ByName.TryAdd(shader.Name, shader))
                throw new ShaderFileException($"{fileName}: there is already a shader called '{shader.Name}'. Choose another name.");
        }

        return shader;
    }

    /// <summary>Removes a shader that was added.</summary>
    public static void Remove(Shader shader)
    {
        lock (Gate)
        {
            if (ByName.GetValueOrDefault(shader.Name) == shader)
                ByName.Remove(shader.Name);
        }
    }

    private static void ReadBuiltIn()
    {
        if (_hasBuiltIn)
            return;

        _hasBuiltIn = true;
        if (!Directory.Exists(GamePaths.Shaders))
            return;

        foreach (string file in Directory.EnumerateFiles(GamePaths.Shaders, "*.json").Order(StringComparer.Ordinal))
        {
            Shader shader = ShaderFile.Read(Path.GetFileName(file), File.ReadAllText(file), BuiltIn);
            ByName.Add(shader.Name, shader);
        }
    }
}
