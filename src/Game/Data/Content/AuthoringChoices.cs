namespace Vantrel.Core;

/// <summary>The options of drop-down fields in authoring tools. In the game they are empty.</summary>
public static class CustomValuePop
{
    private static List<string>? _spawnNames;

    /// <summary>Returns the same list at each call, until the names are cleaned.</summary>
    public static List<string> GetSpawnNames() => _spawnNames ??= [];
    public static List<string> GetCustomShaderGuid() => [];
    public static List<string> GetAssetDataBasePath(Type type) => [];
    public static List<Type> GetTypeDropdown(Type type) => [];

    public static void CleanCachedSpawnNames()
    {
        _spawnNames = null;
        GameLog.Info(LogModule.System, "Clean Cached SpawnNames");
    }
}

/// <inheritdoc cref="CustomValuePop"/>
public static class VehicleInfoValueProp
{
    private static List<string>? _names;

    public static List<string> GetVehicleNames() => _names ??= [];

    public static void CleanCachedNames()
    {
        _names = null;
        GameLog.Info(LogModule.Vehicle, "Clean Cached Vehicle Names");
    }
}

/// <inheritdoc cref="CustomValuePop"/>
public static class DIYCommonTagValueProp
{
    private static List<string>? _tags;

    public static List<string> GetTags() => _tags ??= [];
    public static void CleanCachedTags() => _tags = null;
}

/// <summary>The name of a pooled effect.</summary>
public sealed class VFXValuePop
{
    public string vfxName = "";

    public string Get() => vfxName;
}
