using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Interface;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>Base of the pawns of all units: possession by a controller, damage and death.</summary>
/// <typeparam name="T">The record with which the assembly configures it.</typeparam>
public abstract class BasePawn<T> : GameComponent<T>, IPawn, IVehicleSightingModule where T : struct
{
    private const int FreshHitPoints = 1000;

    private readonly PawnPossession<IPawnBehavior> _possession = new();
    private GameComponent? _guidanceComp;
    private bool _isKillReported;

    /// <summary>The last hit: shooter, time and shot.</summary>
    private WeaponHandle _lastShooter;
    private float _lastHitTime;
    private long _lastShot;

    /// <summary>
    /// Order for the next bot, derived from that of the bot that the player
    /// replaced. It applies to the place where the player leaves the unit.
    /// </summary>
    private ECommanderTaskType _standingOrder;
    private OnDamagedEvent? _onDamaged;
    private OnRicochetedEvent? _onRicocheted;
    private OnNotBreakDownEvent? _onNotBreakDowned;

    public abstract BaseInitSystem? InitSystem { get; }
    public IController? Controller => _possession.Controller;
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
    public EDeadActionType Death { get; private set; }
    public virtual bool LeavesWreck => false;

    public BuffProperty DamageResistanceBuffedCoff { get; } = new();
    public BuffProperty ViewRangeBuffedCoff { get; } = new();
    public BuffProperty RepairSpeedBuffedCoff { get; } = new();

    public OnDamagedEvent OnDamaged => _onDamaged ??= new OnDamagedEvent();
    public OnRicochetedEvent OnRicocheted => _onRicocheted ??= new OnRicochetedEvent();
    public OnNotBreakDownEvent OnNotBreakDowned => _onNotBreakDowned ??= new OnNotBreakDownEvent();

    /// <summary>The behaviour of the current controller; null without a controller.</summary>
    protected IPawnBehavior? Driver => _possession.Behavior;

    /// <summary>Whether damage can reach the unit at all.</summary>
    protected bool IsVulnerable => !isFakeHP && GodModeBuffCounter < 1 && InitSystem is not { IsReplayed: true };

    /// <summary>Whether bots are told of hits without damage, to know who shoots at them. Only the logic host knows the damage of a hit.</summary>
    protected virtual bool NoticesHarmlessHits => !GameDataManager.IsLogicHostPlayer;

    protected override void OnInit()
    {
        base.OnInit();
        _possession.Setup(this);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(OnDamaged, NoteHit);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        (Controller as IPlayerController)?.HandlePawnRemoved(this);
    }

    public virtual void PossessedBy(IController controller)
    {
        if (Controller is IPlayerController player && player != controller)
            player.HandlePawnTaken(this);

        if (controller.IsPlayerController && Controller is IBotController)
        {
            _standingOrder = InitSystem!.TryGetCommanderTask(out CommanderTask? order) ? order.CommanderTaskType.Get() switch
            {
                // End this order: the player's own unit had it only to wait while the player drove a friend's.
                ECommanderTaskType.Move when PossessionService.SourceVehicle == InitSystem => ECommanderTaskType.None,
                ECommanderTaskType.Attack when order.AttackTarget.Get() is null => ECommanderTaskType.Defence,
                ECommanderTaskType.Defence or ECommanderTaskType.Move => ECommanderTaskType.Defence,
                ECommanderTaskType.NonAction => ECommanderTaskType.NonAction,
                _ => ECommanderTaskType.None
            } : ECommanderTaskType.None;
        }

        // The controller of a bot is also its behaviour.
        IPawnBehavior behavior = controller.IsPlayerController ? CreatePlayerBehavior() : (IPawnBehavior)controller;
        Entity.Add((GameComponent)_possession.OnPossessedBy(controller, behavior));
        ActivateMissileGuidance(isBot: !controller.IsPlayerController);
    }

    public void UnPossessed()
    {
        _possession.OnUnPossessed();

        // A living unit may stay without a controller, so notify its parts.
        if (!isDestroyed)
            _possession.NotifyControllerChanged();
    }

    public void SpawnDefaultController()
    {
        if (Controller is IBotController)
            return;

        CreateBot()?.Possess(this);
        if (_standingOrder != ECommanderTaskType.None)
            InitSystem!.SetCommanderTask(_standingOrder, InitSystem.GetPosition(), null);
        _standingOrder = ECommanderTaskType.None;
    }

    public void ToPlayer() => LocalPlayerController.GetOrCreate()?.Possess(this);
    public void ToBot() => SpawnDefaultController();

    public bool TryGetBehavior<TBehavior>([NotNullWhen(true)] out TBehavior? behavior) where TBehavior : class => _possession.TryGetBehavior(out behavior);

    public virtual bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage)
    {
        if (!IsVulnerable || !BattleCountingRules.CountsAsHit(fireOwner, InitSystem!))
            return false;

        if (damage != 0 || NoticesHarmlessHits)
            Driver?.OnPawnApplyHitDamage(fireOwner, bulletUID);
        if (damage == 0)
            return false;

        // In an online battle the host reports the damage of a shot; a crash is handled by the
        // client that drives. In pure module mode, the modules have already reported the shot.
        if (fireOwner is not null && (!GameDataManager.IsLogicHostPlayer || !GameDataManager.IsHpRequired))
            return false;

        int loss = (int)Math.Clamp(DamageResistanceBuffedCoff.GetBuffValue(damage), 0, damage);
        OnDamaged.Invoke(new OnDamagedCallback(fireOwner, bulletUID, loss, transform!.Position));
        if (!GameDataManager.IsHpRequired)
            return false;

        hp.Set(Math.Max(hp.Get() - loss, 0));
        if (!ReportLoss(fireOwner, loss))
            return true;

        if (fireOwner is not null)
            PrepareDeathReplay(fireOwner, bulletUID);
        OnDeadActionCalled(EDeadActionType.Normal);
        return true;
    }

    public void OnRicochet(IBaseFireSystem? fireOwner, long bulletUid)
    {
        OnRicocheted.Invoke(new OnRicochetedCallback(fireOwner, bulletUid));
        (Driver as IDamageablePawnBehavior)?.OnPawnRicochet(fireOwner, bulletUid);
    }

    public void OnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid, int damage, Vector3 hitPoint)
    {
        OnNotBreakDowned.Invoke(new OnNotBreakDownCallback(fireOwner, bulletUid, damage, hitPoint));
        (Driver as IDamageablePawnBehavior)?.OnPawnNotBreakDown(fireOwner, bulletUid);
    }

    public virtual void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        // For deaths without damage, such as drowning: listeners of the hit points then see a dead unit. After a deadly hit they were called
        // before, while the unit still counted as alive.
        isDestroyed = true;
        Death = deadActionType;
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

    /// <summary>
    /// For a death that no shot caused directly, but which followed from the last
    /// hit: credits its shooter with the kill, and shows the player that shot again.
    /// </summary>
    /// <param name="seconds">Maximum age of the last hit; an older one is ignored.</param>
    /// <param name="death">How the unit dies. Set here already, since the death replay may open before it does.</param>
    internal void CreditLastHit(float seconds = float.PositiveInfinity, EDeadActionType death = EDeadActionType.Normal)
    {
        if (GameTime.Now - _lastHitTime > seconds || _lastShooter.Weapon is not { } weapon)
            return;

        Death = death;

        // Online, only the logic host credits the kill: all other clients are told of it, and would count it twice.
        if (GameDataManager.IsLogicHostPlayer)
            weapon.DestroyVehicle(InitSystem!);
        if (IsPlayerControlled)
            PrepareDeathReplay(weapon, _lastShot);
    }

    public void OnVehicleSceneNodeRemoved() => isDestroyed = true;
    public virtual bool IsShownBombPredictPoint() => false;
    public virtual void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) { }

    /// <summary>Gives the guidance of the unit's missiles to its new driver, including those in flight.</summary>
    public void ActivateMissileGuidance(bool isBot)
    {
        if (Entity is null)
            return;

        GameComponent guidance = isBot
            ? Entity.Add<BotMissileGuidanceComponent, BotMissileGuidanceConfig>(new() { vehicle = InitSystem })
            : Entity.Add<PlayerMissileGuidanceComponent, PlayerMissileGuidanceConfig>(new() { vehicle = InitSystem });
        if (_guidanceComp is { } before)
        {
            List<GuidanceEntry> missiles = ((IMissileGuidanceComponent)before).Missiles;
            ((IMissileGuidanceComponent)guidance).Missiles.AddRange(missiles);
            missiles.Clear();
            Entity.Remove(before);
        }

        _guidanceComp = guidance;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _possession.Reset();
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
        Death = EDeadActionType.Normal;
        DamageResistanceBuffedCoff.RemoveAllBuffs();
        ViewRangeBuffedCoff.RemoveAllBuffs();
        RepairSpeedBuffedCoff.RemoveAllBuffs();
        _isKillReported = false;
        _lastShooter = default;
        _lastHitTime = _lastShot = 0;
        _standingOrder = ECommanderTaskType.None;
    }

    /// <summary>Creates the local player's behaviour. Units on display have no driver.</summary>
    protected virtual IPawnBehavior CreatePlayerBehavior() => throw new NotSupportedException($"Nobody can drive a {GetType().Name}.");

    /// <summary>Creates the controller for a unit without a player.</summary>
    protected virtual IController? CreateBot() => null;

    /// <summary>Prepares a simple death replay: a straight shot from the shooter to the unit.</summary>
    private void PrepareDeathReplay(IBaseFireSystem fireOwner, long bulletUid)
    {
        // Ramming has no shell to follow, and the ID 0.
        if (bulletUid == 0 || !BulletUIDUtil.IsBullet(bulletUid))
            return;

        Vector3 position = InitSystem!.GetPlayerPosition();
        Vector3 offset = position - (fireOwner.GetFFPoint()?.Position ?? fireOwner.baseInitSystem?.GetPosition() ?? position);
        InternalModuleDamageInfo shot = RecycleClassManager.Get<InternalModuleDamageInfo>();
        shot.fireOwner = fireOwner;
        shot.hitOwner = InitSystem;
        shot.bulletUid = bulletUid;
        shot.hitPoint = position;
        shot.bulletDir = offset.LengthSquared() > 0.0001f ? Vector3.Normalize(offset) : transform!.Forward;
        shot.knockdownType = ModuleKnockdownType.main_structure;
        if (IsPlayerControlled)
            InitSystem.SetDeathReplay(shot);
        else
            SendDeathReplay(shot);
        RecycleClassManager.Return(shot);
    }

    /// <summary>Called just before an aircraft dies of a crash or in the sea.</summary>
    protected virtual void HandleCrash() { }

    /// <summary>Sends the shot that destroyed a unit, if the local player does not drive it. Another client may want to show the shot.</summary>
    protected virtual void SendDeathReplay(InternalModuleDamageInfo shot) { }

    protected void RegisterControlledComponent(IPawnControlledComponent? part) => _possession.RegisterControlledComponent(part);
    protected void UnregisterControlledComponent(IPawnControlledComponent part) => _possession.UnregisterControlledComponent(part);

    /// <summary>Removes the controller of a dead unit. The player's controller is notified.</summary>
    protected void ClearControl()
    {
        var player = Controller as IPlayerController;
        _possession.OnUnPossessed();
        player?.HandlePawnDied(this);
    }

    /// <summary>Reports lost hit points to the shooter, and a kill only once. Returns whether none are left.</summary>
    private bool ReportLoss(IBaseFireSystem? fireOwner, int loss)
    {
        bool isDead = hp.Get() < 1;
        if (_isKillReported)
            return isDead;

        _isKillReported = isDead;
        fireOwner?.AddDamage(loss, vehicleName ?? "", transform!.Position);
        if (!isDead)
            return false;

        if (fireOwner is not null)
            fireOwner.DestroyVehicle(InitSystem!);
        else
            HandleCrash();
        return true;
    }

    private void NoteHit(OnDamagedCallback hit)
    {
        if (hit.fireOwner is null)
            return;

        // Damage by a fire comes from an earlier shot, which is already noted.
        _lastHitTime = GameTime.Now;
        if (BulletUIDUtil.IsBullet(hit.bulletUid))
            (_lastShooter, _lastShot) = (new WeaponHandle(hit.fireOwner), hit.bulletUid);
    }

    /// <summary>Raises the events that report the unit's death.</summary>
    protected void AnnounceDeath()
    {
        BaseInitSystem unit = InitSystem!;
        unit.GetIdentity()?.OnOwnerDestroyed();
        unit.OnVehicleDestroyed.Invoke();
        GameEventManager.OnNewVehicleDestroyed.Invoke(unit);
        GameAPI.DispatchOnVehicleDestroyedEvent(unit);
        GameEventManager.OnPlayerVehicleDestroyed.Invoke();
    }

    /// <summary>Adds the damage and kills of this weapon to the unit's totals.</summary>
    protected void CountResultsOf(IBaseFireSystem weapon)
    {
        Listen(weapon.OnDamaged, CountDamage);
        Listen(weapon.OnDestroyed, CountKill);
    }

    protected void StopCountingResultsOf(IBaseFireSystem weapon)
    {
        StopListening(weapon.OnDamaged, CountDamage);
        StopListening(weapon.OnDestroyed, CountKill);
    }

    private void CountDamage(int damage, Vector3 position) => UpdateDamageStatics(damage, 0, 0);

    private void CountKill(BaseInitSystem victim) => UpdateDamageStatics(0, 1, 0);
}
