using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Engine;

/// <summary>The assets of one bundle. They need no disposal: each lives as long as it is in use, with or without the bundle.</summary>
public sealed class Bundle
{
    // A model file holds several things, so a path may lead to a mesh and to a clip.
    private readonly Dictionary<string, List<EngineObject>> _assets = new(StringComparer.OrdinalIgnoreCase);

    internal Bundle(string name, string mainPath)
    {
        Name = name;
        MainPath = mainPath;
    }

    public string Name { get; }
    public string MainPath { get; }

    /// <summary>Paths of the assets. The contents of a model file have paths like <c>tank.glb/Turret</c> as well.</summary>
    public IReadOnlyCollection<string> Paths => _assets.Keys;

    /// <summary>The main asset. Null if it is of another kind, or could not be built.</summary>
    public T? Main<T>() where T : EngineObject => Find<T>(MainPath);

    public T? Find<T>(string path) where T : EngineObject => TryFind(path, typeof(T), out object? asset) ? (T)asset : null;

    internal bool TryFind(string path, Type kind, [NotNullWhen(true)] out object? asset)
    {
        asset = _assets.GetValueOrDefault(path)?.Find(kind.IsInstanceOfType);
        return asset is not null;
    }

    internal void Add(string path, EngineObject asset)
    {
        if (!_assets.TryGetValue(path, out List<EngineObject>? there))
            _assets.Add(path, there = []);
        there.Add(asset);
    }

    internal void Remove(string path, EngineObject asset) => _assets[path].Remove(asset);
}
