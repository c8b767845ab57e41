namespace Vantrel.Core;

/// <summary>
/// The base of all weapons. It raises events about its shots, holds the coefficients that buffs and broken parts change, and lets each shot
/// do damage only once.
/// </summary>
[LuaApi]
public abstract class BaseFireSystem<T> : GameComponent<T>, IBaseFireSystem,
    IVehicleBreechModule, IVehicleAmmoReloadModule, IVehicleAutoReloaderModule, IVehicleBarrelModule where T : struct
{
    /// <summary>Kills within this many seconds of each other form a streak.</summary>
    private const float KillStreakWindow = 5;

    private readonly HashSet<long> _shotsThatDidDamage = [];
    private FireSystemOnFiredEvent? _onFired;
    private FireSystemDamagedInternalModuleEvent? _onDamagedInternalModule;
    private FireSystemBulletApplyDamageEvent? _onBulletApplyDamage;
    private FireSystemBulletFiredEvent? _onBulletFired;
    private StableEvent? _onBulletCountChanged;
    private FireSystemOnHitGodModeEvent? _onHitGodMode;
    private FireSystemDamagedEvent? _onDamaged;
    private FireSystemDestroyedEvent? _onDestroyed;
    private FireSystemNotPiercedEvent? _onNotPierced;
    private FireSystemRicochetEvent? _onRicochet;
    private long _fireSystemIndex;
    private int _killStreakCount;
    private float _killStreakTime;

    public BaseInitSystem? baseInitSystem { get; private set; }

    public FireSystemOnFiredEvent OnFired => _onFired ??= new FireSystemOnFiredEvent();
    public FireSystemDamagedInternalModuleEvent OnDamagedInternalModule => _onDamagedInternalModule ??= new FireSystemDamagedInternalModuleEvent();
    public FireSystemBulletApplyDamageEvent OnBulletApplyDamage => _onBulletApplyDamage ??= new FireSystemBulletApplyDamageEvent();
    public FireSystemBulletFiredEvent OnBulletFired => _onBulletFired ??= new FireSystemBulletFiredEvent();
    public StableEvent OnBulletCountChanged => _onBulletCountChanged ??= new StableEvent();
    public FireSystemOnHitGodModeEvent OnHitGodMode => _onHitGodMode ??= new FireSystemOnHitGodModeEvent();
    public FireSystemDamagedEvent OnDamaged => _onDamaged ??= new FireSystemDamagedEvent();
    public FireSystemDestroyedEvent OnDestroyed => _onDestroyed ??= new FireSystemDestroyedEvent();
    public FireSystemNotPiercedEvent OnNotPierced => _onNotPierced ??= new FireSystemNotPiercedEvent();
    public FireSystemRicochetEvent OnRicochet => _onRicochet ??= new FireSystemRicochetEvent();

    public bool isFakeFire { get; set; }
    public bool isReplay { get; set; }

    public BuffProperty ReloadSpeedBuffedCoff { get; } = new();
    public BuffProperty DamageBuffedCoff { get; } = new();
    public BuffProperty PenetrateBuffededCoff { get; } = new();
    public BuffProperty BreechDamagedBuffedCoff { get; } = new();
    public BuffProperty BreechDispersionBuffedCoff { get; } = new();
    public BuffProperty AmmoShellReloadDeltaTimeBuffedCoff { get; } = new();
    public BuffProperty AutoReloadReloadDeltaTimeBuffedCoff { get; } = new();
    public BuffProperty BarrelDamagedBuffedCoff { get; } = new();

    public bool IsShowHitDamage => baseInitSystem?.IsActingForPlayer == true;

    /// <summary>Whether damage keeps the weapon from firing.</summary>
    public bool IsWeaponDamaged => BreechDamagedBuffedCoff.GetBuffValue(1) == 0 || BarrelDamagedBuffedCoff.GetBuffValue(1) == 0;

    public virtual void SetIndex(long index) => _fireSystemIndex = index;
    public virtual long GetIndex() => _fireSystemIndex;
    public virtual void SetInitSystem(BaseInitSystem? owner) => baseInitSystem = owner;

    public virtual void AddDamage(int damage, string hitVehicle, Vector3 hitPos) => OnDamaged.Invoke(damage, hitPos);
    public virtual void DestroyVehicle(BaseInitSystem vehicle) => OnDestroyed.Invoke(vehicle);
    public virtual void NotPierced(int armor) => OnNotPierced.Invoke(this, armor);
    public virtual void Ricochet() => OnRicochet.Invoke(this);
    public virtual BulletData? GetBulletAtIndex(int index) => null;
    public virtual Transform? GetFFPoint() => null;

    public float GetDeltaTimeBuffedCoff() =>
        AmmoShellReloadDeltaTimeBuffedCoff.GetBuffValue(1) * AutoReloadReloadDeltaTimeBuffedCoff.GetBuffValue(1);

    public float GetBuffedDeltaTime() => GameTime.Delta * GetDeltaTimeBuffedCoff();

    public void ResetBuffs()
    {
        ReloadSpeedBuffedCoff.RemoveAllBuffs();
        DamageBuffedCoff.RemoveAllBuffs();
        PenetrateBuffededCoff.RemoveAllBuffs();
        BreechDamagedBuffedCoff.RemoveAllBuffs();
        BreechDispersionBuffedCoff.RemoveAllBuffs();
        AmmoShellReloadDeltaTimeBuffedCoff.RemoveAllBuffs();
        AutoReloadReloadDeltaTimeBuffedCoff.RemoveAllBuffs();
        BarrelDamagedBuffedCoff.RemoveAllBuffs();
    }

    public bool TryDamageViaBulletUID(long bulletUID)
    {
        if (bulletUID <= 0 || _shotsThatDidDamage.Add(bulletUID))
            return true;

        GameLog.Info(LogModule.Battle, $"Duplicate Bullet UID:{bulletUID}");
        return false;
    }

    /// <summary>Lets a new projectile with this id do damage. Call when it is fired, since ids repeat in a long battle.</summary>
    protected void ForgetDamageOf(long bulletUID) => _shotsThatDidDamage.Remove(bulletUID);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(OnDestroyed, HandleKillLogic);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        baseInitSystem = null;
        _onFired = null;
        _onDamagedInternalModule = null;
        _onBulletApplyDamage = null;
        _onBulletFired = null;
        _onBulletCountChanged = null;
        _onHitGodMode = null;
        _onDamaged = null;
        _onDestroyed = null;
        _onNotPierced = null;
        _onRicochet = null;
        isFakeFire = false;
        isReplay = false;
        _fireSystemIndex = 0;
        _shotsThatDidDamage.Clear();
        _killStreakCount = 0;
        _killStreakTime = 0;
        ResetBuffs();
    }

    /// <summary>Announces kills to the player, and keeps the list of revenge targets.</summary>
    private void HandleKillLogic(BaseInitSystem victim)
    {
        if (!victim.Exists() || !baseInitSystem.Exists() ||
            baseInitSystem.OwnerBattlePlayer is not { } shooter || victim.OwnerBattlePlayer is not { } killed)
            return;

        _killStreakCount = GameTime.Now < _killStreakTime + KillStreakWindow ? _killStreakCount + 1 : 1;
        _killStreakTime = GameTime.Now;

        bool isOwnKill = baseInitSystem.IsActingForPlayer;
        if (isOwnKill)
        {
            bool isRevenge = RevengeManager.Instance.IsRevengeTarget(killed.Uid);
            string text = LocalizationManager.Get(isRevenge ? "RevengeSucceed" : "UnitDestroyed");
            InformationUtil.SendRewardInformation(!isRevenge && _killStreakCount > 1 ? $"{text} X{_killStreakCount}" : text);
        }

        if (killed.IsLocalPlayer())
            RevengeManager.Instance.AddRevengeTarget(shooter.Uid);
        if (isOwnKill)
            RevengeManager.Instance.RemoveRevengeTarget(killed.Uid);
    }
}
