namespace Vantrel.Engine;

public enum WindowMode { Windowed, Borderless, Exclusive, Maximized }
public enum CursorMode { Free, Confined, Locked }
public enum CursorShape { Arrow, Text, Hand, Cross, SizeAcross, SizeUpDown, SizeAll, Forbidden, Wait }

/// <summary>Limit of the frame rate: the display's refresh rate, or a number of frames per second (0 for unlimited).</summary>
public readonly record struct FramePacing(bool VSync, int MaxFps = 0);

public sealed record FileDialogOptions(string Title, bool Save = false, string? StartFolder = null)
{
    /// <summary>Selectable file types: a label and its extensions without dots, as in ("Pictures", "png;jpg").</summary>
    public IReadOnlyList<(string Label, string Endings)> Filters { get; init; } = [];
}

/// <summary>The window, or its stand-in. All sizes are in pixels. <see cref="DisplayService"/> has the display of a scene.</summary>
public interface IDisplay : IDisposable
{
    Int2 PixelSize { get; }

    /// <summary>The part that no notch or rounded corner hides, relative to the top left. <see cref="SizeChanged"/> reports changes.</summary>
    RectF SafeArea { get; }

    /// <summary>Pixels per inch, as the system's scale implies.</summary>
    float Dpi { get; }

    /// <summary>The charge of the machine's battery from 0 to 1; negative if it is unknown.</summary>
    float BatteryLevel { get; }

    float RefreshRate { get; }
    bool Focused { get; }

    /// <summary>The actual mode of the window, even if the system refuses a change.</summary>
    WindowMode Mode { get; set; }
    FramePacing Pacing { get; set; }

    /// <summary>
    /// Whether the game runs at full speed while it is minimised or without focus, as an online battle needs it. If not, it runs at 10
    /// frames per second.
    /// </summary>
    bool FullSpeedInBackground { get; set; }
    CursorMode Cursor { get; set; }

    /// <summary>Whether the system's cursor is hidden, because the game draws one of its own.</summary>
    bool HideSystemCursor { get; set; }
    string Clipboard { get; set; }

    /// <summary>Whether the screen is kept from turning off.</summary>
    bool KeepAwake { get; set; }

    PlayerLocale Locale { get; }

    /// <summary>OpenGL contexts of the window; null without one.</summary>
    IDisplayGl? Gl { get; }

    /// <summary>Functions of the input devices, for <see cref="InputDevices"/>; null without a window.</summary>
    IInputHardware? InputHardware { get; }

    /// <summary>
    /// Called when the player closes the window, but not for <see cref="RequestClose"/> or when the system shuts down. False
    /// keeps it open.
    /// </summary>
    Func<bool>? MayClose { get; set; }

    event Action? CloseRequested;
    event Action? SizeChanged;

    /// <summary>Raised when the system asks the game to free memory.</summary>
    event Action? LowMemory;

    /// <summary>Raised when the system could not open this page, folder or file. The player must be told.</summary>
    event Action<string>? OpenFailed;

    /// <summary>Raised when <see cref="Mode"/> changed, also by Alt+Enter.</summary>
    event Action? ModeChanged;

    /// <summary>
    /// Sets the size of the window or, in exclusive full screen, the resolution. In borderless full screen, the size applies to
    /// the next window.
    /// </summary>
    void SetSize(Int2 size);
    void SetCursor(CursorShape shape);

    /// <summary>Enables text input. <paramref name="field"/> is the position of the text, for input methods.</summary>
    void BeginTextInput(RectF field);
    void EndTextInput();

    /// <summary>Lets the player choose a file. Null if the dialog was cancelled or could not be shown.</summary>
    Task<string?> PickFile(FileDialogOptions options);

    /// <summary>Opens a web page in the player's browser, or a file in its program.</summary>
    void OpenPage(Uri page);

    /// <summary>Opens one of the game's own folders in the system's file browser. Does nothing if the folder does not exist.</summary>
    void OpenFolder(DirectoryInfo folder);

    /// <summary>Asks the game to end.</summary>
    void RequestClose();

    /// <summary>
    /// Processes all events since the last call. Events of the window take effect at once. Those of input devices are added to
    /// <paramref name="input"/>, with times up to <paramref name="now"/>.
    /// </summary>
    void Pump(List<InputEvent> input, double now);

    /// <summary>Presents the finished frame, and limits the frame rate.</summary>
    void Present();
}
