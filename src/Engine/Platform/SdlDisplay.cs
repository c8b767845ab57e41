using System.ComponentModel;
using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Vantrel.Engine;

/// <summary>The game's window with its OpenGL contexts. Must be used on the thread that opened it.</summary>
public sealed unsafe partial class SdlDisplay : IDisplay, IInputHardware
{
    private const SDL_InitFlags Systems = SDL_InitFlags.SDL_INIT_VIDEO | SDL_InitFlags.SDL_INIT_GAMEPAD | SDL_InitFlags.SDL_INIT_SENSOR;

    private static readonly Int2 MinWindowSize = new(1280, 720);

    private readonly Dictionary<CursorShape, nint> _shapes = [];
    private SDL_Window* _window;
    private SdlGl _gl = null!;
    private SDL_WindowID _windowId;

    /// <summary>The kind of full screen that Alt+Enter returns to.</summary>
    private WindowMode _fullScreen = WindowMode.Borderless;
    private WindowMode _mode;

    /// <summary>Resolution for exclusive full screen; null for that of the desktop.</summary>
    private Int2? _resolution;

    /// <summary>A window size that was chosen in full screen, for the next window.</summary>
    private Int2? _sizeForLater;

    private SdlDisplay() { }

    public Func<bool>? MayClose { get; set; }
    public event Action? CloseRequested;
    public event Action? SizeChanged;
    public event Action? ModeChanged;
    public event Action? LowMemory;
    public event Action<string>? OpenFailed;

    public Int2 PixelSize { get; private set; }

    public RectF SafeArea
    {
        get
        {
            SDL_Rect safe;
            return SDL_GetWindowSafeArea(_window, &safe) && safe is { w: > 0, h: > 0 }
                ? new RectF(safe.x * Density, safe.y * Density, safe.w * Density, safe.h * Density)
                : new RectF(0, 0, PixelSize.X, PixelSize.Y);
        }
    }

    private float Scale => SDL_GetWindowDisplayScale(_window) is > 0 and var scale ? scale : 1;

    /// <summary>At a scale of 1, desktops assume 96 pixels per inch.</summary>
    public float Dpi => 96 * Scale;

    public float BatteryLevel
    {
        get
        {
            int percent = -1;
            SDL_GetPowerInfo(null, &percent);
            return percent / 100f;
        }
    }

    public IDisplayGl Gl => _gl;
    public IInputHardware InputHardware => this;

    public float RefreshRate
    {
        get
        {
            SDL_DisplayMode* mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(_window));
            return mode != null && mode->refresh_rate > 0 ? mode->refresh_rate : 60;
        }
    }

    /// <summary>True at first, so that a machine without any focus runs at full speed.</summary>
    public bool Focused { get; private set; } = true;

    public WindowMode Mode
    {
        get => _mode;
        set
        {
            if (value == _mode)
                return;

            if (IsFullScreen(value))
            {
                EnterFullScreen(value);
            }
            else
            {
                SDL_SetWindowFullscreen(_window, false);
                SDL_SyncWindow(_window);
                if (_sizeForLater is { } size)
                    Resize(size);
                _sizeForLater = null;
                if (value == WindowMode.Maximized)
                    SDL_MaximizeWindow(_window);
                else if (Mode == WindowMode.Maximized)
                    SDL_RestoreWindow(_window);
            }

            SettleWindow();
        }
    }

    public CursorMode Cursor
    {
        get;
        set
        {
            if (value == field)
                return;

            // A locked mouse reappears in the centre, where the player has been looking.
            if (field == CursorMode.Locked)
                SDL_WarpMouseInWindow(_window, PixelSize.X / Density / 2, PixelSize.Y / Density / 2);

            field = value;
            SDL_SetWindowRelativeMouseMode(_window, value == CursorMode.Locked);
            SDL_SetWindowMouseGrab(_window, value == CursorMode.Confined);
            _isJumpExpected = true;
        }
    }

    public bool HideSystemCursor
    {
        get;
        set
        {
            field = value;
            if (value)
                SDL_HideCursor();
            else
                SDL_ShowCursor();
        }
    }

    public string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public bool KeepAwake
    {
        get;
        set
        {
            field = value;
            if (value)
                SDL_DisableScreenSaver();
            else
                SDL_EnableScreenSaver();
        }
    }

    /// <summary>Opens the window. Before this throws a <see cref="DisplayException"/>, it reports the reason to the player.</summary>
    public static SdlDisplay Open(DisplayOptions options)
    {
        var display = new SdlDisplay();
        try
        {
            display.Start(options);
            return display;
        }
        catch (DisplayException e)
        {
            ShowErrorBox(options.Title, e.Message, display._window);
            display.Dispose();
            throw;
        }
    }

    /// <summary>Shows an error box, which works without a window.</summary>
    public static void ShowErrorBox(string title, string text) => ShowErrorBox(title, text, null);

    public void OpenPage(Uri page)
    {
        // Windows needs a file's path: with an address, it would look for a name with per cent signs.
        if (SDL_OpenURL(page.IsFile && OperatingSystem.IsWindows() ? page.LocalPath : page.AbsoluteUri))
            return;

        string what = page.IsFile ? page.LocalPath : page.GetLeftPart(UriPartial.Path);
        string error = SDL_GetError() ?? "";
        if (OperatingSystem.IsWindows() && File.Exists(what) && TryOpenInNotepad(what))
            return;

        EngineLog.Error($"Nothing opened {what}: {error}");
        OpenFailed?.Invoke(what);
    }

    /// <summary>The trailing separator is important: without it, a file of the same name would be run.</summary>
    public void OpenFolder(DirectoryInfo folder)
    {
        if (folder.Exists)
            OpenPage(new UriBuilder(Uri.UriSchemeFile, "") { Path = folder.FullName + Path.DirectorySeparatorChar }.Uri);
    }

    public void RequestClose() => CloseRequested?.Invoke();

    public void SetSize(Int2 size)
    {
        switch (Mode)
        {
            case WindowMode.Windowed or WindowMode.Maximized:
                // A maximised window keeps its size until it is restored.
                SDL_RestoreWindow(_window);
                Resize(size);
                break;
            case WindowMode.Borderless:
                _sizeForLater = size;
                return;
            case WindowMode.Exclusive:
                _resolution = size;
                EnterFullScreen(WindowMode.Exclusive);
                break;
        }

        SettleWindow();
    }

    public void SetCursor(CursorShape shape)
    {
        if (!_shapes.TryGetValue(shape, out nint cursor))
            _shapes[shape] = cursor = (nint)SDL_CreateSystemCursor(SystemCursor(shape));

        if (cursor != 0)
            SDL_SetCursor((SDL_Cursor*)cursor);
    }

    public void BeginTextInput(RectF field)
    {
        float density = Density;
        var area = new SDL_Rect
        {
            x = (int)(field.X / density),
            y = (int)((PixelSize.Y - field.Y - field.Height) / density),
            w = (int)(field.Width / density),
            h = (int)(field.Height / density)
        };
        SDL_SetTextInputArea(_window, &area, 0);
        SDL_StartTextInput(_window);
    }

    public void EndTextInput() => SDL_StopTextInput(_window);

    public void Dispose()
    {
        if (_window != null)
        {
            StickyKeysGuard.End();
            foreach (nint cursor in _shapes.Values)
                SDL_DestroyCursor((SDL_Cursor*)cursor);
            CloseGamepads();
            _gl?.Dispose();
            SDL_DestroyWindow(_window);
            _window = null;
        }

        SDL_QuitSubSystem(SDL_WasInit(Systems));
    }

    private float Density => SDL_GetWindowPixelDensity(_window) is > 0 and var density ? density : 1;

    private void Start(DisplayOptions options)
    {
        // Laptops with two GPUs may use the weak one, unless the program has loaded the driver of the strong one before it asks for
        // OpenGL.
        if (OperatingSystem.IsWindows())
            NativeLibrary.TryLoad("nvapi64.dll", out _);
        // nouveau supports OpenGL 4.5, but reports less unless this variable claims GLSL 4.50.
        if (Directory.Exists("/sys/module/nouveau"))
            SDL_setenv_unsafe("MESA_GLSL_VERSION_OVERRIDE", "450", 0);
        SurviveXErrors();

        // Touches must be reported as fingers only; SDL would add events of a simulated mouse.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        // Pens must be reported as a mouse only, not as fingers too.
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0");
        // The text field itself shows text that an input method is composing; the list of candidates is the system's.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new DisplayException($"No screen could be opened: {SDL_GetError()}");

        SdlGl.Prepare(options.DebugGraphics);
        if (options.Mode == WindowMode.Exclusive)
            _resolution = options.Size;
        float room = options.Size is null ? FindRoom() : 1;
        Int2 size = options.Size ?? new Int2((int)MathF.Round(MinWindowSize.X * Math.Max(1, room)), (int)MathF.Round(MinWindowSize.Y * Math.Max(1, room)));
        _window = SDL_CreateWindow(options.Title, size.X, size.Y,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        if (_window == null)
            throw SdlGl.Missing($"No window could be opened: {SDL_GetError()}");

        _windowId = SDL_GetWindowID(_window);
        if (options.Icon is not null)
            SetIcon(options.Icon);
        _gl = SdlGl.Create(_window);
        KeepAwake = false;
        Pacing = options.Pacing;
        ReadSize();
        // On a small screen the borders of a window would be off-screen.
        Mode = options.Mode == WindowMode.Windowed && room < 1 ? WindowMode.Maximized : options.Mode;
        EngineLog.Info($"Window of {PixelSize} through {SDL_GetCurrentVideoDriver()}, OpenGL {_gl.Version}, {_gl.Renderer}");

        // Comes last, because it may take long.
        FindGamepads();
    }

    /// <summary>
    /// By default, the X library ends the program at the first error of the X server, without a message in a window or in the
    /// log. OpenGL causes one if no driver works, which SDL then reports properly.
    /// </summary>
    private static void SurviveXErrors()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libX11.so.6", out nint x11) && NativeLibrary.TryGetExport(x11, "XSetErrorHandler", out nint setHandler))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<nint, byte*, int>, nint>)setHandler)(&LogXError);
    }

    /// <param name="error">An XErrorEvent. The codes come after four fields of a word each.</param>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int LogXError(nint display, byte* error)
    {
        byte* codes = error + 4 * sizeof(nint);
        EngineLog.Warning($"The X server answers request {codes[1]}.{codes[2]} with error {codes[0]}.");
        return 0;
    }

    /// <summary>Factor on MinWindowSize that leaves room for the system's bars and the window's borders.</summary>
    private static float FindRoom()
    {
        const float mostOfScreen = 0.9f;
        SDL_Rect free;
        return SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &free) ? mostOfScreen * Math.Min((float)free.w / MinWindowSize.X, (float)free.h / MinWindowSize.Y) : 1;
    }

    private void SetIcon(byte[] file)
    {
        using SKCodec codec = SKCodec.Create(new SKMemoryStream(file));
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        using SKBitmap picture = SKBitmap.Decode(codec, info);
        SDL_Surface* surface = SDL_CreateSurfaceFrom(info.Width, info.Height, SDL_PIXELFORMAT_RGBA32, picture.GetPixels(), info.RowBytes);
        SDL_SetWindowIcon(_window, surface);
        SDL_DestroySurface(surface);
    }

    private static bool IsFullScreen(WindowMode mode) => mode is WindowMode.Borderless or WindowMode.Exclusive;

    private void EnterFullScreen(WindowMode mode)
    {
        SDL_DisplayID screen = SDL_GetDisplayForWindow(_window);
        SDL_DisplayMode* wanted = mode == WindowMode.Exclusive ? SDL_GetDesktopDisplayMode(screen) : null;
        SDL_DisplayMode closest;
        if (wanted != null && _resolution is { } size && SDL_GetClosestFullscreenDisplayMode(screen, size.X, size.Y, 0, true, &closest))
            wanted = &closest;

        SDL_SetWindowFullscreenMode(_window, wanted);
        SDL_SetWindowFullscreen(_window, true);
    }

    private void Resize(Int2 size)
    {
        float density = Density;
        SDL_SetWindowSize(_window, (int)MathF.Round(size.X / density), (int)MathF.Round(size.Y / density));
    }

    /// <summary>Waits until the system has applied the changes, and reads the result.</summary>
    private void SettleWindow()
    {
        SDL_SyncWindow(_window);
        _isJumpExpected = true;
        ReadMode();
        ReadSize();
    }

    private void ReadMode()
    {
        SDL_WindowFlags flags = SDL_GetWindowFlags(_window);
        WindowMode mode = (flags & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0 ? SDL_GetWindowFullscreenMode(_window) != null ? WindowMode.Exclusive : WindowMode.Borderless
            : (flags & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0 ? WindowMode.Maximized : WindowMode.Windowed;
        if (IsFullScreen(mode))
            _fullScreen = mode;
        if (mode == _mode)
            return;

        _mode = mode;
        ModeChanged?.Invoke();
    }

    private void ReadSize()
    {
        int width, height;
        // A minimised window may have no size; the previous one is kept then.
        if (!SDL_GetWindowSizeInPixels(_window, &width, &height) || width <= 0 || height <= 0)
            return;

        var size = new Int2(width, height);
        if (size == PixelSize)
            return;

        PixelSize = size;
        SizeChanged?.Invoke();
    }

    private static void ShowErrorBox(string title, string text, SDL_Window* parent)
    {
        EngineLog.Error($"{title}: {text}");
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, parent);
    }

    /// <summary>A fresh Windows has no program for many kinds of text files.</summary>
    private static bool TryOpenInNotepad(string file)
    {
        try
        {
            using Process? notepad = Process.Start(Path.Combine(Environment.SystemDirectory, "notepad.exe"), [file]);
            return notepad is not null;
        }
        catch (Win32Exception)
        {
            return false;
        }
    }

    private static SDL_SystemCursor SystemCursor(CursorShape shape) => shape switch
    {
        CursorShape.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
        CursorShape.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
        CursorShape.Cross => SDL_SystemCursor.SDL_SYSTEM_CURSOR_CROSSHAIR,
        CursorShape.SizeAcross => SDL_SystemCursor.SDL_SYSTEM_CURSOR_EW_RESIZE,
        CursorShape.SizeUpDown => SDL_SystemCursor.SDL_SYSTEM_CURSOR_NS_RESIZE,
        CursorShape.SizeAll => SDL_SystemCursor.SDL_SYSTEM_CURSOR_MOVE,
        CursorShape.Forbidden => SDL_SystemCursor.SDL_SYSTEM_CURSOR_NOT_ALLOWED,
        CursorShape.Wait => SDL_SystemCursor.SDL_SYSTEM_CURSOR_WAIT,
        _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT
    };
}
