namespace Vantrel.Engine;

/// <summary>Generates mip levels for images that come without, such as those of players.</summary>
public static class MipChain
{
    /// <summary>A copy of the texture with all levels down to one pixel. The format must have four channels of 8 bits.</summary>
    public static Texture WithMips(this Texture picture, TextureWrap wrap)
    {
        TextureInfo info = picture.Info with { MipCount = 1 + int.Log2(Math.Max(picture.Width, picture.Height)), Filter = TextureFilter.Mipmaps, Wrap = wrap };
        byte[][] levels = new byte[info.MipCount][];
        levels[0] = picture.Levels[0];
        for (int level = 1; level < levels.Length; level++)
            levels[level] = Halve(levels[level - 1], info.SizeOf(level - 1), info.SizeOf(level));
        return new Texture(info, levels) { Name = picture.Name, FromBundle = picture.FromBundle, KeepsPixels = picture.KeepsPixels };
    }

    private static byte[] Halve(byte[] pixels, Int2 from, Int2 to)
    {
        byte[] half = new byte[to.X * to.Y * 4];
        for (int y = 0; y < to.Y; y++)
        {
            int low = Math.Min(2 * y, from.Y - 1) * from.X * 4, high = Math.Min(2 * y + 1, from.Y - 1) * from.X * 4;
            for (int x = 0; x < to.X; x++)
            {
                int left = Math.Min(2 * x, from.X - 1) * 4, right = Math.Min(2 * x + 1, from.X - 1) * 4;
                for (int c = 0; c < 4; c++)
                    half[(y * to.X + x) * 4 + c] = (byte)((pixels[low + left + c] + pixels[low + right + c] + pixels[high + left + c] + pixels[high + right + c] + 2) / 4);
            }
        }

        return half;
    }
}
