namespace Vantrel.Engine;

/// <summary>
/// Precomputed noise for shaders. Computing one value takes a GPU about as long as reading four, and surfaces need several for every pixel.
/// </summary>
internal static class NoiseTextures
{
    /// <summary>Period of the noise in cells.</summary>
    private const int Cells = 256;

    // The shade of drifting clouds: large patches, frayed by smaller ones. The last two numbers are the cells along the texture's side: whole
    // numbers, so that it repeats without a seam.
    private const int ShadeSize = 512, Patches = 30, Frays = 93;

    private static readonly Texture Noise = Make("noise", Cells, static (x, y) => Hash(Around(x, Cells), Around(y, Cells)));
    private static readonly Texture CloudShade = MakeCloudShade();

    /// <summary>Makes the textures available to all shaders.</summary>
    public static void Publish()
    {
        ShaderGlobals.SetTexture(ShaderProperty.Id("_Noise"), Noise);
        ShaderGlobals.SetTexture(ShaderProperty.Id("_DriftingShade"), CloudShade);
    }

    private static Texture MakeCloudShade()
    {
        float[] patches = Lattice(Patches), frays = Lattice(Frays);
        return Make("shade of clouds", ShadeSize, (x, y) =>
        {
            float cover = 0.7f * Between(patches, Patches, x, y) + 0.3f * Between(frays, Frays, x, y);
            float fraction = Math.Clamp((cover - 0.62f) / 0.14f, 0, 1);
            return fraction * fraction * (3 - 2 * fraction);
        });
    }

    private static float[] Lattice(int cells)
    {
        var lattice = new float[cells * cells];
        for (int i = 0; i < lattice.Length; i++)
            lattice[i] = Hash(Around(i % cells, cells), Around(i / cells, cells));
        return lattice;
    }

    /// <summary>Value noise at a texel of the shade.</summary>
    private static float Between(float[] lattice, int cells, int x, int y)
    {
        (int left, float across) = CellOf(x);
        (int below, float up) = CellOf(y);
        int right = (left + 1) % cells, above = (below + 1) % cells * cells;
        below *= cells;
        return float.Lerp(float.Lerp(lattice[below + left], lattice[below + right], across), float.Lerp(lattice[above + left], lattice[above + right], across), up);

        (int, float) CellOf(int texel)
        {
            float place = (texel + 0.5f) * cells / ShadeSize, fraction = place - MathF.Floor(place);
            return ((int)place, fraction * fraction * (3 - 2 * fraction));
        }
    }

    /// <summary>
    /// Gives the cells of the second half negative numbers, the last one -1, so that the textures hold the cells around the origin.
    /// </summary>
    private static int Around(int cell, int cells) => cell < (cells + 1) / 2 ? cell : cell - cells;

    /// <summary>The same function as "hash" in noise.glsl.</summary>
    private static float Hash(float x, float y)
    {
        float a = Fraction(x * 0.1031f), b = Fraction(y * 0.1031f);
        float more = a * (b + 33.33f) + b * (a + 33.33f) + a * (a + 33.33f);
        return Fraction((a + b + 2 * more) * (a + more));

        static float Fraction(float value) => value - MathF.Floor(value);
    }

    private static Texture Make(string name, int size, Func<int, int, float> valueAt)
    {
        var pixels = new byte[size * size];
        for (int i = 0; i < pixels.Length; i++)
            pixels[i] = (byte)MathF.Round(valueAt(i % size, i / size) * 255);
        return new Texture(new TextureInfo(size, size, PixelFormat.R8), [pixels]) { Name = name, FromBundle = true, KeepsPixels = true };
    }
}
