namespace Vantrel.Core;

/// <summary>Lets the gizmo edit several objects at once: it moves a pivot, and the objects follow.</summary>
public sealed class WorkshopGizmoGroup : IDisposable
{
    private Quaternion _prevRotation = Quaternion.Identity;
    private Vector3 _prevScale = Vector3.One;

    public WorkshopGizmoGroup(string name) => Pivot = Scene.Create(name).Transform;

    /// <summary>The target for the gizmo.</summary>
    public Transform? Pivot { get; private set; }

    public static Vector3 GetCenter(IReadOnlyList<Transform> targets)
    {
        Vector3 sum = Vector3.Zero;
        for (int i = 0; i < targets.Count; i++)
            sum += targets[i].Position;
        return sum / Math.Max(targets.Count, 1);
    }

    /// <summary>Moves the pivot to the centre of the selection.</summary>
    public void SyncPivot(IReadOnlyList<Transform> targets, bool worldSpace)
    {
        if (targets.Count == 0 || Pivot is null)
            return;

        Pivot.SetPose(GetCenter(targets), RotationFor(targets, worldSpace));
        Pivot.LocalScale = targets[0].LocalScale;
        BeginDrag();
    }

    /// <summary>True if the pivot no longer has the pose that the selection gives it.</summary>
    public bool HasDrifted(IReadOnlyList<Transform> targets, float threshold, bool worldSpace) => targets.Count > 0 && Pivot is not null
        && (Vector3.Distance(Pivot.Position, GetCenter(targets)) > threshold || !Turn.IsSame(Pivot.Rotation, RotationFor(targets, worldSpace)));

    public void BeginDrag() => (_prevRotation, _prevScale) = (Pivot!.Rotation, Pivot.LocalScale);

    /// <summary>Applies the pivot's latest changes to the targets.</summary>
    public void ApplyDrag(EGizmoType mode, IReadOnlyList<Transform> targets)
    {
        if (targets.Count == 0)
            return;

        Vector3 centre = GetCenter(targets);
        if (mode == EGizmoType.Position)
            ApplyPosition(targets, Pivot!.Position - centre);
        else if (mode == EGizmoType.Rotation)
            ApplyRotation(targets, centre, Pivot!.Rotation * Quaternion.Inverse(_prevRotation));
        else if (mode == EGizmoType.Scale)
            ApplyScale(targets, centre, RatioOf(Pivot!.LocalScale, _prevScale));
        BeginDrag();
    }

    public void Dispose()
    {
        if (Pivot is { Object.IsGone: false })
            SceneNodeManager.ObjectDestroy(Pivot.Object);
        Pivot = null;
    }

    public static void ApplyPosition(IReadOnlyList<Transform> targets, Vector3 offset)
    {
        foreach (Transform target in targets)
            target.Position += offset;
    }

    public static void ApplyRotation(IReadOnlyList<Transform> targets, Vector3 centre, Quaternion rotation)
    {
        foreach (Transform target in targets)
            target.SetPose(centre + Vector3.Transform(target.Position - centre, rotation), rotation * target.Rotation);
    }

    /// <summary>Scales positions along the world's axes, and each object along its own.</summary>
    public static void ApplyScale(IReadOnlyList<Transform> targets, Vector3 centre, Vector3 ratio)
    {
        foreach (Transform target in targets)
        {
            target.Position = centre + (target.Position - centre) * ratio;
            target.LocalScale *= ratio;
        }
    }

    private static Quaternion RotationFor(IReadOnlyList<Transform> targets, bool worldSpace) => worldSpace ? Quaternion.Identity : targets[0].Rotation;

    /// <summary>Ratio of the new scale to the old one for each axis. It is 1 where the old scale is 0, so that the axis stays as it is.</summary>
    public static Vector3 RatioOf(Vector3 now, Vector3 before) =>
        new(before.X == 0 ? 1 : now.X / before.X, before.Y == 0 ? 1 : now.Y / before.Y, before.Z == 0 ? 1 : now.Z / before.Z);
}
