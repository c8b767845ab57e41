namespace Vantrel.Core;

/// <summary>Reads views from cameras, blends them, and applies them to cameras.</summary>
public static class PlayerCameraOutput
{
    private const float MinNearClip = 0.01f;

    /// <summary>Copies the camera's pose and lens into the state, and leaves the rest.</summary>
    public static void Capture(Camera camera, ref PlayerCameraControlState state)
    {
        state.Position = camera.Transform.Position;
        state.Rotation = camera.Transform.Rotation;
        state.FieldOfView = camera.FieldOfView;
        state.NearClipPlane = camera.Near;
    }

    /// <summary>Blends pose, field of view and near plane. All other values are those of <paramref name="to"/>.</summary>
    public static PlayerCameraControlState BlendOutput(in PlayerCameraControlState from, in PlayerCameraControlState to, float alpha)
    {
        alpha = Math.Clamp(alpha, 0, 1);
        return to with
        {
            Position = Vector3.Lerp(from.Position, to.Position, alpha),
            Rotation = Quaternion.Slerp(from.Rotation, to.Rotation, alpha),
            FieldOfView = float.Lerp(from.FieldOfView, to.FieldOfView, alpha),
            NearClipPlane = float.Lerp(from.NearClipPlane, to.NearClipPlane, alpha)
        };
    }

    public static void Apply(Camera camera, in PlayerCameraControlState state)
    {
        camera.Transform.SetPose(state.Position, state.Rotation);
        if (state.FieldOfView > 0)
            camera.FieldOfView = state.FieldOfView;
        if (state.NearClipPlane > 0)
            camera.Near = MathF.Max(state.NearClipPlane, MinNearClip);
    }

    /// <summary>Converts the view to the target's space, so that a replay can attach it to the moving target again.</summary>
    public static void ToTargetSpace(Transform target, ref PlayerCameraControlState state)
    {
        state.Position = target.ToLocal(state.Position);
        state.Rotation = Quaternion.Conjugate(target.Rotation) * state.Rotation;
    }

    public static void ToWorldSpace(Transform target, ref PlayerCameraControlState state)
    {
        state.Position = target.ToWorld(state.Position);
        state.Rotation = target.Rotation * state.Rotation;
    }
}
