namespace Vantrel.Core;

/// <param name="FirePoint">Start of the flight.</param>
/// <param name="TargetPosition">End of the flight, where it explodes.</param>
/// <param name="Speed">In metres a second.</param>
/// <param name="Effects">Provides the effects of the projectile and of a hit on armour.</param>
public readonly record struct ApsProjectileFlightComponentConfig(Transform FirePoint, Vector3 TargetPosition, float Speed, BulletVFX Effects);

/// <summary>An interceptor in flight. Purely visual: whether it hits was decided at its launch.</summary>
public sealed class ApsProjectileFlightComponent : GameComponent<ApsProjectileFlightComponentConfig>, IUpdatable
{
    private const float MinDistance = 0.01f;

    private Vector3 _startPos;
    private Vector3 _direction;
    private float _totalDistance;
    private float _traveled;
    private SceneObject? _projectileGo;
    private string _projectileSpawnName = "";

    private Vector3 Heading => Turn.Angles(Turn.Look(_direction));

    public override void OnActivate()
    {
        base.OnActivate();
        _startPos = Config.FirePoint.Position;
        _totalDistance = Vector3.Distance(_startPos, Config.TargetPosition);
        _direction = _totalDistance > MinDistance ? (Config.TargetPosition - _startPos) / _totalDistance : Config.FirePoint.Forward;
        _traveled = 0;
        _projectileGo = PoolManager.CreateObject(Config.Effects.weaponProjectileEffect, Config.Effects.overrideWeaponProjectileEffects,
            _startPos, Heading, out _projectileSpawnName, recycleOldest: false);
    }

    public void Update(float dt)
    {
        _traveled += Config.Speed * dt;
        if (_traveled < _totalDistance && _totalDistance > MinDistance)
        {
            if (_projectileGo is { IsGone: false })
                _projectileGo.Transform.Position = _startPos + _direction * _traveled;
            return;
        }

        PoolManager.CreateObject(Config.Effects.hitArmor, Config.Effects.overrideHitArmors, Config.TargetPosition, Heading, out _);
        Entity.Remove(this);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        PoolManager.RecycleObject(_projectileSpawnName, _projectileGo);
        _projectileGo = null;
        _projectileSpawnName = "";
        _startPos = _direction = Vector3.Zero;
        _totalDistance = _traveled = 0;
    }
}
