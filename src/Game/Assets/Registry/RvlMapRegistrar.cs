/*
 * Passes files to RvlResourceManager and keeps the resulting map data by file key, so that
 * Unregister can remove that same map from MapDataManager.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>Registers maps that consist of a single scene file.</summary>
public sealed class RvlMapRegistrar : FileOnlyRegistrar
{
    internal const string Pattern = "*.rfl";

    private readonly Dictionary<string, RvlMapData> _maps = [];

    public override string FilePattern => Pattern;
    public override string DisplayKey => "MapsRes";

    protected override void Register(RegistrarContext context)
    {
        // A file that fails a test or yields null leaves no entry, so Unregister later does
        // nothing for it.
        if (RvlResourceManager.IsSupport && context.File is DirectoryPackageFile && RvlResourceManager.Instance.AddFileInfo(new FileInfo(context.File.GetReadPath())) is { } map)
            _maps[context.FileKey] = map;
    }

    protected override void Unregister(RegistrarContext context)
    {
        if (_maps.Remove(context.FileKey, out RvlMapData? map))
            MapDataManager.Instance.RemovePersistentMapData(map);
    }
}
