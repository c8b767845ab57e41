using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// Builds the assets that refer to others: materials, records and trees. One that cannot be built is reported and missing; the rest of the
/// bundle works all the same.
/// </summary>
internal sealed class BundleLinker(Bundle bundle, Func<string, Bundle?>? others) : IReferenceResolver
{
    private readonly Dictionary<string, Action> _waiting = new(StringComparer.OrdinalIgnoreCase);

    public void Add(string path, SceneFile tree) => _waiting.Add(path, () => bundle.Add(path, tree.Build(this)));

    public void Add(string path, JsonElement json) => _waiting.Add(path, path.EndsWith(".mat.json", StringComparison.OrdinalIgnoreCase)
        ? () => bundle.Add(path, MaterialFile.Read(AssetReader.NameOf(path), json, new LenientResolver(this, path)))
        : () => AddRecord(path, json));

    public Bundle Finish()
    {
        foreach (string path in _waiting.Keys.ToArray())
            Make(path);
        return bundle;
    }

    public object Find(string reference, Type kind)
    {
        // A reference without a path means the main asset; one without a bundle, an asset of this bundle.
        int hash = reference.IndexOf('#');
        string owner = hash < 0 ? reference : reference[..hash], path = hash < 0 ? "" : reference[(hash + 1)..];
        Bundle from = (owner.Length == 0 ? bundle : others?.Invoke(owner)) ??
            throw new BadDataException($"the bundle '{owner}' has not been loaded. Is a package missing, or is the bundle not listed as needed?");
        if (path.Length == 0)
            path = from.MainPath;
        if (from == bundle)
            Make(path);
        return from.TryFind(path, kind, out object? asset) ? asset : throw new BadDataException($"{from.Name} holds no {kind.Name} '{path}'");
    }

    private void Make(string path)
    {
        // Remove the asset from the list first. One that refers to itself then finds nothing, or its unfinished self, instead of looping
        // for ever.
        if (!_waiting.Remove(path, out Action? make))
            return;

        try
        {
            make();
        }
        catch (BadDataException e)
        {
            Report(path, e);
        }
    }

    private void Report(string path, BadDataException problem) => EngineLog.Error($"{bundle.Name}, {path}: {problem.Message}", problem);

    private void AddRecord(string path, JsonElement json)
    {
        var record = (RecordAsset)new RecordConverter(typeof(RecordAsset)).Create(json);
        record.Name = AssetReader.NameOf(path);

        // Add the record before it is filled, since records may refer to each other in a circle.
        bundle.Add(path, record);
        try
        {
            RecordJson.Fill(record, json, new LenientResolver(this, path));
        }
        catch (BadDataException)
        {
            // Remove the unfinished record: half a vehicle is worse than none.
            bundle.Remove(path, record);
            throw;
        }
    }

    /// <summary>Reports what is missing and goes on without it: a tank without its camouflage still drives.</summary>
    private sealed class LenientResolver(BundleLinker linker, string path) : IReferenceResolver
    {
        public object? Find(string reference, Type kind)
        {
            try
            {
                return linker.Find(reference, kind);
            }
            catch (BadDataException e)
            {
                linker.Report(path, e);
                return null;
            }
        }
    }
}
