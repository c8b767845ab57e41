using System.Diagnostics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media;
using Avalonia.Platform;

namespace Vantrel.Engine;

/// <summary>
/// The interface of one display: all open screens, their render target, and their input. In each frame, feed the
/// <see cref="Input"/>, let the screens set their values, then call <see cref="Update"/> and <see cref="Paint"/>.
/// </summary>
public sealed class UiHost : IDisposable
{
    /// <summary>Screens are designed for this size, in which a unit is a pixel.</summary>
    public static readonly Vector2 DesignSize = new(1920, 1080);

    /// <summary>
    /// Below this scale letters are hard to read: small windows then get a smaller layout, as far as the fullest screens allow.
    /// </summary>
    private const float ReadableScale = 0.925f, MaxMagnification = 1.1f;

    /// <summary>Distance between the depths of two bands. Greater than any screen's own order.</summary>
    private const int OrdersPerBand = 100_000;

    private static readonly AttachedProperty<UiHost?> HostProperty = AvaloniaProperty.RegisterAttached<UiHost, TopLevel, UiHost?>("Host");

    private readonly IDisplay _display;
    private readonly UiTopLevel _topLevel;
    private readonly UiRoot _root;
    private readonly Stopwatch _watch = Stopwatch.StartNew();

    /// <param name="graphics">The OpenGL context of <paramref name="surface"/>, or null for surfaces without one.</param>
    public UiHost(IDisplay display, IUiSurface surface, IPlatformGraphics? graphics = null)
    {
        // Throws if the toolkit has not been started.
        _ = UiToolkit.Dispatcher;
        _display = display;
        IsPaintedInMemory = graphics is null;
        _topLevel = new UiTopLevel(surface, graphics, new UiClipboard(display));
        Resize();
        _root = new UiRoot(_topLevel)
        {
            Content = Documents,
            Background = null,
            TransparencyLevelHint = [WindowTransparencyLevel.Transparent],
            TransparencyBackgroundFallback = Brushes.Transparent
        };
        // Subpixel rendering would give letters coloured edges, because the background is transparent.
        TextOptions.SetTextRenderingMode(_root, TextRenderingMode.Antialias);
        KeepThinLines();
        _root.SetValue(HostProperty, this);
        KeepContext(_root, SynchronizationContext.Current);
        Input = new UiInput(this, _topLevel);
        TextInput = new UiTextInput(this, _topLevel, display);
        _topLevel.CursorChanged += display.SetCursor;
        display.SizeChanged += Resize;
        _root.Prepare();
        _root.StartRendering();
    }

    public event Action<Thickness>? SafeInsetsChanged;

    /// <summary>Width of the area along each edge that a notch or a rounded corner covers, in units.</summary>
    public Thickness SafeInsets { get; private set; }

    /// <summary>The open and the hidden screens, stacked by <see cref="Visual.ZIndex"/>.</summary>
    public Panel Documents { get; } = new();
    public TopLevel Root => _root;

    /// <summary>A layer above everything, including open drop-downs, and without input: for a cursor that the game draws itself.</summary>
    public Panel PointerLayer => _root.PointerLayer;
    public UiInput Input { get; }
    public UiClock Clock { get; } = new();

    /// <summary>Pixels per unit of the interface.</summary>
    public float Scale => (float)_topLevel.RenderScaling;

    /// <summary>
    /// Fraction of <see cref="DesignSize"/> that fits into the window: less than 1 if everything is enlarged.
    /// </summary>
    public float LayoutFraction { get; private set; } = 1;

    /// <summary>
    /// Whether the layout stays as designed in small windows, instead of being enlarged. For screens that are too full for that.
    /// </summary>
    public bool KeepDesignSize
    {
        get;
        set
        {
            field = value;
            Resize();
        }
    }

    /// <summary>Factor on the scale that the interface gets from the size of the window.</summary>
    public float PlayerScale
    {
        get;
        set
        {
            field = value;
            Resize();
        }
    } = 1;

    /// <summary>True after <see cref="Dispose"/>.</summary>
    public bool IsClosed { get; private set; }

    /// <summary>False if the GPU paints the interface, and can use the game's textures directly.</summary>
    internal bool IsPaintedInMemory { get; }
    internal UiTextInput TextInput { get; }

    /// <summary>The interface that contains an element, or null.</summary>
    public static UiHost? Of(Visual element) => TopLevel.GetTopLevel(element)?.GetValue(HostProperty);

    /// <summary>The <see cref="Visual.ZIndex"/> of a screen.</summary>
    public static int Depth(UiBand band, int order) => (int)band * OrdersPerBand + order;

    /// <summary>Shows a screen above all others of the same band and order.</summary>
    public void Open(Control screen, UiBand band, int order)
    {
        screen.ZIndex = Depth(band, order);
        int at = Documents.Children.IndexOf(screen);
        if (at < 0)
            Documents.Children.Add(screen);
        else
            Documents.Children.Move(at, Documents.Children.Count - 1);
        screen.IsVisible = true;
    }

    public void Close(Control screen) => Documents.Children.Remove(screen);

    /// <summary>Runs timers and layout, and commits the changes for painting. Must be called on the game's thread.</summary>
    public void Update() => UiToolkit.Dispatcher.Run();

    /// <summary>Paints the changes. May run on another thread, but never at the same time as <see cref="Update"/>.</summary>
    public void Paint() => UiToolkit.Timer.Tick?.Invoke(_watch.Elapsed);

    /// <summary>Converts pixels from the lower left to units from the upper left.</summary>
    public Point ToPanel(Vector2 pixel) => new(pixel.X / _topLevel.RenderScaling, (_display.PixelSize.Y - pixel.Y) / _topLevel.RenderScaling);

    /// <summary>The reverse of <see cref="ToPanel"/>.</summary>
    public Vector2 ToScreen(Point point) =>
        new((float)(point.X * _topLevel.RenderScaling), (float)(_display.PixelSize.Y - point.Y * _topLevel.RenderScaling));

    public void Dispose()
    {
        IsClosed = true;
        _display.SizeChanged -= Resize;
        // Remove the screens, which then unsubscribe from languages and clocks.
        Documents.Children.Clear();
        _root.StopRendering();
        _root.Dispose();
        Input.Dispose();
        // Run the renderer once more: only then does it release the surface.
        Update();
        Paint();
    }

    /// <summary>
    /// The toolkit raises input events in a synchronization context of its own. Async methods that a click starts would then
    /// resume among the toolkit's jobs, in the middle of a frame and even after the end of the game, instead of with the scene's.
    /// </summary>
    private static void KeepContext(TopLevel root, SynchronizationContext? game)
    {
        RoutedEvent[] input =
        [
            InputElement.PointerPressedEvent, InputElement.PointerReleasedEvent, InputElement.PointerMovedEvent, InputElement.PointerWheelChangedEvent,
            InputElement.KeyDownEvent, InputElement.KeyUpEvent, InputElement.TextInputEvent
        ];
        EventHandler<RoutedEventArgs> keep = (_, _) => SynchronizationContext.SetSynchronizationContext(game);
        foreach (RoutedEvent kind in input)
            root.AddHandler(kind, keep, RoutingStrategies.Tunnel, handledEventsToo: true);
    }

    private void ReadSafeArea()
    {
        RectF safe = _display.SafeArea;
        Int2 pixels = _display.PixelSize;
        var insets = new Thickness(Units(safe.X), Units(safe.Y), Units(pixels.X - safe.Max.X), Units(pixels.Y - safe.Max.Y));
        if (insets == SafeInsets)
            return;

        SafeInsets = insets;
        SafeInsetsChanged?.Invoke(insets);

        double Units(float covered) => Math.Max(0, Math.Round(covered)) / _topLevel.RenderScaling;
    }

    /// <summary>In a small window the thinnest lines are less than half a pixel wide, and would be rounded away.</summary>
    private void KeepThinLines() => _root?.UseLayoutRounding = Scale >= 0.5f;

    private void Resize()
    {
        Int2 pixels = _display.PixelSize;
        float fitting = MathF.Min(pixels.X / DesignSize.X, pixels.Y / DesignSize.Y);
        float enlarged = Math.Clamp(ReadableScale / fitting, 1, KeepDesignSize ? 1 : MaxMagnification) * PlayerScale;
        LayoutFraction = 1 / enlarged;
        _topLevel.Resize(new PixelSize(pixels.X, pixels.Y), fitting * enlarged);
        KeepThinLines();
        ReadSafeArea();
    }
}
