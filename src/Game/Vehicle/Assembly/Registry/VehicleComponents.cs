namespace Vantrel.Core;

/// <summary>The parts of a ground vehicle or ship, such as its drive, guns, pawn and armour, for access without a search.</summary>
[LuaApi]
public sealed partial class VehicleComponents
{
    /// <summary>The vehicle's drives, and which of them is in use.</summary>
    public MultiInputWrapperManageComponent? multiInputWrapper;

    /// <summary>The drive on tracks or wheels; null for vehicles with other drives only.</summary>
    public TrackController? trackController;

    /// <summary>Tracks of links, the left one first; empty for vehicles without such tracks.</summary>
    public List<SplineTrackComponent> tracksControllers = [];

    /// <summary>The sounds of the engines.</summary>
    public List<EngineSndxSoundModule> engineSndxSoundModules = [];
    public Identity? identity;
    public IVehiclePawn? baseVehiclePawn;

    /// <summary>Null for vehicles on show.</summary>
    public BattleVehiclePawn? battleVehiclePawn;
    public IPawn? basePawn;

    /// <summary>All guns, in the order in which they were added.</summary>
    public ObservedList<TankFire> tankfireList = [];

    /// <summary>Index of the main gun in tankfireList.</summary>
    public PropValue<int> mainTankFireIndex = new();

    /// <summary>
    /// The guns by the number that the ids of their shells contain. A gun keeps its number when <see cref="tankfireList"/> changes.
    /// </summary>
    public Dictionary<long, TankFire> indexTankFireMap = [];
    public ObservedList<TurretController> turretControllerList = [];
    public List<VehicleSelfExplosionFireSystem> selfExplosionList = [];
    public GroundAARadarSystem? groundAARadarSystem;

    /// <summary>Guns that fire in turn.</summary>
    public TankFireFireGroupManager tankFireFireGroupManager { get; } = new();

    /// <summary>The guns and the GUIDs by which modules and attachments find them.</summary>
    public BiDirectionalDictionary<TankFire, string> tankFireGuids = new();
    public BiDirectionalDictionary<TurretController, string> turretControllerGuids = new();

    /// <summary>The armour; a plate's index is its place here.</summary>
    public List<HitBox> HitBoxes = [];
    public VehicleDamageStickManager? damageStickManager;

    /// <summary>
    /// The camera with which the local player looks out of this vehicle, or last did. While the player does not, <see cref="playerCamera"/>
    /// and <see cref="vehicleFireCrossEffect"/> are null.
    /// </summary>
    public Camera? mainCamera;
    public VehicleCameraPlugin? playerCamera;
    public VehicleFireCrossEffect? vehicleFireCrossEffect;
    public RigidBody? rigidbody;
    public List<MeshRenderer> renderers = [];
    public Transform? mainBodyTransform;

    /// <summary>Null for vehicles that swim.</summary>
    public PassiveWaterInteractComponent? passiveWaterInteractComponent;

    /// <summary>Null before the guns are there, and for a vehicle without any.</summary>
    public TankFire? mainTankFire => mainTankFireIndex.Get() < tankfireList.Count ? tankfireList[mainTankFireIndex.Get()] : null;
    public TurretController? mainTurretController => turretControllerList.FirstOrDefault();

    /// <summary>The drive in use.</summary>
    public IVehicleController? vehicleController => multiInputWrapper?.vehicleController;

    /// <summary>Reloads the magazines of the main gun and of all guns that fire in turn with it, since the player uses them as one gun.</summary>
    public void ReloadMagazines()
    {
        foreach (TankFire gun in mainTankFire is { } main ? tankFireFireGroupManager.GunsOf(main) : [])
            (gun.ReloadPlugin as MagazineReloadPlugin)?.ReloadMag();
    }
}
