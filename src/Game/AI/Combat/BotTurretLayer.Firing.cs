namespace Vantrel.Core;

// Laying the guns, and when they may fire.
public sealed partial class BotTurretLayer
{
    /// <summary>A gun fires when it points this close to its mark, in degrees.</summary>
    private const float FireAngleThreshold = 2;

    /// <summary>Seconds after which the gunners choose another aim point.</summary>
    private const int MinAimPointSeconds = 3, MaxAimPointSeconds = 6;

    /// <summary>Secondary guns, such as machine guns, alternately fire and rest for random times between these limits, in seconds.</summary>
    private const float SubFireMinTime = 2, SubFireMaxTime = 4, SubRestMinTime = 3, SubRestMaxTime = 5;

    private static readonly RayHit[] FriendlyCheckHits = new RayHit[8];

    /// <summary>Guns that may fire now. Determined four times a second.</summary>
    private readonly List<TankFire> _activeFires = [];
    private Transform? _aimPoint;
    private float _aimPointUntil;
    private bool _isSubFireActive = true;
    private float _subFireTimer;

    /// <summary>The range of a flame-thrower; infinite for other weapons.</summary>
    public static float ReachOf(TankFire? gun) => (gun?.currentBullet as FireBallBullet)?.maxFlyDistance ?? float.PositiveInfinity;

    /// <summary>Called every frame. Fires the loaded guns that may fire and have enough range.</summary>
    public void FireTick()
    {
        if (!_vehicle.IsAlive || !HasTarget())
            return;

        // Anti-aircraft vehicles lay their guns on aircraft in every frame. Otherwise, four times a second is enough.
        if (IsFightingAircraft)
            LayGuns(_target!);
        foreach (TankFire gun in _activeFires)
        {
            if (gun.IsReloaded() && Vector3.Distance(_vehicle.GetPosition(), GetTarget()!.GetPosition()) < ReachOf(gun))
                gun.FireActionToClient(createBullet: true);
        }
    }

    private void Fight(BaseInitSystem target, float deltaTime)
    {
        TickSubFire(deltaTime);
        Vector3 mark = LayGuns(target);

        bool isInRange = Vector3.Distance(_vehicle.GetPosition(), target.GetPosition()) <= RangeOnTarget;
        if (isInRange && _reactionTimer > 0)
        {
            _reactionTimer -= deltaTime;
            return;
        }

        TankFire? mainGun = _vehicle.vehicleComponents.mainTankFire;
        foreach (TankFire gun in _vehicle.vehicleComponents.tankfireList)
        {
            if (isInRange && (gun == mainGun || _isSubFireActive) && HasClearShot(gun, mark))
                _activeFires.Add(gun);
        }

        if (_activeFires.Count > 0)
            BotTargetManager.Instance.LastFight = GameTime.Now;

        // An enemy that gets out of range counts like one in cover, or the bot would wait for it for ever.
        _unAttackTime = _activeFires.Count > 0 ? 0 : _unAttackTime + deltaTime;
        if (_unAttackTime <= NoAttackMaxTime || target == _commandTarget)
            return;

        _blacklist.Add((target, GameTime.Now));
        SetTarget(null);
    }

    /// <returns>The point that the guns aim at.</returns>
    private Vector3 LayGuns(BaseInitSystem target)
    {
        Vector3 mark = Lead(ChooseAimPoint(target));
        foreach (TurretController turret in _vehicle.vehicleComponents.turretControllerList)
            turret.SetTargetPosition(mark);
        return mark;
    }

    private void TickSubFire(float deltaTime)
    {
        _subFireTimer -= deltaTime;
        if (_subFireTimer > 0)
            return;

        _isSubFireActive = !_isSubFireActive;
        _subFireTimer = _isSubFireActive ? Rand.Game.Range(SubFireMinTime, SubFireMaxTime) : Rand.Game.Range(SubRestMinTime, SubRestMaxTime);
    }

    private Vector3 ChooseAimPoint(BaseInitSystem target)
    {
        if (_aimPoint is not { Object.IsGone: false } || GameTime.Now > _aimPointUntil)
        {
            IReadOnlyList<Transform> points = target.GetBotPoints();
            _aimPoint = points.Count > 0 ? Rand.Game.Pick(points) : target.GetBotPoint() ?? target.Body!;
            _aimPointUntil = GameTime.Now + Rand.Game.Range(MinAimPointSeconds, MaxAimPointSeconds + 1);
        }

        return _aimPoint.Position;
    }

    private bool HasClearShot(TankFire gun, Vector3 mark)
    {
        if (gun.GetFFPoint() is not { } muzzle)
            return false;

        Vector3 offset = mark - muzzle.Position;
        return Turn.Between(muzzle.Forward, offset) < FireAngleThreshold &&
            !RayUtil.Linecast(muzzle.Position, mark, SceneLayers.ViewMasks) && !IsFriendlyBlocking(muzzle.Position, offset);
    }

    /// <summary>Whether the first unit on a line, besides the bot's own vehicle, is a friend.</summary>
    private bool IsFriendlyBlocking(Vector3 origin, Vector3 offset)
    {
        float length = offset.Length();
        if (length < 0.01f)
            return false;

        int count = Physics.RaycastAll(origin, offset / length, FriendlyCheckHits, length, 1 << SceneLayers.HitBoxAABBLayer);
        foreach (RayHit hit in FriendlyCheckHits.AsSpan(0, count))
        {
            if (VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box) && box.vehicle is { } unit && unit != _vehicle)
                return unit.OwnerTeam == _vehicle.OwnerTeam;
        }

        return false;
    }
}
