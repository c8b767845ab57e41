namespace Vantrel.Core;

/// <summary>Turns a helicopter about its upright axis.</summary>
public sealed class TailRotor : AircraftAttachment
{
    public InputController Controller = new();

    /// <summary>In degrees per second: above this rate of rotation, about any axis, the rotor adds no torque.</summary>
    public float maxAngularVelocity = 12;

    /// <summary>Angular acceleration in radians per second squared, whatever the helicopter weighs.</summary>
    public float steerTorque = 4;

    protected override void OnPhysicsStep(float step)
    {
        if (Parent is { } body && body.AngularVelocity.Length() * Turn.ToDegrees < maxAngularVelocity)
            body.AddRelativeTorque(Vector3.UnitY * (steerTorque * Controller.GetAxisInput()), ForceMode.Acceleration);
    }
}
