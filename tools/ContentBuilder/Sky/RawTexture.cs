namespace Vantrel.ContentBuilder;

/// <summary>Uncompressed textures with values from 0 to 1, a byte each, for content in which compression blocks would show.</summary>
public static class RawTexture
{
    public static Texture Flat(string name, in TextureInfo info, Func<int, int, Vector4> valueAt) => Of(name, info, (x, y, _) => valueAt(x, y));

    /// <summary>A flat texture or a volume, in a format with 8 bits a channel. Mipmaps are the means of the larger levels.</summary>
    public static Texture Of(string name, TextureInfo info, Func<int, int, int, Vector4> valueAt)
    {
        (int width, int height, int depth) = (info.Width, info.Height, info.Layers);
        var values = new Vector4[width * height * depth];
        Parallel.For(0, height * depth, row =>
        {
            for (int x = 0; x < info.Width; x++)
                values[row * info.Width + x] = valueAt(x, row % info.Height, row / info.Height);
        });

        var levels = new byte[info.MipCount][];
        for (int level = 0; level < levels.Length; level++)
        {
            if (level > 0)
                values = Halve(values, ref width, ref height, ref depth);
            levels[level] = ToBytes(values, info.Format.UnitBytes());
        }

        return new Texture(info, levels) { Name = name };
    }

    private static Vector4[] Halve(Vector4[] values, ref int width, ref int height, ref int depth)
    {
        (int w, int h, int d) = (Math.Max(width / 2, 1), Math.Max(height / 2, 1), Math.Max(depth / 2, 1));
        var halved = new Vector4[w * h * d];
        float share = (float)halved.Length / values.Length;
        for (int i = 0; i < values.Length; i++)
            halved[(i / (width * height) / 2 * h + i / width % height / 2) * w + i % width / 2] += values[i] * share;
        (width, height, depth) = (w, h, d);
        return halved;
    }

    private static byte[] ToBytes(Vector4[] values, int channels)
    {
        var bytes = new byte[values.Length * channels];
        for (int i = 0; i < bytes.Length; i++)
            bytes[i] = (byte)Round(Math.Clamp(values[i / channels][i % channels], 0, 1) * 255);
        return bytes;
    }
}
