namespace Vantrel.ContentBuilder;

/// <summary>Turns pictures into the textures that graphics cards read, with all their mipmaps.</summary>
public static class TexturePacker
{
    /// <summary>Colours as people see them; the values are linear light.</summary>
    public static Texture Colour(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) =>
        Pack(name, [picture], wrap, PixelFormat.Bc7Srgb, Bc7.Pack, value => new Vector4(ToSrgb(value.X), ToSrgb(value.Y), ToSrgb(value.Z), value.W));

    /// <summary>Four independent numbers.</summary>
    public static Texture Mask(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) => Masks(name, [picture], wrap);

    /// <summary>Directions of a surface; red and green are enough, the third follows from them.</summary>
    public static Texture Normals(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) => Normals(name, [picture], wrap);

    /// <summary>A texture with a slice for each picture.</summary>
    public static Texture Masks(string name, IReadOnlyList<Picture> slices, TextureWrap wrap) =>
        Pack(name, slices, wrap, PixelFormat.Bc7, Bc7.Pack, value => value);

    /// <inheritdoc cref="Masks"/>
    public static Texture Normals(string name, IReadOnlyList<Picture> slices, TextureWrap wrap) =>
        Pack(name, slices, wrap, PixelFormat.Bc5, Bc5.Pack, value => value);

    /// <summary>Unpacked, for textures that the game rewrites in part.</summary>
    public static Texture Plain(string name, Picture picture, PixelFormat format, TextureWrap wrap = TextureWrap.Clamp)
    {
        int channels = format == PixelFormat.Rg8 ? 2 : 4;
        return Pack(name, [picture], wrap, format, (pixels, _, _) =>
        {
            byte[] bytes = new byte[pixels.Length * channels];
            for (int i = 0; i < bytes.Length; i++)
                bytes[i] = (byte)Round(pixels[i / channels][i % channels]);
            return bytes;
        }, value => value);
    }

    /// <summary>How <see cref="Normals(string, Picture, TextureWrap)"/> stores a slope.</summary>
    public static Vector4 NormalFrom(Vector2 slope)
    {
        Vector3 normal = Vector3.Normalize(new Vector3(slope, 1));
        return new Vector4(normal * 0.5f + new Vector3(0.5f), 1);
    }

    private static Texture Pack(
        string name, IReadOnlyList<Picture> slices, TextureWrap wrap, PixelFormat format,
        Func<Vector4[], int, int, byte[]> pack, Func<Vector4, Vector4> encode)
    {
        // A level holds all slices one after the other.
        IReadOnlyList<Picture>[] mipmaps = [.. slices.Select(slice => slice.Mipmaps())];
        byte[][] levels = [.. Enumerable.Range(0, mipmaps[0].Count)
            .Select(level => mipmaps.SelectMany(slice => pack(Encoded(slice[level], encode), slice[level].Width, slice[level].Height)).ToArray())];
        var info = new TextureInfo(slices[0].Width, slices[0].Height, format)
        {
            Shape = slices.Count > 1 ? TextureShape.Array : TextureShape.Flat,
            Layers = slices.Count,
            MipCount = levels.Length,
            Filter = TextureFilter.Mipmaps,
            Wrap = wrap
        };
        return new Texture(info, levels) { Name = name };
    }

    /// <returns>Values from 0 to 255.</returns>
    private static Vector4[] Encoded(Picture picture, Func<Vector4, Vector4> encode)
    {
        var pixels = new Vector4[picture.Width * picture.Height];
        Parallel.For(0, picture.Height, y =>
        {
            for (int x = 0; x < picture.Width; x++)
                pixels[y * picture.Width + x] = Vector4.Clamp(encode(picture[x, y]), Vector4.Zero, Vector4.One) * 255;
        });
        return pixels;
    }

    private static float ToSrgb(float linear) => linear <= 0.0031308f ? linear * 12.92f : 1.055f * Pow(linear, 1 / 2.4f) - 0.055f;
}
