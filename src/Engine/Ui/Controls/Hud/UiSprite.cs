using System.Runtime.CompilerServices;
using Avalonia;
using Avalonia.Media;
using Avalonia.Platform;
using Avalonia.Rendering.SceneGraph;
using Avalonia.Skia;
using SkiaSharp;

namespace Vantrel.Engine;

/// <summary>An image that can be drawn with a tint. Any number of elements can share it.</summary>
public sealed class UiSprite
{
    private static readonly ConditionalWeakTable<Texture, UiSprite> Known = [];

    // Never disposed of by hand: the render thread may still be drawing it.
    private readonly SKImage _image;

    private UiSprite(SKImage image) => _image = image;

    public int Width => _image.Width;
    public int Height => _image.Height;

    /// <summary>Decodes an image file, such as PNG, JPEG or WebP. Null if it cannot be decoded. Can be called on any thread.</summary>
    public static UiSprite? Decode(ReadOnlySpan<byte> file)
    {
        using SKData data = UntrustedImage.Copy(file);
        using SKImage? encoded = SKImage.FromEncodedData(data);
        // Decode the pixels now, or the first frame that shows the sprite would have to wait for that.
        return encoded?.ToRasterImage(ensurePixelData: true) is { } image ? new UiSprite(image) : null;
    }

    /// <summary>
    /// Reads the size of an image file from its header, without decoding its pixels. Null if it is no known image. Can be called on any
    /// thread.
    /// </summary>
    public static Int2? SizeOf(ReadOnlySpan<byte> file)
    {
        using SKData data = UntrustedImage.Copy(file);
        using SKCodec? codec = SKCodec.Create(data);
        return codec is null ? null : new Int2(codec.Info.Width, codec.Info.Height);
    }

    /// <summary>Decodes a PNG, JPEG or WebP file and scales it to a size. Null if it cannot be decoded. Can be called on any thread.</summary>
    public static UiSprite? Decode(ReadOnlySpan<byte> file, Int2 size)
    {
        using SKData data = UntrustedImage.Copy(file);
        using SKBitmap? whole = SKBitmap.Decode(data);
        if (whole is null)
            return null;

        SKBitmap? scaled = whole.Width == size.X && whole.Height == size.Y
            ? whole.Copy()
            : whole.Resize(new SKImageInfo(size.X, size.Y, SKColorType.Rgba8888), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        scaled?.SetImmutable();
        return scaled is null ? null : new UiSprite(SKImage.FromBitmap(scaled));
    }

    /// <summary>The cached sprite of a texture. Null if it has no pixels, or another format than 8-bit RGBA.</summary>
    public static UiSprite? Of(Texture? picture)
    {
        if (picture is null)
            return null;
        if (Known.TryGetValue(picture, out UiSprite? known))
            return known;

        UiSprite? made = From(picture, new Int2(picture.Width, picture.Height));
        if (made is not null)
            Known.Add(picture, made);
        return made;
    }

    /// <summary>
    /// Makes a sprite of a texture. Scales it down if it is larger than <paramref name="largest"/> in both directions. Null if it has no
    /// pixels in memory, or another format than 8-bit RGBA.
    /// </summary>
    public static UiSprite? From(Texture picture, Int2 largest)
    {
        if (ImageFile.ToImage(picture) is not { } image)
            return null;
        if (image.Width <= largest.X || image.Height <= largest.Y)
            return new UiSprite(image);

        using (image)
        {
            var smaller = new SKBitmap(image.Info.WithSize(largest.X, largest.Y));
            image.ScalePixels(smaller.PeekPixels(), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            smaller.SetImmutable();
            return new UiSprite(SKImage.FromBitmap(smaller));
        }
    }

    /// <summary>A part of the sprite, in pixels from the top left. Null if it is not within the sprite.</summary>
    internal UiSprite? Cut(int x, int y, int width, int height) =>
        _image.Subset(SKRectI.Create(x, y, width, height)) is { } part ? new UiSprite(part) : null;

    /// <summary>Copies pixels with premultiplied alpha, bottom row first.</summary>
    internal static UiSprite FromPixels(PixelBlock block) =>
        new(SKImage.FromPixelCopy(new SKImageInfo(block.Size.X, block.Size.Y, SKColorType.Rgba8888, SKAlphaType.Premul), block.Pixels));

    /// <summary>Draws the sprite, multiplied by the tint.</summary>
    public void Draw(DrawingContext context, Rect area, Avalonia.Media.Color tint) => context.Custom(new Drawing(this, area, tint));

    private sealed record Drawing(UiSprite Sprite, Rect Bounds, Avalonia.Media.Color Tint) : ICustomDrawOperation
    {
        public bool HitTest(Point p) => Bounds.Contains(p);
        public bool Equals(ICustomDrawOperation? other) => other is Drawing drawing && Equals(drawing);
        public void Dispose() { }

        public void Render(ImmediateDrawingContext context)
        {
            if (context.TryGetFeature<ISkiaSharpApiLeaseFeature>() is not { } feature)
                return;

            using ISkiaSharpApiLease lease = feature.Lease();
            using SKColorFilter filter = SKColorFilter.CreateBlendMode(Tint.ToSKColor(), SKBlendMode.Modulate);
            using var paint = new SKPaint { ColorFilter = filter };
            var area = new SKRect((float)Bounds.Left, (float)Bounds.Top, (float)Bounds.Right, (float)Bounds.Bottom);
            lease.SkCanvas.DrawImage(Sprite._image, area, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
        }
    }
}
