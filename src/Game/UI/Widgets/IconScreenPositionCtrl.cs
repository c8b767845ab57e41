using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Keeps an element of a canvas screen on a point of the scene.</summary>
[FrameOrder(AfterCameras)]
public sealed class IconScreenPositionCtrl : SceneComponent
{
    private const int AfterCameras = 1000;

    /// <summary>Square of the smallest movement that is shown, which is half a pixel.</summary>
    private const float PositionEpsilonSqr = 0.25f;

    private static readonly Vector3 OffScreenPosition = new(CanvasMark.Parked, 0);

    /// <summary>If null, the component chooses a camera on its first frame.</summary>
    public Camera? targetCamera;
    public Vector3 worldPos;

    private Vector3? _appliedPos;

    /// <summary>The element to move. Its parent must fill the screen.</summary>
    public Control? Icon { get; set; }

    protected override void OnFirstFrame()
    {
        targetCamera ??= CamManager.IsValid ? CamManager.Instance.GetGameCamera() : FirstCamera();

        static Camera? FirstCamera() => Scene.Collect<Camera>().FirstOrDefault();
    }

    protected override void OnLateFrame(float dt)
    {
        if (Icon is null || !targetCamera.Exists())
            return;

        Vector3 seen = targetCamera.WorldToScreen(worldPos);
        if (seen.Z <= 0)
            seen = OffScreenPosition;
        if (_appliedPos is { } applied && Vector3.DistanceSquared(seen, applied) <= PositionEpsilonSqr)
            return;

        _appliedPos = seen;
        CanvasMark.Place(Icon, new Vector2(seen.X, seen.Y));
    }
}
