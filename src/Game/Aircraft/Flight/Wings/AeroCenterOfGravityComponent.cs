namespace Vantrel.Core;

/// <summary>Centre of mass and inertia tensor of an aircraft with wing sections.</summary>
public sealed class AeroCenterOfGravityComponent : SceneComponent
{
    public bool overrideCenterOfMass = true;
    public bool overrideInertiaTensor = true;

    /// <summary>Moments of inertia for each kilogram of the aircraft.</summary>
    public Vector3 inertiaTensorScale = new(10);

    public void Apply(RigidBody body)
    {
        if (overrideCenterOfMass)
            body.CenterOfMass = body.Transform.ToLocal(Transform.Position);
        if (overrideInertiaTensor)
            body.InertiaTensor = inertiaTensorScale * body.Mass;
    }
}
