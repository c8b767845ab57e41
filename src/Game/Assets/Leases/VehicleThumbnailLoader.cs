using Vantrel.Core.Delegate;

namespace Vantrel.Core.AssetSystem;

/// <summary>Finds a vehicle's thumbnail: embedded in its entry, in a separate file, in a separate bundle or, for crew members, their portrait.</summary>
public static class VehicleThumbnailLoader
{
    /// <summary>Loads the thumbnail; null if there is none, or it cannot be loaded. The caller disposes of the lease when the thumbnail is no longer shown.</summary>
    public static async Task<CacheLease<UiSprite>?> AsyncLoad(VehicleInfo? vehicleInfo)
    {
        try
        {
            if (vehicleInfo?.thumbnail is { } own)
                return ThumbnailCacheManager.Instance.Acquire(vehicleInfo.GetLoadGUID(), own);

            // Soldiers who are crew members of a package have no thumbnail, so use their portrait.
            if (vehicleInfo is FPS.SoliderInfo soldier && !SimpleResourceManager.Instance.TryGetAssetPath(BundleOf(soldier), out _) && CrewManager.Instance.CrewOf(soldier) is { } crew)
                return await CrewManager.Instance.AsyncLoadBasicAvatar(crew) is { } face ? ThumbnailCacheManager.Instance.Acquire(vehicleInfo.GetLoadGUID(), face) : null;
            return vehicleInfo switch
            {
                { streamingThumnail.assetGUID.Length: > 0 } or FPS.SoliderInfo => await LoadFromStreamingBundleAsync(vehicleInfo),
                YamlDIYVehicleInfo design => await LoadFromFileAsync(design, DIYFileUtil.FindThumbnail(design.GetDefinedName())),
                DIYVehicleInfo { picture: { Length: > 0 } picture } => await ThumbnailCacheManager.Instance.AcquireAsync(vehicleInfo.GetLoadGUID(), () => picture),
                BinaryDIYVehicleInfo design => await LoadFromFileAsync(design, design.thumbnailFile),
                _ => null
            };
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.Error("Failed to load vehicle thumbnail:", e);
            return null;
        }
    }

    /// <summary>Loads a thumbnail for a script, which need not dispose of it: it stays until the script or the map ends.</summary>
    public static void Load(VehicleInfo vehicleInfo, OnVehicleThumbnailLoadedDelegate? onLoaded)
    {
        LuaOwner? owner = LuaOwner.Current;
        Call().Forget($"The picture of {vehicleInfo.GetVehicleName()}");

        async Task Call()
        {
            CacheLease<UiSprite>? picture = await AsyncLoad(vehicleInfo);
            if (picture is not null)
                owner?.Track(picture, picture.Dispose);
            onLoaded?.Invoke(picture?.Data);
        }
    }

    /// <summary>The thumbnail from the cache or from a PNG or JPEG file. Null if neither has one.</summary>
    public static Task<CacheLease<UiSprite>?> LoadFromFileAsync(VehicleInfo vehicleInfo, FileInfo? thumbnailFile) =>
        ThumbnailCacheManager.Instance.AcquireAsync(vehicleInfo.GetLoadGUID(), thumbnailFile);

    private static string BundleOf(VehicleInfo vehicle) => $"{vehicle.GetLoadGUID()}_thumbnail.sprite";

    private static Task<CacheLease<UiSprite>?> LoadFromStreamingBundleAsync(VehicleInfo vehicleInfo)
    {
        // Use the extracted file only if the entry refers to it: it may be left from an older version of the package.
        string key = vehicleInfo.GetLoadGUID();
        if (vehicleInfo.streamingThumnail.assetGUID == key + VehicleInfoProtoCacheCodec.ExtractedSuffix &&
            ExtractedThumbnailPaths.GetPathForLoadGuid(key) is { } path && File.Exists(path))
            return LoadFromFileAsync(vehicleInfo, new FileInfo(path));

        return ThumbnailCacheManager.Instance.AcquireAsync(key, () =>
            AssetSys.LoadAsync<Texture>(BundleOf(vehicleInfo), new LoadOptions { RetentionOverride = Retention.Immediate }));
    }
}
