namespace Vantrel.Core;

/// <summary>The player's camera, and the background camera, which shows the map while there is no other.</summary>
[LuaApi]
public static class CameraAPI
{
    /// <summary>The position and direction from which the player looks now.</summary>
    public static Transform? GetCameraTransform() => CamManager.Instance.GetGameCamera()?.Transform;

    /// <summary>
    /// The position on the screen for a mark at a point of the world. If the point is out of view, the position is near the edge of the
    /// screen, on the point's side.
    /// </summary>
    /// <returns>In pixels from the lower left; z is 0.</returns>
    public static Vector3 GetScreenPosition(Vector3 worldPosition)
    {
        ScreenManager.GetScreenIconPosition(worldPosition, out Vector3 position, out _);
        return position;
    }

    /// <summary>Like GetScreenPosition, but from the upper left and in the units of the user interface, as UIAPI.SetPosition needs it.</summary>
    public static Vector2 GetPanelPosition(Vector3 worldPosition)
    {
        Avalonia.Point position = SceneHost.Current.Service<UiService>().Ui.ToPanel(GetScreenPosition(worldPosition).AsVector2());
        return new Vector2((float)position.X, (float)position.Y);
    }

    /// <summary>Moves and turns the background camera.</summary>
    public static void SetBackgroundCamera(Vantrel.Data.TransformInfo pose) => pose.ApplyToBackground();

    /// <summary>Moves the background camera.</summary>
    public static void SetBackgroundCameraPosition(Vector3 position)
    {
        if (CamManager.Instance.backgroundCamera is { } camera)
            camera.Transform.Position = position;
    }

    /// <summary>Turns the background camera.</summary>
    /// <param name="angles">In degrees.</param>
    public static void SetBackgroundCameraEulerAngles(Vector3 angles)
    {
        if (CamManager.Instance.backgroundCamera is { } camera)
            camera.Transform.Rotation = Turn.Euler(angles);
    }
}
