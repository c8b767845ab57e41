using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// The view of one frame, for marks that stand over places in the world. Places on the screen come in the coordinates of the
/// layer that the marks stand in.
/// </summary>
public struct WorldUIProjector
{
    private UiHost _panel;
    private Vector2 _layerOrigin;

    public Camera Camera { get; private set; }
    public Vector3 CameraPosition { get; private set; }

    /// <summary>In pixels.</summary>
    public float ScreenWidth { get; private set; }
    public float ScreenHeight { get; private set; }

    /// <summary>Takes the view that the player has now. False without one, or if the layer is not on the screen.</summary>
    public static bool TryBegin(Control? layer, out WorldUIProjector projector) => TryBegin(layer, CamManager.Instance.GetGameCamera(), out projector);

    public static bool TryBegin(Control? layer, Camera? camera, out WorldUIProjector projector)
    {
        projector = default;
        if (layer is null || !camera.Exists() || UiHost.Of(layer) is not { } panel || layer.TranslatePoint(default, panel.Root) is not { } corner)
            return false;

        Vector2 size = panel.ToScreen(new Point(panel.Root.ClientSize.Width, 0));
        projector = new WorldUIProjector
        {
            Camera = camera,
            CameraPosition = camera.Transform.Position,
            ScreenWidth = size.X,
            ScreenHeight = size.Y,
            _panel = panel,
            _layerOrigin = new Vector2((float)corner.X, (float)corner.Y)
        };
        return true;
    }

    /// <summary>Where a point of the world is seen. False if it lies behind the camera, or beyond the screen's edges by more than a margin.</summary>
    /// <param name="point">In the world.</param>
    /// <param name="margin">In pixels.</param>
    /// <param name="position">In the layer.</param>
    public readonly bool TryProject(Vector3 point, float margin, out Vector2 position) => TryProject(point, margin, out position, out _);

    /// <inheritdoc cref="TryProject(Vector3, float, out Vector2)"/>
    /// <param name="screen">The same place in pixels from the lower left.</param>
    public readonly bool TryProject(Vector3 point, float margin, out Vector2 position, out Vector2 screen)
    {
        Vector3 seen = Camera.WorldToScreen(point);
        if (seen.Z <= 0 || seen.X < -margin || seen.Y < -margin || seen.X > ScreenWidth + margin || seen.Y > ScreenHeight + margin)
        {
            position = screen = default;
            return false;
        }

        screen = new Vector2(seen.X, seen.Y);
        position = ToPanel(screen);
        return true;
    }

    /// <summary>From pixels counted from the lower left to the layer.</summary>
    public readonly Vector2 ToPanel(Vector2 screen)
    {
        Point point = _panel.ToPanel(screen);
        return new Vector2((float)point.X, (float)point.Y) - _layerOrigin;
    }

    /// <summary>
    /// Where a mark has to stand that is always seen: at its point, or on the edge on the side to which the point lies.
    /// What lies behind the player is never shown in the middle.
    /// </summary>
    /// <param name="point">In the world.</param>
    /// <param name="gap">How far the edge lies inside the screen, in pixels.</param>
    /// <param name="screenPosition">In the layer.</param>
    /// <param name="position">The edge, if it is on one.</param>
    public readonly void ProjectClamped(Vector3 point, float gap, out Vector2 screenPosition, out EIconPosition position) =>
        screenPosition = ToPanel(ScreenManager.ClampToScreenEdge(Camera, new Vector2(ScreenWidth, ScreenHeight), point, gap, out position));
}
