namespace Vantrel.Engine;

/// <summary>Simulation state of a wheel. Vehicles share none of it, so they can be solved in parallel.</summary>
internal struct WheelState
{
    // The following fields are filled before the sub-steps.

    /// <summary>Position of the compressed wheel from the centre of mass, in the body's frame.</summary>
    public Vector3 LocalPosition;
    public int LayerMask;

    /// <summary>Inputs of the last step; a change wakes the vehicle.</summary>
    public (float Motor, float Brake, float Steer, float Travel) Inputs;

    // The following fields describe the contact with the ground.
    public bool IsGrounded;
    public Vector3 Point;
    public Vector3 Normal;
    public int GroundId;

    /// <summary>
    /// Distance of the wheel below its compressed position, in metres; negative when the ground pushes the wheel further up.
    /// </summary>
    public float Extension;

    /// <summary>The body that the wheel stands on, if it can move. Looked up when the ground changes.</summary>
    public RigidBody? GroundBody;
    public int KnownGroundId;
    public Vector3 GroundVelocity;

    // The following fields describe the wheel's motion and forces.
    public float Load;

    /// <summary>In radians per second.</summary>
    public float AngularVelocity;

    /// <summary>Angle to which the wheel has rolled, in radians.</summary>
    public float Angle;

    /// <summary>Impulse on the body in this sub-step. The ground gets the opposite one.</summary>
    public Vector3 Impulse;

    /// <summary>Where a braked wheel came to stand. A spring pulls it back there, or parked vehicles would creep down every slope.</summary>
    public Vector3? StictionAnchor;
}
