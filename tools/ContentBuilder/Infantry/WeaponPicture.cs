/*
 * Renders a weapon mesh to a PNG on the CPU with a depth buffer. Draw turns the mesh into view
 * space, fits it to the picture, fills an array of samples finer than the pixels with the backdrop
 * from Table, and hands each triangle to Fill. Fill overwrites the samples where the triangle is
 * nearest, so triangles can come in any order. Draw then averages the samples of each pixel and
 * encodes the result.
 */
namespace Vantrel.ContentBuilder;

/// <summary>The picture of a weapon on its card: from the side, as if it lay on a table.</summary>
public static class WeaponPicture
{
    private const int Width = 512, Height = 288, Finer = 2;

    private static readonly Quaternion View = Turn.Euler(-9, 0, 0) * Turn.Euler(0, 98, 0);
    /// <summary>
    /// The viewer looks along +Z, so -UnitZ points to the eye and a smaller Z is nearer.
    /// </summary>
    private static readonly Vector3 ToLamp = Vector3.Normalize(new Vector3(-0.3f, 0.75f, -0.6f)), Halfway = Vector3.Normalize(ToLamp - Vector3.UnitZ);

    /// <summary>
    /// The mesh must have normals and colours as well as positions.
    /// </summary>
    public static byte[] Draw(Mesh mesh)
    {
        Vector3[] places = [.. mesh.Positions.Select(place => Vector3.Transform(place, View))];
        Vector3 least = places.Aggregate(Vector3.Min), most = places.Aggregate(Vector3.Max);
        // The tighter side decides: a weapon 1 wide and 0.25 high gets min(476, 760) * 2 = 952
        // samples per unit. The margin also keeps Fill's indices inside the array, as it does no
        // clipping.
        float scale = Finer * Min(0.93f * Width / (most.X - least.X), 0.66f * Height / (most.Y - least.Y));
        // Y is negated because rows count downwards.
        places = [.. places.Select(place => (place - (least + most) / 2) * new Vector3(scale, -scale, 1) + new Vector3(Width, Height, 0) * Finer / 2)];

        // The colour of each sample, and in W its depth.
        Vector4[] samples = [.. Enumerable.Range(0, Width * Height * Finer * Finer).Select(i => new Vector4(Table(i % (Width * Finer), i / (Width * Finer)), float.MaxValue))];
        Vector3[] normals = [.. mesh.Normals!.Select(normal => Vector3.Transform(normal, View))];
        // A triangle takes the colour of its first corner, while its normals are blended.
        foreach (int[] corners in mesh.Indices.Chunk(3))
            Fill(samples, [.. corners.Select(corner => places[corner])], [.. corners.Select(corner => normals[corner])], ((Vector4)mesh.Colors![corners[0]]).AsVector3());

        byte[] pixels = new byte[Width * Height * 4];
        for (int i = 0; i < Width * Height; i++)
        {
            // Pixel 513 is row 1, column 1, so its block starts at sample 2 * 1024 + 2 = 2050.
            int first = i / Width * Finer * Width * Finer + i % Width * Finer;
            Vector3 light = Enumerable.Range(0, Finer * Finer).Select(s => samples[first + s / Finer * Width * Finer + s % Finer].AsVector3())
                .Aggregate(Vector3.Add) / (Finer * Finer);
            // Light can exceed 1 and would overflow the byte without Min. Gamma comes after
            // averaging, which needs linear light.
            for (int channel = 0; channel < 4; channel++)
                pixels[i * 4 + channel] = (byte)(channel == 3 ? 255 : 255 * Pow(Min(light[channel], 1), 1 / 2.2f));
        }

        return PreviewRayTracer.ToPng(pixels, Width, Height);
    }

    private static Vector3 Table(int x, int y) =>
        new Vector3(0.36f, 0.37f, 0.33f) * (1 - 0.62f * Noise.SmoothStep(0.1f, 0.75f, float.Hypot((float)x / (Width * Finer) - 0.5f, (float)y / (Height * Finer) - 0.5f)));

    private static void Fill(Vector4[] samples, Vector3[] at, Vector3[] normals, Vector3 colour)
    {
        // Dividing by the signed area makes the weights positive inside for either winding, so
        // both faces are drawn. A triangle of zero area is skipped.
        float whole = Area(at[0], at[1], at[2]);
        Vector3 least = at.Aggregate(Vector3.Min), most = at.Aggregate(Vector3.Max);
        for (int y = (int)least.Y; y <= most.Y && whole != 0; y++)
        {
            for (int x = (int)least.X; x <= most.X; x++)
            {
                var here = new Vector3(x, y, 0);
                float a = Area(here, at[1], at[2]) / whole, b = Area(at[0], here, at[2]) / whole, c = 1 - a - b, depth = a * at[0].Z + b * at[1].Z + c * at[2].Z;
                if (a < 0 || b < 0 || c < 0 || depth > samples[y * Width * Finer + x].W)
                    continue;

                Vector3 normal = Vector3.Normalize(a * normals[0] + b * normals[1] + c * normals[2]);
                float lit = 0.25f + 1.15f * Max(0, Vector3.Dot(normal, ToLamp)), gloss = 0.16f * Pow(Max(0, Vector3.Dot(normal, Halfway)), 40);
                // The noise changes slowly along X and fast along Y, which gives lengthwise
                // streaks. Gloss is added untinted.
                samples[y * Width * Finer + x] = new Vector4(colour * lit * (0.82f + 0.36f * Noise.Fbm(new Vector3(x / 70f, y / 4f, 0), 2)) + new Vector3(gloss), depth);
            }
        }

        static float Area(Vector3 a, Vector3 b, Vector3 c) => Vector3.Cross(b - a, c - a).Z;
    }
}
