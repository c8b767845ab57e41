/*
 * Connects a bot's `FlightBotLogic`, which belongs to the aircraft, to the game's events.
 * Activation fills a `FlightBotThinkData` from the pawn and hands it to the logic; from then on
 * physics steps, quarter ticks, collisions and hits are forwarded. Death or deactivation ends the
 * logic, after which the same events do nothing. The pawn must be set before activation.
 */
using System.Runtime.InteropServices;
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// Controller of an aircraft that the local player does not fly. Runs the aircraft's <see cref="FlightBotLogic"/> and passes events on to it.
/// </summary>
public sealed class FlightBotController : GameComponent, IController, IBotController, IFlightPawnBehavior, IQuarterTickable, IBotPathProvider, IBotTargetProvider
{
    private FlightBotLogic? _thinkLogic;
    /// <summary>
    /// Outlives `_thinkLogic`: it is kept until recycling, so the path can still be read after the
    /// logic has ended.
    /// </summary>
    private FlightBotThinkData? _thinkData;

    public BattleFlightPawn? FlightPawn { get; set; }
    public IPawn? Pawn => FlightPawn;
    public bool IsPlayerController => false;

    IPawn? IPawnBehavior.Pawn { set => FlightPawn = (BattleFlightPawn?)value; }

    public void Possess(IPawn pawn)
    {
        if (pawn is BattleFlightPawn aircraft)
            aircraft.PossessedBy(this);
        else
            GameLog.Error(LogModule.Battle, "FlightBotController can only possess a BattleFlightPawn.");
    }

    public void UnPossess() => FlightPawn?.UnPossessed();
    public TeamManager.Team GetTeam() => FlightPawn?.flightSystem?.OwnerTeam ?? default;

    /// <summary>
    /// A null list gives an empty span. The span views the list's own storage, so use it before the
    /// waypoints change.
    /// </summary>
    public ReadOnlySpan<Vector3> GetPathWaypoints() => CollectionsMarshal.AsSpan(_thinkData?.pathFollower?.waypoints);

    public Vector3 GetPathDestination() => _thinkData?.pathFollower?.destination ?? default;

    public BaseInitSystem? GetCurrentTarget() => _thinkLogic?.CurrentTarget;

    public override void OnActivate()
    {
        base.OnActivate();
        FlightInitSystem aircraft = FlightPawn!.flightSystem!;
        _thinkData = new FlightBotThinkData
        {
            team = aircraft.OwnerTeam,
            flightSimulation = aircraft.flightComponents.flightSimulation!,
            identity = aircraft.flightComponents.identity,
            flightPawn = FlightPawn,
            flightInitSystem = aircraft
        };
        _thinkLogic = aircraft.flightBotLogic;
        // Logic that plans paths adds its autopilot and path follower to the data here; until then
        // the path queries return empty or zero.
        _thinkLogic?.Initialize(_thinkData);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        EndLogic();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        FlightPawn = null;
        _thinkLogic = null;
        _thinkData = null;
    }

    public void FixedTick() => _thinkLogic?.Think(_thinkData!);
    public void QuarterTick(float interval) => _thinkLogic?.OnQuarterTicked(interval);
    public void OnCollisionEnter(Collision collision) => _thinkLogic?.OnCollisionEnter(collision);
    public void OnDeadActionCalled(EDeadActionType deadActionType) => EndLogic();

    public void OnPawnApplyHitDamage(IBaseFireSystem? fireOwner, long bulletUid)
    {
        // Damage without a known source vehicle is not reported to the logic.
        if (fireOwner?.baseInitSystem is { } attacker)
            _thinkLogic?.OnAttacked(attacker);
    }

    // A bot steers in physics steps, not in frames.
    public void Tick() { }
    public void LateTick() { }

    /// <summary>
    /// Runs on death and again on deactivation; clearing the field makes the second call do
    /// nothing.
    /// </summary>
    private void EndLogic()
    {
        _thinkLogic?.OnDestroyed();
        _thinkLogic = null;
    }
}
