using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// A scene or template file (*.node.json), read but not yet built. Reading may happen on any thread, building belongs to
/// the scene's own.
/// </summary>
public sealed class SceneFile
{
    private readonly JsonElement _root;

    private SceneFile(string name, JsonElement root)
    {
        Name = name;
        _root = root;
    }

    /// <summary>Name of the file in messages.</summary>
    public string Name { get; }

    public static SceneFile Parse(ReadOnlyMemory<byte> json, string name)
    {
        try
        {
            using JsonDocument document = RecordJson.Parse(json);
            return new SceneFile(name, document.RootElement.Clone());
        }
        catch (BadDataException e)
        {
            throw new BadDataException($"{name}: {e.Message}", e);
        }
    }

    /// <summary>
    /// Makes the tree as a template. A field, component or part that does not fit is reported and left out, since a map with
    /// one wrong lamp is still a map.
    /// </summary>
    /// <param name="assets">Finds what the file refers to outside itself: meshes, materials, other templates.</param>
    /// <param name="report">Gets one message for each problem; without it they go to the log.</param>
    public SceneObject Build(IReferenceResolver? assets = null, Action<string>? report = null) =>
        new SceneBuilder(Name, assets, report ?? (static problem => EngineLog.Error(problem))).Build(_root);
}
