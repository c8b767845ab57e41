/*
 * Answers questions about the vehicle from what the assembly stored in vehicleComponents,
 * referenceManager and vehicleTextData. Many answers are null, empty or the base class's while
 * those are not yet filled, so callers have to expect that before loading ends. Questions about
 * paths go through HasDrive, which asks the input component for a drive of the given type;
 * GetNavAreaMask builds on them.
 */
namespace Vantrel.Core;

// Queries for a loaded vehicle.
public sealed partial class VehicleInitSystem
{
    public override bool HasKillFloor => true;
    public override Transform CameraFollowTarget => referenceManager?.MainCameraFollowTarget?.Transform ?? base.CameraFollowTarget;
    public override ThermalVisionProfile? PlayerThermalVisionProfile => vehicleTextData?.PSParameter.thermalVisionProfile;

    /// <summary>
    /// The pawn decides once there is one; until then the base class answers.
    /// </summary>
    public override bool IsLocalPlayer() => vehicleComponents.battleVehiclePawn?.IsPlayerControlled ?? base.IsLocalPlayer();

    public override Transform? Body => InstanceMesh?.Transform;
    public override RigidBody? GetRigidbody() => vehicleComponents.rigidbody;
    public override Identity? GetIdentity() => vehicleComponents.identity;
    public override int GetViewDistance() => vehicleComponents.baseVehiclePawn?.GetViewRange() ?? base.GetViewDistance();
    public override List<TextureRef>? GetTextureRefs() => referenceManager?.textureRefs;
    public override Transform? GetBotPoint() => referenceManager?.BotPoint?.Transform;

    public override BotTaskContainer? GetBotTasks() => thinkLogic?.Tasks;
    public override Camera? GetMainCamera() => vehicleComponents.mainCamera;
    /// <summary>
    /// Copies both lists into a new collection, so a caller can add or remove guns while it loops
    /// over the result.
    /// </summary>
    public override IEnumerable<IBaseFireSystem> GetBaseFireSystems() => [.. vehicleComponents.tankfireList, .. vehicleComponents.selfExplosionList];

    /// <summary>
    /// Evaluated lazily, when the caller enumerates it. Drives that are no IVehicleEngineModule are
    /// left out.
    /// </summary>
    public override IEnumerable<IVehicleEngineModule> GetEngines() =>
        vehicleComponents.multiInputWrapper?.GetInputWrappers().Select(static drive => drive.controller).OfType<IVehicleEngineModule>() ?? [];

    /// <summary>Top speeds in the vehicle's parameters, changed by its buffs: forwards and backwards in km/h, and turning in degrees per second.</summary>
    internal (float Forwards, float Backwards, float Turning) GetTopSpeeds()
    {
        TankControllerParameter engine = CurEngineParam;
        IVehicleController? drive = vehicleComponents.vehicleController;
        // The buffs belong to the current drive. If it lacks the interface, or there is no drive,
        // the plain parameter is returned: a maxSpeed of 60 stays 60. Turning has no buff of its
        // own here and follows that for engine power.
        var speed = drive as IVehicleSpeedModule;
        return (
            speed?.MaxSpeedBuffedCoff.GetBuffValue(engine.maxSpeed) ?? engine.maxSpeed,
            speed?.MinSpeedBuffedCoff.GetBuffValue(engine.minSpeed) ?? engine.minSpeed,
            (drive as IVehicleEngineModule)?.EnginePowerBuffedCoff.GetBuffValue(engine.maxAngularVelocity) ?? engine.maxAngularVelocity);
    }

    public GameCameraRig CreatePlayerCameraRig()
    {
        VehicleCameraPlugin camera = RecycleClassManager.Get<VehicleCameraPlugin>();
        // The plugin has to know its vehicle before the rig takes it over.
        camera.Setup(this);
        return new GameCameraRig<VehicleCameraPlugin>(this, camera, new VehicleCameraHudPresenter(this));
    }

    /// <summary>OnWater while the vehicle uses a ship's drive, otherwise OnGround.</summary>
    public ESpaceType GetMainWayPointType() => vehicleComponents.vehicleController is ShipController ? ESpaceType.OnWater : ESpaceType.OnGround;

    /// <summary>Whether the vehicle has a drive for paths of this kind.</summary>
    public bool HasWayPointType(ESpaceType spaceType) =>
        spaceType == ESpaceType.OnWater ? HasDrive<ShipController>() : HasDrive<TrackController>() || HasDrive<MechController>() || HasDrive<ILuaVehicleController>();

    /// <summary>The areas of the navigation mesh that it can cross.</summary>
    public int GetNavAreaMask() => (HasWayPointType(ESpaceType.OnGround), HasWayPointType(ESpaceType.OnWater)) switch
    {
        (true, true) => 1 << NavArea.Walkable | 1 << NavArea.Shallows | 1 << NavArea.Water,
        (true, false) => 1 << NavArea.Walkable,
        (false, true) => 1 << NavArea.Water,
        _ => 0
    };

    protected override void CollectBotPoints(List<Transform> points)
    {
        base.CollectBotPoints(points);
        // The vehicle's own points follow those of the base class; a model without any adds
        // nothing.
        points.AddRange(referenceManager?.botPoints ?? []);
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();

        // If the assembly failed early, the model is not yet a child of this object.
        SceneNodeManager.ObjectDestroy(InstanceMesh);
    }

    /// <summary>
    /// False while there is no input component, so before the drives are created GetNavAreaMask
    /// yields 0, which allows no area.
    /// </summary>
    private bool HasDrive<T>() where T : class => vehicleComponents.multiInputWrapper?.GetController<T>() is not null;
}
