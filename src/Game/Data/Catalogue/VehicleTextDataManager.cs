namespace Vantrel.Core;

/// <summary>Loads the numbers of vehicles when they are needed, and keeps one copy of each until the next map.</summary>
public static class VehicleTextDataManager
{
    private static readonly Dictionary<VehicleInfo, VehicleTextData> Loaded = [];

    /// <summary>Null if they cannot be found; the log says why.</summary>
    public static async Task<VehicleTextData?> AsyncLoadCommonVehicleTextData(VehicleInfo vehicleInfo)
    {
        if (Loaded.TryGetValue(vehicleInfo, out VehicleTextData? known))
            return known;

        // The record outlives its bundle.
        var options = new LoadOptions { Priority = LoadPriority.Low, RetentionOverride = Retention.Immediate };
        using IAssetHandle<VehicleTextData>? handle =
            await AssetSys.Scheduler!.LoadAssetAsync<VehicleTextData>($"{vehicleInfo.GetLoadGUID()}.data", options);
        if (handle is not null)
            Loaded.TryAdd(vehicleInfo, handle.Asset);
        return handle?.Asset;
    }

    public static void LoadCommonVehicleTextData(VehicleInfo vehicleInfo, Action<VehicleTextData?>? callback)
    {
        Load().Forget($"Loading the numbers of {vehicleInfo.GetVehicleName()}");

        async Task Load()
        {
            VehicleTextData? data = await AsyncLoadCommonVehicleTextData(vehicleInfo);
            callback?.Invoke(data);
        }
    }

    /// <summary>The shells of all guns, one after the other. A shell of two guns comes twice.</summary>
    public static async Task<List<BulletData>> LoadVehicleBulletList(VehicleInfo vehicleInfo) =>
        vehicleInfo.type == VehicleInfo.Type.Ground && await AsyncLoadCommonVehicleTextData(vehicleInfo) is { } data
            ? [.. data.Guns.SelectMany(gun => gun.GetTankFireParam().bulletData)]
            : [];

    /// <summary>Another map comes: its vehicles load anew.</summary>
    public static void ClearAssets() => Loaded.Clear();
}
