namespace Vantrel.Core;

/// <summary>Holds an attachment on the model. If the attachment fails, this is logged, and the vehicle works without it.</summary>
public abstract class AbstractVehicleAttachmentMonoComponent : SceneComponent
{
    private bool _initialized;

    public abstract AbstractVehicleAttachmentSlot attachmentSlot { get; }

    /// <summary>Initialises the attachment; null if that fails.</summary>
    public AbstractVehicleAttachment? Initialize(VehicleInitSystem vehicle)
    {
        string name = attachmentSlot.packageName;
        if (attachmentSlot.GetAttachment() is not { } attachment)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to initialize attachment {name} due to old game version");
            return null;
        }

        try
        {
            attachment.sceneNode = Object;
            attachment.Initialize(vehicle);
            _initialized = true;
            return attachment;
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to initialize attachment {name} due to", e);
            return null;
        }
    }

    public void Clear()
    {
        if (!_initialized)
            return;

        _initialized = false;
        try
        {
            attachmentSlot.GetAttachment()?.Dispose();
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to dispose attachment {attachmentSlot.packageName} due to", e);
        }
    }

    protected override void OnRemoved() => Clear();
}

/// <summary>Holds the slot of one specific kind of attachment. Each kind derives its own.</summary>
public abstract class SpecificVehicleAttachmentMonoComponent : AbstractVehicleAttachmentMonoComponent
{
    public override AbstractVehicleAttachmentSlot attachmentSlot => GetAttachmentSlot() ?? EmptyVehicleAttachmentSlot.Shared;

    public virtual AbstractVehicleAttachmentSlot? GetAttachmentSlot() => null;
}
