namespace Vantrel.Core.GameMode;

/// <summary>Screen-space tests for box selection. Screen positions are in pixels from the lower left corner.</summary>
public static class BoxSelectionUtil
{
    /// <summary>True while Shift or Control is held, the keys for adding to the selection.</summary>
    public static bool IsAdditiveHeld => SceneHost.Current.Service<InputDevices>().Keyboard is var keys &&
        (keys.IsDown(Key.LeftShift) || keys.IsDown(Key.RightShift) || keys.IsDown(Key.LeftCtrl) || keys.IsDown(Key.RightCtrl));

    /// <summary>The box between two screen positions: X and Y as fractions of the viewport, Z in metres from the camera.</summary>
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
