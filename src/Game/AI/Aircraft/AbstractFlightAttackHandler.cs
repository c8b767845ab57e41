namespace Vantrel.Core;

/// <summary>Chooses the target of a flying bot, preferably an aircraft and a near one.</summary>
public abstract class AbstractFlightAttackHandler : AbstractFlightTaskHandler, IBotTargetProvider
{
    private const float CloseRange = 800, CloseWeight = 1.5f, FarWeight = 0.75f, RefreshInterval = 2;

    /// <summary>Usual range of turrets, and of aeroplanes' guns against aircraft, in metres: otherwise they would be empty too early.</summary>
    protected const float GunDistance = 550;

    private float _refreshTimer;
    private BaseInitSystem? _orderedTarget;
    private Vector3? _station;

    protected BaseInitSystem? Target { get; private set; }
    protected bool IsAirTarget { get; private set; }

    /// <summary>Whether the path to the target must be planned again.</summary>
    protected bool IsPathDirty { get; set; }

    /// <summary>Task weight of an attack that should not be broken off; null while there is none.</summary>
    protected abstract float? CommittedWeight { get; }

    /// <summary>Whether the bot is on an attack run, and looks for no better target until it ends.</summary>
    protected abstract bool IsOnRun { get; }

    protected string TargetLabel => IsAlive(Target) ? $"{Target.PlayerName} ({DistanceTo(Target):F0}m)" : "- (0m)";

    public BaseInitSystem? GetCurrentTarget() => Target;

    public override Vector3? GetDebugTargetPosition() => IsAlive(Target) ? AimPointOf(Target) : null;

    /// <summary>Sets a commander's order. If both values are null, the pilot chooses his own targets again.</summary>
    /// <param name="target">The pilot attacks only this unit while it lives, at any distance.</param>
    /// <param name="station">The centre of the search for enemies, in place of the aircraft.</param>
    public void SetOrder(BaseInitSystem? target, Vector3? station)
    {
        (_orderedTarget, _station) = (target, station);
        if (IsAlive(target))
            SetTarget(target);
    }

    /// <summary>Returns the attack's weight. Looks for a target if none is in reach, since this is called even while the task is inactive.</summary>
    public override float GetTaskWeight()
    {
        if (IsAlive(Target) && CommittedWeight is { } weight)
            return weight;
        if (!(IsAlive(Target) && IsInReach(Target)) && !FindTarget())
            return 0;
        return DistanceTo(Target!) < CloseRange ? CloseWeight : FarWeight;
    }

    public override void Enter()
    {
        (_refreshTimer, IsPathDirty) = (0, true);
        EndRun();
        FindTarget();
        Update(0);
    }

    public override void Update(float deltaTime)
    {
        _refreshTimer += deltaTime;
        if (IsOnRun && !IsAlive(Target))
        {
            EndRun();
            _refreshTimer = 0;
        }
        else if (!IsOnRun && _refreshTimer >= RefreshInterval)
        {
            (_refreshTimer, IsPathDirty) = (0, true);
            FindTarget();
        }

        SetFireAll(false);
        if (!IsAlive(Target))
            return;

        Vector3 point = AimPointOf(Target);
        if (IsAirTarget)
            UpdateAirTarget(Target, point, deltaTime);
        else
            UpdateGroundTarget(point);
    }

    public override void WatchSights()
    {
        base.WatchSights();
        if (IsAlive(Target))
            DirectGunners(Target, AimPointOf(Target));
    }

    public override void Exit()
    {
        SetFireAll(false);
        pathFollower.directMode = false;
        EndRun();
        UnregisterTarget();
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (!IsAlive(_orderedTarget) && IsAlive(attacker) && attacker.OwnerTeam != flightInit.OwnerTeam && HasRoom(attacker))
            SetTarget(attacker);
    }

    public override void OnRecycled()
    {
        EndRun();
        UnregisterTarget();
        (_refreshTimer, IsAirTarget, IsPathDirty) = (0, false, false);
        (_orderedTarget, _station) = (null, null);
        base.OnRecycled();
    }

    protected abstract void UpdateAirTarget(BaseInitSystem target, Vector3 point, float deltaTime);

    protected abstract void UpdateGroundTarget(Vector3 point);

    /// <summary>Ends an attack run on a ground target.</summary>
    protected abstract void EndRun();

    protected virtual void OnTargetChanged() => EndRun();

    /// <summary>Lays turrets on the target, wherever the nose points, and fires them when they bear and it is in range.</summary>
    private void DirectGunners(BaseInitSystem target, Vector3 point)
    {
        FlightComponents parts = flightInit.flightComponents;
        parts.turretTarget!.Position = point;
        foreach (FlightFireSystem weapon in parts.fireSystems)
        {
            if (weapon.fireData is not { IsGun: true, isInRangeFire: true })
                continue;

            parts.turretTarget.Position = LeadPoint(weapon, target, point);
            if (DistanceTo(target) < GunDistance)
                weapon.isFirePressed.Set(true);
        }
    }

    private bool IsInReach(BaseInitSystem unit) => unit == _orderedTarget || Vector3.Distance(_station ?? Position, unit.GetPosition()) <= AttackRange;

    private static bool HasRoom(BaseInitSystem unit) => BotTargetManager.Instance.CanFlightAttack(unit, IsAirborne(unit));

    /// <returns>False if no target was found; the bot then keeps its old target.</returns>
    private bool FindTarget()
    {
        if (IsAlive(_orderedTarget))
            return true;

        BaseInitSystem? best = null;
        (bool IsGrounded, float Distance) bestRank = (true, float.MaxValue);
        foreach (BaseInitSystem enemy in flightInit.GetLivingEnemies())
        {
            // The bot is itself one of its target's attackers, so the present target needs no room for one more.
            if (enemy != Target && !HasRoom(enemy))
                continue;
            (bool, float Distance) rank = (!IsAirborne(enemy), DistanceTo(enemy));
            if (IsInReach(enemy) && rank.CompareTo(bestRank) < 0)
                (best, bestRank) = (enemy, rank);
        }

        if (best is not null)
            SetTarget(best);
        return best is not null;
    }

    private void SetTarget(BaseInitSystem newTarget)
    {
        if (newTarget == Target)
            return;

        UnregisterTarget();
        (Target, IsAirTarget, IsPathDirty) = (newTarget, IsAirborne(newTarget), true);
        OnTargetChanged();
        BotTargetManager.Instance.Register(newTarget);
    }

    private void UnregisterTarget()
    {
        if (BotTargetManager.IsValid)
            BotTargetManager.Instance.Unregister(Target);
        Target = null;
    }
}
