namespace Vantrel.Core.AssetSystem;

/// <summary>Which bundles of a package need which others of it, as its <c>package.json</c> says.</summary>
public sealed class DependencyGraph
{
    private readonly Dictionary<string, string[]> _needs = new(StringComparer.OrdinalIgnoreCase);

    public DependencyGraph(IEnumerable<ModFileManifest> manifests)
    {
        foreach (ModFileManifest manifest in manifests)
        {
            if (manifest.n.Length > 0)
                _needs[manifest.n] = manifest.d;
        }

        var open = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        var done = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        foreach (string bundle in _needs.Keys.ToArray())
            CutCircles(bundle, open, done);
    }

    /// <summary>Names of the bundles that have to be loaded first.</summary>
    public IReadOnlyList<string> GetAllDependencies(string bundleName) => _needs.GetValueOrDefault(bundleName) ?? [];

    /// <summary>Bundles that wait for each other would never be loaded, so a need that leads back is forgotten.</summary>
    private void CutCircles(string bundle, HashSet<string> open, HashSet<string> done)
    {
        if (done.Contains(bundle) || !_needs.TryGetValue(bundle, out string[]? needs))
            return;

        open.Add(bundle);
        _needs[bundle] = needs = [.. needs.Where(need => !open.Contains(need))];
        foreach (string need in needs)
            CutCircles(need, open, done);
        open.Remove(bundle);
        done.Add(bundle);
    }
}
