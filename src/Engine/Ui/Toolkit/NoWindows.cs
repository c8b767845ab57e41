using Avalonia.Platform;

namespace Vantrel.Engine;

/// <summary>Refuses the toolkit windows of its own: the game has one, and screens are documents in it.</summary>
internal sealed class NoWindows : IWindowingPlatform
{
    public IWindowImpl CreateWindow() => throw new NotSupportedException("Screens are documents, not windows.");
    public IWindowImpl CreateEmbeddableWindow() => CreateWindow();
    public ITopLevelImpl CreateEmbeddableTopLevel() => CreateWindow();
    public ITrayIconImpl? CreateTrayIcon() => null;
    public void GetWindowsZOrder(ReadOnlySpan<IWindowImpl> windows, Span<long> zOrder) { }
}
