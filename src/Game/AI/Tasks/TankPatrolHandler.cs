namespace Vantrel.Core;

/// <summary>Patrols from one place on the map to the next, preferably towards the enemy, while there is nothing better to do.</summary>
public sealed class TankPatrolHandler : AbstractTankTaskHandler
{
    private static readonly ESpaceType[] SpaceTypes = Enum.GetValues<ESpaceType>();

    /// <summary>
    /// After this many seconds of patrol in which no bot's gunners had a clear shot, a bot goes to the nearest enemy, or the last one
    /// could hide for ever. It follows when the enemy has moved this many metres.
    /// </summary>
    private const float SearchTimeout = 20, HuntRepathDistance = 50;

    private readonly PatrolRoute _route = new(spread: 25);
    private Vector3 _destination;
    private bool _isUnderway, _isHunting;
    private float _searchedSince;

    private bool IsSearchVain => GameTime.Now - MathF.Max(_searchedSince, BotTargetManager.Instance.LastFight) > SearchTimeout;

    public override Type GetHandlerTaskType() => typeof(PatrolBotTask);
    public override float GetTaskWeight() => 0.1f;

    public override void Enter()
    {
        base.Enter();
        PathFollower.isStopped = false;
        PathFollower.intent = MovementIntent.Default;
        _route.SetOut(Tank);
        _searchedSince = GameTime.Now;

        // A bot that was held up by a fight goes on: with a new goal after every glimpse of an enemy it would only drive to and fro.
        if (_isUnderway)
            PathFollower.SetDestination(_destination);
        else
            GoTo(ChoosePoint());
    }

    public override void Update(float deltaTime)
    {
        if (IsSearchVain && FindNearestEnemy() is { } position && Vector3.Distance(position, _destination) > HuntRepathDistance)
        {
            _isHunting = true;
            GoTo(position);
        }

        // Arriving at the end of the path counts, too: at a wall or a bank, it ends short of the point.
        else if (MathF.Min(PathFollower.remainingDistance, Vector3.Distance(Tank.GetPosition(), _destination)) < GetArrivalDistance() || _route.IsMoveBlocked(Tank))
        {
            // If the enemy is not where the bot expected it, the bot patrols normally for a while before it hunts again.
            if (_isHunting)
                _searchedSince = GameTime.Now;
            _isHunting = false;
            GoTo(ChoosePoint());
        }
    }

    public override string GetDebugLabel() =>
        $"Patrol [{_route.Source}] → {Vector3.Distance(Tank.GetPosition(), _destination):F0}m";

    public override void OnRecycled()
    {
        base.OnRecycled();
        _route.Reset();
        _destination = default;
        _isUnderway = _isHunting = false;
        _searchedSince = 0;
    }

    private void GoTo(Vector3 position)
    {
        _destination = position;
        _isUnderway = true;
        PathFollower.SetDestination(position);
    }

    private Vector3? FindNearestEnemy()
    {
        RefreshGroundTargets();
        return groundTargets is [var nearest, ..] ? nearest.GetPlayerPosition() : null;
    }

    private Vector3 ChoosePoint()
    {
        if (BaseGameMode.botTaskParameter.IsStraightToTarget)
        {
            RefreshGroundTargets();
            if (groundTargets.Count > 0)
                return Rand.Game.Pick(groundTargets).GetPlayerPosition();
        }

        return _route.Next(Tank, [.. SpaceTypes.Where(Tank.HasWayPointType)], Tank.GetNavAreaMask()) ?? Tank.GetPosition();
    }
}
