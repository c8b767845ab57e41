namespace Vantrel.Engine;

/// <summary>How many particles are emitted, and when.</summary>
public sealed class ParticleEmission
{
    /// <summary>False stops emission; living particles stay.</summary>
    public bool IsOn = true;

    /// <summary>Particles in a second. May change with the system's own time.</summary>
    [Stored] public EffectValue PerSecond;

    /// <summary>Particles for each metre that the emitter moves.</summary>
    [Stored] public EffectValue PerMetre;

    /// <summary>Factor on both rates, for code that controls an effect.</summary>
    public float Scale = 1;

    /// <summary>Groups of particles that are emitted at once.</summary>
    public ParticleBurst[] Bursts = [];
}

public sealed class ParticleBurst
{
    /// <summary>Seconds after the beginning of each round.</summary>
    public float Time;
    [Stored] public EffectValue Count = 1;

    /// <summary>How many times the burst is emitted in each round, with <see cref="Interval"/> seconds in between.</summary>
    public int Times = 1;
    public float Interval = 0.1f;
}
