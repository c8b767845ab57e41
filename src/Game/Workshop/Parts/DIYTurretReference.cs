namespace Vantrel.Core.Data;

public sealed class DIYTurretReference : DIYBaseReference
{
    public SceneObject? MainCameraFollowTarget;
    public SceneObject? MainCameraGunner;

    /// <summary>What turns, unless it is the whole part.</summary>
    public Transform? turretTransform;

    /// <summary>What goes up and down, and what of it jumps back.</summary>
    public Transform? gunTransform;
    public Transform? dymTransform;
    public SceneObject? defaultSlot;

    private readonly InitialValues _cameraFollowTargetOffset = new();
    private VehicleDIYFloatingTextComponent? _cameraFollowTargetDump;

    /// <summary>One more than the model has: a place above the turret.</summary>
    public override Transform[] GetSlotTransforms()
    {
        if (!defaultSlot.Exists())
        {
            defaultSlot = Scene.Create("Slot_Default", Transform);
            defaultSlot.Transform.SetLocalPose(Vector3.UnitY, Quaternion.Identity);
        }

        return [.. slotTransforms, defaultSlot.Transform];
    }

    /// <summary>Names its points in the workshop, or stops doing so.</summary>
    public void PreviewDumps(bool isPreview)
    {
        if (isPreview && MainCameraFollowTarget is { } target)
            _cameraFollowTargetDump ??= CreateDump("Camera", target.Transform);
        _cameraFollowTargetDump?.SetVisibility(isPreview);
    }

    /// <summary>Moves what the camera looks at away from where the part has it. The last call counts.</summary>
    public void SetCameraFollowTargetOffset(Vector3 offset)
    {
        if (MainCameraFollowTarget?.Transform is { } target)
            target.LocalPosition = _cameraFollowTargetOffset.Get(0, target.LocalPosition) + offset;
    }
}
