namespace Vantrel.Engine;

/// <summary>
/// Loads scenes and templates from the files of a folder: <c>Boot</c> is <c>Boot.node.json</c>. Files refer to each other by their paths
/// from the folder.
/// </summary>
public sealed class SceneFolder(string folder) : IReferenceResolver
{
    private const string Ending = ".node.json";

    private readonly Dictionary<string, SceneObject> _templates = [];
    private readonly HashSet<string> _building = [];

    /// <summary>Reads a file; null if there is none. Any thread may call it.</summary>
    public SceneFile? Read(string name)
    {
        if (!BundleFile.IsSafePath(name))
            throw new BadDataException($"'{name}' is no name of a scene");

        string path = Path.Combine(folder, name + Ending);
        return File.Exists(path) ? SceneFile.Parse(File.ReadAllBytes(path), name + Ending) : null;
    }

    /// <summary>Each template is built once.</summary>
    public object Find(string reference, Type kind)
    {
        if (kind == typeof(SceneObject) && _templates.TryGetValue(reference, out SceneObject? known))
            return known;
        if (kind != typeof(SceneObject) || Read(reference) is not { } file)
            throw new BadDataException($"the {kind.Name} '{reference}' is not in {folder}");
        if (!_building.Add(reference))
            throw new BadDataException($"'{reference}' uses itself");

        try
        {
            return _templates[reference] = file.Build(this);
        }
        finally
        {
            _building.Remove(reference);
        }
    }
}
