using Avalonia;
using Avalonia.Media;
using Avalonia.Platform;
using Avalonia.Rendering.SceneGraph;
using Avalonia.Skia;
using SkiaSharp;

namespace Vantrel.Engine.Gl;

/// <summary>Draws a texture of the game within the interface, straight from GPU memory.</summary>
internal sealed record UiGlDrawing(Rect Bounds, uint Texture, Int2 Size) : ICustomDrawOperation
{
    private const uint Texture2D = 0x0DE1;
    private const uint Rgba8 = 0x8058;

    /// <summary>Null if the texture is not on the GPU.</summary>
    public static UiGlDrawing? Of(Texture texture, Rect bounds) =>
        texture.DeviceData is GlTexture { Number: var number } ? new UiGlDrawing(bounds, number, new Int2(texture.Width, texture.Height)) : null;

    public bool HitTest(Point p) => Bounds.Contains(p);

    // Never equal, so that it is always drawn: the same texture may have new content.
    public bool Equals(ICustomDrawOperation? other) => false;
    public void Dispose() { }

    public void Render(ImmediateDrawingContext context)
    {
        if (context.TryGetFeature<ISkiaSharpApiLeaseFeature>() is not { } feature)
            return;

        using ISkiaSharpApiLease lease = feature.Lease();
        using var texture = new GRBackendTexture(Size.X, Size.Y, mipmapped: false, new GRGlTextureInfo(Texture2D, Texture, Rgba8));
        using SKImage? image = SKImage.FromTexture(lease.GrContext, texture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
        if (image is not null)
            lease.SkCanvas.DrawImage(image, Bounds.ToSKRect(), new SKSamplingOptions(SKFilterMode.Linear));
    }
}
