using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Platform;
using Avalonia.Input;
using Avalonia.Input.Platform;
using Avalonia.Media;
using Avalonia.Platform;
using Avalonia.Rendering;
using Avalonia.Skia;
using Avalonia.Threading;

namespace Vantrel.Engine;

/// <summary>
/// Sets up the UI toolkit behind all screens. This happens once in a process, and must be done on the game's main
/// thread, which the toolkit then belongs to.
/// </summary>
public static class UiToolkit
{
    private const long MaxGpuCacheBytes = 96 << 20;

    /// <summary>
    /// Servers, packages and other players write texts, too, and wrapping a long word takes time with the square of its length:
    /// 100,000 letters stop the game for 5 s, 10,000 for 0.1 s.
    /// </summary>
    private const int MaxLabelLength = 10_000;

    private static FrameDispatcher? _dispatcher;

    internal static FrameDispatcher Dispatcher =>
        _dispatcher ?? throw new InvalidOperationException("Screens need a theme first: call UiToolkit.Start with the one of the game.");

    internal static FrameTimer Timer { get; } = new();
    internal static KeyboardDevice Keyboard { get; } = new();

    /// <summary>Initializes the toolkit with the game's theme. Further calls have no effect.</summary>
    public static void Start(Func<Application> theme)
    {
        if (_dispatcher is not null)
            return;

        // Async methods of the game must resume in the scene host, not among the toolkit's jobs.
        AvaloniaSynchronizationContext.AutoInstall = false;
        AppBuilder.Configure(theme)
            .UseStandardRuntimePlatformSubsystem()
            .UseSkia()
            .UseHarfBuzz()
            .WithInterFont()
            .With(new FontManagerOptions { FontFallbacks = UiFonts.Fallbacks })
            .With(new SkiaOptions
            {
                MaxGpuResourceSizeBytes = MaxGpuCacheBytes,
                // Fades an element as a whole. Otherwise the dark outlines of labels add up, and the text turns black.
                UseOpacitySaveLayer = true
            })
            .UseWindowingSubsystem(SetUpPlatform, "Game")
            .SetupWithoutStarting();
        TextBlock.TextProperty.Changed.AddClassHandler<TextBlock, string?>(static (label, change) =>
        {
            if (change.NewValue.GetValueOrDefault() is { Length: > MaxLabelLength } text)
                label.SetCurrentValue(TextBlock.TextProperty, $"{text[..(MaxLabelLength - 1)]}…");
        });

        Avalonia.Threading.Dispatcher.UIThread.UnhandledException += (_, e) =>
        {
            ReportFailure(e.Exception);
            e.Handled = true;
        };
    }

    /// <summary>A failing handler loses its own click or job, never the frame.</summary>
    internal static void ReportFailure(Exception e) => EngineLog.Error($"A handler of the interface failed: {e.Message}", e);

    private static void SetUpPlatform()
    {
        _dispatcher = new FrameDispatcher();
        Avalonia.Threading.Dispatcher.InitializeUIThreadDispatcher(_dispatcher);
        AvaloniaLocator.CurrentMutable
            .Bind<IRenderLoop>().ToConstant(RenderLoop.FromTimer(Timer))
            .Bind<IWindowingPlatform>().ToConstant(new NoWindows())
            .Bind<IKeyboardDevice>().ToConstant(Keyboard)
            .Bind<ICursorFactory>().ToConstant(new UiCursors())
            .Bind<IPlatformSettings>().ToConstant(new DefaultPlatformSettings())
            .Bind<PlatformHotkeyConfiguration>().ToConstant(new PlatformHotkeyConfiguration())
            .Bind<KeyGestureFormatInfo>().ToConstant(new KeyGestureFormatInfo(new Dictionary<Avalonia.Input.Key, string>()));
    }
}
