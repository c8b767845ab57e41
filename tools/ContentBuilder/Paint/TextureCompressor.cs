namespace Vantrel.ContentBuilder;

/// <summary>Turns images into textures for the GPU, most of them compressed, with all their mipmaps.</summary>
public static class TextureCompressor
{
    /// <summary>Colours in linear light, stored as sRGB.</summary>
    public static Texture Colour(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) =>
        Compress(name, [picture], wrap, PixelFormat.Bc7Srgb, Bc7.Compress, value => new Vector4(Color.FromLinear(value.AsVector3()).Rgb, value.W));

    /// <summary>A texture with four independent channels.</summary>
    public static Texture Mask(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) => Masks(name, [picture], wrap);

    /// <summary>Normal map. Stores X and Y; the shader reconstructs Z.</summary>
    public static Texture Normals(string name, Picture picture, TextureWrap wrap = TextureWrap.Clamp) => Normals(name, [picture], wrap);

    /// <summary>A texture with a slice for each picture.</summary>
    public static Texture Masks(string name, IReadOnlyList<Picture> slices, TextureWrap wrap) =>
        Compress(name, slices, wrap, PixelFormat.Bc7, Bc7.Compress, value => value);

    /// <inheritdoc cref="Masks"/>
    public static Texture Normals(string name, IReadOnlyList<Picture> slices, TextureWrap wrap) =>
        Compress(name, slices, wrap, PixelFormat.Bc5, Bc5.Compress, value => value);

    /// <summary>Uncompressed. Textures that the game rewrites in part need this.</summary>
    public static Texture Plain(string name, Picture picture, PixelFormat format, TextureWrap wrap = TextureWrap.Clamp)
    {
        int channels = format == PixelFormat.Rg8 ? 2 : 4;
        return Compress(name, [picture], wrap, format, (pixelAt, width, height) =>
        {
            byte[] bytes = new byte[width * height * channels];
            for (int i = 0; i < width * height; i++)
            {
                Vector4 pixel = pixelAt(i % width, i / width);
                for (int channel = 0; channel < channels; channel++)
                    bytes[i * channels + channel] = (byte)Round(pixel[channel]);
            }

            return bytes;
        }, value => value);
    }

    /// <summary>Encodes a slope for <see cref="Normals(string, Picture, TextureWrap)"/>.</summary>
    public static Vector4 NormalFrom(Vector2 slope)
    {
        Vector3 normal = Vector3.Normalize(new Vector3(slope, 1));
        return new Vector4(normal * 0.5f + new Vector3(0.5f), 1);
    }

    /// <param name="pack">Reads values from 0 to 255. They are computed on demand: a copy of a map's colours takes hundreds of megabytes.</param>
    private static Texture Compress(
        string name, IReadOnlyList<Picture> slices, TextureWrap wrap, PixelFormat format,
        Func<Func<int, int, Vector4>, int, int, byte[]> pack, Func<Vector4, Vector4> encode)
    {
        // A mipmap holds all slices one after the other.
        IReadOnlyList<Picture>[] mipmaps = [.. slices.Select(slice => slice.Mipmaps())];
        byte[][] levels = [.. Enumerable.Range(0, mipmaps[0].Count).Select(level => mipmaps.SelectMany(slice => Packed(slice[level])).ToArray())];
        var info = new TextureInfo(slices[0].Width, slices[0].Height, format)
        {
            Shape = slices.Count > 1 ? TextureShape.Array : TextureShape.Flat,
            Layers = slices.Count,
            MipCount = levels.Length,
            Filter = TextureFilter.Mipmaps,
            Wrap = wrap
        };
        return new Texture(info, levels) { Name = name };

        byte[] Packed(Picture picture) => pack((x, y) => Vector4.Clamp(encode(picture[x, y]), Vector4.Zero, Vector4.One) * 255, picture.Width, picture.Height);
    }
}
