/*
 * Converts textures to and from the bytes of a DDS file. Write fills a fixed header and appends
 * the pixel data; Read has ReadInfo decode and check that header, compares the size it implies
 * with the bytes at hand, and only then allocates. Both copy in the order that Slices yields, so a
 * change there alters the file layout for both at once. ReadInfo also works alone on the start of
 * a file.
 */
using System.Buffers.Binary;

namespace Vantrel.Engine;

/// <summary>
/// DDS textures, whose data the GPU takes as it is. The bottom row comes first, so other programs show them upside down.
/// </summary>
public static class DdsFile
{
    /// <summary>Length of the header; enough of a file for <see cref="ReadInfo"/>.</summary>
    public const int HeaderLength = 148;

    private const uint Magic = 0x20534444, ModernFormat = 0x30315844;
    private const int MaxSide = 16384, MaxLayers = 2048;

    // WrapAt and NearestAt lie in header fields that the format reserves for the writing program; 0 means the default.
    private const int WrapAt = 32, NearestAt = 36;
    private const int HeightAt = 12, WidthAt = 16, DepthAt = 24, LevelsAt = 28, KindAt = 84, FormatAt = 128, DimensionAt = 132, CubeAt = 136, LayersAt = 140;
    private const int Flat = 3, Volume = 4, Cube = 4;

    /// <summary>
    /// Write searches this table by format and ReadInfo by number, so both columns must stay free
    /// of duplicates. Numbers must be above 0, because ReadInfo takes 0 for "not found".
    /// </summary>
    private static readonly (PixelFormat Format, int Number)[] Formats =
    [
        (PixelFormat.R8, 61), (PixelFormat.Rg8, 49), (PixelFormat.Rgba8, 28), (PixelFormat.Rgba8Srgb, 29),
        (PixelFormat.R16F, 54), (PixelFormat.Rgba16F, 10), (PixelFormat.R32F, 41), (PixelFormat.Rgba32F, 2),
        (PixelFormat.Rg16F, 34), (PixelFormat.Rg32F, 16),
        (PixelFormat.Bc1Srgb, 72), (PixelFormat.Bc3Srgb, 78), (PixelFormat.Bc4, 80), (PixelFormat.Bc5, 83),
        (PixelFormat.Bc6H, 95), (PixelFormat.Bc7, 98), (PixelFormat.Bc7Srgb, 99)
    ];

    public static byte[] Write(Texture texture)
    {
        TextureInfo info = texture.Info;
        // The header announces MipCount levels and Slices walks as many, so a differing array
        // would give a file that contradicts its header, or an index out of range.
        if (texture.Levels.Length != info.MipCount)
            throw new ArgumentException($"The texture '{texture.Name}' has {texture.Levels.Length} levels in memory, not {info.MipCount}.");

        byte[] file = new byte[HeaderLength + texture.Levels.Sum(static level => level.Length)];
        bool isVolume = info.Shape == TextureShape.Volume, isCube = info.Shape == TextureShape.Cube;
        Put(0, Magic);
        Put(4, 124);
        Put(8, 0x000A1007); // flags: the header gives sizes, format, levels, and bytes of the first level
        Put(HeightAt, info.Height);
        Put(WidthAt, info.Width);
        Put(20, texture.Levels[0].Length);
        Put(DepthAt, isVolume ? info.Layers : 0);
        Put(LevelsAt, info.MipCount);
        Put(WrapAt, (int)info.Wrap);
        Put(NearestAt, info.Filter == TextureFilter.Nearest ? 1 : 0);
        Put(76, 32);
        Put(80, 4);
        Put(KindAt, ModernFormat);
        Put(108, 0x00401008); // flags: a texture with mip levels
        Put(112, isCube ? 0xFE00 : isVolume ? 0x200000 : 0);
        // A format that is absent from the table makes First throw, so a new pixel format needs
        // its entry there before it can be written.
        Put(FormatAt, Formats.First(known => known.Format == info.Format).Number);
        Put(DimensionAt, isVolume ? Volume : Flat);
        Put(CubeAt, isCube ? Cube : 0);
        // Only arrays store their count here. A volume puts it in the depth field, and a cube
        // stores 1, since ReadInfo derives its 6 layers from the cube flag.
        Put(LayersAt, info.Shape == TextureShape.Array ? info.Layers : 1);

        int at = HeaderLength;
        foreach ((int level, int slice, int bytes) in Slices(info))
        {
            texture.Levels[level].AsSpan(slice * bytes, bytes).CopyTo(file.AsSpan(at));
            at += bytes;
        }

        return file;

        // Taking a long lets signed and unsigned values share one helper; the cast keeps the low
        // 32 bits.
        void Put(int offset, long value) => BinaryPrimitives.WriteUInt32LittleEndian(file.AsSpan(offset), (uint)value);
    }

    public static Texture Read(ReadOnlySpan<byte> file)
    {
        TextureInfo info = ReadInfo(file);
        // This must come before the allocations below, whose sizes the header chooses. Surplus
        // bytes at the end are accepted.
        if (BytesOf(info) > file.Length - HeaderLength)
            throw new BadDataException($"a texture of {info.Width} x {info.Height} with {info.Layers} layers ends too early");

        byte[][] levels = new byte[info.MipCount][];
        int at = HeaderLength;
        foreach ((int level, int slice, int bytes) in Slices(info))
        {
            // Layers come one after another, so each level is met once per layer: the first visit
            // allocates it whole, later ones fill in their slice.
            levels[level] ??= new byte[info.BytesOf(level)];
            file.Slice(at, bytes).CopyTo(levels[level].AsSpan(slice * bytes));
            at += bytes;
        }

        return new Texture(info, levels) { FromBundle = true };
    }

    /// <summary>Reads size and format of the texture from the first <see cref="HeaderLength"/> bytes.</summary>
    public static TextureInfo ReadInfo(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || BinaryPrimitives.ReadUInt32LittleEndian(file) != Magic)
            throw new BadDataException("it is no DDS texture");
        if (BinaryPrimitives.ReadUInt32LittleEndian(file[KindAt..]) != ModernFormat)
            throw new BadDataException("it is a DDS texture of an old kind. Pack the picture anew");

        int number = Get(file, FormatAt);
        // Without a match, Array.Find returns a default tuple with number 0, which the pattern
        // turns into null.
        PixelFormat? format = Array.Find(Formats, known => known.Number == number) is { Number: > 0 } found ? found.Format : null;
        bool isVolume = Get(file, DimensionAt) == Volume, isCube = Get(file, CubeAt) == Cube;
        // The volume test wins over the cube flag, here and in the choice of shape below.
        int layers = isVolume ? Get(file, DepthAt) : isCube ? 6 : Get(file, LayersAt);
        var info = new TextureInfo(Get(file, WidthAt), Get(file, HeightAt), format ?? throw new BadDataException($"its pixel format {number} is unknown"))
        {
            Shape = isVolume ? TextureShape.Volume : isCube ? TextureShape.Cube : layers > 1 ? TextureShape.Array : TextureShape.Flat,
            Layers = layers,
            MipCount = Math.Max(1, Get(file, LevelsAt)),
            Wrap = (TextureWrap)Get(file, WrapAt)
        };

        if (info.Width is < 1 or > MaxSide || info.Height is < 1 or > MaxSide || layers is < 1 or > MaxLayers)
            throw new BadDataException($"a texture of {info.Width} x {info.Height} with {layers} layers is beyond all graphics cards");
        // A full chain halves the longer side down to 1: 1024 x 256 allows 1 + 10 = 11 levels. The
        // sides must have been checked before, since Log2 rejects negative numbers.
        if (info.MipCount > 1 + int.Log2(Math.Max(info.Width, info.Height)) || !Enum.IsDefined(info.Wrap))
            throw new BadDataException($"a texture of {info.Width} x {info.Height} cannot have {info.MipCount} levels");

        bool isNearest = Get(file, NearestAt) != 0;
        // Of the filters, the file records only Nearest; the other two follow from whether there
        // is more than one level.
        return info with { Filter = isNearest ? TextureFilter.Nearest : info.MipCount > 1 ? TextureFilter.Mipmaps : TextureFilter.Linear };
    }

    /// <summary>Size of all levels together in bytes. A few false numbers in a header can make it larger than any memory.</summary>
    private static long BytesOf(TextureInfo info)
    {
        long bytes = 0;
        for (int level = 0; level < info.MipCount; level++)
        {
            Int2 size = info.SizeOf(level);
            // A volume also halves its depth with each level, at least to 1: 8 layers become 4, 2,
            // 1. Arrays and cubes keep all their layers at every level.
            int slices = info.Shape == TextureShape.Volume ? Math.Max(1, info.Layers >> level) : info.Layers;
            // The cast makes the whole product a long: 16384 x 16384 pixels of 16 bytes are 4 GiB
            // for one layer, more than an int holds.
            bytes += (long)info.Format.RowBytes(size.X) * info.Format.RowCount(size.Y) * slices;
        }

        return bytes;
    }

    /// <summary>The pieces of the file in order: layer by layer with all their levels, but a volume level by level.</summary>
    private static IEnumerable<(int Level, int Slice, int Bytes)> Slices(TextureInfo info)
    {
        // A volume counts as one slice, so each level is copied with its full depth. A cube with 2
        // levels instead gives level 0 and 1 of face 0, then level 0 and 1 of face 1, and so on.
        int layers = info.Shape == TextureShape.Volume ? 1 : info.Layers;
        for (int slice = 0; slice < layers; slice++)
        {
            for (int level = 0; level < info.MipCount; level++)
                yield return (level, slice, info.BytesOf(level) / layers);
        }
    }

    /// <summary>
    /// Reads as signed, so a stored number of 2^31 or more turns negative and fails the lower
    /// bounds in ReadInfo; as a level count it becomes 1.
    /// </summary>
    private static int Get(ReadOnlySpan<byte> file, int offset) => BinaryPrimitives.ReadInt32LittleEndian(file[offset..]);
}
