namespace Vantrel.Core;

/// <summary>The root object of an aeroplane or helicopter. It stays where the aircraft started; the model below it flies.</summary>
[LuaApi]
public sealed partial class FlightInitSystem : BaseInitSystem, IPlayerCameraRigProvider
{
    /// <summary>This aircraft's own copy of its data.</summary>
    public FlightTextData? flightTextData { get; private set; }
    public FlightComponents flightComponents { get; } = new();

    /// <summary>Flies the aircraft while the local player is not its pilot.</summary>
    public FlightBotLogic? flightBotLogic { get; set; }
    public eFlightAeroType flightAeroType { get; set; }

    /// <summary>Whether the aircraft should start on the ground, if it can.</summary>
    public bool trySpawnOnAirPort { get; set; } = true;

    /// <summary>The model.</summary>
    public SceneObject? InstanceMesh { get; private set; }

    /// <summary>At the player's eye, looking where the player aims.</summary>
    public Transform? AimTransform { get; private set; }

    public override Transform CameraFollowTarget => Parts?.MainCameraFollowTarget?.Transform ?? base.CameraFollowTarget;
    public override ThermalVisionProfile? PlayerThermalVisionProfile => flightTextData?.thermalVisionProfile;

    private FlightReferenceManager? Parts => flightComponents.referenceManager;
    private bool IsBattleFighter => flightAeroType == eFlightAeroType.Causal && flightTextData!.causalData.isFighter;

    /// <summary>Starts to build the aircraft. Set its InstanceNetType before.</summary>
    public void InitFlightSystem()
    {
        if (InstanceNetType == InstanceNetType.LocalPlayer)
            MainPlayer = this;
        StartAssembly();
    }

    /// <summary>Whether the aircraft starts on the ground. Aeroplanes always join a battle in the air.</summary>
    public bool canSpawnOnAirPort() => trySpawnOnAirPort && !IsBattleFighter;

    public override bool IsLocalPlayer() => (basePawn as BattleFlightPawn)?.IsPlayerControlled ?? base.IsLocalPlayer();
    public override Transform? Body => InstanceMesh?.Transform;
    public override RigidBody? GetRigidbody() => flightComponents.rigid;
    public override Identity? GetIdentity() => flightComponents.identity;
    public override BotTaskContainer? GetBotTasks() => (flightBotLogic as FlightBotTaskLogic)?.GetContainer();
    public override List<TextureRef>? GetTextureRefs() => Parts?.textureRefs;
    public override Transform? GetBotPoint() => Parts?.BotPoint?.Transform ?? Body;
    public override Camera? GetMainCamera() => flightComponents.mainCamera;
    public override IEnumerable<IBaseFireSystem> GetBaseFireSystems() => flightComponents.fireSystems;
    public override IEnumerable<IVehicleEngineModule> GetEngines() => Parts?.dynamicReferenceManager?.Engines ?? [];

    public override IVehicleModule? GetVehicleModuleByGuid(string guid)
    {
        FlightModuleGuid names = flightTextData!.flightModuleGuid;
        return Named(names.gunGuids, flightComponents.fireSystems) ?? Named(names.turretGuids, flightComponents.turretControllers) ??
            Array.Find(Parts!.dynamicReferenceManager!.Engines, engine => engine.moduleGuid == guid);

        IVehicleModule? Named(VehicleModuleGuid[] guids, IEnumerable<IVehicleModule> systems) => guids.Zip(systems).FirstOrDefault(pair => pair.First.guid == guid).Second;
    }

    public GameCameraRig CreatePlayerCameraRig()
    {
        FlightCameraPlugin camera = RecycleClassManager.Get<FlightCameraPlugin>();
        camera.Setup(this);
        return new GameCameraRig<FlightCameraPlugin>(this, camera, new EmptyCameraHudPresenter());
    }

    /// <summary>Holds the aircraft in place and blocks its weapons, or lets it fly on at its starting speed.</summary>
    public void SetLocked(bool isLock)
    {
        if (flightComponents.rigid is not { } body)
            return;

        body.IsKinematic = isLock;
        flightComponents.fireSystems.ForEach(weapon => weapon.canFire = !isLock);
        if (!isLock)
            LaunchIntoAir(body);
    }

    public override IReadOnlyList<HitBox> GetHitBoxes() => Parts?.hitBoxes ?? [];

    protected override void OnCreated()
    {
        base.OnCreated();
        AimTransform = Scene.Create("Aim-Transform", Anchor).Transform;
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();

        // If the assembly failed early, the model is not yet a child of this object.
        SceneNodeManager.ObjectDestroy(InstanceMesh);

        // Drop the references to these components: they are pooled, and will serve another aircraft.
        flightComponents.flightSimulation = null;
        flightComponents.sndxComponents.Clear();
        flightComponents.fireSystems.Clear();
        flightComponents.turretControllers.Clear();
    }
}
