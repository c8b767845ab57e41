using Avalonia;

namespace Vantrel.Engine;

/// <summary>For runs that nobody watches: layout, clicks and typing work as ever, nothing is painted.</summary>
public sealed class NullSurface : IUiSurface
{
    public PixelSize Size { get; set; }
    public bool IsReady => false;
}
