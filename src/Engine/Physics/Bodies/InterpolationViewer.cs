namespace Vantrel.Engine;

/// <summary>A camera, as far as it matters for which bodies move smoothly between two steps. Through a scope it sees far.</summary>
internal readonly struct InterpolationViewer
{
    /// <summary>Metres around the camera in which everything counts as seen: it may turn there at any moment, and hears what is near.</summary>
    private const float Near = 60;

    /// <summary>The same beside the picture: shadows fall into it.</summary>
    private const float Beside = 30;

    private readonly Vector3 _position, _forward;

    /// <summary>The cosine of the angle between the middle of the picture and its corners.</summary>
    private readonly float _corner;

    /// <summary>As high as something of one metre is at a distance of one metre. Without perspective it is as high far away: what moves there always shows.</summary>
    private readonly float _pixels;

    public InterpolationViewer(Camera camera)
    {
        ref readonly CameraView view = ref camera.View;
        var corner = new Vector2(1 / view.Projection.M11, 1 / view.Projection.M22);
        (_position, _forward) = (view.Position, view.Forward);
        _corner = 1 / MathF.Sqrt(1 + corner.LengthSquared());
        _pixels = view.IsOrthographic ? float.PositiveInfinity : view.Magnification * view.Size.Y;
    }

    /// <summary>Whether it shows when something jumps by so many metres: it stands in the picture, and that is a pixel there.</summary>
    public bool CanSeeMotion(Vector3 point, float motion)
    {
        Vector3 sight = point - _position;
        float distance = sight.Length();
        return distance < Near || motion * _pixels > distance && Vector3.Dot(sight, _forward) > distance * _corner - Beside;
    }
}
