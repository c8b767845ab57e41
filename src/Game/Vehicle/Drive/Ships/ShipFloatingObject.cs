namespace Vantrel.Core;

/// <summary>Buoyancy of a hull on a flat sea, with righting torque and drag. Waves do not move it.</summary>
public sealed class ShipFloatingObject : SceneComponent
{
    /// <summary>In normal gravity, the lift as an acceleration is this value times the cube of the depth, up to the maximum below.</summary>
    public float buoyancyForceStrength = 1;
    public float maximumBuoyancyForce = 10;

    /// <summary>Height above the body's origin at which the depth is measured.</summary>
    public float centerToBottomOffset = -1;

    /// <summary>Whether to double the righting torque.</summary>
    public bool useObjectLength;
    public float buoyancyTorqueStrength = 8;
    public float angularDrag = 0.2f;

    /// <summary>Drag across the hull, vertically, and along the hull.</summary>
    public Vector3 drag = new(2, 3, 1);

    /// <summary>Height above the centre of mass at which the drag acts.</summary>
    public float forceHeightOffset;

    private RigidBody? _rigidBody;

    /// <param name="bulkModules">One module for each cell, in the order of the cells. Cells without a module stay dry.</param>
    public void Initialize(
        IEnumerable<ShipBuoyancyCompartment> compartments, ShipControllerParameter parameter, IEnumerable<InternalModule> bulkModules, RigidBody body)
    {
        _rigidBody = body;
        foreach ((Bounds cell, InternalModule module) in compartments.SelectMany(static compartment => compartment.GetBulkheads()).Zip(bulkModules))
        {
            SceneObject sensor = Scene.Create("Bulkhead", Transform);
            sensor.Transform.Position = module.Transform.Position;
            sensor.Add<ShipBulkheadComponent>().Initialize(body, parameter, module, cell.Size);
        }
    }

    protected override void OnPhysicsStep(float step)
    {
        if (_rigidBody is not { } hull)
            return;

        float depth = OceanManager.Instance.GetSeaLevel() - hull.Position.Y - centerToBottomOffset;
        if (depth <= 0)
            return;

        if (Physics.Gravity.Length() > 1e-5f)
        {
            // In low gravity, water weighs less as well: the draught stays the same.
            float lift = MathF.Min(depth * depth * depth * buoyancyForceStrength, maximumBuoyancyForce) * GameDataManager.GravityScale;
            hull.AddForce(Vector3.Normalize(Physics.Gravity) * -lift, ForceMode.Acceleration);
        }

        Vector3 righting = Vector3.Cross(Vector3.Transform(Vector3.UnitY, hull.Rotation), Vector3.UnitY) * buoyancyTorqueStrength;
        hull.AddTorque(useObjectLength ? righting * 2 : righting, ForceMode.Acceleration);
        hull.AddTorque(hull.AngularVelocity * -angularDrag);

        Vector3 braking = Along(Vector3.Transform(Vector3.UnitX, hull.Rotation)) * drag.X + Along(Vector3.UnitY) * drag.Y +
            Along(Vector3.Transform(Vector3.UnitZ, hull.Rotation)) * drag.Z;
        hull.AddForceAtPosition(-braking, hull.WorldCenterOfMass + Vector3.UnitY * forceHeightOffset, ForceMode.Acceleration);

        Vector3 Along(Vector3 axis) => axis * Vector3.Dot(hull.Velocity, axis);
    }
}
