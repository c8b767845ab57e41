namespace Vantrel.Core.GameMode;

/// <summary>Whether things are seen inside a box on the screen. Corners are pixels from the lower left.</summary>
public static class BoxSelectionUtil
{
    /// <summary>With Shift or Control, what is picked joins the selection instead of replacing it.</summary>
    public static bool IsAdditiveHeld => SceneHost.Current.Service<InputDevices>().Keyboard is var keys &&
        (keys.IsDown(Key.LeftShift) || keys.IsDown(Key.RightShift) || keys.IsDown(Key.LeftCtrl) || keys.IsDown(Key.RightCtrl));

    /// <summary>X and Y in shares of the picture, Z in metres before the camera.</summary>
    public static Bounds GetViewportBounds(Camera camera, Vector2 screenPosition1, Vector2 screenPosition2) => new(
        new Vector3(Vector2.Min(screenPosition1, screenPosition2) / SizeOf(camera), camera.Near),
        new Vector3(Vector2.Max(screenPosition1, screenPosition2) / SizeOf(camera), camera.Far));

    public static bool IsWithinSelectionBounds(Vector3 worldPosition, Vector2 screenPosition1, Vector2 screenPosition2) =>
        CamManager.Instance.GetGameCamera() is { } camera &&
        GetViewportBounds(camera, screenPosition1, screenPosition2).Contains(camera.WorldToScreen(worldPosition) / new Vector3(SizeOf(camera), 1));

    public static bool IsOnScreen(Vector3 worldPosition) =>
        CamManager.Instance.GetGameCamera() is { } camera && IsWithinSelectionBounds(worldPosition, Vector2.Zero, SizeOf(camera));

    private static Vector2 SizeOf(Camera camera) => new(camera.PixelSize.X, camera.PixelSize.Y);
}
