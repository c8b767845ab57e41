namespace Vantrel.Core.AssetSystem;

/// <summary>A map as a package holds it.</summary>
public sealed class UserMapPackage
{
    public DIYMapUserDefined? userDefine;
}

public sealed class UserMapPackageRegistrar : JsonFileRegistrar<UserMapPackage>
{
    public override string FilePattern => "*.usermap";
    public override string DisplayKey => "UserMapsRes";

    protected override void OnRecordLoaded(RegistrarContext context, UserMapPackage record)
    {
        if (record.userDefine is not { } design)
            return;

        if (MapDesignCheck.FindFault(design) is { } fault)
            ResourceLog.Error($"[AssetSystem] The map {context.File.Name} cannot be built: {fault}");
        else
            MapDataManager.Instance.AddPersistentDIYMap(design);
    }
}
