namespace Vantrel.Core;

/// <summary>Inverse kinematics of a suspension arm: turns it towards its wheel.</summary>
public sealed class TrackIK : SceneComponent, IExteriorVisibilityConsumer
{
    public Transform? target;

    /// <summary>The right axis of this object is the hinge.</summary>
    public Transform? standardUCS;

    /// <summary>1, or -1 to turn the arm upside down.</summary>
    public int isFlip = 1;

    /// <summary>Height above the target, in metres, at which the arm points.</summary>
    public float height;

    /// <summary>Whether to turn a node above the arm, so that the axes of its model do not matter.</summary>
    public bool useTransformWrapper = true;
    public Transform? transformWrapper;

    public PropValue<bool> isVisible { get; } = new(true);

    protected override void OnEnabled()
    {
        if (!useTransformWrapper || transformWrapper is not null || standardUCS is null)
            return;

        transformWrapper = Scene.Create(Object.Name + "_Wrapper", Transform.Parent).Transform;
        transformWrapper.SetPose(Transform.Position, standardUCS.Rotation);
        Transform.SetParent(transformWrapper);
    }

    protected override void OnLateFrame(float dt)
    {
        if (!isVisible.Get() || target is not { Object.IsGone: false } || standardUCS is not { Object.IsGone: false })
            return;

        Vector3 hinge = standardUCS.Right, offset = target.Position - Transform.Position + standardUCS.Up * height;
        offset -= hinge * Vector3.Dot(offset, hinge);
        Transform arm = useTransformWrapper ? transformWrapper ?? Transform : Transform;
        arm.Rotation = Turn.Look(offset, Vector3.Cross(offset, hinge) * isFlip);
    }
}
