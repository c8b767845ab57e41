namespace Vantrel.Engine;

/// <summary>What happens to particles on their way.</summary>
public sealed class ParticleMotion
{
    /// <summary>Added to their own speed, in metres per second.</summary>
    public ParticleVector? Velocity;

    /// <summary>Changes their speed, in metres per second and second.</summary>
    public ParticleVector? Force;

    /// <summary>1 takes away about two thirds of their speed within a second.</summary>
    [Stored] public EffectValue Drag;
    public ParticleNoise? Noise;
}

/// <summary>Three values that follow the age of each particle.</summary>
public sealed class ParticleVector
{
    [Stored] public EffectValue X;
    [Stored] public EffectValue Y;
    [Stored] public EffectValue Z;

    /// <summary>Along the axes of the world; otherwise along those of the emitter.</summary>
    public bool InWorld = true;

    internal Vector3 At(float time, float random) => new(X.At(time, random), Y.At(time, Mixed(random, 7.31f)), Z.At(time, Mixed(random, 3.77f)));

    /// <summary>Another random number out of the same.</summary>
    private static float Mixed(float random, float by)
    {
        float wide = random * by * 13;
        return wide - MathF.Floor(wide);
    }
}

/// <summary>Eddies that push particles about.</summary>
public sealed class ParticleNoise
{
    /// <summary>In metres per second and second.</summary>
    public float Strength = 1;

    /// <summary>Size of the eddies in metres.</summary>
    public float Size = 2;

    /// <summary>How fast they drift through the air, in metres per second.</summary>
    public float Drift = 0.5f;
}
