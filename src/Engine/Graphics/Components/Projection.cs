namespace Vantrel.Engine;

/// <summary>
/// Projections as the whole renderer expects them: looking along Z, depth 1 at the near plane and smaller with distance.
/// That spreads the precision evenly, from a mirror at the turret to a ship on the horizon.
/// </summary>
public static class Projection
{
    /// <param name="fieldOfView">From the lower to the upper edge, in degrees.</param>
    /// <param name="aspect">Width divided by height.</param>
    /// <param name="near">Nothing nearer is seen. There is no far end.</param>
    public static Matrix4x4 Perspective(float fieldOfView, float aspect, float near)
    {
        float scale = 1 / MathF.Tan(fieldOfView * 0.5f * Turn.ToRadians);
        return new Matrix4x4(
            scale / aspect, 0, 0, 0,
            0, scale, 0, 0,
            0, 0, 0, 1,
            0, 0, near, 0);
    }

    /// <param name="halfHeight">Half of what is seen from the lower to the upper edge, in metres.</param>
    public static Matrix4x4 Ortho(float halfHeight, float aspect, float near, float far) => new(
        1 / (halfHeight * aspect), 0, 0, 0,
        0, 1 / halfHeight, 0, 0,
        0, 0, -1 / (far - near), 0,
        0, 0, far / (far - near), 1);
}
