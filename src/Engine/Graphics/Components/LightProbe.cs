namespace Vantrel.Engine;

/// <summary>
/// Ambient light that differs by direction: second-order spherical harmonics (Ramamoorthi and Hanrahan), stored as a polynomial of the
/// surface's normal.
/// </summary>
public struct LightProbe
{
    // Three bands of spherical harmonics reproduce a light from one direction as 1/4 + c/2 + 5/32 (3 c² - 1), with c the cosine between normal
    // and light. The fields are sums over all lights.
    private const float Even = 0.25f - 5 / 32f, Slope = 0.5f, Bend = 15 / 32f;

    private Vector3 _even, _x, _y, _z;
    private Vector3 _xx, _yy, _zz, _xy, _yz, _zx;

    /// <summary>Adds light from a direction. Lights that surround the probe evenly and add up to 4 give every surface a light of 1.</summary>
    /// <param name="direction">Towards the light, of length 1.</param>
    public void Add(Vector3 direction, Vector3 light)
    {
        _even += light * Even;
        (_x, _y, _z) = (_x + light * (Slope * direction.X), _y + light * (Slope * direction.Y), _z + light * (Slope * direction.Z));

        Vector3 bend = light * Bend;
        (_xx, _yy, _zz) = (_xx + bend * (direction.X * direction.X), _yy + bend * (direction.Y * direction.Y), _zz + bend * (direction.Z * direction.Z));
        bend *= 2;
        (_xy, _yz, _zx) = (_xy + bend * (direction.X * direction.Y), _yz + bend * (direction.Y * direction.Z), _zx + bend * (direction.Z * direction.X));
    }

    /// <summary>Creates a probe with one colour from above, which gradually changes into the one from below.</summary>
    public static LightProbe Between(Vector3 below, Vector3 above) => new() { _even = (below + above) / 2, _y = (above - below) / 2 };

    /// <summary>Creates a probe from three colours, for surfaces that face down, sideways and up.</summary>
    public static LightProbe Between(Vector3 below, Vector3 aside, Vector3 above) => new() { _even = aside, _y = (above - below) / 2, _yy = (above + below) / 2 - aside };

    /// <summary>The light on a surface that faces this way.</summary>
    public readonly Vector3 At(Vector3 normal) => _even + _x * normal.X + _y * normal.Y + _z * normal.Z
        + _xx * (normal.X * normal.X) + _yy * (normal.Y * normal.Y) + _zz * (normal.Z * normal.Z)
        + _xy * (normal.X * normal.Y) + _yz * (normal.Y * normal.Z) + _zx * (normal.Z * normal.X);

    /// <summary>
    /// The coefficients in the order in which shaders take them: even, x, y, z, xx, yy, xy, yz, zx. A normal has length 1, so zz follows
    /// from the other squares.
    /// </summary>
    internal readonly void CopyTo(Span<Vector4> into)
    {
        ReadOnlySpan<Vector3> factors = [_even + _zz, _x, _y, _z, _xx - _zz, _yy - _zz, _xy, _yz, _zx];
        for (int i = 0; i < factors.Length; i++)
            into[i] = new Vector4(factors[i], 0);
    }
}
