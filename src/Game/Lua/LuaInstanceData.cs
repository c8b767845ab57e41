namespace Vantrel.Core;

/// <summary>A common script that a package brings as a bundle.</summary>
[StoredName("LuaCommonInstanceData")]
public sealed class LuaCommonInstanceData : RecordAsset, IHandleLoadedBundleInfo
{
    public FileAsset? script;
    private LoadedBundleInfo? _package;

    public void SetLoadedBundleInfo(LoadedBundleInfo info) => _package = info;
    public LoadedBundleInfo? GetLoadedBundleInfo() => _package;
}

/// <summary>A game mode that a package brings as a bundle.</summary>
[StoredName("LuaGameModeInstanceData")]
public sealed class LuaGameModeInstanceData : RecordAsset, IHandleLoadedBundleInfo
{
    public FileAsset? script;
    private LoadedBundleInfo? _package;

    public void SetLoadedBundleInfo(LoadedBundleInfo info) => _package = info;
    public LoadedBundleInfo? GetLoadedBundleInfo() => _package;
}
