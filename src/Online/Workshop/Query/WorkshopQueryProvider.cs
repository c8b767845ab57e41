using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Queries about packages of the workshop. Errors are returned in the result, never thrown. Main thread only.</summary>
public abstract class WorkshopQueryProvider
{
    private const int LibVersion = 2;

    /// <param name="page">Counts from 0.</param>
    public abstract Task<WorkshopQueryResult<WorkshopModPackagePage>> QueryPackagesAsync(int page, string? keyword);
    public abstract Task<WorkshopQueryResult<WorkshopDownloadInfo>> QueryDownloadUrlAsync(ModPackageFileMeta fileMeta);

    /// <summary>Finds newer versions of the given builds.</summary>
    public abstract Task<WorkshopQueryResult<List<ModPackageFileMeta>>> QueryUpgradesAsync(IReadOnlyList<ModPackageFileMeta> installed);
    public abstract Task<WorkshopQueryResult<List<string>>> QueryBlockedGuidsAsync();
    public abstract Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QueryFromMetasAsync(IReadOnlyList<ModPackageFileMeta> fileMetas);

    /// <summary>Finds the packages that contain any of the given content.</summary>
    public abstract Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QuerySharedContentAsync(IReadOnlyList<SharedContent> sharedContents);

    /// <summary>Describes this client.</summary>
    public static ClientMeta BuildClientMeta() => new()
    {
        ClientLang = LocalizationManager.lang,
        Platform = LobbyExtension.AssetTargets[0],
        ClientVersion = GameDataManager.clientType == EClientType.Definition ? ClientVersion.ClientVersionDefinition : ClientVersion.ClientVersionCommon,
        RenderPipline = GameDataManager.isRPN ? RenderPipline.RenderPiplineRpn : RenderPipline.RenderPiplineGlnx,
        LibVersion = LibVersion,
        EngineVersion = EngineVersion.EngineVersionQuelt6
    };
}
