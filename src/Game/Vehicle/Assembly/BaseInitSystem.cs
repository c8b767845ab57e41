namespace Vantrel.Core;

/// <summary>
/// The root object of every unit: vehicles, ships, aircraft, soldiers and the free camera. It holds what all units share, such as owner,
/// side, state and events.
/// </summary>
[LuaApi]
public abstract partial class BaseInitSystem : SceneComponent, IDynamicDataPatchable, IIndex, IBuffReceiver, ISmokeHiddenAgent,
    IPlayerViewPresentationTarget
{
    /// <summary>The unit that the local player drives or looks through. It may be dead or gone.</summary>
    public static BaseInitSystem? MainPlayer;

    private const string RootStaysBehind = "A unit moves without its root: ask GetPosition() or Body where it is, and Anchor where it was spawned.";

    private readonly List<IDynamicDataPatchable> _dynamicDataPatchables = [];
    private readonly List<Transform> _botPointList = [];

    private StableEvent? _onVehicleLoaded;
    private StableEvent? _onVehiclePreLoaded;
    private StableEvent? _onVehicleFailed;
    private StableEvent? _onVehicleDestroyed;
    private StableEvent? _onSceneNodeDestroyed;
    private FireSystemDamagedInternalModuleEvent? _onDamagedInternalModule;
    private long _playerID;

    [NotForLua]
    public GameEntity? Entity { get; private set; }

    /// <summary>Raised when the unit is ready.</summary>
    public StableEvent OnVehicleLoaded => _onVehicleLoaded ??= new StableEvent();

    /// <summary>Raised one frame before <see cref="OnVehicleLoaded"/>.</summary>
    public StableEvent OnVehiclePreLoaded => _onVehiclePreLoaded ??= new StableEvent();

    /// <summary>Raised when the unit leaves the scene without ever having been ready: callers that wait for it go on without it.</summary>
    [NotForLua]
    public StableEvent OnVehicleFailed => _onVehicleFailed ??= new StableEvent();

    /// <summary>Raised when the unit has died.</summary>
    public StableEvent OnVehicleDestroyed => _onVehicleDestroyed ??= new StableEvent();

    /// <summary>Raised when the unit leaves the scene, alive or dead, even if it was never ready.</summary>
    public StableEvent OnSceneNodeDestroyed => _onSceneNodeDestroyed ??= new StableEvent();

    /// <summary>Raised when a shot or a fire has damaged modules of the unit, and perhaps destroyed it. For scripts.</summary>
    public FireSystemDamagedInternalModuleEvent OnDamagedInternalModule => _onDamagedInternalModule ??= new FireSystemDamagedInternalModuleEvent();

    public IPawn? basePawn { get; protected set; }
    public VehicleInfo? VehicleInfo { get; set; }
    public TeamManager.Team OwnerTeam { get; set; } = TeamManager.Team.none;
    public string PlayerName { get; set; } = "";
    public ClientAvatarInfo PlayerAvatarInfo { get; set; } = new();
    public AbstractBattlePlayer? OwnerBattlePlayer { get; set; }

    /// <summary>The node below which the unit is created. It stays where the unit was spawned.</summary>
    [NotForLua]
    public Transform Anchor => base.Transform;

    /// <summary>The part that moves through the world; null until the model is loaded.</summary>
    [NotForLua]
    public virtual Transform? Body => null;

    [NotForLua, Obsolete(RootStaysBehind, error: true)]
    public new Transform Transform => Anchor;

    /// <summary>Stays where the unit was spawned. GetPosition() tells where the unit is now.</summary>
    [Obsolete(RootStaysBehind, error: true)]
    public Transform transform => Anchor;
    public SceneObject sceneObject => Object;

    /// <summary>Whether the unit is dead, or has left the scene.</summary>
    public bool IsDestroyed { get; private set; }
    public bool IsLoaded { get; private set; }

    /// <summary>
    /// Whether the unit is still being assembled: it is not ready yet, but must not be treated as lost or replaced. The duration is
    /// unknown, so check this and use no timeout. Ends with <see cref="OnVehicleLoaded"/> or <see cref="OnVehicleFailed"/>.
    /// </summary>
    [NotForLua]
    public bool IsBeingAssembled => !IsLoaded && !IsDestroyed && this.Exists();
    public InstanceNetType InstanceNetType { get; set; }

    /// <summary>For scripts. It has no effect in the game itself.</summary>
    public bool IsGodMode { get; set; } = true;

    /// <summary>Whether a replay shows the unit. Only the recording then moves, damages and repairs it.</summary>
    public bool IsReplayed { get; set; }

    /// <summary>Whether the player who recorded the replay was in this unit.</summary>
    public bool IsRecorder { get; set; }

    /// <summary>Whether the wreck may stay.</summary>
    public bool IsKeepWreckage { get; set; }

    /// <summary>Whether the unit appears as a wreck: its death is neither seen nor heard.</summary>
    [NotForLua]
    public bool IsSpawnedAsWreck { get; set; }

    /// <summary>Whether the unit's bot never fights, as on a practice target.</summary>
    internal bool IsIdle { get; set; }

    /// <summary>Whether no battle result is stored for this unit.</summary>
    public bool SkipBattleRecord { get; set; }

    /// <summary>What the player did with the unit before a bot took it over. Null once the player has returned, or was paid for it.</summary>
    public BattleResult? LeftBattleResult { get; internal set; }

    /// <summary>Whether the player has seen the name of the vehicle's author, if it has one.</summary>
    internal bool IsAuthorShown { get; set; }

    public VehicleCamoData? vehicleCamoData { get; set; }
    public VehicleDecalPlacementData? vehicleDecalPlacementData { get; set; }
    public VehicleGunMarkData? vehicleGunMarkData { get; set; }
    public BuffContainer? VehicleBuffContainer { get; private set; }

    /// <summary>The unit's modules, if they can be damaged one by one.</summary>
    public VehicleModuleManager? ModuleManager { get; protected set; }

    /// <summary>Equipment whose buffs the unit starts with.</summary>
    public List<EquipmentBuffData> equipmentBuffDataList { get; } = [];
    public PropValue<CrewData?> commanderCrewData { get; } = new();

    /// <summary>The unit's line of sight.</summary>
    public MutableVirtualTransform eyeTransform { get; private set; } = new();
    public Dictionary<ISmokeAreaComponent, float> SmokeIntensities { get; set; } = [];

    public string VehicleName => VehicleInfo?.GetVehicleName() ?? "";

    /// <inheritdoc cref="VehicleInfo.GetChoiceKey"/>
    public string ChoiceKey => VehicleInfo?.GetChoiceKey() ?? "";
    public bool IsAlive => IsLoaded && !IsDestroyed;
    public virtual bool HasKillFloor => false;
    public virtual Transform CameraFollowTarget => Body ?? Anchor;
    public virtual ThermalVisionProfile? PlayerThermalVisionProfile => null;

    public static bool IsBot(InstanceNetType netType) => netType == InstanceNetType.Bot;
    public static bool IsBattleReward(InstanceNetType netType) => netType == InstanceNetType.BattleReward;
    public static bool IsGarage(InstanceNetType netType) => netType == InstanceNetType.Garage;
    public static bool IsLocalPlayer(InstanceNetType netType) => netType == InstanceNetType.LocalPlayer;

    /// <summary>Whether the unit is on display, as in the garage or after a battle.</summary>
    internal bool IsOnShow => IsGarage(InstanceNetType) || IsBattleReward(InstanceNetType);

    public virtual bool IsLocalPlayer() => IsLocalPlayer(InstanceNetType);

    /// <summary>Whether this unit's shots can hit the given unit. Otherwise they pass through it. No unit can hit itself.</summary>
    internal virtual bool CanHarm(BaseInitSystem? unit) => unit != this;

    /// <summary>Whether the unit's actions count as the local player's: the player drives it now, or it is a wreck of the player's.</summary>
    [NotForLua]
    public bool IsActingForPlayer => IsDestroyed ? IsLocalPlayer(InstanceNetType) : IsLocalPlayer();
    public bool IsOfflineBot() => !IsLocalPlayer() && GameDataManager.OfflineMode.Get();
    public bool IsInSmoke() => SmokeIntensities.Count > 0;

    public virtual RigidBody? GetRigidbody() => null;

    /// <summary>Velocity of the unit. Soldiers override this, since they have no rigid body.</summary>
    [NotForLua]
    public virtual Vector3 GetVelocity() => GetRigidbody()?.Velocity ?? Vector3.Zero;

    [NotForLua]
    public virtual List<TextureRef>? GetTextureRefs() => null;
    public Vector3 GetPosition() => Body?.Position ?? Vector3.Zero;

    /// <summary>Position of the unit, or its spawn point before it is loaded.</summary>
    [NotForLua]
    public Vector3 GetPositionOrSpawnPoint() => IsLoaded ? GetPosition() : Anchor.Position;
    public Quaternion GetRotation() => Body?.Rotation ?? Quaternion.Identity;
    public virtual Identity? GetIdentity() => null;

    public virtual BaseRadarSystem? GetRadarSystem() => null;

    /// <summary>The unit's camera; null if it has none.</summary>
    public virtual Camera? GetMainCamera() => null;

    /// <summary>All weapons of the unit.</summary>
    public virtual IEnumerable<IBaseFireSystem> GetBaseFireSystems() => [];

    /// <summary>All drives or engines of the unit, including those not in use.</summary>
    public virtual IEnumerable<IVehicleEngineModule> GetEngines() => [];

    /// <summary>In metres.</summary>
    public virtual int GetViewDistance() => 500;

    /// <summary>The main point that bots aim at.</summary>
    public virtual Transform? GetBotPoint() => null;
    public Vector3 GetPlayerPosition() => GetBotPoint()?.Position ?? GetPosition();

    [NotForLua]
    public void SaveLeftBattleResult()
    {
        if (LeftBattleResult is not { } result)
            return;

        LeftBattleResult = null;
        BattleRewardData.battleRewardQueue.Enqueue(new BattleRewardData(result, new BattleTemporarilyResult(this)));
    }

    public BuffContainer? GetBuffContainer() => VehicleBuffContainer;
    public void SetIndex(long index) => _playerID = index;
    public long GetIndex() => _playerID;

    public virtual void ApplyPlayerViewPresentation(PlayerViewPresentationState state) { }
    public virtual void ResetPlayerViewPresentation() { }

    public void AddDynamnicDataPatcher(IDynamicDataPatchable item) => _dynamicDataPatchables.Add(item);

    public void RemoveDynamicDataPatcher(IDynamicDataPatchable item) => _dynamicDataPatchables.Remove(item);

    public void OnDynamicDataPatch()
    {
        foreach (IDynamicDataPatchable part in _dynamicDataPatchables)
            part.OnDynamicDataPatch();
    }
}
