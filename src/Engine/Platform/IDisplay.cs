namespace Vantrel.Engine;

public enum WindowMode { Windowed, Borderless, Exclusive, Maximized }
public enum CursorMode { Free, Confined, Locked }
public enum CursorShape { Arrow, Text, Hand, Cross, SizeAcross, SizeUpDown, SizeAll, Forbidden, Wait }

/// <summary>How often pictures are shown: with the display's own rhythm, or at most so many a second (0: as many as can be).</summary>
public readonly record struct FramePacing(bool VSync, int MaxFps = 0);

public sealed record FileDialogOptions(string Title, bool Save = false, string? StartFolder = null)
{
    /// <summary>What may be picked: a label and its endings without dots, as in ("Pictures", "png;jpg").</summary>
    public IReadOnlyList<(string Label, string Endings)> Filters { get; init; } = [];
}

/// <summary>The window, or what stands in for it. All sizes are pixels. <see cref="DisplayService"/> knows the one of a scene.</summary>
public interface IDisplay : IDisposable
{
    Int2 PixelSize { get; }

    /// <summary>The part that no notch or rounded corner hides, counted from the top left. <see cref="SizeChanged"/> tells of changes.</summary>
    RectF SafeArea { get; }

    /// <summary>Pixels on an inch, as far as the system tells.</summary>
    float Dpi { get; }

    /// <summary>The charge of the machine's battery from 0 to 1; negative if there is none.</summary>
    float BatteryLevel { get; }

    float RefreshRate { get; }
    bool Focused { get; }

    /// <summary>What the window really is: a wish that the system refused leaves it as it was.</summary>
    WindowMode Mode { get; set; }
    FramePacing Pacing { get; set; }

    /// <summary>Without the focus, or minimised, the game runs at 10 frames a second. An online battle goes on at full speed.</summary>
    bool FullSpeedInBackground { get; set; }
    CursorMode Cursor { get; set; }

    /// <summary>Somebody draws a pointer of their own, and the system's arrow would stand beside it.</summary>
    bool HideSystemCursor { get; set; }
    string Clipboard { get; set; }

    /// <summary>Keeps the screen from going dark.</summary>
    bool KeepAwake { get; set; }

    PlayerLocale Locale { get; }

    /// <summary>For those who draw with OpenGL; null without a window.</summary>
    IDisplayGl? Gl { get; }

    /// <summary>For <see cref="InputDevices"/>; null without a window.</summary>
    IInputHardware? InputHardware { get; }

    /// <summary>Asked when the player closes the window, but not by <see cref="RequestClose"/> or by the system's end. False keeps it open.</summary>
    Func<bool>? MayClose { get; set; }

    event Action? CloseRequested;
    event Action? SizeChanged;

    /// <summary>The system will end the game unless it gives memory back.</summary>
    event Action? LowMemory;

    /// <summary>The system has nothing to open this page, folder or file with. The player has asked for it, and should know.</summary>
    event Action<string>? OpenFailed;

    /// <summary>Raised when <see cref="Mode"/> changed, also by the player's Alt+Enter. Who remembers settings listens.</summary>
    event Action? ModeChanged;

    /// <summary>
    /// The size of the window or, in exclusive full screen, the resolution. Chosen in borderless full screen, it holds for the
    /// window that comes after.
    /// </summary>
    void SetSize(Int2 size);
    void SetCursor(CursorShape shape);

    /// <summary>Switches typing on; <paramref name="field"/> is where the text stands, for input methods.</summary>
    void BeginTextInput(RectF field);
    void EndTextInput();

    /// <summary>Lets the player choose a file. Null if there was none, or no file chooser.</summary>
    Task<string?> PickFile(FileDialogOptions options);

    /// <summary>Shows a page of the web in the player's browser, or a file in whatever program is for it.</summary>
    void OpenPage(Uri page);

    /// <summary>Shows a folder of the game's own in the system's file browser. Nothing happens if there is no such folder.</summary>
    void OpenFolder(DirectoryInfo folder);

    /// <summary>Ends the game.</summary>
    void RequestClose();

    /// <summary>
    /// Takes in what happened since the last call. Events of the window take effect at once, those of input devices
    /// are added to <paramref name="input"/>, with times that end at <paramref name="now"/>.
    /// </summary>
    void Pump(List<InputEvent> input, double now);

    /// <summary>Shows the finished picture and waits as <see cref="Pacing"/> says.</summary>
    void Present();
}
