using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>What the pawns of all kinds of units share.</summary>
/// <typeparam name="T">The record that the assembly fills for it.</typeparam>
public abstract class BasePawn<T> : GameComponent<T>, IPawn, IVehicleSightingModule where T : struct
{
    private const int FreshHitPoints = 1000;

    private GameComponent? _guidanceComp;
    private bool _isKillReported;
    private OnDamagedEvent? _onDamaged;
    private OnRicochetedEvent? _onRicocheted;
    private OnNotBreakDownEvent? _onNotBreakDowned;

    public abstract BaseInitSystem? InitSystem { get; }
    public virtual IController? Controller { get; protected set; }
    public bool IsPlayerControlled => Controller is IPlayerController;

    public string? vehicleName { get; set; }
    public PropValue<int> hp { get; } = new(FreshHitPoints);
    public int defaultHP { get; set; }
    public bool isFakeHP { get; set; }
    public int GodModeBuffCounter { get; set; }
    public PropValue<bool> IsRemoteControlled { get; } = new();
    public PropValue<int> totalDamage { get; } = new();
    public PropValue<int> totalDestroyed { get; } = new();
    public PropValue<int> totalBlockDamage { get; } = new();
    public bool isDestroyed { get; private set; }

    public BuffProperty DamageResistanceBuffedCoff { get; } = new();
    public BuffProperty ViewRangeBuffedCoff { get; } = new();
    public BuffProperty RepairSpeedBuffedCoff { get; } = new();

    public OnDamagedEvent OnDamaged => _onDamaged ??= new OnDamagedEvent();
    public OnRicochetedEvent OnRicocheted => _onRicocheted ??= new OnRicochetedEvent();
    public OnNotBreakDownEvent OnNotBreakDowned => _onNotBreakDowned ??= new OnNotBreakDownEvent();

    public virtual void PossessedBy(IController controller) => Controller = controller;
    public virtual void UnPossessed() => Controller = null;
    public virtual void SpawnDefaultController() { }

    /// <summary>Whether damage may reach the unit at all. Kinds that have hit points ask this first.</summary>
    public virtual bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage) =>
        !isFakeHP && GodModeBuffCounter < 1 && InitSystem is not { IsReplayed: true };

    public virtual void OnRicochet(IBaseFireSystem? fireOwner, long bulletUid) =>
        OnRicocheted.Invoke(new OnRicochetedCallback(fireOwner, bulletUid));

    public virtual void OnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid, int damage, Vector3 hitPoint) =>
        OnNotBreakDowned.Invoke(new OnNotBreakDownCallback(fireOwner, bulletUid, damage, hitPoint));

    public virtual void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        // Who hears that the hit points are gone must already see a dead unit.
        isDestroyed = true;
        hp.Set(0);
    }

    public void UpdateDamageStatics(int damage, int destroy, int blockedDamage)
    {
        if (isDestroyed)
            return;

        totalDamage.Set(totalDamage.Get() + damage);
        totalDestroyed.Set(totalDestroyed.Get() + destroy);
        totalBlockDamage.Set(totalBlockDamage.Get() + blockedDamage);
    }

    public void OnVehicleSceneNodeRemoved() => isDestroyed = true;
    public virtual bool IsShownBombPredictPoint() => false;
    public virtual void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) { }

    /// <summary>Whoever drives the unit from now on also steers its missiles.</summary>
    public void ActivateMissileGuidance(bool isBot)
    {
        if (Entity is null)
            return;

        if (_guidanceComp is not null)
            Entity.Remove(_guidanceComp);
        _guidanceComp = Entity.Add<GameComponent>(isBot ? OfBot() : OfPlayer());

        BotMissileGuidanceComponent OfBot()
        {
            BotMissileGuidanceComponent guidance = RecycleClassManager.Get<BotMissileGuidanceComponent>();
            guidance.Init(new BotMissileGuidanceConfig { vehicle = InitSystem });
            return guidance;
        }

        PlayerMissileGuidanceComponent OfPlayer()
        {
            PlayerMissileGuidanceComponent guidance = RecycleClassManager.Get<PlayerMissileGuidanceComponent>();
            guidance.Init(new PlayerMissileGuidanceConfig { vehicle = InitSystem });
            return guidance;
        }
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        Controller = null;
        _guidanceComp = null;
        _onDamaged = null;
        _onRicocheted = null;
        _onNotBreakDowned = null;
        vehicleName = null;
        hp.Reset();
        defaultHP = 0;
        isFakeHP = false;
        GodModeBuffCounter = 0;
        IsRemoteControlled.Reset();
        totalDamage.Reset();
        totalDestroyed.Reset();
        totalBlockDamage.Reset();
        isDestroyed = false;
        DamageResistanceBuffedCoff.RemoveAllBuffs();
        ViewRangeBuffedCoff.RemoveAllBuffs();
        RepairSpeedBuffedCoff.RemoveAllBuffs();
        _isKillReported = false;
    }

    /// <summary>Weapons do nothing to their own side. Charges that blow up a vehicle do.</summary>
    protected bool IsFriendlyFire(IBaseFireSystem? fireOwner) => fireOwner is not VehicleSelfExplosionFireSystem &&
        fireOwner?.baseInitSystem?.GetIdentity() is { } shooter && shooter.ownerTeam == InitSystem?.GetIdentity()?.ownerTeam;

    /// <summary>Hit points have just been taken: tells the shooter, of a kill only once. True if none are left.</summary>
    protected bool ReportLoss(IBaseFireSystem? fireOwner, int loss)
    {
        bool isDead = hp.Get() < 1;
        if (_isKillReported)
            return isDead;

        _isKillReported = isDead;
        fireOwner?.AddDamage(loss, vehicleName ?? "", transform!.Position);
        if (isDead)
            fireOwner?.DestroyVehicle(InitSystem!);
        return isDead;
    }

    /// <summary>Tells everybody that the unit is dead.</summary>
    protected void AnnounceDeath()
    {
        BaseInitSystem unit = InitSystem!;
        unit.GetIdentity()?.OnOwnerDestroyed();
        unit.OnVehicleDestroyed.Invoke();
        GameEventManager.OnNewVehicleDestroyed.Invoke(unit);
        GameAPI.DispatchOnVehicleDestroyedEvent(unit);
        GameEventManager.OnPlayerVehicleDestroyed.Invoke();
    }

    /// <summary>What this weapon does to others goes into the unit's totals.</summary>
    protected void CountResultsOf(IBaseFireSystem weapon)
    {
        weapon.OnDamaged.AddListener(CountDamage);
        weapon.OnDestroyed.AddListener(CountKill);
    }

    protected void StopCountingResultsOf(IBaseFireSystem weapon)
    {
        weapon.OnDamaged.RemoveListener(CountDamage);
        weapon.OnDestroyed.RemoveListener(CountKill);
    }

    private void CountDamage(int damage, Vector3 place) => UpdateDamageStatics(damage, 0, 0);

    private void CountKill(BaseInitSystem victim) => UpdateDamageStatics(0, 1, 0);
}
