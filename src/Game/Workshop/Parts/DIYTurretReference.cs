namespace Vantrel.Core.Data;

public sealed class DIYTurretReference : DIYBaseReference
{
    public SceneObject? MainCameraFollowTarget;
    public SceneObject? MainCameraGunner;

    /// <summary>The rotating node. If null, the whole part rotates.</summary>
    public Transform? turretTransform;

    /// <summary>The node that moves up and down, and the part of it that recoils.</summary>
    public Transform? gunTransform;
    public Transform? dymTransform;
    public SceneObject? defaultSlot;

    private readonly InitialValues _cameraFollowTargetOffset = new();
    private VehicleDIYFloatingTextComponent? _cameraFollowTargetDump;

    /// <summary>Includes an additional slot one metre above the turret's origin.</summary>
    public override Transform[] GetSlotTransforms()
    {
        if (!defaultSlot.Exists())
        {
            defaultSlot = Scene.Create("Slot_Default", Transform);
            defaultSlot.Transform.SetLocalPose(Vector3.UnitY, Quaternion.Identity);
        }

        return [.. slotTransforms, defaultSlot.Transform];
    }

    /// <summary>Shows or hides labels on the turret's points in the workshop.</summary>
    public void PreviewDumps(bool isPreview)
    {
        if (isPreview && MainCameraFollowTarget is { } target)
            _cameraFollowTargetDump ??= CreateDump("Camera", target.Transform);
        _cameraFollowTargetDump?.SetVisibility(isPreview);
    }

    /// <summary>Moves the camera's target to this offset from its original position. A new offset replaces the previous one.</summary>
    public void SetCameraFollowTargetOffset(Vector3 offset)
    {
        if (MainCameraFollowTarget?.Transform is { } target)
            target.LocalPosition = _cameraFollowTargetOffset.Get(0, target.LocalPosition) + offset;
    }
}
