namespace Vantrel.Core;

public struct WheelParticleComponentConfig
{
    public WheelCollider? WheelCollider;
}

/// <summary>Dust behind a wheel of the player's vehicle while it turns fast on dry ground.</summary>
public sealed class WheelParticleComponent : GameComponent<WheelParticleComponentConfig>, IFixedUpdatable, IQuarterTickable
{
    private const string SpawnName = "TrackSlip";
    private const float SpinRpm = 100;

    private SceneObject? _vfxGo;
    private ParticleSystem? _particle;

    public override void OnActivate()
    {
        base.OnActivate();
        PoolManager.Warm(SpawnName);
        TrySpawn();
    }

    public void QuarterTick(float interval)
    {
        if (_vfxGo is null)
            TrySpawn();
        else if (_particle is not null && Config.WheelCollider is { } wheel)
            _particle.Emission.IsOn = MathF.Abs(wheel.Rpm) > SpinRpm && !OceanManager.Instance.IsUnderSea(wheel.Transform.Position);
    }

    public void FixedUpdate(float step)
    {
        if (_vfxGo is not null && Config.WheelCollider is { } wheel)
            _vfxGo.Transform.SetPose(wheel.Transform.Position, wheel.Transform.Rotation);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        PoolManager.RecycleObject(SpawnName, _vfxGo);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _vfxGo = null;
        _particle = null;
    }

    private void TrySpawn()
    {
        if (Config.WheelCollider is not { } wheel)
            return;

        _vfxGo = PoolManager.CreateObject(SpawnName, wheel.Transform.Position, Turn.Angles(wheel.Transform.Rotation), recycleOldest: false);
        _particle = _vfxGo?.GetBelow<ParticleSystem>(inactive: true);
        if (_particle is null)
            return;

        _particle.Emission.IsOn = false;
        _particle.Clear();
    }
}
