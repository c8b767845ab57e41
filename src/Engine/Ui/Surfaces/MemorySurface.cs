using Avalonia;
using Avalonia.Media.Imaging;
using Avalonia.Platform;
using Avalonia.Platform.Surfaces;

namespace Vantrel.Engine;

/// <summary>
/// Paints into ordinary memory. For pictures without a graphics card, and for machines whose OpenGL is software:
/// there the toolkit's own painting is the faster one.
/// </summary>
public sealed class MemorySurface : IUiSurface, IFramebufferPlatformSurface
{
    private static readonly Avalonia.Vector Dpi = new(96, 96);

    private WriteableBitmap? _bitmap;

    public PixelSize Size { get; set; }

    /// <summary>The picture, top row first, its colours multiplied with their alpha. Null until the first one is painted.</summary>
    public WriteableBitmap? Bitmap => _bitmap;

    /// <summary>Counts the pictures, to tell whether there is a new one.</summary>
    public int Version { get; private set; }

    public IFramebufferRenderTarget CreateFramebufferRenderTarget() => new FuncFramebufferRenderTarget(Lock, retainsFrameContents: true);

    private ILockedFramebuffer Lock(IRenderTarget.RenderTargetSceneInfo scene, out FramebufferLockProperties properties)
    {
        bool isKept = _bitmap?.PixelSize == Size;
        if (!isKept)
        {
            _bitmap?.Dispose();
            _bitmap = new WriteableBitmap(Size, Dpi, Avalonia.Platform.PixelFormats.Rgba8888, AlphaFormat.Premul);
        }

        // What did not change since the last picture is then left as it is.
        properties = new FramebufferLockProperties(PreviousFrameIsRetained: isKept);
        Version++;
        return _bitmap!.Lock();
    }
}
