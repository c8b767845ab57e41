using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Projects points of the world to the screen, for the markers of one frame.</summary>
public struct WorldUIProjector
{
    private UiHost _panel;
    private Vector2 _layerOrigin;

    public Camera Camera { get; private set; }
    public Vector3 CameraPosition { get; private set; }

    /// <summary>In pixels.</summary>
    public float ScreenWidth { get; private set; }
    public float ScreenHeight { get; private set; }

    /// <summary>Uses the player's current camera. False if there is none, or if the layer is not on the screen.</summary>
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

    /// <summary>Projects a point. False if it lies behind the camera, or beyond the screen's edges by more than the margin.</summary>
    /// <param name="margin">In pixels.</param>
    /// <param name="position">In the layer.</param>
    public readonly bool TryProject(Vector3 point, float margin, out Vector2 position) => TryProject(point, margin, out position, out _);

    /// <inheritdoc cref="TryProject(Vector3, float, out Vector2)"/>
    /// <param name="screen">The same position in pixels from the lower left.</param>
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

    /// <summary>Converts pixels from the lower left to the layer's coordinates.</summary>
    public readonly Vector2 ToPanel(Vector2 screen)
    {
        Point point = _panel.ToPanel(screen);
        return new Vector2((float)point.X, (float)point.Y) - _layerOrigin;
    }

    /// <summary>Position of a marker at its point, or on an edge. For a point behind the camera, it always lies on an edge.</summary>
    /// <param name="gap">Distance of that edge from the screen's own edge, in pixels.</param>
    /// <param name="screenPosition">In the layer.</param>
    /// <param name="position">The edge on which the marker lies, or the centre.</param>
    public readonly void ProjectClamped(Vector3 point, float gap, out Vector2 screenPosition, out EIconPosition position) =>
        screenPosition = ToPanel(ScreenManager.ClampToScreenEdge(Camera, new Vector2(ScreenWidth, ScreenHeight), point, gap, out position));
}
