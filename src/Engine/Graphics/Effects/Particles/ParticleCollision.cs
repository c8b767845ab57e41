namespace Vantrel.Engine;

/// <summary>How carefully collisions are looked for. The numbers stand in files.</summary>
public enum ParticleCollisionQuality { Low = 0, Medium = 1, High = 2 }

/// <summary>Particles that fall on something. It takes a ray for each of them.</summary>
public sealed class ParticleCollision
{
    public bool IsOn = true;
    public int Layers = -1;
    public ParticleCollisionQuality Quality = ParticleCollisionQuality.High;

    /// <summary>The share of the speed with which they come back.</summary>
    public float Bounce = 0.3f;

    /// <summary>The share of the speed along the surface that is lost.</summary>
    public float Friction = 0.3f;

    /// <summary>The share of their life that each collision costs.</summary>
    public float LifeLoss;

    /// <summary>Each particle is looked at once in so many frames.</summary>
    internal int FramesBetween => Quality switch
    {
        ParticleCollisionQuality.High => 1,
        ParticleCollisionQuality.Medium => 2,
        _ => 4
    };
}
