namespace Vantrel.Engine;

/// <summary>How often particles are tested for collisions. The numbers are stored in files, so they must not change.</summary>
public enum ParticleCollisionQuality { Low = 0, Medium = 1, High = 2 }

/// <summary>Collision of particles with the scene. Takes a raycast for each particle.</summary>
public sealed class ParticleCollision
{
    public bool IsOn = true;
    public int Layers = -1;
    public ParticleCollisionQuality Quality = ParticleCollisionQuality.High;

    /// <summary>Fraction of the speed towards the surface that is left after bouncing off.</summary>
    public float Bounce = 0.3f;

    /// <summary>Fraction of the speed along the surface that is lost.</summary>
    public float Friction = 0.3f;

    /// <summary>Fraction of its life that a particle loses with each collision.</summary>
    public float LifeLoss;

    /// <summary>Each particle is tested once in this many frames.</summary>
    internal int FramesBetween => Quality switch
    {
        ParticleCollisionQuality.High => 1,
        ParticleCollisionQuality.Medium => 2,
        _ => 4
    };
}
