namespace Vantrel.Engine;

/// <summary>The simulated side of a wheel. Each wheel's belongs to its vehicle, so that vehicles can be solved side by side.</summary>
internal struct WheelState
{
    // Filled before the sub-steps.

    /// <summary>The wheel's place when compressed, from the centre of mass in the body's frame.</summary>
    public Vector3 LocalPosition;
    public int LayerMask;

    /// <summary>What was asked of the wheel in the last step; a change wakes the vehicle.</summary>
    public (float Motor, float Brake, float Steer, float Travel) Inputs;

    // Found by the ray.
    public bool IsGrounded;
    public Vector3 Point;
    public Vector3 Normal;
    public int GroundId;

    /// <summary>How far it hangs below its compressed place; negative when the ground pushes it further up.</summary>
    public float Extension;

    /// <summary>The body it stands on, if that can move, and how fast that moves here. Looked up when the ground changes.</summary>
    public RigidBody? GroundBody;
    public int KnownGroundId;
    public Vector3 GroundVelocity;

    // Solved.
    public float Load;

    /// <summary>In radians per second.</summary>
    public float AngularVelocity;

    /// <summary>How far it has rolled, in radians.</summary>
    public float Angle;

    /// <summary>What it gave to the body in this sub-step, for the opposite impulse.</summary>
    public Vector3 Impulse;

    /// <summary>Where a braked wheel came to stand. It pulls back there, or parked vehicles would creep down every slope.</summary>
    public Vector3? StictionAnchor;
}
