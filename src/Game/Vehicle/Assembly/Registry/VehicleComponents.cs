namespace Vantrel.Core;

/// <summary>The parts of one ground vehicle: everybody finds its drive, guns, pawn and armour here, without searching.</summary>
[LuaApi]
public sealed partial class VehicleComponents
{
    /// <summary>Its drives, and which of them is at work.</summary>
    public MultiInputWrapperManageComponent? multiInputWrapper;

    /// <summary>Null for vehicles without tracks or wheels.</summary>
    public TrackController? trackController;

    /// <summary>Tracks of links, the left one first; empty for vehicles with tracks of one piece.</summary>
    public List<SplineTrackComponent> tracksControllers = [];

    /// <summary>The noise of each drive.</summary>
    public List<EngineSndxSoundModule> engineSndxSoundModules = [];
    public Identity? identity;
    public IVehiclePawn? baseVehiclePawn;

    /// <summary>Null for vehicles on show.</summary>
    public BattleVehiclePawn? battleVehiclePawn;
    public IPawn? basePawn;

    /// <summary>All guns in the order in which they were built, and which of them is the main one.</summary>
    public ObservedList<TankFire> tankfireList = [];
    public PropValue<int> mainTankFireIndex = new();

    /// <summary>The guns by the number that the ids of their shells carry. It stays theirs when the list changes.</summary>
    public Dictionary<long, TankFire> indexTankFireMap = [];
    public ObservedList<TurretController> turretControllerList = [];
    public List<VehicleSelfExplosionFireSystem> selfExplosionList = [];
    public GroundAARadarSystem? groundAARadarSystem;

    /// <summary>Guns that fire in turn.</summary>
    public TankFireFireGroupManager tankFireFireGroupManager { get; } = new();

    /// <summary>By the names that modules and attachments know them by.</summary>
    public BiDirectionalDictionary<TankFire, string> tankFireGuids = new();
    public BiDirectionalDictionary<TurretController, string> turretControllerGuids = new();

    /// <summary>The armour; a plate's index is its place here.</summary>
    public List<HitBox> HitBoxes = [];
    public VehicleDamageStickManager? damageStickManager;

    /// <summary>Null unless the local player looks out of this vehicle; so are the next two.</summary>
    public Camera? mainCamera;
    public VehicleCameraPlugin? playerCamera;
    public VehicleFireCrossEffect? vehicleFireCrossEffect;
    public RigidBody? rigidbody;
    public List<MeshRenderer> renderers = [];
    public Transform? mainBodyTransform;

    /// <summary>Null for vehicles that swim.</summary>
    public PassiveWaterInteractComponent? passiveWaterInteractComponent;

    /// <summary>Null before the guns are there.</summary>
    public TankFire? mainTankFire => mainTankFireIndex.Get() < tankfireList.Count ? tankfireList[mainTankFireIndex.Get()] : null;
    public TurretController? mainTurretController => turretControllerList.FirstOrDefault();

    /// <summary>The drive at work.</summary>
    public IVehicleController? vehicleController => multiInputWrapper?.vehicleController;

    /// <summary>The player wants full magazines in the main gun and in all that take turns with it: to him they are one.</summary>
    public void ReloadMagazines()
    {
        foreach (TankFire gun in mainTankFire is { } main ? tankFireFireGroupManager.GunsOf(main) : [])
            (gun.ReloadPlugin as MagazineReloadPlugin)?.ReloadMag();
    }
}
