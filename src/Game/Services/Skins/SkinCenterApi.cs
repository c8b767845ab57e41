namespace Vantrel.Core;

public readonly record struct SkinPackListResult(SkinPackListContent? Content, string? Error)
{
    public bool IsSuccess => Content is not null;
}

public readonly record struct SkinPackInstallResult(bool IsSuccess, string? Error);

/// <summary>The skins that players of this server share.</summary>
public static class SkinCenterApi
{
    private const int PageSize = 18;
    private static readonly string[] Pictures = [".png", ".jpg", ".jpeg", ".tga"];

    public static string? BuildResourceUrl(string? resourceId) => AccountManager.FileUrl(resourceId);

    /// <param name="page">Counts from 1.</param>
    public static async Task<SkinPackListResult> ListPacksAsync(string? keyword, string? vehicleGuid, int page)
    {
        string query = $"page={Math.Max(1, page)}&limit={PageSize}";
        if (!string.IsNullOrWhiteSpace(keyword))
            query += $"&keyword={Uri.EscapeDataString(keyword.Trim())}";
        if (!string.IsNullOrEmpty(vehicleGuid))
            query += $"&vehicleGuid={Uri.EscapeDataString(vehicleGuid)}";

        string? text = await AccountManager.Instance.GetRawAsync($"{AccountManager.backendUrl}/{WebPaths.SkinPacks}?{query}", isSigned: false);
        if (string.IsNullOrEmpty(text))
            return new SkinPackListResult(null, "request_failed");

        try
        {
            ServerResponse<SkinPackListContent>? reply = WebJson.Read<ServerResponse<SkinPackListContent>>(text);
            if (reply is not { state: true, content: { } content })
                return new SkinPackListResult(null, reply?.message ?? "request_failed");

            // A server that sends more than a page could stop the game: 20,000 cards take gigabytes.
            content.packs = [.. content.packs.Take(PageSize)];
            return new SkinPackListResult(content, null);
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.Network, $"Skin center list parse failed: {e.Message}");
            return new SkinPackListResult(null, "invalid_response");
        }
    }

    /// <summary>Downloads a skin and installs it as a package, in place of its old version. If the archive is refused, the old version stays.</summary>
    /// <param name="onProgress">Gets the fraction that has arrived, once a frame.</param>
    public static async Task<SkinPackInstallResult> DownloadAndInstallAsync(SkinPackSummary? pack, Action<float>? onProgress, CancellationToken cancellation)
    {
        if (pack is not { id.Length: > 0, modpackResourceId.Length: > 0 })
            return new SkinPackInstallResult(false, "invalid_pack");

        string id = string.Concat(pack.id.Where(char.IsLetterOrDigit));
        if (id.Length == 0)
            return new SkinPackInstallResult(false, "invalid_pack_id");

        string name = $"Universal_SkinCenter_{id}", folder = Path.Combine(ResourceConsts.GetModDir().FullName, name);
        string archive = Path.Combine(ResourceConsts.GetModDir().CreateSubdirectory(ResourceConsts.INSTALLS_DIR).FullName, $"{name}.download");
        try
        {
            Forget(archive);   // a part of an interrupted download may be of an older version, and there is no hash to tell
            if (BuildResourceUrl(pack.modpackResourceId) is not { } url || !await DownloadAsync(url, archive, onProgress, cancellation))
            {
                GameLog.Error(LogModule.Network, $"Skin center download failed for {pack.id}");
                return new SkinPackInstallResult(false, "request_failed");
            }

            string path = await Work.Run(() => Unpack(archive, folder, SkinCenterInstalledMetadata.FromPack(pack)));
            await AssetBundleManager.InstallExtractedPackageAsync(new DirectoryInfo(folder), cancellation);
            SkinSchema skin = RecordJson.Read<SkinSchema>(File.ReadAllText(Path.Combine(path, SkinSchema.FileName)))!;
            VehicleCustomTextureManager.Instance.RegisterSkin(skin, path);
            Replace(Path.Combine(ResourceConsts.GetModDir().FullName, ResourceConsts.SKIN_CENTER_DIR, id), path);
            return new SkinPackInstallResult(true, null);
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"Skin center install failed for {pack.id}: {e.Message}");
            return new SkinPackInstallResult(false, e.Message);
        }
        finally
        {
            Forget(archive);
        }
    }

    /// <summary>
    /// Removes the folder in which an earlier version of the game kept the skin, where the mod hub does not look. Vehicles that use the skin
    /// get it from its new path.
    /// </summary>
    private static void Replace(string earlier, string path)
    {
        if (!Directory.Exists(earlier))
            return;

        foreach (CommonData.LocalCustomTexture choice in CommonDataManager.Instance.GetLocalCustomTextures().Where(choice => VehicleCustomTextureManager.IsPathInside(choice.folderName, earlier)))
            choice.folderName = path;
        CommonDataManager.Instance.SaveStorage();
        FolderReplacement.PutAway(earlier, earlier);
        VehicleCustomTextureManager.Instance.ForgetDeletedSkins();
    }

    private static void Forget(string archive)
    {
        RetryingFile.Delete(archive);
        RetryingFile.Delete(archive + FileDownloader.SidecarExtension);
    }

    private static async Task<bool> DownloadAsync(string url, string archive, Action<float>? onProgress, CancellationToken cancellation)
    {
        using var downloader = new FileDownloader(CommonDataManager.GetHttpHandler());
        Task<DownloadResult> download = downloader.DownloadSegmentedAsync([url], archive, default, externalToken: cancellation);
        while (!download.IsCompleted)
        {
            onProgress?.Invoke(downloader.Progress);
            await Frame.Next();
        }

        DownloadResult result = await download;
        cancellation.ThrowIfCancellationRequested();
        return result == DownloadResult.Succeed;
    }

    /// <summary>Returns the folder with the skin's description. Throws if the archive contains anything but a skin.</summary>
    private static string Unpack(string archive, string target, SkinCenterInstalledMetadata origin)
    {
        var folder = new FolderReplacement(target);
        try
        {
            folder.Prepare();
            ZipFolder.Unpack(archive, folder.Fresh, static (name, fault) => throw new BadDataException($"'{name}' {fault}"));
            string[] files = Directory.GetFiles(folder.Fresh, "*", SearchOption.AllDirectories);
            string schema = Array.Find(files, static file => Path.GetFileName(file) == SkinSchema.FileName) ?? throw new BadDataException("skin_schema_missing");
            if (RecordJson.Read<SkinSchema>(File.ReadAllText(schema)) is not { vehicleName.Length: > 0, skinName.Length: > 0 } skin)
                throw new BadDataException("it does not say for which vehicle it is");
            if (files.Select(static file => Path.GetFileName(file)).FirstOrDefault(name => !BelongsToSkin(name, skin)) is { } stranger)
                throw new BadDataException($"'{stranger}' does not belong to a skin");

            string path = Path.GetDirectoryName(schema)!;
            File.WriteAllText(Path.Combine(path, SkinCenterInstalledMetadata.FileName), WebJson.Write(origin));
            folder.Swap(then: static () => { });
            return Path.GetFullPath(Path.Combine(target, Path.GetRelativePath(folder.Fresh, path)));
        }
        finally
        {
            folder.CleanUp();
        }
    }

    /// <summary>Whether a skin may contain this file. A file without an extension must be one of the textures that the skin lists.</summary>
    private static bool BelongsToSkin(string name, SkinSchema skin) =>
        name is ModPackageInfo.FileName or SkinSchema.FileName || Pictures.Contains(Path.GetExtension(name), StringComparer.OrdinalIgnoreCase)
        || !Path.HasExtension(name) && (skin.textures ?? []).Any(texture => texture?.textureName == name);
}
