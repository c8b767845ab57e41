namespace Vantrel.Engine;

/// <summary>A single particle. Position and velocity are in the space of its system.</summary>
internal struct Particle
{
    public Vector3 Position;

    /// <summary>In seconds. Negative for a particle that is born later in this frame.</summary>
    public float Age;
    public Vector3 Velocity;

    /// <summary>Fraction of the particle's life that passes in a second.</summary>
    public float AgeRate;
    public Vector4 Tint;
    public float Size;

    /// <summary>In radians, and in radians per second.</summary>
    public float Rotation;
    public float Spin;

    /// <summary>Random number from 0 to 1 that the particle keeps all its life.</summary>
    public float Random;

    /// <summary>Index of the particle's ribbon; 0 for none.</summary>
    public int Trail;
}

/// <summary>All that the simulation of a frame needs from the scene, so that it can run on other threads.</summary>
internal struct ParticleFrame
{
    public float Delta;

    /// <summary>Number of steps in which the frame is simulated: more than one for a long frame.</summary>
    public int Steps;

    /// <summary>True if the particles move with the emitter, false if they are in world space.</summary>
    public bool IsLocal;

    /// <summary>Pose of the simulation space in the world.</summary>
    public Vector3 Origin;
    public Quaternion Turn;

    /// <summary>Rotations from the world's axes, and from the emitter's, to those of the simulation space.</summary>
    public Quaternion FromWorld;
    public Quaternion FromEmitter;

    /// <summary>The emitter's Z axis in the world.</summary>
    public Vector3 Forward;
    public Vector3 Gravity;

    /// <summary>Position of the viewer.</summary>
    public Vector3 Eye;
    public bool IsDrawn;
}
