namespace Vantrel.Engine;

/// <summary>What moves particles during their life.</summary>
public sealed class ParticleMotion
{
    /// <summary>Added to the particle's own velocity, in metres per second.</summary>
    public ParticleVector? Velocity;

    /// <summary>Acceleration, in metres per second squared.</summary>
    public ParticleVector? Force;

    /// <summary>Drag: at 1, particles lose about two thirds of their speed within a second.</summary>
    [Stored] public EffectValue Drag;
    public ParticleNoise? Noise;
}

/// <summary>A vector whose components follow the age of each particle.</summary>
public sealed class ParticleVector
{
    [Stored] public EffectValue X;
    [Stored] public EffectValue Y;
    [Stored] public EffectValue Z;

    /// <summary>Whether the components are along the axes of the world. Otherwise they are along those of the emitter.</summary>
    public bool InWorld = true;

    internal Vector3 At(float time, float random) => new(X.At(time, random), Y.At(time, Mixed(random, 7.31f)), Z.At(time, Mixed(random, 3.77f)));

    /// <summary>Derives a further random number from that of the particle.</summary>
    private static float Mixed(float random, float by)
    {
        float wide = random * by * 13;
        return wide - MathF.Floor(wide);
    }
}

/// <summary>Turbulence that pushes particles about.</summary>
public sealed class ParticleNoise
{
    /// <summary>In metres per second squared.</summary>
    public float Strength = 1;

    /// <summary>Size of the eddies in metres.</summary>
    public float Size = 2;

    /// <summary>Speed at which the eddies drift, in metres per second.</summary>
    public float Drift = 0.5f;
}
