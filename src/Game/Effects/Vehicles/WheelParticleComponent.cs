/*
 * Keeps a pooled effect at one wheel and lets it emit while the wheel spins fast enough, in dry
 * weather and above the sea. TrySpawn runs at activation and again on quarter ticks as long as the
 * pool has supplied nothing. QuarterTick then switches the emission, FixedUpdate moves the effect
 * along, and OnDeactivate returns it before OnRecycled drops the references.
 */
namespace Vantrel.Core;

public struct WheelParticleComponentConfig
{
    public WheelCollider? WheelCollider;
}

/// <summary>Dust behind a wheel of the player's vehicle, or snow in winter.</summary>
public sealed class WheelParticleComponent : GameComponent<WheelParticleComponentConfig>, IFixedUpdatable, IQuarterTickable
{
    private const string SpawnName = "TrackSlip";
    private const float SpinRpm = 100;

    /// <summary>In rain heavier than this no dust rises.</summary>
    private const float MinRain = 0.05f;
    private static readonly EffectColor Snow = new Color(0.95f, 0.97f, 1, 0.5f);

    private SceneObject? _vfxGo;
    private ParticleSystem? _particle;
    private EffectColor? _dust;

    /// <summary>
    /// Weather that is not ready counts as dry.
    /// </summary>
    private static bool IsRaining => WeatherSystem.IsReady && WeatherSystem.Instance.StateSource!.State.rain > MinRain;

    public override void OnActivate()
    {
        base.OnActivate();
        PoolManager.Warm(SpawnName);
        TrySpawn();
    }

    public void QuarterTick(float interval)
    {
        // The absolute value lets a wheel that turns backwards raise dust too.
        if (_vfxGo is null)
            TrySpawn();
        else if (_particle is not null && Config.WheelCollider is { } wheel)
            _particle.Emission.IsOn = MathF.Abs(wheel.Rpm) > SpinRpm && !IsRaining && !OceanManager.Instance.IsUnderSea(wheel.Transform.Position);
    }

    public void FixedUpdate(float step)
    {
        if (_vfxGo is not null && Config.WheelCollider is { } wheel)
            _vfxGo.Transform.SetPose(wheel.Transform.Position, wheel.Transform.Rotation);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        // Has to precede the return to the pool, or the next user would get the tint of snow.
        if (_particle is not null && _dust is { } dust)
            _particle.Tint = dust;
        PoolManager.RecycleObject(SpawnName, _vfxGo);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _vfxGo = null;
        _particle = null;
        _dust = null;
    }

    private void TrySpawn()
    {
        if (Config.WheelCollider is not { } wheel)
            return;

        _vfxGo = PoolManager.CreateObject(SpawnName, wheel.Transform.Position, Turn.Angles(wheel.Transform.Rotation), recycleOldest: false);
        // An effect without a particle system is kept and not spawned again, since QuarterTick
        // only checks the object.
        _particle = _vfxGo?.GetBelow<ParticleSystem>(inactive: true);
        if (_particle is null)
            return;

        // Remember the colour of dust, since the effect is pooled.
        _dust = _particle.Tint;
        if (MapDataManager.Instance.currentMap?.GetMapSeason() == MapData.Season.Winter)
            _particle.Tint = Snow;
        // Stays off until a quarter tick has judged the wheel.
        _particle.Emission.IsOn = false;
        _particle.Clear();
    }
}
