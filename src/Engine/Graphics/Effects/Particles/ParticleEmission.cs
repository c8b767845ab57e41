namespace Vantrel.Engine;

/// <summary>How many particles come, and when.</summary>
public sealed class ParticleEmission
{
    /// <summary>Off, nothing new comes; what is there lives on.</summary>
    public bool IsOn = true;

    /// <summary>Follows the system's own time.</summary>
    [Stored] public EffectValue PerSecond;

    /// <summary>For each metre that the emitter moves.</summary>
    [Stored] public EffectValue PerMetre;

    /// <summary>Multiplies both, for those who steer an effect.</summary>
    public float Scale = 1;

    /// <summary>Particles that come all at once.</summary>
    public ParticleBurst[] Bursts = [];
}

public sealed class ParticleBurst
{
    /// <summary>Seconds after the system's start.</summary>
    public float Time;
    [Stored] public EffectValue Count = 1;

    /// <summary>So often in all, with <see cref="Interval"/> seconds in between.</summary>
    public int Times = 1;
    public float Interval = 0.1f;
}
