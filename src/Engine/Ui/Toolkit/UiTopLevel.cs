using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Input.Platform;
using Avalonia.Input.Raw;
using Avalonia.Input.TextInput;
using Avalonia.Platform;
using Avalonia.Platform.Surfaces;
using Avalonia.Rendering.Composition;

namespace Vantrel.Engine;

/// <summary>The toolkit's window: a size, a render target, and the requests of elements to the real window.</summary>
internal sealed class UiTopLevel(IUiSurface surface, IPlatformGraphics? graphics, IClipboard clipboard) : ITopLevelImpl, ITextInputMethodImpl
{
    /// <summary>Raised with the text field that has the focus, or null.</summary>
    public event Action<TextInputMethodClient?>? TextFieldChanged;

    /// <summary>Position of the caret, in units of the interface.</summary>
    public event Action<Rect>? CaretMoved;
    public event Action<CursorShape>? CursorChanged;

    public IInputRoot InputRoot { get; private set; } = null!;
    public Size ClientSize { get; private set; }
    public double RenderScaling { get; private set; } = 1;
    public double DesktopScaling => 1;
    public IPlatformHandle? Handle => null;
    public IPlatformRenderSurface[] Surfaces { get; } = [surface];

    // Commits must run on the game's thread, or closing would deadlock with a render thread that waits for the game.
    public Compositor Compositor { get; } = new(graphics, useUiThreadForSynchronousCommits: true);

    public Action<RawInputEventArgs>? Input { get; set; }
    public Action<Rect>? Paint { get; set; }
    public Action<Size, WindowResizeReason>? Resized { get; set; }
    public Action<double>? ScalingChanged { get; set; }
    public Action<WindowTransparencyLevel>? TransparencyLevelChanged { get; set; }
    public Action? Closed { get; set; }
    public Action? LostFocus { get; set; }

    public WindowTransparencyLevel TransparencyLevel => WindowTransparencyLevel.Transparent;
    public AcrylicPlatformCompensationLevels AcrylicCompensationLevels => new(1, 1, 1);

    public void Resize(PixelSize pixels, double scale)
    {
        surface.Size = pixels;
        ClientSize = pixels.ToSize(scale);
        if (RenderScaling != scale)
        {
            RenderScaling = scale;
            ScalingChanged?.Invoke(scale);
        }

        Resized?.Invoke(ClientSize, WindowResizeReason.User);
    }

    public object? TryGetFeature(Type featureType) =>
        featureType == typeof(ITextInputMethodImpl) ? this : featureType == typeof(IClipboard) ? clipboard : null;

    public void SetInputRoot(IInputRoot inputRoot) => InputRoot = inputRoot;
    public Point PointToClient(PixelPoint point) => point.ToPoint(RenderScaling);
    public PixelPoint PointToScreen(Point point) => PixelPoint.FromPoint(point, RenderScaling);
    public void SetCursor(ICursorImpl? cursor) => CursorChanged?.Invoke((cursor as UiCursor)?.Shape ?? CursorShape.Arrow);

    // Without popup windows, drop-downs, menus and tooltips are drawn over the documents.
    public IPopupImpl? CreatePopup() => null;

    public void SetClient(TextInputMethodClient? client) => TextFieldChanged?.Invoke(client);
    public void SetCursorRect(Rect rect) => CaretMoved?.Invoke(rect);
    public void SetOptions(TextInputOptions options) { }
    public void Reset() { }

    public void SetTransparencyLevelHint(IReadOnlyList<WindowTransparencyLevel> transparencyLevels) { }
    public void SetFrameThemeVariant(PlatformThemeVariant? themeVariant) { }
    public void Dispose() => Closed?.Invoke();
}
