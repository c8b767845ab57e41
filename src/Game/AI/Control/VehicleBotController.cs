using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// Controller of a ground vehicle or ship that the local player does not drive. Drives for its <see cref="BotLogic"/>, and passes events on to it.
/// </summary>
public sealed class VehicleBotController : GameComponent, IController, IBotController, IVehiclePawnBehavior, IBotTargetProvider, IBotPathProvider, IQuarterTickable
{
    /// <summary>Seconds until a crew notices who shot at it: the farther away the attacker, the longer.</summary>
    private const float ReactionPerMetre = 0.01f, MinReactionTime = 1, MaxReactionTime = 5;

    /// <summary>Recent attackers, and when the crew will notice each.</summary>
    private readonly List<(BaseInitSystem Attacker, float Time)> _reactions = [];
    private BotLogic? _thinkLogic;

    /// <summary>Drives the vehicle along its path; null while the bot has no vehicle.</summary>
    public BotPathFollower? PathFollower { get; private set; }
    public BattleVehiclePawn? VehiclePawn { get; set; }
    public IPawn? Pawn => VehiclePawn;
    public bool IsPlayerController => false;

    IPawn? IPawnBehavior.Pawn { set => VehiclePawn = (BattleVehiclePawn?)value; }
    private VehicleInitSystem Vehicle => VehiclePawn!.vehicleSystem!;

    public void Possess(IPawn pawn)
    {
        if (pawn is BattleVehiclePawn vehicle)
            vehicle.PossessedBy(this);
        else
            GameLog.Error(LogModule.Battle, "VehicleBotController can only possess a BattleVehiclePawn.");
    }

    public void UnPossess() => VehiclePawn?.UnPossessed();
    public TeamManager.Team GetTeam() => VehiclePawn?.vehicleSystem?.OwnerTeam ?? TeamManager.Team.red;

    public bool CanUserControlGun() => true;
    public bool IsAutoSubstituteCrew() => _thinkLogic?.IsAutoSubstituteCrew() ?? false;

    /// <summary>
    /// Whether the vehicle leaves a wreck. In battle, that also depends on a setting, and wrecks never stay where others spawn. A
    /// replay keeps the wrecks that the battle kept.
    /// </summary>
    public bool IsKeepWreckage() => Vehicle.IsKeepWreckage &&
        (Vehicle.IsReplayed || CommonDataManager.Instance.GetBaseGraphic().isKeepWreckage.ToBool() && !PointManager.Instance.IsBlockingSpawn(Vehicle.GetPosition(), Vehicle.hitboxBounds.Size.Length() / 2));

    /// <summary>The enemy that the bot fights now, or null.</summary>
    public BaseInitSystem? GetCurrentTarget() => _thinkLogic?.CurrentTarget;

    public ReadOnlySpan<Vector3> GetPathWaypoints() => PathFollower is { } follower ? follower.Waypoints : [];

    public Vector3 GetPathDestination() => PathFollower?.destination ?? Vector3.Zero;

    /// <summary>What the bot is doing, for developers.</summary>
    public string GetDebugLabel() => $"{(_thinkLogic as TankBotTaskLogic)?.GetContainer()?.GetDebugLabel()}; {PathFollower?.GetDebugLabel()}";

    public override void OnActivate()
    {
        base.OnActivate();
        PathFollower = new BotPathFollower(Vehicle, PathProfile.FromVehicleType(Vehicle.CurPlayerStateParam.botVehicleType));

        // The vehicle owns the logic: when a player gives the vehicle back, the same bot goes on.
        _thinkLogic = Vehicle.thinkLogic ??= new TankBotTaskLogic();
        _thinkLogic.OnStarted(Vehicle);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _reactions.Clear();
        _thinkLogic!.OnDestroyed();
        PathFollower!.Dispose();
        PathFollower = null;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        VehiclePawn = null;
        _thinkLogic = null;
    }

    public void Tick()
    {
        for (int i = 0; i < _reactions.Count; i++)
        {
            (BaseInitSystem attacker, float time) = _reactions[i];
            if (time > GameTime.Now)
                continue;

            _reactions.RemoveAt(i--);
            _thinkLogic!.OnAttacked(attacker);
        }

        _thinkLogic!.OnUpdated();
    }

    public void QuarterTick(float interval) => _thinkLogic!.OnQuarterTicked(interval);

    public void FixedTick()
    {
        PathFollower!.UpdatePosition(Vehicle.GetPosition());
        _thinkLogic!.Think(PathFollower);
    }

    public void OnPawnApplyHitDamage(IBaseFireSystem? fireOwner, long bulletUid) => NoticeShot(fireOwner);
    public void OnPawnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid) => NoticeShot(fireOwner);
    public void OnPawnRicochet(IBaseFireSystem? fireOwner, long bulletUid) => NoticeShot(fireOwner);

    public void OnCollisionEnter(Collision collision)
    {
        if (!Vehicle.IsReplayed && GameDataManager.OfflineMode.Get() && GameDataManager.IsHpRequired &&
            collision.RelativeVelocity.Length() * Conversions.KmhPerMetreASecond >= DamageUtil.MinRamSpeedKmh &&
            collision.Collider.Transform.Root.Object.Get<VehicleInitSystem>() is { IsDestroyed: false } other)
        {
            DamageUtil.DoRamDamage(collision, Vehicle, other);
        }
    }

    // These events only matter to players.
    public void OnDeadActionCalled(EDeadActionType deadActionType) { }
    public void SupplyAmmunition(SupplyState supplyState, float duration) { }
    public void SupplyHP(SupplyState supplyState, float duration) { }
    public void WaterDrown(SupplyState supplyState, float duration) { }

    private void NoticeShot(IBaseFireSystem? fireOwner)
    {
        if (fireOwner?.baseInitSystem is { } attacker && attacker.OwnerTeam != Vehicle.OwnerTeam)
            TryAttack(attacker);
    }

    /// <summary>Lets the crew notice an attacker after a while. It does not always find out who shot at it.</summary>
    private void TryAttack(BaseInitSystem attacker)
    {
        if (!Vehicle.CheckVisibilityToVehicle(attacker, out float distance) || distance <= 0 || !Rand.Game.Chance(Vehicle.GetViewDistance() / distance))
            return;

        _reactions.Add((attacker, GameTime.Now + Math.Clamp(distance * ReactionPerMetre, MinReactionTime, MaxReactionTime)));
    }
}
