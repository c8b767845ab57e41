namespace Vantrel.ContentBuilder;

/// <summary>Turns pictures into the textures that graphics cards read, with all their mipmaps.</summary>
public static class TexturePacker
{
    /// <summary>Colours as people see them; the values are linear light.</summary>
    public static Texture Colour(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) =>
        Pack(name, picture, wrap, PixelFormat.Bc7Srgb, Bc7.Pack, value => new Vector4(ToSrgb(value.X), ToSrgb(value.Y), ToSrgb(value.Z), value.W));

    /// <summary>Four independent numbers.</summary>
    public static Texture Mask(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) =>
        Pack(name, picture, wrap, PixelFormat.Bc7, Bc7.Pack, value => value);

    /// <summary>Directions of a surface; red and green are enough, the third follows from them.</summary>
    public static Texture Normals(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) =>
        Pack(name, picture, wrap, PixelFormat.Bc5, Bc5.Pack, value => value);

    /// <summary>How <see cref="Normals"/> stores a slope.</summary>
    public static Vector4 NormalFrom(Vector2 slope)
    {
        Vector3 normal = Vector3.Normalize(new Vector3(slope, 1));
        return new Vector4(normal * 0.5f + new Vector3(0.5f), 1);
    }

    private static Texture Pack(
        string name, Picture picture, TextureWrap wrap, PixelFormat format, Func<Vector4[], int, int, byte[]> pack, Func<Vector4, Vector4> encode)
    {
        IReadOnlyList<Picture> mipmaps = picture.Mipmaps();
        byte[][] levels = mipmaps.Select(level =>
        {
            var pixels = new Vector4[level.Width * level.Height];
            Parallel.For(0, level.Height, y =>
            {
                for (int x = 0; x < level.Width; x++)
                    pixels[y * level.Width + x] = Vector4.Clamp(encode(level[x, y]), Vector4.Zero, Vector4.One) * 255;
            });
            return pack(pixels, level.Width, level.Height);
        }).ToArray();

        var info = new TextureInfo(picture.Width, picture.Height, format) { MipCount = levels.Length, Filter = TextureFilter.Mipmaps, Wrap = wrap };
        return new Texture(info, levels) { Name = name };
    }

    private static float ToSrgb(float linear) => linear <= 0.0031308f ? linear * 12.92f : 1.055f * Pow(linear, 1 / 2.4f) - 0.055f;
}
