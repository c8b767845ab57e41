namespace Vantrel.Engine;

/// <summary>The numbers are stored in files, so they must not change.</summary>
public enum ParticleMoment { Birth = 0, Collision = 1, Death = 2 }

/// <summary>Another system, such as sparks, that emits when something happens to a particle.</summary>
public sealed class ParticleSubEmitter
{
    public ParticleSystem? System;
    public ParticleMoment When = ParticleMoment.Death;
    [Stored] public EffectValue Count = 1;

    /// <summary>Probability that the system emits, from 0 to 1.</summary>
    public float Chance = 1;
}

/// <summary>Changes to the values of emitted particles. Null keeps those of the system.</summary>
public struct ParticleStart
{
    /// <summary>Position in the world.</summary>
    public Vector3? Position;

    /// <summary>Velocity in the world, in metres per second.</summary>
    public Vector3? Velocity;
    public float? Lifetime;
    public float? Size;
    public Color? Tint;
}
