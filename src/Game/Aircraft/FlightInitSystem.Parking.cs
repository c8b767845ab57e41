namespace Vantrel.Core;

// Models are built around their centre of mass, in level flight. On the ground they have to be placed on their wheels.
public sealed partial class FlightInitSystem
{
    /// <summary>Pose of the model when it stands on its wheels, relative to the point on the ground below it.</summary>
    public (Vector3 Position, Quaternion Rotation) ParkedPose { get; private set; } = (Vector3.Zero, Quaternion.Identity);

    private void FindParkedPose(SceneObject model)
    {
        List<WheelCollider> wheels = model.Collect<WheelCollider>(inactive: true);
        if (wheels.Count == 0)
            return;

        Vector3[] feet = [.. wheels.Select(wheel => model.Transform.ToLocal(wheel.Transform.Position) + wheel.Center - Vector3.UnitY * (wheel.Radius + wheel.SuspensionDistance))];
        Vector3 front = feet.MaxBy(static foot => foot.Z), offset = front - feet.MinBy(static foot => foot.Z);
        Quaternion tilt = Turn.Euler(MathF.Atan2(offset.Y, offset.Z) / Turn.ToRadians, 0, 0);
        ParkedPose = (Vector3.UnitY * -Vector3.Transform(front, tilt).Y, tilt);
    }
}
