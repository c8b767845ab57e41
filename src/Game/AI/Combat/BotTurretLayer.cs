using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>
/// The gunners of a bot. Whatever its driver is doing, they look for an enemy, lay the guns on it and fire when nothing is in the
/// way; without an enemy they look around.
/// </summary>
public sealed partial class BotTurretLayer
{
    /// <summary>In seconds.</summary>
    private const float ScanInterval = 0.5f;

    /// <summary>Within this distance, in metres, an enemy is attacked however many attackers it has.</summary>
    private const float CloseRangeBypass = 30;

    /// <summary>After this many seconds without a clear shot the gunners may give an enemy up, and ignore it for this long.</summary>
    private const float NoAttackMaxTime = 25, BlockCoolTime = 5;

    /// <summary>After this many seconds without a clear shot the gunners may look for another enemy. Slow turrets and trees delay many shots.</summary>
    private const float NoShotTimeout = 8;

    /// <summary>Delay before the first shot at a player, in seconds.</summary>
    private const float ReactionMinTime = 4, ReactionMaxTime = 10;

    /// <summary>How the gunners look around, in seconds, degrees to either side, and metres ahead.</summary>
    private const float PatrolMinInterval = 3, PatrolMaxInterval = 7, PatrolMaxYaw = 25, PatrolDistance = 100;

    private readonly VehicleInitSystem _vehicle;
    private readonly List<(BaseInitSystem Target, float Time)> _blacklist = [];
    private readonly List<BaseInitSystem> _candidates = [];
    private readonly DistanceToPointComparer _byDistance = new();

    private BaseInitSystem? _target;
    /// <summary>The enemy that a commander has named. The gunners neither give it up nor look for another.</summary>
    private BaseInitSystem? _commandTarget;
    private float _scanTimer, _unAttackTime, _reactionTimer, _patrolTimer, _patrolYaw;

    public BotTurretLayer(VehicleInitSystem vehicle) => _vehicle = vehicle;

    private static float AttackRange => GameModeManager.Instance.GetGameMode()?.GetBotAttackRange() ?? 0;

    /// <summary>The present target, even while smoke hides it.</summary>
    public BaseInitSystem? GetTarget() => _target;

    public bool HasTarget() => _target is { IsDestroyed: false } && !_target.IsInSmoke();

    /// <summary>Seconds in which no gun has had a clear shot at the present target.</summary>
    public float SecondsWithoutShot => _unAttackTime;

    /// <summary>Looks for an enemy, lays the guns, and finds those that may fire. Called four times a second.</summary>
    public void Update(float deltaTime)
    {
        if (!_vehicle.IsAlive)
            return;

        _blacklist.RemoveAll(static entry => GameTime.Now - entry.Time > BlockCoolTime);
        if (_commandTarget is { } named && !(named.IsAlive && TeamManager.IsEnemy(_vehicle.OwnerTeam, named.OwnerTeam)))
            SetCommandTarget(null);
        _scanTimer -= deltaTime;
        if (_scanTimer <= 0)
        {
            _scanTimer = ScanInterval;
            if (_commandTarget is null && ScanForAircraft() is { } aircraft)
                SetTarget(aircraft);
            else if ((!HasTarget() || _unAttackTime > NoShotTimeout) && _commandTarget is null && ScanForTarget() is { } found && found != _target)
                SetTarget(found);
        }

        if (_target is { IsDestroyed: true })
            SetTarget(null);

        _activeFires.Clear();
        if (HasTarget() && !_vehicle.IsInSmoke())
            Fight(_target!, deltaTime);
        else
            LookAround(deltaTime);
    }

    /// <summary>Makes an attacker the next target, at any distance, unless the gunners ignore it or have a better one.</summary>
    public void OnAttacked(BaseInitSystem attacker)
    {
        if (_vehicle.IsAlive && attacker.IsAlive && _commandTarget is null && !IsBlacklisted(attacker) && !IsBusyNearerThan(attacker))
            SetTarget(attacker);
    }

    private bool IsBusyNearerThan(BaseInitSystem attacker)
    {
        Vector3 position = _vehicle.GetPosition();
        return HasTarget() && _unAttackTime < NoShotTimeout && Vector3.Distance(position, _target!.GetPosition()) < Vector3.Distance(position, attacker.GetPosition());
    }

    /// <summary>Makes the gunners fight this enemy; null lets them choose again.</summary>
    public void SetCommandTarget(BaseInitSystem? target)
    {
        if (target == _commandTarget)
            return;

        if (target is not null || _target == _commandTarget)
            SetTarget(target);
        _commandTarget = target;
    }

    /// <summary>Drops the target.</summary>
    public void Reset() => SetTarget(null);

    private void SetTarget(BaseInitSystem? target)
    {
        _aimPoint = null;
        _activeFires.Clear();
        _unAttackTime = _patrolTimer = 0;
        if (target == _target)
            return;

        BotTargetManager.Instance.Unregister(_target);
        BotTargetManager.Instance.Register(target);
        _target = target;
        _reactionTimer = target is not null && (target.IsLocalPlayer() || target.OwnerBattlePlayer?.IsPersonElsewhere == true) ? Rand.Game.Range(ReactionMinTime, ReactionMaxTime) : 0;
    }

    /// <summary>The nearest suitable enemy in sight and range, except aircraft. Enemies with enough attackers count only at close range.</summary>
    private BaseInitSystem? ScanForTarget()
    {
        _candidates.Clear();
        foreach (BaseInitSystem enemy in _vehicle.GetLivingEnemies())
        {
            if (enemy is VehicleInitSystem or ArmyInitSystem && !enemy.IsInSmoke() && !IsBlacklisted(enemy))
                _candidates.Add(enemy);
        }

        _byDistance.Origin = _vehicle.GetPosition();
        _candidates.Sort(_byDistance);
        Vector3 eye = _vehicle.GetPlayerPosition();
        foreach (BaseInitSystem enemy in _candidates)
        {
            Vector3 position = enemy.GetPlayerPosition();
            float distance = Vector3.Distance(eye, position);
            if (distance < (enemy is ArmyInitSystem ? MathF.Min(AttackRange, AbstractArmyTaskHandler.AttackRange) : AttackRange) && (distance <= CloseRangeBypass || BotTargetManager.Instance.CanAttack(enemy)) &&
                !RayUtil.Linecast(eye, position, SceneLayers.ViewMasks))
            {
                return enemy;
            }
        }

        return null;
    }

    public bool IsBlacklisted(BaseInitSystem unit)
    {
        foreach ((BaseInitSystem target, _) in _blacklist)
        {
            if (target == unit)
                return true;
        }

        return false;
    }

    private void LookAround(float deltaTime)
    {
        if (_vehicle.IsInSmoke())
            return;

        _patrolTimer -= deltaTime;
        if (_patrolTimer <= 0)
        {
            _patrolTimer = Rand.Game.Range(PatrolMinInterval, PatrolMaxInterval);
            _patrolYaw = Rand.Game.Range(-PatrolMaxYaw, PatrolMaxYaw);
        }

        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, _vehicle.GetRotation() * Turn.Euler(0, _patrolYaw, 0));
        foreach (TurretController turret in _vehicle.vehicleComponents.turretControllerList)
            turret.SetTargetPosition(_vehicle.GetPosition() + ahead * PatrolDistance);
    }
}
