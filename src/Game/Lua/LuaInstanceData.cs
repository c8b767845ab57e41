namespace Vantrel.Core;

/// <summary>A common script that is stored in a package's bundle.</summary>
[StoredName("LuaCommonInstanceData")]
public sealed class LuaCommonInstanceData : RecordAsset, IHandleLoadedBundleInfo
{
    public FileAsset? script;
    private LoadedBundleInfo? _package;

    public void SetLoadedBundleInfo(LoadedBundleInfo info) => _package = info;
    public LoadedBundleInfo? GetLoadedBundleInfo() => _package;
}

/// <summary>A game mode that is stored in a package's bundle.</summary>
[StoredName("LuaGameModeInstanceData")]
public sealed class LuaGameModeInstanceData : RecordAsset, IHandleLoadedBundleInfo
{
    public FileAsset? script;
    private LoadedBundleInfo? _package;

    public void SetLoadedBundleInfo(LoadedBundleInfo info) => _package = info;
    public LoadedBundleInfo? GetLoadedBundleInfo() => _package;
}
