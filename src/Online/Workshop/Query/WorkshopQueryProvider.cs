using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Answers questions about the packages of the workshop. What fails is in the result; nothing is thrown. Main thread only.</summary>
public abstract class WorkshopQueryProvider
{
    private const int LibVersion = 2;

    /// <param name="page">Counts from 0.</param>
    public abstract Task<WorkshopQueryResult<WorkshopModPackagePage>> QueryPackagesAsync(int page, string? keyword);
    public abstract Task<WorkshopQueryResult<WorkshopDownloadInfo>> QueryDownloadUrlAsync(ModPackageFileMeta fileMeta);

    /// <summary>Of these builds, those that have newer ones, as the newer ones.</summary>
    public abstract Task<WorkshopQueryResult<List<ModPackageFileMeta>>> QueryUpgradesAsync(IReadOnlyList<ModPackageFileMeta> installed);
    public abstract Task<WorkshopQueryResult<List<string>>> QueryBlockedGuidsAsync();
    public abstract Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QueryFromMetasAsync(IReadOnlyList<ModPackageFileMeta> fileMetas);

    /// <summary>The packages that bring any of these things.</summary>
    public abstract Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QuerySharedContentAsync(IReadOnlyList<SharedContent> sharedContents);

    /// <summary>Who asks.</summary>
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
