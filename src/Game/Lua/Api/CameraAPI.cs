namespace Vantrel.Core;

/// <summary>The player's view, and the one in the background that shows the map while no other camera does.</summary>
public static class CameraAPI
{
    /// <summary>From where the player looks now.</summary>
    public static Transform? GetCameraTransform() => CamManager.Instance.GetGameCamera()?.Transform;

    public static void SetBackgroundCamera(Vantrel.Data.TransformInfo pose)
    {
        SetBackgroundCameraPosition(pose.pos);
        SetBackgroundCameraEulerAngles(pose.eulerAngle);
    }

    public static void SetBackgroundCameraPosition(Vector3 position)
    {
        if (CamManager.Instance.backgroundCamera is { } camera)
            camera.Transform.Position = position;
    }

    /// <param name="angles">In degrees.</param>
    public static void SetBackgroundCameraEulerAngles(Vector3 angles)
    {
        if (CamManager.Instance.backgroundCamera is { } camera)
            camera.Transform.Rotation = Turn.Euler(angles);
    }
}
