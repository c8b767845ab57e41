namespace Vantrel.Core;

/// <summary>Attacks the enemy from close by and from the side, where its armour is thin.</summary>
public sealed class FlankIntent(AttackContext context) : TacticalIntent(context, CombatPhase.Approach)
{
    /// <summary>In metres: distance at which the bot may begin to fight, and offset of its position to the enemy's side.</summary>
    private const float CloseEnough = 80, Aside = 25;

    /// <summary>A path longer than this multiple of the direct distance leads round a river or a hill, away from the fight.</summary>
    private const float MaxDetourFactor = 1.5f;

    /// <summary>If the enemy is farther away than this, in metres, the bot makes no detour, even to get it into sight.</summary>
    private const float WorthADetour = 150;

    private readonly int _side = Rand.Game.Chance(0.5f) ? 1 : -1;

    private bool IsDetour => Context.PathFollower.remainingDistance is var pathLength && float.IsFinite(pathLength) && pathLength > MaxDetourFactor * Context.DistToTarget;

    protected override Vector3 ChoosePlace()
    {
        Vector3 side = Vector3.Transform(Vector3.UnitX, Context.Target.GetRotation());
        return Context.FindBestPosition(Context.TargetPosition + side * (_side * Aside), minDist: 10, maxDist: 20, arcDeg: 120);
    }

    protected override bool IsReadyToEngage() => IsDestinationReached || Context.DistToTarget < MathF.Min(CloseEnough, Context.Reach) && Context.HasLineOfSight;

    protected override bool IsWayUseless() => IsDetour && (Context.DistToTarget > WorthADetour || Context.HasLineOfSight && Context.DistToTarget < Context.Reach);
}

/// <summary>Keeps the bot about where it is: it only changes position a little, so that the enemy loses track of it.</summary>
public sealed class SnipeIntent(AttackContext context) : TacticalIntent(context, CombatPhase.Reposition)
{
    /// <summary>In seconds: maximum duration of a change of position, and the time in which a vehicle rolls to a stop.</summary>
    private const float MaxMoveTime = 5, RollingTime = 1.2f;

    /// <summary>Longest path to a position nearby, in metres: a longer one leads round a wall or a river.</summary>
    private const float MaxPathLength = 60;

    /// <summary>In metres. Wheeled vehicles choose no position this near to water that they cannot cross: they do not get up a bank again.</summary>
    private const float BankWidth = 30;

    private bool _staysPut;

    protected override Vector3 ChoosePlace()
    {
        const float sideAngle = 25;
        float range = Rand.Game.Range(10f, 15f);

        // A position that the vehicle rolls past before it stops would make it turn its back on the enemy.
        Vector3 halt = Context.MyPosition + Context.Vehicle.GetRigidbody()!.Velocity * RollingTime;
        _staysPut = Context.Vehicle.CurEngineParam.isWheelVehicle && NavMeshGraph.Instance?.FindNearestTriangle(PlaceAt(0), BankWidth, areaMask: ~Context.Vehicle.GetNavAreaMask()) >= 0;
        if (_staysPut)
            return Context.PathFollower.destination;

        Vector3 right = PlaceAt(sideAngle), left = PlaceAt(-sideAngle);
        bool isRightBlocked = IsBlocked(right), isLeftBlocked = IsBlocked(left);
        return isRightBlocked != isLeftBlocked ? isRightBlocked ? left : right : Rand.Game.Chance(0.5f) ? right : left;

        Vector3 PlaceAt(float degrees) => halt + Vector3.Transform(Context.DirToTarget, Turn.Euler(0, degrees, 0)) * range;
        bool IsBlocked(Vector3 position) => RayUtil.Linecast(Context.MyPosition, position, SceneLayers.ViewMasks);
    }

    protected override bool IsReadyToEngage() => IsDestinationReached || PhaseTimer > MaxMoveTime;

    protected override bool IsWayUseless() => _staysPut || Context.PathFollower.remainingDistance is > MaxPathLength and < float.PositiveInfinity;
}
