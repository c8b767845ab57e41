/*
 * Turns a valid map design from a package into a DIYMapData registered with MapDataManager, and
 * takes it out again when its file is removed; _maps links the two steps by file.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>A player-built map in a package.</summary>
public sealed class UserMapPackage
{
    public DIYMapUserDefined? userDefine;
}

public sealed class UserMapPackageRegistrar : JsonFileRegistrar<UserMapPackage>
{
    private readonly Dictionary<IPackageFile, DIYMapData> _maps = [];

    public override string FilePattern => "*.usermap";
    public override string DisplayKey => "UserMapsRes";

    public override void OnFileRemoved(RegistrarContext context)
    {
        // Finds nothing for a file whose record had no design or was refused, since neither gets
        // as far as _maps.
        if (_maps.Remove(context.File, out DIYMapData? map))
            MapDataManager.Instance.RemovePackedDIYMap(map);
    }

    protected override void OnRecordLoaded(RegistrarContext context, UserMapPackage record)
    {
        if (record.userDefine is not { } design)
            return;

        if (MapDesignValidator.FindFault(design) is { } fault)
        {
            ResourceLog.Error($"[AssetSystem] The map {context.File.Name} cannot be built: {fault}");
            context.Refuse(this, fault);
            return;
        }

        // Keeps the very instance that is registered below, because OnFileRemoved must hand it
        // back to MapDataManager.
        DIYMapData map = _maps[context.File] = new DIYMapData { Name = design.definedName, userDefined = design };
        context.ApplyBundleInfoTo(map);
        MapDataManager.Instance.AddPackedDIYMap(map);
    }
}
