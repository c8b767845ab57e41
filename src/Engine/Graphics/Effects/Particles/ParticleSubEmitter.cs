namespace Vantrel.Engine;

/// <summary>The numbers stand in files.</summary>
public enum ParticleMoment { Birth = 0, Collision = 1, Death = 2 }

/// <summary>Another system that emits wherever something happens to a particle: smoke behind a clod, sparks where it lands.</summary>
public sealed class ParticleSubEmitter
{
    public ParticleSystem? System;
    public ParticleMoment When = ParticleMoment.Death;
    [Stored] public EffectValue Count = 1;

    /// <summary>How often it happens at all, from 0 to 1.</summary>
    public float Chance = 1;
}

/// <summary>What particles that are emitted by hand have different from the others.</summary>
public struct ParticleStart
{
    /// <summary>In the world.</summary>
    public Vector3? Position;

    /// <summary>In the world.</summary>
    public Vector3? Velocity;
    public float? Lifetime;
    public float? Size;
    public Color? Tint;
}
