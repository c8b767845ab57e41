namespace Vantrel.Core;

// Properties for lists, the garage and the battle set-up. The player's own rank, nation and era can replace those of the maker.
public partial class VehicleInfo
{
    private const int CostPerRank = 950;
    private const float CostShareOnline = 0.25f;
    private const string DefaultCookedRoot = "Assets/res/Cooked";

    private LoadedBundleInfo? _bundleInfo;

    /// <summary>False for vehicles and weapons that come with the game.</summary>
    [NotStored] public bool isExtraFile;

    /// <summary>Whether an assembly of this vehicle has exceeded the limits.</summary>
    [NotStored] internal bool isTooMuch;

    [NotForLua]
    public virtual void SetLoadedBundleInfo(LoadedBundleInfo info) => _bundleInfo = info;

    [NotForLua]
    public virtual LoadedBundleInfo? GetLoadedBundleInfo() => _bundleInfo;

    public virtual string GetDisplayName() =>
        GameDataManager.isSupervisedVersion && safeName.Length > 0
            ? safeName
            : LocalizedName.GetDisplayNameFromItems(localizedNames, defaultName.Length > 0 ? defaultName : GetVehicleName());

    public virtual string GetDescription() => GameDataManager.isSupervisedVersion ? "" : localizedDescription.GetDisplayName();

    public virtual string GetVehicleName() => vehicleName;

    /// <summary>Whether a search text matches one of the vehicle's names or its description. Soldiers and aircraft are also found by general words.</summary>
    [NotForLua]
    public bool IsFoundBy(string words) =>
        TextSearch.Finds(words, GetVehicleName(), GetDisplayName(), GetDescription())
        || type == Type.Army && TextSearch.Finds(words, LocalizationManager.Get("Army"), LocalizationManager.Get("ArmyNormalSensitivity"))
        || type == Type.Aviation && TextSearch.Finds(words, LocalizationManager.Get("Aviation"), LocalizationManager.Get("FighterNormalSensitivity"));

    /// <summary>Names the vehicle in bundles, profiles and messages.</summary>
    public virtual string GetLoadGUID() => assetGuid.Length > 0 ? assetGuid : GetVehicleName().ToLowerInvariant();

    /// <summary>
    /// Key of the player's choices for this vehicle: paint, skin, sight, ammunition, pin. Designs have a key of their own, since one may
    /// have the name of a vehicle of the game.
    /// </summary>
    public virtual string GetChoiceKey() => GetVehicleName();

    public virtual bool IsShownInList() => true;

    public virtual bool IsSupportModuleMode() => isModuleReady;

    /// <summary>The vehicle's rank. A rank that the player has set in the garage counts only offline.</summary>
    public virtual int GetRank() => VehicleInfoManager.Bound(GameDataManager.OfflineMode.Get() && GetOverrideConfigure() is { isRankOverride: true } own ? own.overrideRank : rank);

    /// <summary>
    /// The rank that other players see: the maker's, not one that this player has set in the garage. Designs have only their own rank.
    /// </summary>
    public int GetMakersRank() => GetOverrideConfigure() is { isRankOverride: true } ? VehicleInfoManager.Bound(rank) : GetRank();

    public virtual ESpawnPointType GetPreferSpawnPointType() => type == Type.Aviation ? ESpawnPointType.InAirport : preferSpawnPoint;

    [NotForLua]
    public virtual string GetModelBundleName() => $"{GetLoadGUID()}_pre.{AssetBundleManager.VehicleAbVariant}";

    public virtual int GetVehicleProduceYear() => GetOverrideConfigure() is { isEraOverride: true } own ? own.overrideEra : vehicleProduceYear;

    public virtual NationType GetNationType() => GetOverrideConfigure() is { isNationOverride: true } own ? own.overrideNation : nationType;

    /// <summary>The player's own rank, nation and era for this vehicle.</summary>
    public CommonData.VehicleOverrideConfigure? GetOverrideConfigure() =>
        CommonDataManager.IsValid ? CommonDataManager.Instance.GetVehicleOverride(GetLoadGUID()) : null;

    public int GetRepairCost(bool isMultiplayer)
    {
        if (extraRepairCost == FreeRepairs)
            return 0;

        int cost = Math.Max(0, extraRepairCost + GetRank() * CostPerRank);
        return isMultiplayer ? (int)MathF.Round(cost * CostShareOnline) : cost;
    }

    [NotForLua]
    public string GetCookedDirectory() => cookedDirectory.Length > 0 ? cookedDirectory : DefaultCookedRoot;

    [NotForLua]
    public string GetClientPrefabPath(EModelQuality modelQuality) =>
        $"{GetCookedDirectory()}/{GetLoadGUID()}{(modelQuality == EModelQuality.LowQuality ? "_lq" : "")}_pre.prefab";

    public uint GetVersion() => version;

    /// <summary>
    /// Whether the vehicle can be used on a map for these kinds of vehicles. Its <see cref="preferSpawnPoint"/> decides this, even for
    /// aircraft.
    /// </summary>
    public bool CanSpawnOnMap(IReadOnlyCollection<EMapSupportVehicleType> mapSupportTypes) => preferSpawnPoint switch
    {
        ESpawnPointType.OnGround => mapSupportTypes.Contains(EMapSupportVehicleType.Ground),
        ESpawnPointType.OnWater => mapSupportTypes.Contains(EMapSupportVehicleType.Ship),
        ESpawnPointType.InAirport or ESpawnPointType.InAir => mapSupportTypes.Contains(EMapSupportVehicleType.Aero),
        _ => true
    };

    /// <summary>Its tint in lists.</summary>
    public virtual Color GetColor() => new(1, 1, 1);

    /// <summary>Empty if no flag is found for its nation.</summary>
    public string GetFlagGuid() =>
        FlagManager.IsValid && FlagManager.Instance.TryGetFlagFromIso(GetNationType().ToString().ToLowerInvariant(), out Flag? flag) ? flag.guid : "";

    /// <summary>The flag of its nation in its year, or else the present one.</summary>
    public Texture? GetFlagIcon() =>
        FlagManager.Instance.TryGetFlagFromGuid(GetFlagGuid(), out Flag? flag) ? flag.GetIconFromYear(GetVehicleProduceYear()) : null;

    public string GetDisplayRank() => GetRank().ToRomanDisplay();
}
