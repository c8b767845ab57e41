namespace Vantrel.Core;

/// <summary>A wheel with a rigid body of its own, driven by torque.</summary>
public sealed class PhysicControlWheel : SceneComponent
{
    public RigidBody? rigidbody;
    public bool isLeft;
    public bool isRoadWheel;
    public Axis torqueAxis;

    public void ApplyTorque(float angularDrag, float torque)
    {
        if (rigidbody is null)
            return;

        rigidbody.AngularDrag = angularDrag;
        Transform wheel = rigidbody.Transform;
        rigidbody.AddTorque(torque * torqueAxis switch { Axis.X => wheel.Right, Axis.Y => wheel.Up, Axis.Z => wheel.Forward, _ => Vector3.Zero });
    }
}
