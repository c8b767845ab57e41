using Avalonia;
using Avalonia.Platform.Surfaces;

namespace Vantrel.Engine;

/// <summary>What the interface is painted on.</summary>
public interface IUiSurface : IPlatformRenderSurface
{
    /// <summary>Set by the host; a new size takes effect with the next picture.</summary>
    PixelSize Size { get; set; }
}
