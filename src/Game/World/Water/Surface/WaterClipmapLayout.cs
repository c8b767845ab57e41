namespace Vantrel.Core;

/// <summary>
/// Geometry clipmap of the sea (Losasso and Hoppe, 2004): a fine square around the camera, and square rings around it,
/// each twice as coarse as the one before.
/// </summary>
/// <param name="ringCells">Number of cells along the outer edge of each ring.</param>
public readonly record struct WaterClipmapLayout(float baseSpacing, int ringCount, int ringCells)
{
    /// <summary>Minimum number of cells per wavelength: a grid shows no shorter waves.</summary>
    public const float MinCellsPerWavelength = 1.5f;

    public float Radius => OuterRadius(ringCount - 1);

    public float Spacing(int ring) => MathF.ScaleB(baseSpacing, ring);
    public float OuterRadius(int ring) => ringCells * 0.5f * Spacing(ring);
    public float InnerRadius(int ring) => ring == 0 ? 0 : OuterRadius(ring - 1);

    /// <summary>Position across a ring: 0 at its inner edge, 1 at its outer one.</summary>
    public float ShareAcross(int ring, Vector2 local) =>
        Math.Clamp((ChebyshevDistance(local) - InnerRadius(ring)) / MathF.Max(OuterRadius(ring) - InnerRadius(ring), 0.001f), 0, 1);

    /// <summary>The weight of a wave on a grid of this spacing.</summary>
    public static float WaveWeight(float wavelength, float spacingEff) => WaterGerstner.Smooth(wavelength / (MinCellsPerWavelength * spacingEff) - 1);

    public static Vector2 SnapToGrid(Vector2 position, float step) => new Vector2(MathF.Floor(position.X / step), MathF.Floor(position.Y / step)) * step;

    /// <param name="spacingEff">Effective spacing: interpolated across a ring to that of the next, so that no wave ends at an edge.</param>
    /// <param name="fade">Falls to 0 across the last ring.</param>
    public void Attenuation(Vector2 local, out float spacingEff, out float fade)
    {
        if (ringCount <= 0)
        {
            (spacingEff, fade) = (1_000_000, 0);
            return;
        }

        int ring = 0;
        while (ring < ringCount - 1 && OuterRadius(ring) < ChebyshevDistance(local))
            ring++;
        float across = ShareAcross(ring, local);
        (spacingEff, fade) = (Spacing(ring) * (1 + across), ring == ringCount - 1 ? 1 - across : 1);
    }

    private static float ChebyshevDistance(Vector2 local) => MathF.Max(MathF.Abs(local.X), MathF.Abs(local.Y));
}
