using Avalonia;

namespace Vantrel.Engine;

/// <summary>A surface for headless runs: layout, clicks and typing work as usual, nothing is painted.</summary>
public sealed class NullSurface : IUiSurface
{
    public PixelSize Size { get; set; }
    public bool IsReady => false;
}
