namespace Vantrel.Core.AssetSystem;

/// <summary>A map as a package holds it.</summary>
public sealed class UserMapPackage
{
    public DIYMapUserDefined? userDefine;
}

public sealed class UserMapPackageRegistrar : JsonFileRegistrar<UserMapPackage>
{
    private readonly Dictionary<IPackageFile, DIYMapUserDefined> _designs = [];

    public override string FilePattern => "*.usermap";
    public override string DisplayKey => "UserMapsRes";

    public override void OnFileRemoved(RegistrarContext context)
    {
        if (_designs.Remove(context.File, out DIYMapUserDefined? design))
            MapDataManager.Instance.RemovePackedDIYMap(design);
    }

    protected override void OnRecordLoaded(RegistrarContext context, UserMapPackage record)
    {
        if (record.userDefine is not { } design)
            return;

        if (MapDesignCheck.FindFault(design) is { } fault)
        {
            ResourceLog.Error($"[AssetSystem] The map {context.File.Name} cannot be built: {fault}");
            return;
        }

        _designs[context.File] = design;
        MapDataManager.Instance.AddPackedDIYMap(design);
    }
}
