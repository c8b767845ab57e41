/*
 * Ties a joint to the vehicle's rigid body while the component on the vehicle's entity is active.
 * Initialize hands the attachment and the body to that component as its config. The component then
 * connects the joint on activation and releases it on deactivation through the same method, and
 * Dispose removes the component.
 */
namespace Vantrel.Core;

/// <summary>Connects a swinging part to the rigid body of its vehicle.</summary>
public sealed class VehicleJointAttachment : SpecificVehicleAttachment
{
    /// <summary>The joint's object is switched on and off with the vehicle.</summary>
    public Joint? joint;

    [NotStored] private VehicleJointAttachmentComponent? _component;

    public override string GetPackageName() => "com.Velmora.Joint";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        _component = owner.Entity!.Add<VehicleJointAttachmentComponent, VehicleJointAttachmentComponentConfig>(new(this, owner.GetRigidbody()));
    }

    public override void Dispose()
    {
        RemoveComponent(ref _component);
        base.Dispose();
    }
}

public sealed class VehicleJointAttachmentSlot : SpecificVehicleAttachmentSlot<VehicleJointAttachment>;

public sealed class VehicleJointAttachmentMonoComponent : SpecificVehicleAttachmentMonoComponent
{
    public VehicleJointAttachmentSlot jointAttachmentSlot = new();

    public override AbstractVehicleAttachmentSlot GetAttachmentSlot() => jointAttachmentSlot;
}

public readonly record struct VehicleJointAttachmentComponentConfig(VehicleJointAttachment Data, RigidBody? ConnectedBody);

public sealed class VehicleJointAttachmentComponent : GameComponent<VehicleJointAttachmentComponentConfig>
{
    public override void OnActivate()
    {
        base.OnActivate();
        Connect(Config.ConnectedBody);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Connect(null);
    }

    private void Connect(RigidBody? body)
    {
        Joint? joint = Config.Data.joint;
        if (!joint.Exists())
            return;

        // The body is set before the object is switched on, so the joint does not wake up with its
        // old connection. A vehicle without a rigid body passes null on activation too, which
        // leaves the joint's object off.
        joint.ConnectedBody = body;
        joint.Object.Active = body is not null;
    }
}
