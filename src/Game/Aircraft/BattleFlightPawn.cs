using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Delegate;
using Vantrel.Core.Interface;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

public struct BattleFlightPawnConfig : IFlightPawnConfig
{
    public FlightInitSystem? flightInitSystem;
    public string vehicleName;
    public int hp;

    public readonly FlightInitSystem? FlightInitSystem => flightInitSystem;
}

/// <summary>What the pilot of an aircraft brings along.</summary>
public interface IFlightPawnBehavior : IPawnBehavior, IDamageablePawnBehavior
{
    BattleFlightPawn? FlightPawn { get; set; }
    void LateTick();
}

/// <summary>The body of an aircraft in battle: whoever flies it, what it suffers from shots, ground and sea, and its end.</summary>
public sealed class BattleFlightPawn : BaseFlightPawn<BattleFlightPawnConfig>, IUpdatable, IFixedUpdatable, ILateUpdatable
{
    /// <summary>Colliders of this name may touch anything at any speed.</summary>
    public const string LANDING_GEAR = "LandingGear";

    private const float SlowestCrashKmh = 30;

    /// <summary>The share of all hit points that each metre a second of a crash costs.</summary>
    private const float CrashDamage = 0.05f;
    private const int WreckSeconds = 5;

    private readonly PawnPossession<IFlightPawnBehavior> _possession = new();
    private CollisionProxy? _collisionProxy;
    private bool _isOnGearOnly;

    public override IController? Controller => _possession.Controller;
    public IFlightPawnBehavior? Behavior => _possession.Behavior;

    protected override void OnInit()
    {
        base.OnInit();
        vehicleName = Config.vehicleName;
        hp.Set(defaultHP = Config.hp);
        _possession.Setup(this);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Parts.fireSystems.ForEach(CountResultsOf);
        _collisionProxy = sceneObject!.Get<CollisionProxy>()!;
        _collisionProxy.onCollisionEnter += HandleCollisionEnter;
        _collisionProxy.onCollisionStay += HandleCollisionStay;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Parts.fireSystems.ForEach(StopCountingResultsOf);
        _collisionProxy?.onCollisionEnter -= HandleCollisionEnter;
        _collisionProxy?.onCollisionStay -= HandleCollisionStay;
        _collisionProxy = null;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        (Controller as IPlayerController)?.HandlePawnRemoved(this);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _possession.Reset();
        _isOnGearOnly = false;
    }

    public override void PossessedBy(IController controller)
    {
        if (Controller is IPlayerController player && Controller != controller)
            player.HandlePawnTaken(this);

        // They sound different to whoever flies. For the first one they have yet to begin.
        if (Entity.State == EntityState.Active)
        {
            foreach (IPawnControlledComponent sound in Entity.Components.Where(static part => part is FlightEngineSndxSoundModule or FlightFireSndxComponent).Cast<IPawnControlledComponent>())
                _possession.RegisterControlledComponent(sound);
        }

        // Nobody inherits a held trigger. A bot is its own behaviour.
        Parts.SetFirePressed(guns: false, bombs: false, rockets: false);
        IFlightPawnBehavior behavior = controller.IsPlayerController ? RecycleClassManager.Get<FlightPlayerBehavior>() : (IFlightPawnBehavior)controller;
        Entity.Add((GameComponent)_possession.OnPossessedBy(controller, behavior));
        ActivateMissileGuidance(isBot: !controller.IsPlayerController);
    }

    public override void UnPossessed() => _possession.OnUnPossessed();

    public override void SpawnDefaultController()
    {
        if (Controller is not IBotController)
            RecycleClassManager.Get<FlightBotController>().Possess(this);
    }

    public void ToPlayer() => LocalPlayerController.GetOrCreate()?.Possess(this);

    public void ToBot() => SpawnDefaultController();

    /// <summary>Nobody flies it any more.</summary>
    public void ClearControl(bool died)
    {
        var player = Controller as IPlayerController;
        _possession.OnUnPossessed();
        if (died)
            player?.HandlePawnDied(this);
        else
            player?.HandlePawnRemoved(this);
    }

    public bool TryGetBehavior<TBehavior>([NotNullWhen(true)] out TBehavior? behavior) where TBehavior : class => _possession.TryGetBehavior(out behavior);

    public void Update(float dt)
    {
        // On a wreck too, or a burst would sound on until it is gone.
        foreach (FlightFireSndxComponent sound in Parts.sndxComponents)
            sound.OnUpdated();
        if (!isDestroyed && !IsRemoteControlled.Get() && OceanManager.Instance.IsUnderSea(Parts.rigid!.WorldCenterOfMass))
            OnDeadActionCalled(EDeadActionType.Drown);
        Behavior?.Tick();
    }

    public void FixedUpdate(float step) => Behavior?.FixedTick();

    public void LateUpdate(float dt) => Behavior?.LateTick();

    public override bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage)
    {
        if (!base.ApplyHitBoxDamage(fireOwner, bulletUID, damage) || isDestroyed || damage == 0 || IsFriendlyFire(fireOwner))
            return false;

        // What a shot costs is said elsewhere in an online battle. A crash is the pilot's own affair.
        Behavior?.OnPawnApplyHitDamage(fireOwner, bulletUID);
        // Where only modules count, they have told everybody of a shot already.
        if (fireOwner is not null && (!GameDataManager.IsLogicHostPlayer || !GameDataManager.IsHpRequired))
            return false;

        OnDamaged.Invoke(new OnDamagedCallback(fireOwner, bulletUID, damage, transform!.Position));
        if (!GameDataManager.IsHpRequired)
            return false;

        hp.Set(Math.Clamp(hp.Get() - damage, 0, defaultHP));
        if (!ReportLoss(fireOwner, damage))
            return true;

        if (fireOwner is not null && BulletUIDUtil.IsBullet(bulletUID))
            PrepareDeathReplay(fireOwner, bulletUID);
        OnDeadActionCalled(EDeadActionType.Normal);
        return true;
    }

    public override void OnRicochet(IBaseFireSystem? fireOwner, long bulletUid)
    {
        base.OnRicochet(fireOwner, bulletUid);
        Behavior?.OnPawnRicochet(fireOwner, bulletUid);
    }

    public override void OnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid, int damage, Vector3 hitPoint)
    {
        base.OnNotBreakDown(fireOwner, bulletUid, damage, hitPoint);
        Behavior?.OnPawnNotBreakDown(fireOwner, bulletUid);
    }

    public override void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) => (Behavior as FlightPlayerBehavior)?.SetDeathReplayInfo(damageInfo);

    /// <summary>It falls out of the sky with its weapons silent, everybody hears of it, and soon it is gone.</summary>
    public override void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        PossessionService.NotifyVehicleDying(flightSystem);
        Behavior?.OnDeadActionCalled(deadActionType);
        if (deadActionType != EDeadActionType.Drown)
            PoolManager.CreateObject("DestroyEffect", transform!.Position, Turn.Angles(transform.Rotation));
        Parts.flightSimulation!.OnDestroyVehicle();
        base.OnDeadActionCalled(deadActionType);
        Parts.fireSystems.ForEach(static weapon => weapon.SetEnabled(false));
        Parts.turretControllers.ForEach(static turret => turret.SetEnabled(false));
        flightSystem!.AsyncManualDestroy(WreckSeconds).Forget("Removing a wreck");
        AnnounceDeath();
        ClearControl(died: true);
    }

    private void HandleCollisionEnter(Collision collision)
    {
        Behavior?.OnCollisionEnter(collision);
        JudgeTouch(collision);
    }

    /// <summary>For the body it is still the same contact when the nose follows a wheel into the ground.</summary>
    private void HandleCollisionStay(Collision collision)
    {
        if (_isOnGearOnly)
            JudgeTouch(collision);
    }

    private void JudgeTouch(Collision collision)
    {
        float speed = collision.RelativeVelocity.Length();
        _isOnGearOnly = collision.Own.Name == LANDING_GEAR;
        if (_isOnGearOnly || IsRemoteControlled.Get() || speed * Conversions.KmhPerMetreASecond <= SlowestCrashKmh)
            return;

        if (GameDataManager.IsHpRequired)
            ApplyHitBoxDamage(null, 0, (int)MathF.Round(speed * defaultHP * CrashDamage));
        else
            OnDeadActionCalled(EDeadActionType.Normal);
    }

    /// <summary>Where hit points decide, no shot has been followed through the modules: the replay shows one from the shooter's muzzle.</summary>
    private void PrepareDeathReplay(IBaseFireSystem fireOwner, long bulletUid)
    {
        Vector3 place = transform!.Position;
        Vector3 way = place - (fireOwner.GetFFPoint()?.Position ?? fireOwner.baseInitSystem?.GetPosition() ?? place);
        InternalModuleDamageInfo shot = RecycleClassManager.Get<InternalModuleDamageInfo>();
        shot.fireOwner = fireOwner;
        shot.hitOwner = flightSystem;
        shot.bulletUid = bulletUid;
        shot.hitPoint = place;
        shot.bulletDir = way.LengthSquared() > 0.0001f ? Vector3.Normalize(way) : transform.Forward;
        shot.knockdownType = ModuleKnockdownType.main_structure;
        if (IsPlayerControlled)
            flightSystem!.SetDeathReplay(shot);
        else if (!GameDataManager.OfflineMode.Get())
            NetworkDelegateUtil.HostFlightDeathReplayDelegate?.Invoke(shot);
        RecycleClassManager.Return(shot);
    }
}
