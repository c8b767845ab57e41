using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Additional data about packages from the HTTP server: covers, ratings, and details for each package's page.</summary>
public static class WorkshopPackDetailApi
{
    private static string CurrentPlatformWire => LobbyExtension.AssetTargets[0].ToWireString();

    public static Task<WorkshopQueryResult<ModpackDetail>> GetDetailAsync(string guid) => WorkshopBackendApi.GetJsonAsync<ModpackDetail>(
        $"{WebPaths.At(WebPaths.PackageDetail, guid)}?lang={LocalizationManager.GetBcp47()}&platform={CurrentPlatformWire}");

    /// <summary>Covers, tags and ratings for a page of packages. Null if the request fails; the log has the reason.</summary>
    public static async Task<ShowcaseBatchResponse?> ShowcasesBatchAsync(List<string> guids, string lang)
    {
        WorkshopQueryResult<ShowcaseBatchResponse> reply =
            await WorkshopBackendApi.PostJsonAsync<ShowcaseBatchResponse>(WebPaths.PackageShowcases, new ShowcaseBatchRequest { guids = guids, lang = lang });
        if (reply.Ok)
            return reply.Value;

        GameLog.Error(LogModule.Network, $"[WorkshopHttpApi] showcases-batch failed: {reply.Error}");
        return null;
    }

    /// <summary>The newest version for each system, sorted by the system's identifier.</summary>
    public static List<ModpackDetailVersion> LatestPerPlatform(List<ModpackDetailVersion> versions) =>
    [
        .. versions.Where(static version => !string.IsNullOrEmpty(version?.platform)).GroupBy(static version => version.platform)
            .Select(static same => same.MaxBy(static version => version.version)!).OrderBy(static version => version.platform, StringComparer.Ordinal)
    ];

    /// <summary>The system's name for players. Packages for one desktop system also work on the other.</summary>
    public static string PlatformDisplayName(string wire) => LobbyExtension.FromWire<Platform>(wire) switch
    {
        Platform.PlatformWin64 => "Windows, Linux",
        Platform.PlatformAndroid => "Android",
        Platform.PlatformIos => "iOS",
        _ => wire
    };
}
