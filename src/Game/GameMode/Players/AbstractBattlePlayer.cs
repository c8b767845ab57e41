namespace Vantrel.Core;

/// <summary>
/// A participant of a battle, who gets a new unit for each life. Modes take players from <see cref="BattlePlayerManager"/>, register them
/// with <see cref="GameModeManager"/>, and spawn their units.
/// </summary>
[LuaApi]
public abstract class AbstractBattlePlayer : IRecyable
{
    private readonly Dictionary<int, int> _damageMap = [];
    private readonly Dictionary<int, int> _destroyedCountMap = [];

    /// <summary>Wrecks that the player has left. Their removal raises no more events.</summary>
    private readonly HashSet<BaseInitSystem> _leftWrecks = [];

    /// <summary>Number of the present life, from 1.</summary>
    private int _index;

    /// <summary>Generation counter of the pooled object. Wrecks of earlier battles must not raise events for the new player.</summary>
    [KeepOnRecycle("It tells the lives of the object apart.")]
    private int _generation;

    /// <summary>Unique in the battle.</summary>
    public int Uid { get; set; }
    public string NickName { get; set; } = "";
    public ClientAvatarInfo? AvatarInfo { get; set; }

    /// <summary>The vehicle of the present life, or of the last one.</summary>
    public VehicleInfo? VehicleInfo { get; set; }
    public BaseInitSystem? Vehicle { get; set; }

    /// <summary>Whatever the mode that made the player wants to keep with it.</summary>
    public object? Info { get; set; }
    public BattleResult? CurrentBattleResult { get; private set; }

    /// <summary>Raised when a unit of the player is ready.</summary>
    public StableEvent OnVehicleLoaded { get; } = new();

    /// <summary>Raised when the player has lost a unit: it died, or it could not be built.</summary>
    public StableEvent OnVehicleDestroyed { get; } = new();

    /// <summary>Raised when a unit of the player has left the scene, or when the player has left its wreck.</summary>
    public StableEvent OnSceneNodeDestroyed { get; } = new();

    public bool IsAlive => Vehicle is { IsAlive: true };

    /// <summary>True while the next unit waits for one of its side's start points or is being assembled.</summary>
    [NotForLua]
    public bool IsArriving => PointManager.Instance.IsQueued(this) || Vehicle is { IsBeingAssembled: true };

    /// <summary>Whether the player only watches through a camera. Such a player has a uid, but is missing in the lists of those who fight.</summary>
    public virtual bool IsOnlooker => false;

    /// <summary>True for a real player on another machine.</summary>
    [NotForLua]
    public virtual bool IsPersonElsewhere => false;

    public virtual void Init(int uid, string nickName, object? info)
    {
        Uid = uid;
        NickName = nickName;
        Info = info;
    }

    public abstract bool IsLocalPlayer();
    public abstract TeamManager.Team GetTeam();

    /// <summary>
    /// Begins the player's next life with a new unit; null if none can be made. The unit is ready when <see cref="OnVehicleLoaded"/> is
    /// raised.
    /// </summary>
    /// <param name="onPreBind">Called before the unit is put together.</param>
    public BaseInitSystem? CreateVehicle(VehicleInfo? vehicleInfo, Vector3 position, Quaternion rotation, Action<BaseInitSystem>? onPreBind = null)
    {
        VehicleInfo = vehicleInfo;
        CurrentBattleResult = null;
        Vehicle = GetNewVehicle(position, rotation, unit =>
        {
            Bind(unit);
            onPreBind?.Invoke(unit);
        });
        _index++;
        return Vehicle;
    }

    /// <summary>Removes the present unit without counting a loss.</summary>
    [NotForLua]
    public void WithdrawVehicle()
    {
        BaseInitSystem? unit = Vehicle;
        Vehicle = null;
        unit?.ManualDestroy();
    }

    /// <summary>Lets the player continue before the wreck of the present unit is removed.</summary>
    [NotForLua]
    public void LeaveWreck(BaseInitSystem wreck)
    {
        if (wreck == Vehicle && _leftWrecks.Add(wreck))
            OnSceneNodeDestroyed.Invoke();
    }

    public string GetVehicleName() => VehicleInfo?.GetDisplayName() ?? "";
    public virtual string GetNationFlagGuid() => AvatarInfo?.nationFlag ?? "";

    /// <summary>Damage that the player has done in all lives.</summary>
    public virtual int GetTotalDamage() => _damageMap.Values.Sum();
    public virtual int GetTotalDestroyed() => _destroyedCountMap.Values.Sum();

    public BattleResult EnsureBattleResult(VehicleInfo vehicleInfo) => CurrentBattleResult ??= new BattleResult(vehicleInfo.GetLoadGUID());

    [NotForLua]
    public virtual void OnRecycled()
    {
        // Remove the player's unit, even if it is still being assembled, but leave a wreck in place.
        if (Vehicle is { IsDestroyed: false, IsGone: false })
            SceneNodeManager.ObjectDestroy(Vehicle.Object);

        _generation++;
        OnVehicleLoaded.RemoveAllListeners();
        OnVehicleDestroyed.RemoveAllListeners();
        OnSceneNodeDestroyed.RemoveAllListeners();
        Uid = 0;
        NickName = "";
        AvatarInfo = null;
        VehicleInfo = null;
        Vehicle = null;
        Info = null;
        CurrentBattleResult = null;
        _index = 0;
        _leftWrecks.Clear();
        _damageMap.Clear();
        _destroyedCountMap.Clear();
    }

    protected abstract BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind);

    private void Bind(BaseInitSystem unit)
    {
        unit.PlayerName = NickName;
        unit.PlayerAvatarInfo = AvatarInfo ?? new ClientAvatarInfo();
        unit.OwnerBattlePlayer = this;

        int generation = _generation;
        unit.OnVehicleLoaded.AddListener(() => Forward(generation, TrackStatistics));
        unit.OnVehicleLoaded.AddListener(() => Forward(generation, OnVehicleLoaded.Invoke));
        unit.OnVehicleDestroyed.AddListener(() => Forward(generation, OnVehicleDestroyed.Invoke));
        unit.OnSceneNodeDestroyed.AddListener(() =>
        {
            if (!_leftWrecks.Remove(unit))
                Forward(generation, OnSceneNodeDestroyed.Invoke);
        });
        unit.OnVehicleFailed.AddListener(() =>
        {
            if (Vehicle == unit && !GameModeManager.Instance.IsBattleResulted)
                Forward(generation, OnVehicleDestroyed.Invoke);
        });
    }

    private void Forward(int generation, Action tell)
    {
        if (generation == _generation)
            tell();
    }

    /// <summary>Adds the present unit's results to the player's totals. They still count after the unit's death.</summary>
    private void TrackStatistics()
    {
        if (!IsAlive || Vehicle!.basePawn is not { } pawn)
            return;

        int life = _index, generation = _generation;
        pawn.totalDamage.OnValueChanged += (_, total) => Forward(generation, () => _damageMap[life] = total);
        pawn.totalDestroyed.OnValueChanged += (_, total) => Forward(generation, () => _destroyedCountMap[life] = total);
    }
}
