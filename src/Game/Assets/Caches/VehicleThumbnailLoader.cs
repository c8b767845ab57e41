namespace Vantrel.Core.AssetSystem;

/// <summary>Finds the picture of a vehicle.</summary>
public static class VehicleThumbnailLoader
{
    /// <summary>Null if there is none. Otherwise the caller disposes of it when it is no longer shown.</summary>
    public static async Task<CacheLease<UiSprite>?> AsyncLoad(VehicleInfo vehicleInfo)
    {
        string key = vehicleInfo.GetLoadGUID();
        if (vehicleInfo.thumbnail is { } own)
            return ThumbnailCacheManager.Instance.Acquire(key, own);
        if (vehicleInfo.streamingThumnail.assetGUID.Length == 0)
            return null;

        return await ThumbnailCacheManager.Instance.AcquireAsync(key, () =>
            AssetSys.Scheduler!.LoadAssetAsync<Texture>($"{key}_thumbnail.sprite", new LoadOptions { RetentionOverride = Retention.Immediate }));
    }
}
