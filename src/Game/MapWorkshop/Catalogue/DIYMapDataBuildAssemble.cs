/*
 * Hands the bundle info of a package to the items it lists, so that each can later report which
 * bundle it came from.
 */
namespace Vantrel.Core.Data;

/// <summary>The map items that a package brings, as one file.</summary>
[StoredName("DIYMapDataBuildAssemble")]
public sealed class DIYMapDataBuildAssemble : ToolBarScriptableObject, IHandleLoadedBundleInfo
{
    public string buildGuid = "";
    public List<DIYMapBaseData?> buildMap = [];
    public List<AssetProp> packFolders = [];

    private LoadedBundleInfo? _bundleInfo;

    public void SetLoadedBundleInfo(LoadedBundleInfo info)
    {
        _bundleInfo = info;
        for (int i = 0; i < buildMap.Count; i++)
        {
            // An empty entry is logged by its zero-based index and skipped, so the items after it
            // still get their info.
            if (buildMap[i] is { } item)
                item.SetLoadedBundleInfo(info);
            else
                GameLog.Error(LogModule.DIY, $"Failed to load bundle at {i} for DIYDataBuildAssemble with guid {buildGuid}");
        }
    }

    /// <summary>
    /// Null until SetLoadedBundleInfo has been called.
    /// </summary>
    public LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;
}
