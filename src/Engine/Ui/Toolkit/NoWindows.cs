using Avalonia.Platform;

namespace Vantrel.Engine;

/// <summary>Windowing platform without windows: the game has its own, and screens are documents in it.</summary>
internal sealed class NoWindows : IWindowingPlatform
{
    public IWindowImpl CreateWindow() => throw new NotSupportedException("Screens are documents, not windows.");
    public IWindowImpl CreateEmbeddableWindow() => CreateWindow();
    public ITopLevelImpl CreateEmbeddableTopLevel() => CreateWindow();
    public ITrayIconImpl? CreateTrayIcon() => null;
    public void GetWindowsZOrder(ReadOnlySpan<IWindowImpl> windows, Span<long> zOrder) { }
}
