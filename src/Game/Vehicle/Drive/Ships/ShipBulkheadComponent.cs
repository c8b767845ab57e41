namespace Vantrel.Core;

/// <summary>
/// One cell of a hull. While the cell is holed and reaches into the sea, it is full of water and pulls the hull down at its position.
/// </summary>
public sealed class ShipBulkheadComponent : SceneComponent
{
    /// <summary>In kilograms per cubic metre.</summary>
    private const float WaterMass = 1000;

    /// <summary>If true, the cell is holed, whatever the state of its module.</summary>
    public bool isDamaged;

    private RigidBody? _rigidbody;
    private ShipControllerParameter? _shipParameter;
    private InternalModule? _internalModule;
    private float _fullWaterMass, _halfHeight;

    public void Initialize(RigidBody body, ShipControllerParameter parameter, InternalModule module, Vector3 size)
    {
        (_rigidbody, _shipParameter, _internalModule) = (body, parameter, module);
        _halfHeight = module.Transform.Scale.Y / 2;

        // The size without scaling: a hull that its builder has stretched weighs as much as before, and so does the water in it.
        _fullWaterMass = size.X * size.Y * size.Z * WaterMass;
    }

    protected override void OnPhysicsStep(float step)
    {
        bool isHoled = isDamaged || _internalModule?.Component?.IsModuleDestroyed() == true;
        if (isHoled && OceanManager.Instance.IsUnderSea(Transform.Position - Vector3.UnitY * _halfHeight))
            _rigidbody?.AddForceAtPosition(Physics.Gravity * (_fullWaterMass * _shipParameter!.Buoyancy.waterSinkStrengthRatio), Transform.Position);
    }
}
