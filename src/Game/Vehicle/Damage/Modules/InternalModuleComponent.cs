using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>Raised with the module that something happened to.</summary>
[LuaApi]
public sealed class ModuleEvent : StableEvent<InternalModule>;

/// <summary>Raised with the module, the attacker's weapon and the damage; null and 0 if these are not known.</summary>
[LuaApi]
public sealed class ModuleDamagedEvent : StableEvent<InternalModule, IBaseFireSystem?, float>;

/// <summary>The state of a module: its hit points, and how well it still works.</summary>
public sealed class InternalModuleComponent : BaseArmorComponent
{
    /// <summary>Display state of a crewman who has taken over a post, or whose post was taken over.</summary>
    public const int SubstituteDisplayState = 7;

    private const int DefaultHitPoint = 10;
    private const int MaxSubstitutions = 4;
    private const float SubstituteDecay = 0.75f;
    private static readonly Color SubstituteColor = new(0, 1, 1);

    private readonly PropValue<InternalModuleState> _moduleState = new(InternalModuleState.Good);
    private InternalModule? _substituteInternalModule;
    private InternalModule? _beSubstituteInternalModule;
    private Vector3 _aabbCenterPosition;
    private float _ammunitionPercentage = 1;
    private int _shownShellGroups = -1;

    /// <summary>Raised after damage and repairs, and when a restored state differs from the old one.</summary>
    public ModuleEvent OnStateChanged { get; } = new();

    public ModuleDamagedEvent OnDamaged { get; } = new();

    public ModuleEvent OnRepaired { get; } = new();

    /// <summary>Raised when the number of visible shells in a rack has changed.</summary>
    public ModuleEvent OnAmmunitionUpdated { get; } = new();

    /// <summary>Raised when a crewman has taken over this post or another one, or has given it back.</summary>
    public ModuleEvent OnSubstituted { get; } = new();

    /// <summary>Setting this property raises no events and has no effects. Use it for units on display.</summary>
    public int CurrentHitPoint { get; set; }
    public int MaxHitPoint { get; private set; }

    /// <summary>Shells in this rack, its capacity, and the number of shells that are ready to be loaded.</summary>
    public int CurAmmoCount { get; private set; }
    public int TotalAmmoCount { get; private set; }
    public int ReadyAmmoCount { get; set; }

    /// <summary>The systems that fail with the module.</summary>
    public IVehicleModule[] ControlledVehicleModule { get; set; } = [];

    /// <summary>The living crewman at the post of this dead one.</summary>
    public InternalModule? SubstituteInternalModule
    {
        get => _substituteInternalModule;
        set
        {
            _substituteInternalModule = value;
            OnSubstituted.Invoke(Module);
        }
    }

    /// <summary>The dead crewman whose post this living one has taken.</summary>
    public InternalModule? BeSubstituteInternalModule
    {
        get => _beSubstituteInternalModule;
        set
        {
            _beSubstituteInternalModule = value;
            OnSubstituted.Invoke(Module);
        }
    }

    public bool IsSubstituting => _substituteInternalModule is not null || _beSubstituteInternalModule is not null;

    private InternalModule Module => (InternalModule)Mono!;

    public void InitModule()
    {
        CurrentHitPoint = MaxHitPoint = Module.HitPoint;
        if (Module.Object.Get<MeshCollider>()?.Mesh is { } mesh)
            _aabbCenterPosition = mesh.Bounds.Center;
    }

    /// <summary>Gives the module default hit points if the content sets none: otherwise any hit would destroy it.</summary>
    public void ValidateHitPoint()
    {
        if (MaxHitPoint >= 1)
            return;

        CurrentHitPoint = MaxHitPoint = DefaultHitPoint;
        string name = Owner is null ? Module.GetModuleName() : $"{Owner.VehicleName} {Module.GetModuleName()}";
        GameLog.Info(LogModule.Vehicle, $"Internal Module {name} has no hit point, defaulting to 10");
    }

    public bool IsModuleDestroyed() => _moduleState.Get() == InternalModuleState.Destroyed;
    public InternalModuleState GetModuleState() => _moduleState.Get();
    public void SetModuleState(InternalModuleState state) => _moduleState.Set(state);

    /// <summary>Adds a callback for changes of the state, which receives the old and the new one.</summary>
    public void AddModuleStateCallback(Action<InternalModuleState, InternalModuleState> callback) => _moduleState.OnValueChanged += callback;
    public void RemoveModuleStateCallback(Action<InternalModuleState, InternalModuleState> callback) => _moduleState.OnValueChanged -= callback;

    /// <summary>Derives the state from the remaining hit points.</summary>
    public void RefreshModuleState() => _moduleState.Set(
        CurrentHitPoint <= 0 ? InternalModuleState.Destroyed :
        0.1f * MaxHitPoint >= CurrentHitPoint ? InternalModuleState.Serious :
        0.3f * MaxHitPoint >= CurrentHitPoint ? InternalModuleState.Critical :
        0.5 * MaxHitPoint >= CurrentHitPoint ? InternalModuleState.Middle :
        0.85f * MaxHitPoint >= CurrentHitPoint ? InternalModuleState.Slight :
        InternalModuleState.Good);

    /// <summary>Whether a shooter of that team can damage the module.</summary>
    /// <param name="attackerTeam"><c>none</c> can damage everybody.</param>
    /// <param name="hitBoxOwner">The unit whose plate was hit; null if that does not matter.</param>
    public bool CanDamage(TeamManager.Team attackerTeam, BaseInitSystem? hitBoxOwner = null)
    {
        if (Owner is null)
        {
            GameLog.Error(LogModule.Vehicle, $"{Mono} do not have owner");
            return false;
        }

        return (hitBoxOwner is null || hitBoxOwner == Owner) &&
            (attackerTeam == TeamManager.Team.none || attackerTeam != Owner.OwnerTeam) &&
            (!IsModuleDestroyed() || _substituteInternalModule?.Component is { } substitute && !substitute.IsModuleDestroyed());
    }

    public int DoDamage(IBaseFireSystem? fireOwner, int damage) => DoDamage(fireOwner, damage, out _);

    /// <summary>
    /// Damages the module, or the substitute at a dead man's post. Returns the damage really
    /// done. In an online battle one player's client decides this, and reports it to the others.
    /// </summary>
    public int DoDamage(IBaseFireSystem? fireOwner, int damage, out InternalModule damaged)
    {
        InternalModuleComponent target = this;
        damaged = Module;
        if (!GameDataManager.IsLogicHostPlayer)
            return 0;

        for (int substitutions = 0; ; substitutions++)
        {
            damaged = target.Module;
            if (target.Module._isAmmoShell && target.CurAmmoCount < 1 || GodModeUtil.IsGodMode(target.Owner))
                return 0;
            if (!target.IsModuleDestroyed())
                break;
            if (substitutions >= MaxSubstitutions || target._substituteInternalModule?.Component is not { } substitute || substitute.IsModuleDestroyed())
                return 0;
            target = substitute;
        }

        return target.TakeDamage(fireOwner, damage);
    }

    /// <summary>Whether the module accepts this kind of repair now.</summary>
    public bool CanRepair(EModuleRepairType kind) => kind switch
    {
        EModuleRepairType.Manual => Module.IsMainPart() && _moduleState.Get() > InternalModuleState.Slight,
        EModuleRepairType.Auto => Module.IsMainPart() && IsModuleDestroyed(),
        _ => true
    };

    /// <summary>Repairs the module. Kits and repair points restore all hit points; the crew alone restores half of them.</summary>
    public override void Repair(EModuleRepairType kind)
    {
        // Online, only the logic host and the client that controls the unit can repair it.
        if (!CanRepair(kind) || !GameDataManager.IsLogicHostPlayer && Owner?.basePawn?.IsRemoteControlled.Get() == true)
            return;

        CurrentHitPoint = kind == EModuleRepairType.Auto ? IntMath.Round(MaxHitPoint * 0.5f) : MaxHitPoint;
        RefreshModuleState();
        OnStateChanged.Invoke(Module);
        OnRepaired.Invoke(Module);
    }

    /// <summary>The crew repairs modules with lower values first.</summary>
    public int GetRepairPriority() => Module.moduleType switch
    {
        EInternalModuleType.Transmission or EInternalModuleType.Engine => 15,
        EInternalModuleType.Breech or EInternalModuleType.AmmoShell => 10,
        EInternalModuleType.Traversing or EInternalModuleType.Elevator => 8,
        _ => 0
    };

    /// <summary>How well the module still works: 1 as new, 0 not at all.</summary>
    public float GetDecayFactor()
    {
        if (Module.IsCrew && IsSubstituting)
            return SubstituteDecay;

        return _moduleState.Get() switch
        {
            InternalModuleState.Destroyed => Module.IsCrew && GameDataManager.IsHybridMode ? 0.5f : 0,
            InternalModuleState.Critical or InternalModuleState.Serious => 0.5f,
            InternalModuleState.Middle => 0.75f,
            InternalModuleState.Slight => 0.9f,
            _ => 1
        };
    }

    public long GetSubstituteModuleId() => _substituteInternalModule?.GetIndex() ?? -1;
    public long GetBeSubstituteModuleId() => _beSubstituteInternalModule?.GetIndex() ?? -1;
    public int GetDisplayStateId() => IsSubstituting ? SubstituteDisplayState : (int)_moduleState.Get();
    public Color GetModuleColor() => GetDisplayStateColor(GetDisplayStateId());

    public static Color GetDisplayStateColor(int displayState) =>
        displayState == SubstituteDisplayState ? SubstituteColor : InternalModule.GetModuleStateColor((InternalModuleState)displayState);

    public void SetAmmoCount(int current, int total)
    {
        CurAmmoCount = current;
        TotalAmmoCount = total;
        _ammunitionPercentage = total > 0 ? (float)current / total : 0;
        UpdateAmmunitionModel();
    }

    public void SetTotalAmmoCount(int total) => TotalAmmoCount = total;

    /// <summary>Shows as many groups of shells as the rack still holds. Shots pass through the empty places.</summary>
    public void UpdateAmmunitionModel()
    {
        Module.ShareCorners();
        if (Module.separateMeshCache.Count == 0 || Module.ammoSharedVerts.Length == 0)
            return;

        int groups = (int)MathF.Ceiling(_ammunitionPercentage * Module.separateMeshCache.Count);
        if (groups == _shownShellGroups)
            return;

        _shownShellGroups = groups;
        Module.ShowShellGroups(groups);
        OnAmmunitionUpdated.Invoke(Module);
    }

    /// <summary>Applies a hit or a repair that a replay or another client reports.</summary>
    public void ApplyReplayModuleState(float hpRatio, InternalModuleState state)
    {
        InternalModuleState old = _moduleState.Get();
        RestoreState(hpRatio, state);
        if (state > old)
            OnDamaged.Invoke(Module, null, 0);
        else if (state < old)
            OnRepaired.Invoke(Module);
    }

    /// <summary>Sets a known state. That is neither a hit nor a repair: it causes no fire and no messages.</summary>
    public void RestoreState(float hpRatio, InternalModuleState state)
    {
        InternalModuleState old = _moduleState.Get();
        CurrentHitPoint = Math.Clamp(IntMath.Round(MaxHitPoint * hpRatio), 0, MaxHitPoint);
        RefreshModuleState();
        _moduleState.Set(state);
        if (state != old)
            OnStateChanged.Invoke(Module);
    }

    public override Vector3 GetCenterPosition() => Mono?.Transform.ToWorld(_aabbCenterPosition) ?? Vector3.Zero;
    public override int GetArmor(BulletData? bulletData) => IsModuleDestroyed() ? 0 : Module.internalArmor;
    public override int GetArmorFromPosition(BulletData? bulletData, Vector3 worldPosition) => GetArmor(bulletData);
    public override float GetMaterialCoff(BulletData? bulletData) => 1;
    public override void ApplyRicochet(IBaseFireSystem fireOwner, long bulletUid) { }
    public override void TryTriggerArea(BulletData? bulletData, Vector3 worldPosition, IBaseFireSystem? fireOwner) { }
    public override void HandlePenetratedArea(BulletData bulletData, Vector3 worldPosition) { }
    public override BulletHitArmorType GetHitArmorType() => BulletHitArmorType.HitArmorTypeInternalModule;

    public override void OnRecycled()
    {
        base.OnRecycled();
        OnStateChanged.RemoveAllListeners();
        OnDamaged.RemoveAllListeners();
        OnRepaired.RemoveAllListeners();
        OnAmmunitionUpdated.RemoveAllListeners();
        OnSubstituted.RemoveAllListeners();
        CurrentHitPoint = MaxHitPoint = 0;
        CurAmmoCount = TotalAmmoCount = ReadyAmmoCount = 0;
        ControlledVehicleModule = [];
        _moduleState.Reset();
        _substituteInternalModule = null;
        _beSubstituteInternalModule = null;
        _aabbCenterPosition = Vector3.Zero;
        _ammunitionPercentage = 1;
        _shownShellGroups = -1;
    }

    protected override bool CanSpawnFragAuto() => Module.moduleType is
        EInternalModuleType.Transmission or EInternalModuleType.Engine or EInternalModuleType.Breech or
        EInternalModuleType.InternalArmor or EInternalModuleType.AutoReloader or EInternalModuleType.Bulkhead;

    protected override bool CanActAsPenetratedAuto() =>
        Module.moduleType is not (EInternalModuleType.Breech or EInternalModuleType.Elevator or EInternalModuleType.Barrel);

    private int TakeDamage(IBaseFireSystem? fireOwner, int damage)
    {
        float resisted = Owner?.basePawn?.DamageResistanceBuffedCoff.GetBuffValue(damage) ?? damage;
        if (resisted < 0.01f)
            return 0;

        int dealt = Math.Min(Math.Max(IntMath.Truncate(resisted), 1), damage);
        CurrentHitPoint = Math.Clamp(CurrentHitPoint - dealt, 0, MaxHitPoint);
        RefreshModuleState();
        if (Owner is { IsDestroyed: true })
            return 0;

        OnStateChanged.Invoke(Module);
        OnDamaged.Invoke(Module, fireOwner, dealt);
        return dealt;
    }
}
