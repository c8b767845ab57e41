namespace Vantrel.ContentBuilder;

/// <summary>State of a cloud at one point.</summary>
/// <param name="Density">0 is clear air.</param>
/// <param name="Heat">From 0 to 1; only seen where there is something that glows.</param>
public readonly record struct Vapour(float Density, float Heat = 0);

/// <summary>
/// Renders volumetric clouds front to back, with light from above and from the viewer's side. Absorption follows the Beer–Lambert law.
/// </summary>
public static class CloudPainter
{
    private const int Layers = 48;

    /// <summary>Optical depth of a cloud of density 1 over the whole volume.</summary>
    private const float Thickness = 22;

    private static readonly Quaternion Slant = Turn.Euler(37, 52, 23);

    /// <param name="at">The cloud in a box from -1 to 1 along each axis; Y runs up, Z away from the viewer.</param>
    public static Vector4[] Paint(int size, Func<Vector3, Vapour> at)
    {
        const float perLayer = Thickness / Layers;
        var pixels = new Vector4[size * size];
        var left = new float[size * size];
        var fromFront = new float[size * size];
        Array.Fill(left, 1);
        Array.Fill(fromFront, 1);

        // Layer by layer, the nearest first.
        for (int layer = 0; layer < Layers; layer++)
        {
            float z = (layer + 0.5f) / Layers * 2 - 1;
            for (int x = 0; x < size; x++)
            {
                float fromAbove = 1;
                for (int y = size - 1; y >= 0; y--)
                {
                    int i = y * size + x;
                    Vector3 place = new((x + 0.5f) / size * 2 - 1, (y + 0.5f) / size * 2 - 1, z);
                    Vapour vapour = at(place);
                    float density = vapour.Density * Noise.SmoothStep(1, 0.82f, Max(Abs(place.X), Abs(place.Y)));
                    if (density <= 0)
                    {
                        // In clear air, scattered light brightens the shadow again.
                        fromAbove = Min(1, fromAbove + 1.2f / size);
                        continue;
                    }

                    float light = 0.12f + 0.55f * fromAbove + 0.33f * fromFront[i];
                    float passing = Exp(-density * perLayer);
                    float share = left[i] * (1 - passing);
                    pixels[i] += new Vector4(light, vapour.Heat, 0, 1) * share;
                    left[i] *= passing;
                    fromFront[i] *= Exp(-density * perLayer * 0.9f);
                    fromAbove *= Exp(-density * Thickness / size * 1.1f);
                }
            }
        }

        for (int i = 0; i < pixels.Length; i++)
        {
            float cover = pixels[i].W;
            pixels[i] = cover > 0.001f ? new Vector4(pixels[i].X / cover, pixels[i].Y / cover, 0, cover) : new Vector4(0.7f, 0, 0, 0);
        }

        return pixels;
    }

    /// <summary>Round bulges with creases between them, from 0 to 1.</summary>
    public static float Billows(Vector3 p, int count)
    {
        float sum = 0, weight = 0.5f, total = 0;
        for (int i = 0; i < count; i++)
        {
            // Each octave is rotated, or all would show the grid of the noise.
            p = Vector3.Transform(p, Slant) * 2.07f + new Vector3(5.2f, 1.3f, 9.7f);
            sum += weight * Abs(Noise.At(p) * 2 - 1);
            total += weight;
            weight *= 0.55f;
        }

        return sum / total;
    }
}
