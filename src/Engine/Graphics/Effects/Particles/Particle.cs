namespace Vantrel.Engine;

/// <summary>One of many. Its place and speed are in the space of its system.</summary>
internal struct Particle
{
    public Vector3 Position;

    /// <summary>In seconds. Negative for one that comes later in this frame.</summary>
    public float Age;
    public Vector3 Velocity;

    /// <summary>The share of its life that passes in a second.</summary>
    public float AgeRate;
    public Vector4 Tint;
    public float Size;

    /// <summary>In radians, and in radians per second.</summary>
    public float Rotation;
    public float Spin;

    /// <summary>From 0 to 1; tells it from its neighbours all its life.</summary>
    public float Random;

    /// <summary>Number of its ribbon; 0 for none.</summary>
    public int Trail;
}

/// <summary>All that the simulation of a frame needs to know of the scene, so that it can run beside it.</summary>
internal struct ParticleFrame
{
    public float Delta;

    /// <summary>Long frames are simulated in several steps.</summary>
    public int Steps;

    /// <summary>The particles move with the emitter. Otherwise their space is the world.</summary>
    public bool IsLocal;

    /// <summary>Where and how the particles' space lies in the world.</summary>
    public Vector3 Origin;
    public Quaternion Turn;

    /// <summary>From directions in the world, or along the axes of the emitter, to the particles' space.</summary>
    public Quaternion FromWorld;
    public Quaternion FromEmitter;

    /// <summary>The emitter's Z axis in the world.</summary>
    public Vector3 Forward;
    public Vector3 Gravity;

    /// <summary>Who looks. Not set unless something <see cref="IsDrawn"/>.</summary>
    public Vector3 Eye;
    public bool IsDrawn;
}
