using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Where <see cref="WorldUIProjector.ProjectClamped"/> put a point: inside the screen or on one of its edges.</summary>
public enum EIconPosition { Top = 0, Left = 1, Right = 2, Bottom = 3, Center = 4 }

/// <summary>
/// The view of one frame, for marks that stand over places in the world. Places on the screen come in the coordinates of the
/// layer that the marks stand in.
/// </summary>
public struct WorldUIProjector
{
    /// <summary>Nearer than this a point counts as beside the eye, where it has no place in the picture.</summary>
    private const float LeastDepth = 0.001f;

    private UiHost _panel;
    private Vector2 _layerCorner;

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
        if (layer is null || !camera.IsAlive() || UiHost.Of(layer) is not { } panel || layer.TranslatePoint(default, panel.Root) is not { } corner)
            return false;

        Vector2 size = panel.ToScreen(new Point(panel.Root.ClientSize.Width, 0));
        projector = new WorldUIProjector
        {
            Camera = camera,
            CameraPosition = camera.Transform.Position,
            ScreenWidth = size.X,
            ScreenHeight = size.Y,
            _panel = panel,
            _layerCorner = new Vector2((float)corner.X, (float)corner.Y)
        };
        return true;
    }

    /// <summary>Where a point of the world is seen. False if it lies behind the camera, or beyond the screen's edges by more than a margin.</summary>
    /// <param name="point">In the world.</param>
    /// <param name="margin">In pixels.</param>
    /// <param name="place">In the layer.</param>
    public readonly bool TryProject(Vector3 point, float margin, out Vector2 place) => TryProject(point, margin, out place, out _);

    /// <inheritdoc cref="TryProject(Vector3, float, out Vector2)"/>
    /// <param name="screen">The same place in pixels from the lower left.</param>
    public readonly bool TryProject(Vector3 point, float margin, out Vector2 place, out Vector2 screen)
    {
        Vector3 seen = Camera.WorldToScreen(point);
        if (seen.Z <= 0 || seen.X < -margin || seen.Y < -margin || seen.X > ScreenWidth + margin || seen.Y > ScreenHeight + margin)
        {
            place = screen = default;
            return false;
        }

        screen = new Vector2(seen.X, seen.Y);
        place = ToPanel(screen);
        return true;
    }

    /// <summary>From pixels counted from the lower left to the layer.</summary>
    public readonly Vector2 ToPanel(Vector2 screen)
    {
        Point point = _panel.ToPanel(screen);
        return new Vector2((float)point.X, (float)point.Y) - _layerCorner;
    }

    /// <summary>
    /// Where a mark has to stand that is always seen: at its point, or on the edge on the side to which the point lies.
    /// What lies behind the player is never shown in the middle.
    /// </summary>
    /// <param name="point">In the world.</param>
    /// <param name="gap">How far the edge lies inside the screen, in pixels.</param>
    /// <param name="place">In the layer.</param>
    /// <param name="position">The edge, if it is on one.</param>
    public readonly void ProjectClamped(Vector3 point, float gap, out Vector2 place, out EIconPosition position)
    {
        var middle = new Vector2(ScreenWidth / 2, ScreenHeight / 2);
        Vector2 room = middle - new Vector2(gap);
        Vector2 way = WayFromMiddle(point, middle, room, out bool isBehind);
        if (!isBehind && MathF.Abs(way.X) <= room.X && MathF.Abs(way.Y) <= room.Y)
        {
            place = ToPanel(middle + way);
            position = EIconPosition.Center;
            return;
        }

        float toSide = MathF.Abs(way.X) > 1e-6f ? room.X / MathF.Abs(way.X) : float.PositiveInfinity;
        float toTop = MathF.Abs(way.Y) > 1e-6f ? room.Y / MathF.Abs(way.Y) : float.PositiveInfinity;
        place = ToPanel(middle + way * MathF.Min(toSide, toTop));
        position = toTop <= toSide ? way.Y > 0 ? EIconPosition.Top : EIconPosition.Bottom : way.X > 0 ? EIconPosition.Right : EIconPosition.Left;
    }

    /// <summary>The way from the middle of the screen to a point; for one that lies behind, only its direction counts.</summary>
    private readonly Vector2 WayFromMiddle(Vector3 point, Vector2 middle, Vector2 room, out bool isBehind)
    {
        Vector3 seen = Camera.Transform.DirectionToLocal(point - CameraPosition);
        isBehind = seen.Z < LeastDepth;
        if (!isBehind)
        {
            Vector3 screen = Camera.WorldToScreen(point);
            return new Vector2(screen.X, screen.Y) - middle;
        }

        // The mark slides down along the side while the player turns away, and is at the bottom when the point lies straight behind.
        var way = new Vector2(seen.X, seen.Y + seen.Z);
        bool isOnSide = MathF.Abs(way.X) * room.Y > MathF.Abs(way.Y) * room.X;
        return isOnSide ? way : new Vector2(way.X, -MathF.Max(MathF.Abs(way.Y), 1e-3f));
    }
}
