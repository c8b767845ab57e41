/*
 * Hands the info of a loaded bundle on to the package's parts, so that each of them can report the
 * bundle it belongs to.
 */
namespace Vantrel.Core.Data;

/// <summary>Parts that a package brings, as one file.</summary>
[StoredName("DIYDataBuildAssemble")]
public sealed class DIYDataBuildAssemble : ToolBarScriptableObject, IHandleLoadedBundleInfo
{
    public string buildGuid = "";
    public List<DIYBaseData?> buildMap = [];
    public AssetProp packFolder = new();

    private LoadedBundleInfo? _bundleInfo;

    public void SetLoadedBundleInfo(LoadedBundleInfo info)
    {
        _bundleInfo = info;
        for (int i = 0; i < buildMap.Count; i++)
        {
            // A null entry is logged with its index and skipped, so the parts after it still get
            // their info.
            if (buildMap[i] is { } part)
                part.SetLoadedBundleInfo(info);
            else
                GameLog.Error(LogModule.DIY, $"Failed to load bundle at {i} for DIYDataBuildAssemble with guid {buildGuid}");
        }
    }

    public LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;
}
