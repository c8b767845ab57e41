namespace Vantrel.Core;

public enum EAmmoShellBuffType { ExplosionBuff = 0, NoneExplosionBuff = 1 }

/// <summary>Clothing of a crewman. Files contain the number, but the game has only one outfit.</summary>
public enum ECrewWearType { Default = 0 }

/// <summary>A part of a unit that can break, burn or be killed: an engine, a rack of shells, a member of the crew.</summary>
public sealed partial class InternalModule : BaseArmorMono
{
    public EInternalModuleType moduleType = EInternalModuleType.Breech;

    /// <summary>Thickness in millimetres. Shells pass freely through a destroyed module.</summary>
    public int internalArmor;
    public int HitPoint;
    public bool isOverpressureDamageable;

    /// <summary>Determines the order in which ammo racks are emptied.</summary>
    public int moduleSortPriority;
    public int maxAmmoCapacity;

    /// <summary>Whether this is a ready rack, which is emptied first.</summary>
    public bool isReadyRack;
    public bool isCustomReadyRackReloadTime;
    public float customReadyRackReloadTime = 3;
    public bool isCustomAmmoRackInUseReloadTimeCoff;
    public float customAmmoRackInUseReloadTimeCoff;
    public EAmmoShellBuffType ammoShellDestroyedBuffType;

    /// <summary>Boxes around groups of shells in a rack.</summary>
    public List<Bounds> bounds = [];

    /// <summary>Whether the boxes are in the space of the module, not in world space.</summary>
    public bool isLocalBounds;

    /// <summary>Triangles of each group, and the vertices that all groups share.</summary>
    public List<SeparateMeshCache> separateMeshCache = [];
    public Vector3[] ammoSharedVerts = [];

    /// <summary>Whether a fuel tank burns when it is destroyed.</summary>
    public bool isOilCatchFire = true;
    public bool isCommander;
    public bool isDriver;
    public bool isGunner;
    public bool isRadioer;
    public bool isReloader;
    public ECrewWearType CrewWearType;
    public bool isOverrideParent;
    public string parentPath = "";

    /// <summary>Systems of the unit, such as guns, to which this module is connected. Only the last one that fits fails with it.</summary>
    public List<string> connectedModuleGuids = [];

    /// <summary>Guns and turrets to which this module is connected in a design from the workshop. All of them fail with it.</summary>
    [NotStored] public List<string> chosenModuleGuids = [];

    /// <summary>Whether the module is for display only: it needs no hit points, and its shells need no collider.</summary>
    public bool IsVisualOnly { get; set; }

    public InternalModuleComponent? Component => ArmorComponent as InternalModuleComponent;

    public bool _isAmmoShell => moduleType == EInternalModuleType.AmmoShell;
    public bool _isOilTank => moduleType == EInternalModuleType.OilTank;
    public bool IsCrew => moduleType == EInternalModuleType.Crew;
    public bool IsGunnerRole => IsCrew && isGunner;
    public bool IsDriverRole => IsCrew && isDriver;
    public bool IsCommanderRole => IsCrew && isCommander;
    public bool IsReloaderRole => IsCrew && isReloader;
    public bool IsRadioRole => IsCrew && isRadioer;

    /// <summary>Registers the module with its unit.</summary>
    public void Initialize(BaseInitSystem vehicleRoot)
    {
        InternalModuleComponent component = BaseArmorComponent.Attach<InternalModuleComponent>(this, vehicleRoot);
        component.InitModule();
        if (Object.Get<MeshRenderer>() is { } renderer && GameDataManager.GetIsEnablePhysicsOpts(vehicleRoot.IsLocalPlayer()))
            renderer.Enabled = false;
        if (!IsVisualOnly)
            component.ValidateHitPoint();
    }

    /// <summary>A key for the type of the module and the roles of a crewman. Modules that agree in both have the same key.</summary>
    public long GetModuleKey() =>
        (long)moduleType | (isCommander ? 0x100L : 0) | (isDriver ? 0x200L : 0) | (isGunner ? 0x400L : 0) | (isRadioer ? 0x800L : 0) | (isReloader ? 0x1000L : 0);

    /// <summary>Whether this is a main part. The crew can repair only those.</summary>
    public bool IsMainPart() => moduleType is
        EInternalModuleType.Transmission or EInternalModuleType.Engine or EInternalModuleType.Traversing or EInternalModuleType.Breech or
        EInternalModuleType.Elevator or EInternalModuleType.AmmoShell or EInternalModuleType.AutoReloader or EInternalModuleType.Barrel or
        EInternalModuleType.MainStructure or EInternalModuleType.WheelOrTrack or
        EInternalModuleType.Head or EInternalModuleType.Heart or EInternalModuleType.Torso;

    /// <summary>Seconds to bring one shell into a ready rack.</summary>
    public float GetReadyRackReloadTime() => isCustomReadyRackReloadTime ? customReadyRackReloadTime : 5;

    public bool HasCrewType(ECrewType crewType) => IsCrew && crewType switch
    {
        ECrewType.Commander => isCommander,
        ECrewType.Driver => isDriver,
        ECrewType.Gunner => isGunner,
        ECrewType.Radioman => isRadioer,
        ECrewType.Reloader => isReloader,
        _ => false
    };

    /// <summary>Whether a module of this type can be connected to the given system of a unit, which then fails with the module.</summary>
    public bool IsCompatible(IVehicleModule vehicleSystem) => moduleType switch
    {
        EInternalModuleType.Transmission => vehicleSystem is IVehicleTransmissionModule,
        EInternalModuleType.Engine => vehicleSystem is IVehicleEngineModule,
        EInternalModuleType.Traversing => vehicleSystem is IVehicleTraversingModule,
        EInternalModuleType.Breech => vehicleSystem is IVehicleBreechModule,
        EInternalModuleType.Elevator => vehicleSystem is IVehicleElevatorModule,
        EInternalModuleType.Sighting or EInternalModuleType.Radiator => vehicleSystem is IVehicleSightingModule,
        EInternalModuleType.AmmoShell => vehicleSystem is IVehicleAmmoReloadModule,
        EInternalModuleType.AutoReloader => vehicleSystem is IVehicleAutoReloaderModule,
        EInternalModuleType.SurfaceControlRope => vehicleSystem is IVehicleSurfaceControlModule,
        EInternalModuleType.Barrel => vehicleSystem is IVehicleBarrelModule,
        EInternalModuleType.WheelOrTrack => vehicleSystem is IVehicleTrackModule,
        EInternalModuleType.Crew =>
            isDriver && vehicleSystem is IVehicleEngineModule ||
            isReloader && vehicleSystem is IVehicleAmmoReloadModule ||
            isGunner && vehicleSystem is IVehicleBreechModule or IVehicleElevatorModule or IVehicleTraversingModule ||
            (isRadioer || isCommander) && vehicleSystem is IVehicleSightingModule,
        _ => false
    };

    public bool CanConnectToGun() => IsCompatible(VehiclePlaceHold<PlaceHoldVehicleAmmoReloadModule>.Instance) ||
        IsCompatible(VehiclePlaceHold<PlaceHoldVehicleBreechModule>.Instance) || IsCompatible(VehiclePlaceHold<PlaceHoldVehicleBarrelModule>.Instance);

    public bool CanConnectToTurret() =>
        IsCompatible(VehiclePlaceHold<PlaceHoldVehicleElevatorModule>.Instance) || IsCompatible(VehiclePlaceHold<PlaceHoldVehicleTraversingModule>.Instance);

    /// <summary>Connects the module to a gun or turret.</summary>
    public void TryConnect(string guid)
    {
        if (!connectedModuleGuids.Contains(guid))
            connectedModuleGuids.Add(guid);
    }

    public void RefreshHitPoint(int hitPoint)
    {
        HitPoint = hitPoint;
        Component?.InitModule();
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();
        _shownShells?.Dispose();
        _shownShells = null;
    }
}

/// <summary>Finds modules by their role, be they crewmen or machines.</summary>
public static class InternalModuleStatic
{
    public static InternalModule[] GetGunners(this IEnumerable<InternalModule> modules) => [.. modules.Where(static module => module.isGunner)];
    public static InternalModule[] GetReloaders(this IEnumerable<InternalModule> modules) => [.. modules.Where(static module => module.isReloader)];
}
