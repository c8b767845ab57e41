using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>The catalogue of all vehicles. In an online battle, the room's vehicles replace it.</summary>
public sealed partial class VehicleInfoManager : IManager<VehicleInfoManager>
{
    /// <summary>The lowest and the highest tier of vehicles, and the default range of tiers for a battle.</summary>
    public const int MinRank = 1;
    public const int MaxRank = 20;
    public const int DefaultMinRank = 5;
    public const int DefaultMaxRank = 7;

    /// <summary>The difference between the bots' tiers and the player's: its default range, and its limit.</summary>
    public const int DefaultBotLowerOffset = -2;
    public const int DefaultBotUpperOffset = 2;
    public const int MaxBotRankOffset = 10;

    /// <summary>The tank for beginners: quick, well armed, and suited to the first battles.</summary>
    private const string BeginnersTank = "t34_85";

    /// <summary>All registered vehicles in the order of their registration, including those whose name or GUID refers to another vehicle.</summary>
    private readonly List<VehicleInfo> _entries = [];
    private readonly OrderedDictionary<string, VehicleInfo> _byName = [], _byGuid = [];
    private readonly HashSet<string> _sharedNames = [];
    private readonly List<VehicleInfo> _driveable = [], _driveableWithModules = [];
    private VehicleInfoListProvider? _provider;
    private bool _isListStale = true;

    /// <summary>True if lists show vehicles for all maps, as in the garage.</summary>
    private bool _isGarage;

    public static event Action<VehicleInfo>? OnNewVehicleAdded;
    public static event Action<VehicleInfo>? OnExistVehicleRemoved;

    /// <summary>Whether any weapon has been registered. Without any, soldiers are not offered.</summary>
    public bool HasAnyWeaponInfo { get; private set; }

    /// <summary>All vehicles that can be found by name or GUID. A name finds only one vehicle; others of that name are found by GUID.</summary>
    private IEnumerable<VehicleInfo> Offered => _byName.Values.Union(_byGuid.Values);

    /// <summary>The vehicles that lists may show.</summary>
    private IEnumerable<VehicleInfo> Complete =>
        Offered.Where(static info => info is not WeaponInfo && info.IsShownInList() && (info is not AbstractDIYVehicleInfo design || design.HasInstalledAllItems()));

    /// <summary>The vehicle chosen in the garage, if it is among the offered ones. Found by GUID: a room has its own records of designs.</summary>
    public static VehicleInfo? ChoiceOfGarage(IEnumerable<VehicleInfo> offered) =>
        PlayerGameData.SelectedVehicleInfo is { } inGarage ? offered.FirstOrDefault(vehicle => vehicle.GetLoadGUID() == inGarage.GetLoadGUID()) : null;

    /// <summary>The default choice: if possible, a tank that is neither artillery nor an anti-aircraft vehicle.</summary>
    public static VehicleInfo? FirstChoice(IEnumerable<VehicleInfo> offered) => offered.MinBy(static info =>
        (info.GetLoadGUID() != BeginnersTank, info.type, info.isArtillery || info.isAA || info.preferSpawnPoint == ESpawnPointType.OnWater));

    /// <summary>Path of the package that a vehicle came from; null if there is none.</summary>
    public static string? PackageLocator(VehicleInfo info) =>
        info.GetLoadedBundleInfo() is { guid.Length: > 0 } bundle && AssetSys.Packages is { } packages && packages.TryGetResolved(bundle.guid, out ResolvedPackage? package)
            ? package.PackageName
            : null;

    /// <summary>
    /// Limits a rank. Lists have an entry for each rank between the lowest and the highest, so a design from elsewhere must not claim rank
    /// two billion.
    /// </summary>
    /// <returns>-1 for a design without installed parts.</returns>
    internal static int Bound(int rank) => Math.Clamp(rank, -1, MaxRank);

    /// <param name="checkKey">Whether an unknown name returns null. If false, it returns the first vehicle.</param>
    public VehicleInfo? GetVehicleInfoByName(string vehicleName, bool checkKey) =>
        _provider is not null ? _provider.GetVehicleInfoByName(vehicleName, checkKey) : Find(_byName, vehicleName, checkKey);

    /// <summary>
    /// Finds a vehicle by its GUID. A copied example has no GUID until the player saves it, so earlier choices refer to it by name.
    /// </summary>
    /// <inheritdoc cref="GetVehicleInfoByName"/>
    public VehicleInfo? GetVehicleInfoByGuid(string guid, bool checkKey) =>
        _provider is not null ? _provider.GetVehicleInfoByGuid(guid, checkKey)
        : _byGuid.GetValueOrDefault(guid) ?? _byName.GetValueOrDefault(guid) as YamlDIYVehicleInfo ?? Find(_byGuid, guid, checkKey);

    /// <summary>The vehicle that a map's maker meant by a name. Players' designs come last, since one may have another vehicle's name.</summary>
    internal VehicleInfo? ResolveReference(string vehicleName) => FindBuiltIn(vehicleName) ?? GetVehicleInfoByName(vehicleName, checkKey: true);

    /// <summary>The known vehicles of the list, in its order.</summary>
    public List<VehicleInfo> ResolveVehicleGuids(IEnumerable<string>? guids) =>
        [.. (guids ?? []).Select(guid => GetVehicleInfoByGuid(guid, checkKey: true)).OfType<VehicleInfo>()];

    /// <summary>The known weapons of the list, in its order.</summary>
    public List<WeaponInfo> ResolveWeaponGuids(IEnumerable<string>? guids) => [.. ResolveVehicleGuids(guids).OfType<WeaponInfo>()];

    /// <summary>The weapons that soldiers may carry in a battle of any of these ranks.</summary>
    public List<WeaponInfo> GetWeaponInfos((int Min, int Max) rankRange) =>
        _provider?.GetWeaponInfos(rankRange) ?? [.. Offered.OfType<WeaponInfo>().Where(weapon => weapon.SupportsRanks(rankRange))];

    public List<WeaponInfo> GetWeaponInfos(int rank) => GetWeaponInfos((rank, rank));

    /// <summary>Fills the list with the vehicles that can fight on the map.</summary>
    /// <param name="map">Null for the loaded one.</param>
    public void ResolveVehicleGuidsForMap(IEnumerable<string>? guids, List<VehicleInfo> output, MapData? map = null)
    {
        output.Clear();
        output.AddRange(ResolveVehicleGuids(guids).Where(info => CanFight(info, map)));
    }

    /// <summary>
    /// All vehicles that can be driven on the current map, or on any map in the garage and the map workshop. Callers must not change the
    /// list.
    /// </summary>
    /// <param name="ignoreModule">Offline, includes vehicles without modules even if the rules of damage need them.</param>
    public List<VehicleInfo> GetAllDriveableVehicleList(bool ignoreModule)
    {
        if (_provider is not null)
            return _provider.GetAllDriveableVehicleList().FindAll(static info => CanFightOnline(info));

        if (_isListStale)
            ListDriveable();
        return GameDataManager.IsPureModule && !ignoreModule ? _driveableWithModules : _driveable;
    }

    /// <summary>A vehicle's name in lists. Vehicles of packages that share their name also show the package.</summary>
    public string GetListName(VehicleInfo vehicleInfo) =>
        _sharedNames.Contains(vehicleInfo.GetVehicleName()) && vehicleInfo.GetLoadedBundleInfo() is { } package && !package.IsEmpty()
            ? package.Disambiguate(vehicleInfo.GetDisplayName())
            : vehicleInfo.GetDisplayName();

    /// <summary>Registers a vehicle, soldier or weapon. False if it is refused, or is a design with a missing part.</summary>
    public bool TryAddPersistentExtraVehicleInfo(VehicleInfo? vehicleInfo)
    {
        if (vehicleInfo is null)
        {
            GameLog.Error(LogModule.Resource, "Add a null VehicleInfo is not allowed");
            return false;
        }

        if (IsParked(vehicleInfo))
            return false;

        bool isBuiltIn = vehicleInfo.internalIdentifier == GameRoot.GlobalCoreConfig.builtInIdentifier;
        if (GameDataManager.isSupervisedVersion && vehicleInfo.isOversea || IsTooOld(vehicleInfo) || isBuiltIn && GameDataManager.isIgnoreBuiltInVehicles)
            return false;

        // If two packages contain the same vehicle, keep that of the preferred package.
        string name = vehicleInfo.GetVehicleName(), guid = vehicleInfo.GetLoadGUID();
        if (_byName.ContainsKey(name) && _entries.Find(entry => entry is not YamlDIYVehicleInfo && entry.GetLoadGUID() == guid && entry.GetVehicleName() == name) is { } known)
        {
            if (!PackageOverride.Prefer(PackageLocator(vehicleInfo), PackageLocator(known)))
            {
                GameLog.Info(LogModule.Resource, $"Add duplicate VehicleInfo is not allowed for {name}");
                return false;
            }

            RemovePersistentExtraVehicleInfo(known);
        }

        vehicleInfo.isExtraFile = !isBuiltIn;
        Enter(vehicleInfo);
        return true;
    }

    public bool RemovePersistentExtraVehicleInfo(VehicleInfo? vehicleInfo)
    {
        if (vehicleInfo is null)
        {
            GameLog.Error(LogModule.Resource, "Remove Null VehicleInfo is not allowed");
            return false;
        }

        // If this vehicle was refused in favour of another one, the other one must stay.
        if (!_entries.Remove(vehicleInfo))
            return false;

        string name = vehicleInfo.GetVehicleName(), guid = vehicleInfo.GetLoadGUID();
        if (_byName.GetValueOrDefault(name) == vehicleInfo)
            _byName.Remove(name);
        if (_byGuid.GetValueOrDefault(guid) == vehicleInfo)
            _byGuid.Remove(guid);
        foreach (VehicleInfo other in _entries.Where(other => other.GetVehicleName() == name || other.GetLoadGUID() == guid))
            IndexByNameAndGuid(other);
        _isListStale = true;
        OnExistVehicleRemoved?.Invoke(vehicleInfo);
        return true;
    }

    /// <summary>Replaces the catalogue by the vehicles of this provider.</summary>
    public void SetVehicleProvider(VehicleInfoListProvider provider)
    {
        _provider = provider;
        _isListStale = true;
    }

    public void ClearVehicleProvider()
    {
        _provider?.Dispose();
        _provider = null;
        _isListStale = true;
    }

    /// <summary>Discards the list of vehicles that can be driven, since it depends on the map.</summary>
    /// <param name="isGarage">Whether lists show vehicles for all maps, as in the garage.</param>
    public void Clear(bool isGarage = false)
    {
        _driveable.Clear();
        _driveableWithModules.Clear();
        _isListStale = true;
        _isGarage = isGarage;
    }

    private static VehicleInfo? Find(OrderedDictionary<string, VehicleInfo> all, string key, bool checkKey) =>
        all.TryGetValue(key, out VehicleInfo? found) ? found : checkKey || all.Count == 0 ? null : all.GetAt(0).Value;

    /// <summary>The vehicle of this name that is not a player's design.</summary>
    private VehicleInfo? FindBuiltIn(string vehicleName) => Offered.FirstOrDefault(info => info is not AbstractDIYVehicleInfo && info.GetVehicleName() == vehicleName);

    private void Enter(VehicleInfo vehicleInfo)
    {
        _entries.Add(vehicleInfo);
        IndexByNameAndGuid(vehicleInfo);
        HasAnyWeaponInfo |= vehicleInfo is WeaponInfo;
        _isListStale = true;

        // These vehicles bear a protected emblem, so players must not repaint them.
        if (vehicleInfo.GetVehicleName().Contains("59") && vehicleInfo.GetNationType() == NationType.CN)
            vehicleInfo.forbidCustomize = true;
        OnNewVehicleAdded?.Invoke(vehicleInfo);
    }

    /// <summary>Makes the vehicle's name and GUID refer to it, unless they already refer to a vehicle with precedence.</summary>
    private void IndexByNameAndGuid(VehicleInfo vehicleInfo)
    {
        string name = vehicleInfo.GetVehicleName(), guid = vehicleInfo.GetLoadGUID();
        if (IsBefore(vehicleInfo, _byName.GetValueOrDefault(name)))
            _byName[name] = vehicleInfo;
        if (vehicleInfo is YamlDIYVehicleInfo || _byGuid.GetValueOrDefault(guid) is not YamlDIYVehicleInfo)
            _byGuid[guid] = vehicleInfo;
    }

    /// <summary>
    /// Whether the name of both vehicles shall refer to the first one, not to the known one. The player's own design has precedence, then the
    /// latest design of a package, then the vehicle of the preferred package.
    /// </summary>
    private static bool IsBefore(VehicleInfo vehicleInfo, VehicleInfo? known) => known switch
    {
        null => true,
        YamlDIYVehicleInfo => vehicleInfo is YamlDIYVehicleInfo,
        AbstractDIYVehicleInfo => vehicleInfo is AbstractDIYVehicleInfo,
        _ => vehicleInfo is AbstractDIYVehicleInfo || PackageOverride.Prefer(PackageLocator(vehicleInfo), PackageLocator(known))
    };

    private static bool IsTooOld(VehicleInfo vehicleInfo)
    {
        string message = $"Old Game File : {vehicleInfo.GetVehicleName()}. You need to rebuild this modpack.";
        if (vehicleInfo.type == VehicleInfo.Type.Ground && vehicleInfo.vehicleInfoVersion < GameDataManager.groundInfoVersion)
        {
            GameLog.Info(LogModule.Resource, message);
            return true;
        }

        if (vehicleInfo.type == VehicleInfo.Type.Aviation && vehicleInfo.vehicleInfoVersion < GameDataManager.aviationFlightInfoVersion)
        {
            GameLog.Error(LogModule.Resource, message);
            return true;
        }

        return false;
    }

    private void ListDriveable()
    {
        Clear(_isGarage);
        IReadOnlyList<EMapSupportVehicleType> kinds = MapDataManager.Instance.GetMapSupportVehicleTypes();
        _driveable.AddRange(Complete.Where(info => _isGarage || info.CanSpawnOnMap(kinds)));
        _driveableWithModules.AddRange(_driveable.Where(info => info.IsSupportModuleMode()));
        _sharedNames.Clear();
        _sharedNames.UnionWith(_driveable.CountBy(static info => info.GetVehicleName()).Where(static name => name.Value > 1).Select(static name => name.Key));
        _isListStale = false;
    }
}
