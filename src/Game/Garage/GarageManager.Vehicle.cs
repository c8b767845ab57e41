using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

// The displayed vehicle.
public sealed partial class GarageManager
{
    private const float DefaultCameraDistance = 12, SoldierCameraDistance = 4;

    /// <summary>In metres: further away, the camera would be among the hall's pillars.</summary>
    private const float MaxAircraftCameraDistance = 13;

    /// <summary>The vehicle that is displayed or loading.</summary>
    private VehicleInfo? _selectedVehicleInfo;

    /// <summary>The last displayed vehicle, which returns if the next one fails to load.</summary>
    private VehicleInfo? _lastShown;
    private BaseInitSystem? _vehicle;
    private bool _isLoadingVehicle;

    /// <summary>
    /// True if a vehicle was displayed since the game's start. After a battle or workshop, the garage then shows the last one again.
    /// </summary>
    private bool _hasShownAny;
    private string _lastPickedGuid = "";

    /// <summary>Raised when the vehicle is loaded and has the player's equipment.</summary>
    public StableEvent OnVehicleLoaded { get; } = new();

    /// <summary>The vehicle that is displayed or loading.</summary>
    public bool TryGetSelectedVehicle([NotNullWhen(true)] out VehicleInfo? vehicleInfo) => (vehicleInfo = _selectedVehicleInfo) is not null;

    /// <summary>The displayed unit. It may still be loading.</summary>
    public BaseInitSystem? GetVehicle() => _vehicle;

    /// <summary>The vehicle with which the garage begins: the last one, or null for any.</summary>
    public VehicleInfo? GetGaragePickedVehicleInfo() =>
        !_hasShownAny && CommonDataManager.Instance.GetMiscSetting().garageDefaultVehicleType == EGarageDefaultVehicleType.Random ? null : GetLastPickedVehicleInfo();

    public VehicleInfo? GetLastPickedVehicleInfo() =>
        _lastPickedGuid.Length == 0 ? null : VehicleInfoManager.Instance.GetVehicleInfoByGuid(_lastPickedGuid, checkKey: true);

    /// <summary>Preselects the displayed vehicle for the next battle.</summary>
    public void SelectShownVehicle() => PlayerGameData.SelectedVehicleInfo = _selectedVehicleInfo ?? PlayerGameData.SelectedVehicleInfo;

    /// <summary>Loads another vehicle into the garage. Ignored while one is loading.</summary>
    public void LoadVehicle(VehicleInfo vehicleInfo)
    {
        if (_isLoadingVehicle || _selectedVehicleInfo?.GetLoadGUID() == vehicleInfo.GetLoadGUID())
            return;

        // A soldier's weapon is not a unit, so the garage cannot display it.
        if (vehicleInfo.type == VehicleInfo.Type.ArmyWeapon)
        {
            GameLog.Error(LogModule.Vehicle, $"The garage cannot show {vehicleInfo.GetVehicleName()}: it is of the kind {vehicleInfo.type}.");
            return;
        }

        WorkshopUpdateNotice.Show(vehicleInfo);
        _vehicle?.ManualDestroy();
        _isLoadingVehicle = true;
        _selectedVehicleInfo = vehicleInfo;
        RefreshVehicleStartPoint();
        RefreshCameraPosition();
        CreateVehicleUtility.CreateLocalBot(vehicleInfo, _startPosition, _startRotation, TeamManager.Team.none, isKeepWreckage: false, isIdle: true, PutOnShow);
        RefreshVehicleCrew();

        void PutOnShow(BaseInitSystem unit)
        {
            _vehicle = unit;
            (unit as VehicleInitSystem)?.isForceAdvanceTrack = true;
            if (unit is FlightInitSystem aircraft)
                (aircraft.flightAeroType, aircraft.trySpawnOnAirPort) = (eFlightAeroType.Garage, true);
            (unit as ArmyInitSystem)?.weaponInfos = ArmyWeaponLoadoutManager.LoadPlayerWeapons(vehicleInfo.GetLoadGUID());
            unit.InstanceNetType = InstanceNetType.Garage;
            ApplyGaragePreBind(unit, vehicleInfo.GetLoadGUID());
            CreateVehicleUtility.OpenVehicleLoading(unit);
        }
    }

    /// <summary>Loads the displayed vehicle again.</summary>
    public void ReloadVehicle()
    {
        if (_isLoadingVehicle || _selectedVehicleInfo is not { } again)
            return;

        _selectedVehicleInfo = null;
        LoadVehicle(again);
    }

    /// <summary>Gives the displayed unit the equipment that the player has chosen for it.</summary>
    public void RefreshVehicleEquipments()
    {
        if (_vehicle is null || _selectedVehicleInfo is null)
            return;

        _vehicle.equipmentBuffDataList.Clear();
        _vehicle.equipmentBuffDataList.AddRange(EquipmentBuffManager.Instance.GetMountedEquipment(_selectedVehicleInfo.GetLoadGUID()));
        _vehicle.RefreshInitialBuffs();
    }

    /// <summary>Forgets the last displayed vehicle, so that the next start of the game begins with any vehicle.</summary>
    public void ClearPickedVehicle()
    {
        StorageAPI.SetStringValue(GARAGE_GROUP, LAST_VEHICLE, "");
        StorageAPI.SaveStorage();
    }

    private void HandleArmyWeaponLoadoutChanged(ArmyWeaponLoadoutChangedEvent change)
    {
        if (inGarage.Get() && _vehicle is ArmyInitSystem)
            ReloadVehicle();
    }

    /// <summary>
    /// Remembers the vehicle for the next visit, but only after it has loaded: one that fails or crashes the game must not be loaded again.
    /// </summary>
    private void RememberShownVehicle()
    {
        if (_lastShown!.GetLoadGUID() == _lastPickedGuid)
            return;

        _lastPickedGuid = _lastShown.GetLoadGUID();
        StorageAPI.SetStringValue(GARAGE_GROUP, LAST_VEHICLE, _lastPickedGuid);
        StorageAPI.SaveStorage();
    }

    private void ApplyGaragePreBind(BaseInitSystem unit, string guid)
    {
        AchievementManager profile = AchievementManager.Instance;
        if (profile.TryGetVehicleDecalPlacementData(guid, out VehicleDecalPlacementData? decals))
            unit.vehicleDecalPlacementData = decals;
        if (profile.TryGetVehicleGunMarkData(guid, out VehicleGunMarkData? marks))
            unit.vehicleGunMarkData = marks;
        unit.OnVehicleLoaded.AddListener(() => HandleVehicleLoaded(unit));
        unit.OnVehicleFailed.AddListener(() => HandleVehicleFailed(unit));
    }

    private void HandleVehicleLoaded(BaseInitSystem unit)
    {
        if (unit != _vehicle)
            return;

        if (unit is VehicleInitSystem ground)
        {
            foreach (TurretController turret in ground.vehicleComponents.turretControllerList)
                turret.isLocked = true;
        }

        unit.Anchor.SetParent(_basePoint);
        _isLoadingVehicle = false;
        _hasShownAny = true;
        _lastShown = _selectedVehicleInfo;
        RememberShownVehicle();
        RefreshVehicleConstraint();
        RefreshVehicleEquipments();
        unit.vehicleCamoData = AchievementManager.Instance.GetVehicleCamoData(unit.ChoiceKey);
        unit.AsyncApplyVehicleCamoData(MapData.Season.None);
        if (_garageCamera is not null)
        {
            _garageCamera.orbitDistance = CameraDistanceFor(unit);
            _garageCamera.Frame(SizeOf(unit));
        }

        OnVehicleLoaded.Invoke();
    }

    private static float CameraDistanceFor(BaseInitSystem unit) => unit switch
    {
        VehicleInitSystem { CurPlayerStateParam: { isOverrideCameraDistance: true } numbers } => numbers.overrideCameraDistance,
        ArmyInitSystem => SoldierCameraDistance,
        FlightInitSystem aircraft => MathF.Min(aircraft.flightTextData!.maxCameraDistance, MaxAircraftCameraDistance),
        _ => DefaultCameraDistance
    };

    /// <summary>Size of a unit, for the camera: ships and aircraft are large, and a soldier stands upright.</summary>
    private static Vector3 SizeOf(BaseInitSystem unit) => unit switch
    {
        VehicleInitSystem vehicle => vehicle.referenceManager!.FinestRenderers.Aggregate(Bounds.Empty, static (all, part) => all.Union(part.Bounds)).Size,
        FlightInitSystem aircraft => Vector3.UnitZ * aircraft.flightTextData!.maxCameraDistance,
        ArmyInitSystem soldier => Vector3.UnitY * soldier.character!.characterData!.height,
        _ => Vector3.Zero
    };

    /// <summary>Called when a vehicle has failed to load. Shows the previous vehicle again, or else any other.</summary>
    private void HandleVehicleFailed(BaseInitSystem unit)
    {
        if (unit != _vehicle)
            return;

        VehicleInfo failed = _selectedVehicleInfo!;
        VehicleInfo? next = new[] { _lastShown, AnyVehicle() }.FirstOrDefault(other => other is not null && other.GetLoadGUID() != failed.GetLoadGUID());
        _vehicle = null;
        _selectedVehicleInfo = _lastShown = null;
        _isLoadingVehicle = false;
        if (next is not null)
            LoadVehicle(next);
        GameDialog.ShowToast(LocalizationManager.Format("VehicleLoadFailed", failed.GetDisplayName()));
    }

    /// <summary>Replaces the vehicle if it is no longer available. An updated one keeps its GUID.</summary>
    private void ReplaceLostVehicle()
    {
        if (_selectedVehicleInfo is { } shown && !_vehicleList.Exists(vehicle => vehicle.GetLoadGUID() == shown.GetLoadGUID()) && AnyVehicle() is { } other)
            LoadVehicle(other);
    }

    private void HandleGarageVehiclePickEvent(GarageVehiclePickEvent pick)
    {
        if (inGarage.Get() && pick.VehicleInfo is { } vehicle)
            LoadVehicle(vehicle);
    }

    /// <summary>
    /// Updates the vehicle's commander. Also called when the settings are closed, since they can disable commanders and their buffs.
    /// </summary>
    private void RefreshCommander()
    {
        RefreshVehicleCrew();
        RefreshCommanderBuffs();
    }

    /// <summary>Updates the buffs, so that the displayed figures match the next battle.</summary>
    private void RefreshCommanderBuffs()
    {
        if (_vehicle is { IsLoaded: true })
            _vehicle.RefreshInitialBuffs();
    }

    private void RefreshVehicleCrew()
    {
        if (_selectedVehicleInfo is not null)
            _vehicle?.commanderCrewData.Set(CommanderAssignments.Of(_selectedVehicleInfo));
    }

    /// <summary>Clears the references to the unit, which is removed with the scene.</summary>
    private void ForgetVehicle()
    {
        _vehicle = null;
        if (_isLoadingVehicle)
            CreateVehicleUtility.CloseVehicleLoading();
        _isLoadingVehicle = false;
        _selectedVehicleInfo = _lastShown = null;
    }
}
