namespace Vantrel.Core;

/// <summary>The root object of every ground vehicle and ship. It assembles the vehicle.</summary>
[LuaApi]
public sealed partial class VehicleInitSystem : BaseInitSystem, IPlayerCameraRigProvider
{
    /// <summary>The parts of the vehicle.</summary>
    public VehicleComponents vehicleComponents { get; } = new();

    /// <summary>The vehicle's own copy of its data.</summary>
    public VehicleTextData? vehicleTextData { get; private set; }
    public VehicleComponentsReferenceManager? referenceManager { get; private set; }

    /// <summary>Null unless a player has built this vehicle from parts.</summary>
    public DIYVehicleComponentsReferenceManager? diyReferenceManager { get; private set; }

    /// <summary>The model.</summary>
    public SceneObject? InstanceMesh { get; private set; }
    public EGroundControlType groundType { get; private set; }
    public VehicleRemoveManagerModule? vehicleRemoveManagerModule { get; private set; }

    /// <summary>The box around all armour and modules, with the model at the origin.</summary>
    public Bounds hitboxBounds { get; private set; }

    /// <summary>Whether the vehicle keeps its tracks of separate links, whatever the graphics settings say.</summary>
    public bool isForceAdvanceTrack { get; set; }

    /// <summary>Logic of the vehicle's bot. If it is null when the bot starts, the ordinary one is created.</summary>
    public BotLogic? thinkLogic { get; set; }

    // Only for scripts: the game itself does not read these properties.
    public bool isForceDispersion { get; set; }
    public bool isRandomAmmoShellSize { get; set; }

    public PlayerStateParameter CurPlayerStateParam => vehicleTextData!.PSParameter;
    public TankControllerParameter CurEngineParam => vehicleTextData!.GetEngineParam();
    public TurretParameter CurMainTurretParam => vehicleTextData!.GetTurretParam();
    public TankFireParameter CurMainTankFireParam => vehicleTextData!.GetTankFireParam();
    public PassiveWaterInteractParameter CurWaterPassiveParam => vehicleTextData!.PassiveWaterInteractParameter;

    /// <summary>Starts to build the vehicle. Set its InstanceNetType before.</summary>
    public void InitTankSystem()
    {
        if (InstanceNetType == InstanceNetType.None)
            GameLog.Error(LogModule.Vehicle, "_InstanceNetType is set to null");
        else
            StartAssembly();
    }

    protected override async Task AssembleAsync(CancellationToken token)
    {
        if (VehicleInfo is not { } info)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to find vehicle info for vehicle name {VehicleName}");
            ManualDestroy();
            return;
        }

        Object.Name = $"[Vehicle] {info.GetDisplayName()}";
        if (info is AbstractDIYVehicleInfo designed)
        {
            if (await BuildDesignAsync(designed, token) is { } built)
                await HandleLoadedModel(built, token);
            return;
        }

        AssemblyStep = "numbers";
        if (await VehicleTextDataManager.AsyncLoadCommonVehicleTextData(info) is not { } shared)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to load Vehicle Text Data for {info.GetDisplayName()}");
            ManualDestroy();
            return;
        }

        token.ThrowIfCancellationRequested();
        vehicleTextData = shared.Copy();
        ApplyVehicleTextData();

        if (await LoadModelAsync(info, token) is { } model)
            await HandleLoadedModel(model, token);
    }

    /// <summary>
    /// Builds the vehicle around its model, step by step. There must be no waiting between the
    /// release of the body and the activation of the entity: without wheels, the vehicle would fall.
    /// </summary>
    private async Task HandleLoadedModel(SceneObject model, CancellationToken token)
    {
        AssemblyStep = "model root";
        bool hasBelts = await PrepareModelRoot(model, token);

        AssemblyStep = "core components";
        (MultiInputWrapperManageComponent input, Identity identity) = await CreateCoreComponents(token);

        AssemblyStep = "guns and turrets";
        await CreateFireSystems(token);

        AssemblyStep = "drive";
        CreateMotorSystems(input, hasBelts);

        AssemblyStep = "wiring";
        await FrameBudget.ThrottleAsync(token);
        token.ThrowIfCancellationRequested();
        WireVehicleSystems(input, identity);
        CreateTurretActions();

        AssemblyStep = "activation";
        ReleasePhysicsFreeze();
        SpawnPawnAndController();
        FinalizeComponents();
        ActivateEntity();
        PostActivate(identity);
        await AsyncApplyTrackMaterial();
        token.ThrowIfCancellationRequested();

        AssemblyStep = "arrival";
        await AnnounceLoadedAsync(token);
    }
}
