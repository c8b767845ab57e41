namespace Vantrel.Core;

/// <summary>Loads the text data of vehicles on demand, and keeps one copy of each until the next map.</summary>
public static class VehicleTextDataManager
{
    private static readonly Dictionary<VehicleInfo, RecordAsset> Loaded = [];

    /// <summary>Loads the text data of a vehicle. Null if that fails.</summary>
    public static Task<VehicleTextData?> AsyncLoadCommonVehicleTextData(VehicleInfo vehicleInfo) => LoadAsync<VehicleTextData>(vehicleInfo);

    /// <inheritdoc cref="AsyncLoadCommonVehicleTextData"/>
    public static Task<FlightTextData?> AsyncLoadCommonFlightTextData(VehicleInfo vehicleInfo) => LoadAsync<FlightTextData>(vehicleInfo);

    public static void LoadCommonVehicleTextData(VehicleInfo vehicleInfo, Action<VehicleTextData?>? callback)
    {
        Load().Forget($"Loading the numbers of {vehicleInfo.GetVehicleName()}");

        async Task Load()
        {
            VehicleTextData? data = await AsyncLoadCommonVehicleTextData(vehicleInfo);
            callback?.Invoke(data);
        }
    }

    /// <summary>The ammunition of a vehicle's weapons, one after the other. A shell that two weapons have is listed twice.</summary>
    public static async Task<List<BulletData>> LoadVehicleBulletList(VehicleInfo vehicleInfo) => vehicleInfo switch
    {
        AbstractDIYVehicleInfo design => [.. (await AmmunitionUtil.GetCustomGuns(design)).SelectMany(static gun => gun.bulletData)],
        { type: VehicleInfo.Type.Ground } => [.. (await AsyncLoadCommonVehicleTextData(vehicleInfo))?.Guns.SelectMany(gun => gun.GetTankFireParam().bulletData) ?? []],
        { type: VehicleInfo.Type.Aviation } => [.. (await AsyncLoadCommonFlightTextData(vehicleInfo))?.Bullets ?? []],
        _ => []
    };

    /// <summary>Forgets all loaded data. It is loaded anew when it is needed.</summary>
    public static void ClearAssets() => Loaded.Clear();

    private static async Task<T?> LoadAsync<T>(VehicleInfo vehicleInfo) where T : RecordAsset
    {
        if (Loaded.GetValueOrDefault(vehicleInfo) is T known)
            return known;

        // Release the bundle at once: the record outlives it.
        var options = new LoadOptions { Priority = LoadPriority.Low, RetentionOverride = Retention.Immediate };
        using IAssetHandle<T>? handle = await AssetSys.Scheduler!.LoadAssetAsync<T>($"{vehicleInfo.GetLoadGUID()}.data", options);
        if (handle is not null)
            Loaded.TryAdd(vehicleInfo, handle.Asset);
        return handle?.Asset;
    }
}
