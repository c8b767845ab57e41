namespace Vantrel.Core;

/// <summary>One particle system of an exhaust, with the parameters that the engine controls. Has no effect without a system.</summary>
public readonly struct ExhaustChannel
{
    private readonly ParticleSystem? _system;
    private readonly float _buoyancy;

    /// <param name="buoyancy">Speed at which the exhaust rises, in metres per second.</param>
    public ExhaustChannel(ParticleSystem? system, float buoyancy)
    {
        (_system, _buoyancy) = (system, buoyancy);
        SetWind(Vector3.Zero);
    }

    /// <summary>Lets the exhaust drift while it rises. The wind is in metres per second.</summary>
    public void SetWind(Vector3 wind) => _system?.Motion.Velocity = new ParticleVector { X = wind.X, Y = _buoyancy, Z = wind.Z };

    public void SetPlaying(bool isPlaying, ParticleStop how)
    {
        if (isPlaying)
            _system?.Play(withBelow: false);
        else
            _system?.Stop(how, withBelow: false);
    }

    /// <param name="rate">Factor on the effect's own value, like speed, size and lifetime.</param>
    public void SetLook(float rate, EffectColor tint, float speed = 1, float size = 1, float lifetime = 1)
    {
        if (_system is null)
            return;

        _system.Emission.Scale = rate;
        _system.Tint = tint;
        _system.SpeedScale = speed;
        _system.SizeScale = size;
        _system.LifetimeScale = lifetime;
    }

    public void Emit(int count, Color tint)
    {
        if (_system is null)
            return;

        _system.Tint = tint;
        _system.Emit(count);
    }
}
