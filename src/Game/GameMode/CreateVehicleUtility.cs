using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>
/// Creates units. The method for each kind creates the unit's root object, configures it, calls the caller's callback
/// and starts the assembly. It returns at once; OnVehicleLoaded reports that the unit is ready.
/// </summary>
public static class CreateVehicleUtility
{
    /// <summary>The unit for which the loading mask covers the screen; null if there is no mask.</summary>
    private static BaseInitSystem? _awaited;

    /// <param name="vehicleInfo">The vehicle to create. The result is null for types that cannot be driven.</param>
    /// <param name="pos">Position in the world.</param>
    /// <param name="rot">Rotation in the world.</param>
    /// <param name="onPreBind">Called before the assembly begins.</param>
    public static BaseInitSystem? CreatePlayer(VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, Action<BaseInitSystem>? onPreBind = null) => vehicleInfo.type switch
    {
        VehicleInfo.Type.Ground => CreateTankPlayer(vehicleInfo, pos, rot, onPreBind),
        VehicleInfo.Type.Army => CreateArmyPlayer(vehicleInfo, pos, rot, onPreBind),
        VehicleInfo.Type.Aviation => CreateFlightPlayer(vehicleInfo, pos, rot, isSpawnOnAirPort: false, onPreBind),
        _ => null
    };

    /// <inheritdoc cref="CreatePlayer"/>
    /// <param name="botTeam">The bot's side.</param>
    /// <param name="isKeepWreckage">Whether the wreck may stay.</param>
    /// <param name="isIdle">Whether the bot never fights, as on a practice target.</param>
    public static BaseInitSystem? CreateLocalBot(
        VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, TeamManager.Team botTeam, bool isKeepWreckage, bool isIdle,
        Action<BaseInitSystem>? onPreBind = null)
    {
        BaseInitSystem? unit = vehicleInfo.type switch
        {
            VehicleInfo.Type.Ground => CreateTankBot(vehicleInfo, pos, rot, botTeam, isIdle, onPreBind, isKeepWreckage),
            VehicleInfo.Type.Army => CreateArmyBot(vehicleInfo, pos, rot, botTeam, isAttack: !isIdle, onPreBind),
            VehicleInfo.Type.Aviation => CreateFlightBot(vehicleInfo, pos, rot, botTeam, isIdle ? new TrainFlightBotLogic() : new FlightBotTaskLogic(), isSpawnOnAirPort: false, onPreBind),
            _ => null
        };
        unit?.IsIdle = isIdle;
        return unit;
    }

    public static VehicleInitSystem CreateTankPlayer(VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, Action<BaseInitSystem>? onPreBind = null)
    {
        VehicleInitSystem system = CreateInitSystem<VehicleInitSystem>("Tank-Player", vehicleInfo, pos, rot);
        system.InstanceNetType = InstanceNetType.LocalPlayer;
        system.OwnerTeam = GameDataManager.PlayerTeam;
        system.PlayerName = CommonDataManager.Instance.GetNickName();
        BindChoices(system, vehicleInfo);
        onPreBind?.Invoke(system);
        system.InitTankSystem();
        return system;
    }

    public static VehicleInitSystem CreateTankBot(
        VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, TeamManager.Team botTeam, bool isIdle,
        Action<BaseInitSystem>? onPreBind = null, bool isKeepWreckage = false)
    {
        VehicleInitSystem system = CreateInitSystem<VehicleInitSystem>("Tank-Bot", vehicleInfo, pos, rot);
        system.OwnerTeam = botTeam;
        system.InstanceNetType = InstanceNetType.Bot;
        system.isRandomAmmoShellSize = true;
        system.isForceDispersion = true;
        system.thinkLogic = isIdle ? new TrainBotLogic() : new TankBotTaskLogic();
        system.IsGodMode = false;
        system.IsKeepWreckage = isKeepWreckage;
        onPreBind?.Invoke(system);
        if (!GarageManager.Instance.inGarage.Get() && !system.IsOnShow && GameDataManager.OfflineMode.Get() && CommonDataManager.Instance.GetBaseGraphic().isBotCamouflage.ToBool())
            system.OnVehicleLoaded.AddListener(() => ApplyRandomCamouflage(system));
        system.InitTankSystem();
        return system;
    }

    /// <param name="vehicleInfo">The aircraft to create.</param>
    /// <param name="pos">The aircraft starts above this position, at its own starting height, unless it starts on the ground.</param>
    /// <param name="rot">Rotation in the world.</param>
    /// <param name="isSpawnOnAirPort">Whether a helicopter starts on the ground, with its engine off.</param>
    /// <param name="onPreBind">Called before the assembly begins.</param>
    public static FlightInitSystem CreateFlightPlayer(
        VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, bool isSpawnOnAirPort, Action<BaseInitSystem>? onPreBind = null)
    {
        FlightInitSystem system = CreateInitSystem<FlightInitSystem>("Flight-Player", vehicleInfo, pos, rot);
        system.InstanceNetType = InstanceNetType.LocalPlayer;
        system.trySpawnOnAirPort = isSpawnOnAirPort;
        system.OwnerTeam = GameDataManager.PlayerTeam;
        system.PlayerName = CommonDataManager.Instance.GetNickName();
        system.OnVehicleLoaded.AddListener(static () => MouseLockModule.Instance.Hide());
        ApplyAppearance(system, vehicleInfo);
        onPreBind?.Invoke(system);
        system.InitFlightSystem();
        return system;
    }

    public static FlightInitSystem CreateFlightBot(
        VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, TeamManager.Team botTeam, FlightBotLogic? flightBotLogic, bool isSpawnOnAirPort,
        Action<BaseInitSystem>? onPreBind = null)
    {
        FlightInitSystem system = CreateInitSystem<FlightInitSystem>("Flight-Bot", vehicleInfo, pos, rot);
        system.OwnerTeam = botTeam;
        system.InstanceNetType = InstanceNetType.Bot;
        system.IsGodMode = false;
        system.flightBotLogic = flightBotLogic;
        system.trySpawnOnAirPort = isSpawnOnAirPort;
        onPreBind?.Invoke(system);
        system.InitFlightSystem();
        return system;
    }

    /// <summary>Creates the player's soldier.</summary>
    public static ArmyInitSystem CreateArmyPlayer(VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, Action<BaseInitSystem>? onPreBind = null)
    {
        ArmyInitSystem system = CreateSoldier("Army-Player", vehicleInfo, pos, rot);
        system.InstanceNetType = InstanceNetType.LocalPlayer;
        system.OwnerTeam = GameDataManager.PlayerTeam;
        system.PlayerName = CommonDataManager.Instance.GetNickName();
        system.weaponInfos = ArmyWeaponLoadoutManager.LoadPlayerWeapons(vehicleInfo.GetLoadGUID());
        onPreBind?.Invoke(system);
        system.Initialize();
        return system;
    }

    /// <summary>Creates a soldier with random weapons.</summary>
    public static ArmyInitSystem CreateArmyBot(
        VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot, TeamManager.Team botTeam, bool isAttack, Action<BaseInitSystem>? onPreBind = null)
    {
        ArmyInitSystem system = CreateSoldier("Army-Bot", vehicleInfo, pos, rot);
        system.InstanceNetType = InstanceNetType.Bot;
        system.OwnerTeam = botTeam;
        system.IsGodMode = false;
        system.isAttackBot = isAttack;
        system.weaponInfos = ArmyWeaponLoadoutManager.PickRandomBotWeapons();
        onPreBind?.Invoke(system);
        system.Initialize();
        return system;
    }

    /// <summary>Creates the camera that the player flies. It is a unit without a side.</summary>
    public static FreeCameraInitSystem CreateFreeCamera(Vector3 pos, Quaternion rot, Action<FreeCameraInitSystem>? onPreBind = null)
    {
        FreeCameraInitSystem system = Scene.Create("FreeCamera").Add<FreeCameraInitSystem>();
        ScriptObjectQuota.Add(system.Object, LuaOwner.Current, ScriptObjectQuota.Unit);
        system.Anchor.SetPose(pos, rot);
        system.InstanceNetType = InstanceNetType.LocalPlayer;
        onPreBind?.Invoke(system);
        system.Initialize();
        return system;
    }

    /// <summary>Creates a unit's root at its position. Nothing is assembled yet.</summary>
    public static T CreateInitSystem<T>(string name, VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot) where T : BaseInitSystem, new()
    {
        T system = Scene.Create(name).Add<T>();
        ScriptObjectQuota.Add(system.Object, LuaOwner.Current, ScriptObjectQuota.Unit);
        system.VehicleInfo = vehicleInfo;
        system.Anchor.SetPose(pos, rot);
        return system;
    }

    /// <summary>Covers the screen until the unit is ready or removed. A later unit takes the mask over.</summary>
    public static void OpenVehicleLoading(BaseInitSystem unit)
    {
        _awaited = unit;
        unit.OnVehicleLoaded.AddListener(Close);
        unit.OnVehicleFailed.AddListener(Close);
        RaiseVehicleLoading(unit.VehicleInfo);

        void Close()
        {
            if (_awaited == unit)
                CloseVehicleLoading();
        }
    }

    /// <summary>Removes the loading mask.</summary>
    public static void CloseVehicleLoading()
    {
        _awaited = null;
        RaiseVehicleLoading(null);
    }

    private static ArmyInitSystem CreateSoldier(string name, VehicleInfo vehicleInfo, Vector3 pos, Quaternion rot)
    {
        ArmyInitSystem system = CreateInitSystem<ArmyInitSystem>(name, vehicleInfo, pos, rot);
        system.soliderInfo = VehicleInfoManager.Instance.GetVehicleInfoByName(vehicleInfo.GetVehicleName(), checkKey: true) as SoliderInfo;
        return system;
    }

    /// <summary>Applies the paint, decals and barrel markings that the player has chosen for the vehicle.</summary>
    internal static void ApplyAppearance(BaseInitSystem system, VehicleInfo vehicleInfo)
    {
        AchievementManager profile = AchievementManager.Instance;
        system.vehicleCamoData = profile.GetVehicleCamoData(vehicleInfo.GetChoiceKey());
        system.OnVehicleLoaded.AddListener(() => system.AsyncApplyVehicleCamoData(MapData.Season.None));
        if (profile.TryGetVehicleDecalPlacementData(vehicleInfo.GetLoadGUID(), out VehicleDecalPlacementData? decals))
            system.vehicleDecalPlacementData = decals;
        if (profile.TryGetVehicleGunMarkData(vehicleInfo.GetLoadGUID(), out VehicleGunMarkData? marks))
            system.vehicleGunMarkData = marks;
    }

    /// <summary>Applies the player's choices for this vehicle: looks, equipment and commander.</summary>
    private static void BindChoices(BaseInitSystem system, VehicleInfo vehicleInfo)
    {
        AchievementManager profile = AchievementManager.Instance;
        string guid = vehicleInfo.GetLoadGUID();
        ApplyAppearance(system, vehicleInfo);
        system.equipmentBuffDataList.AddRange(EquipmentBuffManager.Instance.GetMountedEquipment(guid));
        if (profile.TryGetCommander(guid, out string crewGuid) && CrewManager.Instance.TryGetCrew(crewGuid, out CrewData? commander))
            system.commanderCrewData.Set(commander);
    }

    /// <summary>Gives a bot's vehicle a random camouflage that suits the map.</summary>
    private static void ApplyRandomCamouflage(BaseInitSystem system)
    {
        var patterns = CamouflageManager.Instance.GetLoadedCamoProxys(MapDataManager.Instance.currentMap?.GetMapSeason() ?? MapData.Season.Universal);
        if (patterns.Count == 0)
            return;

        string name = Rand.Game.Pick(patterns).GetDescription().name;
        system.vehicleCamoData = new VehicleCamoData { springCamo = name, summerCamo = name, winterCamo = name };
        system.AsyncApplyVehicleCamoData(MapData.Season.None);
    }

    private static void RaiseVehicleLoading(VehicleInfo? vehicle) =>
        VtrEventManager.DispatchEvent(new GameModeLoadingVehicleEvent
        {
            VehicleName = vehicle?.GetDisplayName() ?? "",
            IsLoading = vehicle is not null,
            IsFromMod = vehicle is { isExtraFile: true }
        });
}
