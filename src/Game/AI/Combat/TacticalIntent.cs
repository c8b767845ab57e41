namespace Vantrel.Core;

/// <summary>Phases of a fight. A flanker begins with the approach, a sniper with a change of position.</summary>
public enum CombatPhase { Approach = 0, Engage = 1, Reposition = 2 }

/// <summary>One way of fighting an enemy: get to a good place, stop there and face it. After a while the bot chooses a new intent.</summary>
public abstract class TacticalIntent(AttackContext context, CombatPhase phase)
{
    private const float MinPhaseTime = 1.5f, MaxDuration = 20;

    /// <summary>Within this distance of its destination a bot begins to fight, in metres.</summary>
    private const float ReachedDistance = 3;

    /// <summary>An approach is planned again when the enemy has moved this many metres.</summary>
    private const float ReplanDistance = 10;

    /// <summary>If its position is more crowded than the first value, the bot looks for a better one at the second distance, in metres.</summary>
    private const float CrowdingNudgeThreshold = 1, CrowdingNudgeRadius = 12;

    private float _totalTimer;
    private Vector3 _plannedFor;

    public CombatPhase Phase { get; private set; } = phase;
    public bool IsOver => _totalTimer > MaxDuration;

    protected AttackContext Context { get; } = context;
    protected float PhaseTimer { get; private set; }
    protected bool IsDestinationReached => Context.PathFollower.remainingDistance < ReachedDistance;

    public void Begin() => Plan();

    public void Tick(float dt)
    {
        _totalTimer += dt;
        PhaseTimer += dt;
        if (Phase == CombatPhase.Engage)
            Context.PathFollower.intent = new MovementIntent(Context.TargetPosition);
        else if (Phase == CombatPhase.Approach && Vector3.Distance(Context.TargetPosition, _plannedFor) > ReplanDistance)
            Plan();
        else if (IsWayUseless() || PhaseTimer >= MinPhaseTime && IsReadyToEngage())
            Engage();
    }

    /// <summary>The position to fight from.</summary>
    protected abstract Vector3 ChoosePlace();
    protected abstract bool IsReadyToEngage();

    /// <summary>Whether the bot should fight from where it stands instead of driving to the position.</summary>
    protected abstract bool IsWayUseless();

    private void Plan()
    {
        PhaseTimer = 0;
        _plannedFor = Context.TargetPosition;
        Context.PathFollower.intent = MovementIntent.Default;
        Context.PathFollower.stuckDetectionEnabled = true;
        GoTo(ChoosePlace());
    }

    private void Engage()
    {
        Phase = CombatPhase.Engage;
        PhaseTimer = 0;
        Context.PathFollower.isStopped = true;
        Context.PathFollower.stuckDetectionEnabled = false;
        if (FindLessCrowdedPlace() is { } position)
            GoTo(position);
    }

    private void GoTo(Vector3 position)
    {
        Context.PathFollower.SetDestination(position);
        Context.PathFollower.isStopped = false;
    }

    private Vector3? FindLessCrowdedPlace()
    {
        const int directions = 6;
        if (!HasNeighbour() || NavMeshGraph.Instance is not { } graph || graph.GetCrowdingAt(Context.MyPosition) is var least && least < CrowdingNudgeThreshold)
            return null;

        Vector3? best = null;
        for (int i = 0; i < directions; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / directions);
            if (!graph.TryGround(Context.MyPosition + new Vector3(cos, 0, sin) * CrowdingNudgeRadius, out Vector3 position, Context.Vehicle.GetNavAreaMask()))
                continue;

            float crowding = graph.GetCrowdingAt(position);
            if (crowding < least && Context.CanHitFrom(position))
                (best, least) = (position, crowding);
        }

        return best;
    }

    /// <summary>Whether other units are nearby. The crowding map also counts the bot itself, which is no reason to move.</summary>
    private bool HasNeighbour() => GameModeManager.Instance.GetBattlePlayerList().Any(player =>
        player.IsAlive && player.Vehicle != Context.Vehicle && Vector3.Distance(player.Vehicle!.GetPosition(), Context.MyPosition) < CrowdingNudgeRadius);
}
