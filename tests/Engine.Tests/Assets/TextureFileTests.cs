/*
 * Checks that textures survive being written to DDS and read back, that pictures are decoded
 * bottom row first, and that bad or needless bytes are kept from the image decoder. The DDS test
 * runs for each entry of Kinds, filled by Noise; the others make their input in memory.
 */
using System.Text;
using SkiaSharp;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class TextureFileTests
{
    /// <summary>
    /// Includes 5 x 7 in a block format, whose edges do not fill whole 4 x 4 blocks, and a full
    /// chain of four levels: 8 x 4, 4 x 2, 2 x 1, 1 x 1.
    /// </summary>
    public static TheoryData<TextureInfo> Kinds =>
    [
        new TextureInfo(8, 4, PixelFormat.Bc7Srgb) { MipCount = 4, Filter = TextureFilter.Mipmaps },
        new TextureInfo(5, 7, PixelFormat.Bc5) { Wrap = TextureWrap.Mirror },
        new TextureInfo(4, 4, PixelFormat.Bc4),
        new TextureInfo(3, 2, PixelFormat.Rgba8) { MipCount = 2, Filter = TextureFilter.Nearest },
        new TextureInfo(4, 4, PixelFormat.Rgba8Srgb) { Shape = TextureShape.Array, Layers = 3, MipCount = 3, Filter = TextureFilter.Mipmaps },
        new TextureInfo(4, 4, PixelFormat.Rgba16F) { Shape = TextureShape.Cube, Layers = 6 },
        new TextureInfo(4, 4, PixelFormat.Rgba8) { Shape = TextureShape.Volume, Layers = 4, MipCount = 3, Filter = TextureFilter.Mipmaps }
    ];

    [Theory, MemberData(nameof(Kinds))]
    public void A_texture_comes_back_as_it_was_packed(TextureInfo info)
    {
        Texture texture = Noise(info), read = DdsFile.Read(DdsFile.Write(texture));
        Assert.Equal(info, read.Info);
        Assert.Equal(texture.Levels, read.Levels);
    }

    [Theory]
    [InlineData(SKEncodedImageFormat.Png, 0)]
    [InlineData(SKEncodedImageFormat.Jpeg, 3)]
    public void Pictures_begin_with_their_bottom_row(SKEncodedImageFormat format, int tolerance)
    {
        using var bitmap = new SKBitmap(16, 32);
        bitmap.Erase(SKColors.Red);
        bitmap.Erase(SKColors.Blue, new SKRectI(0, 16, 16, 32));

        Texture texture = ImageFile.Read(bitmap.Encode(format, 100).ToArray());
        Assert.Equal((16, 32, PixelFormat.Rgba8Srgb), (texture.Width, texture.Height, texture.Info.Format));
        // Pixels are RGBA, so index 2 is the blue of the first pixel and ^4 the red of the last:
        // the blue lower half must come first. JPEG is lossy, hence its tolerance.
        Assert.InRange(texture.Levels[0][2], 255 - tolerance, 255);
        Assert.InRange(texture.Levels[0][^4], 255 - tolerance, 255);
    }

    /// <summary>
    /// The array is only as long as a TGA header, so no pixels stand behind the size it claims.
    /// </summary>
    [Fact]
    public void A_few_bytes_are_no_large_picture() =>
        Assert.Throws<BadDataException>(() => ImageFile.ReadTga([0, 0, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x20, 0, 0x20, 24, 0]));

    [Fact]
    public void Packed_texts_of_a_PNG_do_not_reach_the_decoder()
    {
        using var bitmap = new SKBitmap(2, 2);
        // The extra chunks go in after byte 33, where the signature (8) and the IHDR chunk (25)
        // end, and before the 12 bytes of IEND.
        byte[] plain = bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray(), text = [0, 0, 0, 3, .. "zTXta\0\0...."u8], international = [0, 0, 0, 1, .. "iTXta...."u8];
        using SKData copy = UntrustedImage.Copy([.. plain[..33], .. text, .. international, .. plain[33..^12], .. text, .. plain[^12..]]);
        Assert.Equal(plain, copy.ToArray());
    }

    [Theory]
    [InlineData("GIF89a", true)]
    [InlineData("RIFF....WEBPVP8L", true)]
    [InlineData("RIFF", false)]
    [InlineData("II*\0\b\0\0\0", false)]   // how raw photos begin
    public void Only_common_images_reach_the_decoder(string file, bool isKnown)
    {
        using SKData copy = UntrustedImage.Copy(Encoding.ASCII.GetBytes(file));
        // A refused file gives empty data, not an exception.
        Assert.Equal(isKnown ? file.Length : 0, copy.Size);
    }

    internal static Texture Noise(TextureInfo info)
    {
        // The fixed seed gives the same bytes on each run.
        var random = new Random(3);
        byte[][] levels = [.. Enumerable.Range(0, info.MipCount).Select(level => new byte[info.BytesOf(level)])];
        Array.ForEach(levels, random.NextBytes);
        return new Texture(info, levels);
    }
}
