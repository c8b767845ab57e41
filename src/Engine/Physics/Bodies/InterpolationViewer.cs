namespace Vantrel.Engine;

/// <summary>
/// View of one camera, for deciding which bodies need interpolation between two steps. Its zoom counts: a scope shows small motions far
/// away.
/// </summary>
internal readonly struct InterpolationViewer
{
    /// <summary>Radius in metres in which everything counts as seen: the camera may turn at any moment, and the player hears what is near.</summary>
    private const float Near = 60;

    /// <summary>Margin in metres around the picture: shadows from there still fall into it.</summary>
    private const float Beside = 30;

    private readonly Vector3 _position, _forward;

    /// <summary>The cosine of the angle between the middle of a perspective picture and its corners.</summary>
    private readonly float _corner;

    /// <summary>
    /// Height in pixels of one metre at a distance of one metre. Infinite for orthographic cameras, which see motion at any distance.
    /// </summary>
    private readonly float _pixels;

    public InterpolationViewer(Camera camera)
    {
        ref readonly CameraView view = ref camera.View;
        var corner = new Vector2(1 / view.Projection.M11, 1 / view.Projection.M22);
        (_position, _forward) = (view.Position, view.Forward);
        _corner = 1 / MathF.Sqrt(1 + corner.LengthSquared());
        _pixels = view.IsOrthographic ? float.PositiveInfinity : view.Magnification * view.Size.Y;
    }

    /// <summary>
    /// Whether the camera would show a jump of this many metres: the point is near, or it is in or beside the picture and the jump covers at
    /// least a pixel.
    /// </summary>
    public bool CanSeeMotion(Vector3 point, float motion)
    {
        Vector3 sight = point - _position;
        float distance = sight.Length();
        return distance < Near || motion * _pixels > distance && Vector3.Dot(sight, _forward) > distance * _corner - Beside;
    }
}
