namespace Vantrel.Core;

/// <summary>The player's view, and the one in the background that shows the map while no other camera does.</summary>
[LuaApi]
public static class CameraAPI
{
    /// <summary>From where the player looks now.</summary>
    public static Transform? GetCameraTransform() => CamManager.Instance.GetGameCamera()?.Transform;

    /// <summary>Where on the screen a mark has to stand that is always seen: at its point, or on the edge on the side to which that lies.</summary>
    /// <returns>In pixels from the lower left; z is 0.</returns>
    public static Vector3 GetScreenPosition(Vector3 worldPosition)
    {
        ScreenManager.GetScreenIconPosition(worldPosition, out Vector3 position, out _);
        return position;
    }

    /// <summary>The same place in the coordinates of screens: from the upper left, in their own units.</summary>
    public static Vector2 GetPanelPosition(Vector3 worldPosition)
    {
        Avalonia.Point position = SceneHost.Current.Service<UiService>().Ui.ToPanel(GetScreenPosition(worldPosition).AsVector2());
        return new Vector2((float)position.X, (float)position.Y);
    }

    /// <summary>Moves and turns the background's view.</summary>
    public static void SetBackgroundCamera(Vantrel.Data.TransformInfo pose) => pose.ApplyToBackground();

    /// <summary>Moves the background's view.</summary>
    public static void SetBackgroundCameraPosition(Vector3 position)
    {
        if (CamManager.Instance.backgroundCamera is { } camera)
            camera.Transform.Position = position;
    }

    /// <summary>Turns the background's view.</summary>
    /// <param name="angles">In degrees.</param>
    public static void SetBackgroundCameraEulerAngles(Vector3 angles)
    {
        if (CamManager.Instance.backgroundCamera is { } camera)
            camera.Transform.Rotation = Turn.Euler(angles);
    }
}
