namespace Vantrel.Engine;

/// <summary>
/// Reversed-Z projections, looking along Z: depth is 1 at the near plane and falls with distance, which keeps precision from a mirror at
/// the turret to a ship on the horizon. Perspective has no far plane.
/// </summary>
public static class Projection
{
    /// <param name="fieldOfView">Vertical field of view, in degrees.</param>
    /// <param name="aspect">Width divided by height.</param>
    /// <param name="near">Distance of the near plane.</param>
    public static Matrix4x4 Perspective(float fieldOfView, float aspect, float near)
    {
        float scale = 1 / MathF.Tan(fieldOfView * 0.5f * Turn.ToRadians);
        return new Matrix4x4(
            scale / aspect, 0, 0, 0,
            0, scale, 0, 0,
            0, 0, 0, 1,
            0, 0, near, 0);
    }

    /// <param name="halfHeight">Half the height of the view, in metres.</param>
    public static Matrix4x4 Ortho(float halfHeight, float aspect, float near, float far) => new(
        1 / (halfHeight * aspect), 0, 0, 0,
        0, 1 / halfHeight, 0, 0,
        0, 0, -1 / (far - near), 0,
        0, 0, far / (far - near), 1);
}
