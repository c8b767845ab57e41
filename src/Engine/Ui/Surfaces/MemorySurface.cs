using Avalonia;
using Avalonia.Media.Imaging;
using Avalonia.Platform;
using Avalonia.Platform.Surfaces;

namespace Vantrel.Engine;

/// <summary>
/// Renders into ordinary memory. For images without a GPU, and for machines with software OpenGL, where the toolkit's own
/// software renderer is faster.
/// </summary>
public sealed class MemorySurface : IUiSurface, IFramebufferPlatformSurface
{
    private static readonly Avalonia.Vector Dpi = new(96, 96);

    private WriteableBitmap? _bitmap;

    public PixelSize Size { get; set; }

    /// <summary>The last frame with premultiplied alpha, top row first. Null until one is painted.</summary>
    public WriteableBitmap? Bitmap => _bitmap;

    /// <summary>Number of frames, to tell whether there is a new one.</summary>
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

        // If the last frame is kept, its unchanged parts are not painted again.
        properties = new FramebufferLockProperties(PreviousFrameIsRetained: isKept);
        Version++;
        return _bitmap!.Lock();
    }
}
