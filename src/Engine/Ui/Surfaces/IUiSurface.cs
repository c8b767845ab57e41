using Avalonia;
using Avalonia.Platform.Surfaces;

namespace Vantrel.Engine;

/// <summary>Render target of the interface.</summary>
public interface IUiSurface : IPlatformRenderSurface
{
    /// <summary>Set by the host; a new size takes effect with the next frame.</summary>
    PixelSize Size { get; set; }
}
