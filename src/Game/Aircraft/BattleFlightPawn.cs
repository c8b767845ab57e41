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

/// <summary>The behaviour that a controller adds to an aircraft.</summary>
public interface IFlightPawnBehavior : IPawnBehavior, IDamageablePawnBehavior
{
    BattleFlightPawn? FlightPawn { get; set; }
    void LateTick();
}

/// <summary>The pawn of an aircraft in battle: its pilot, its damage by shots, ground and sea, and its end.</summary>
public sealed class BattleFlightPawn : BaseFlightPawn<BattleFlightPawnConfig>, IUpdatable, IFixedUpdatable, ILateUpdatable
{
    /// <summary>Name of the colliders that may touch anything at any speed without a crash.</summary>
    public const string LANDING_GEAR = "LandingGear";

    internal const float MinCrashSpeedKmh = 30;

    /// <summary>Fraction of all hit points lost for each metre per second of a crash.</summary>
    private const float CrashDamage = 0.05f;

    /// <summary>Seconds until a wreck is removed: while it falls, after its impact, and while it sinks.</summary>
    internal const int WreckSeconds = 20, ImpactSeconds = 1;
    private const int SinkingSeconds = 5;

    /// <summary>After this many seconds the player may choose the next vehicle, even if the wreck is still falling.</summary>
    private const int LossSeconds = 5;
    private const string Burst = "DestroyEffect", Trail = "BurningWreck";

    /// <summary>A crash within this many seconds after a hit is credited to the shooter.</summary>
    private const float PursuitSeconds = 30;

    private bool _isOnGearOnly, _hasStruck;
    private SceneObject? _trail;

    public IFlightPawnBehavior? Behavior => (IFlightPawnBehavior?)Driver;

    protected override void OnInit()
    {
        base.OnInit();
        vehicleName = Config.vehicleName;
        hp.Set(defaultHP = Config.hp);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Parts.fireSystems.ForEach(CountResultsOf);
        CollisionProxy hull = sceneObject!.Get<CollisionProxy>()!;
        Listen(hull.onCollisionEnter, HandleCollisionEnter);
        Listen(hull.onCollisionStay, HandleCollisionStay);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isOnGearOnly = _hasStruck = false;
    }

    public override void PossessedBy(IController controller)
    {
        // Register the sounds with the new pilot, since they depend on who flies. For the first pilot, they are not active yet.
        if (Entity.State == EntityState.Active)
        {
            foreach (IPawnControlledComponent sound in Entity.Components.Where(static part => part is FlightEngineSndxSoundModule or FlightFireSndxComponent).Cast<IPawnControlledComponent>())
                RegisterControlledComponent(sound);
        }

        // A new pilot does not take over held triggers.
        Parts.SetFirePressed(guns: false, bombs: false, rockets: false);
        base.PossessedBy(controller);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        EndTrail();
    }

    public void Update(float dt)
    {
        // Update the weapon sounds of wrecks too: otherwise the sound of firing would continue until the wreck is removed.
        foreach (FlightFireSndxComponent sound in Parts.sndxComponents)
            sound.OnUpdated();
        if ((isDestroyed ? _trail is not null : !IsRemoteControlled.Get()) && OceanManager.Instance.IsUnderSea(Parts.rigid!.WorldCenterOfMass))
            Sink();
        Behavior?.Tick();
    }

    public void FixedUpdate(float step) => Behavior?.FixedTick();

    public void LateUpdate(float dt) => Behavior?.LateTick();

    public override void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) => (Behavior as FlightPlayerBehavior)?.SetDeathReplayInfo(damageInfo);

    /// <summary>Destroys the aircraft: it burns unless it has drowned, its weapons are disabled, and its death is announced.</summary>
    public override void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        PossessionService.NotifyVehicleDying(flightSystem);
        Behavior?.OnDeadActionCalled(deadActionType);
        if (deadActionType != EDeadActionType.Drown)
        {
            if (!flightSystem!.IsSpawnedAsWreck)
                ShowBurst();
            _trail = PoolManager.CreateObject(Trail, transform!.Position, Turn.Angles(transform.Rotation));
            _trail?.Transform.SetParent(transform);
        }

        base.OnDeadActionCalled(deadActionType);
        Parts.flightSimulation!.OnDestroyVehicle();
        Parts.fireSystems.ForEach(static weapon => weapon.SetEnabled(false));
        Parts.turretControllers.ForEach(static turret => turret.SetEnabled(false));
        flightSystem!.AsyncManualDestroy(WreckSeconds).Forget("Removing a wreck");
        if (flightSystem.IsLocalPlayer())
            ReleasePlayer(flightSystem).Forget("The player's way back");
        AnnounceDeath();
        ClearControl();
    }

    protected override IPawnBehavior CreatePlayerBehavior() => RecycleClassManager.Get<FlightPlayerBehavior>();
    protected override IController CreateBot() => RecycleClassManager.Get<FlightBotController>();
    protected override void HandleCrash() => CreditLastHit(PursuitSeconds);

    protected override void SendDeathReplay(InternalModuleDamageInfo shot)
    {
        if (!GameDataManager.OfflineMode.Get())
            NetworkDelegateUtil.HostFlightDeathReplayDelegate?.Invoke(shot);
    }

    private static async Task ReleasePlayer(FlightInitSystem wreck)
    {
        await Frame.Delay(LossSeconds, wreck.Object.Token);
        wreck.OwnerBattlePlayer?.LeaveWreck(wreck);
    }

    private void ShowBurst() => PoolManager.CreateObject(Burst, transform!.Position, Turn.Angles(transform.Rotation));

    private void Sink()
    {
        if (!isDestroyed)
            HandleCrash();
        OnDeadActionCalled(EDeadActionType.Drown);
        EndTrail();
        flightSystem!.AsyncManualDestroy(SinkingSeconds).Forget("Removing a wreck");
    }

    /// <summary>Keeps the wreck where it has crashed, until the fire hides it.</summary>
    private void EndFall()
    {
        _hasStruck = true;
        EndTrail();
        Parts.rigid!.IsKinematic = true;
        flightSystem!.AsyncManualDestroy(ImpactSeconds).Forget("Removing a wreck");
    }

    /// <summary>Removes the trail, unless another wreck has taken it over because the number of effects is limited.</summary>
    private void EndTrail()
    {
        if (_trail?.Transform.Parent == transform)
            PoolManager.RecycleObject(Trail, _trail);
        _trail = null;
    }

    private void HandleCollisionEnter(Collision collision)
    {
        Behavior?.OnCollisionEnter(collision);
        HandleContact(collision);
    }

    /// <summary>
    /// Detects a crash after the wheels have touched down: when the nose
    /// follows them into the ground, physics reports no new contact.
    /// </summary>
    private void HandleCollisionStay(Collision collision)
    {
        if (_isOnGearOnly)
            HandleContact(collision);
    }

    private void HandleContact(Collision collision)
    {
        float speed = collision.RelativeVelocity.Length();
        _isOnGearOnly = collision.Own.Name == LANDING_GEAR;
        if (speed * Conversions.KmhPerMetreASecond <= MinCrashSpeedKmh)
            return;

        if (isDestroyed)
        {
            if (!_hasStruck && collision.Body is null)
            {
                ShowBurst();
                EndFall();
            }

            return;
        }

        if (_isOnGearOnly || IsRemoteControlled.Get())
            return;
        if (GameDataManager.IsHpRequired)
        {
            ApplyHitBoxDamage(null, 0, (int)MathF.Round(speed * defaultHP * CrashDamage));
        }
        else if (IsVulnerable)
        {
            HandleCrash();
            OnDeadActionCalled(EDeadActionType.Normal);
        }

        if (isDestroyed && collision.Body is null)
            EndFall();
    }
}
