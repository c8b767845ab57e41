namespace Vantrel.Engine;

public enum WindowMode { Windowed, Borderless, Exclusive }
public enum CursorMode { Free, Confined, Locked }
public enum CursorShape { Arrow, Text, Hand, Cross, SizeAcross, SizeUpDown, SizeAll, Forbidden, Wait }

/// <summary>How often pictures are shown: with the display's own rhythm, or at most so many a second (0: as many as can be).</summary>
public readonly record struct FramePacing(bool VSync, int MostPerSecond = 0);

public sealed record FileDialogOptions(string Title, bool Save = false, string? StartFolder = null)
{
    /// <summary>What may be picked: a label and its endings without dots, as in ("Pictures", "png;jpg").</summary>
    public IReadOnlyList<(string Label, string Endings)> Filters { get; init; } = [];
}

/// <summary>The window, or what stands in for it. All sizes are pixels.</summary>
public interface IDisplay : IDisposable
{
    Int2 PixelSize { get; }

    /// <summary>How much larger the player wants text and buttons, 1 for an ordinary screen.</summary>
    float Scale { get; }
    float RefreshRate { get; }
    bool Focused { get; }
    WindowMode Mode { get; set; }
    FramePacing Pacing { get; set; }
    CursorMode Cursor { get; set; }
    string Clipboard { get; set; }

    /// <summary>Keeps the screen from going dark.</summary>
    bool KeepAwake { get; set; }

    event Action? CloseRequested;
    event Action? SizeChanged;

    void SetSize(Int2 size);
    void SetCursor(CursorShape shape);

    /// <summary>Switches typing on; <paramref name="field"/> is where the text stands, for input methods.</summary>
    void BeginTextInput(RectF field);
    void EndTextInput();

    /// <summary>Lets the player choose a file. Null if there was none, or no file chooser.</summary>
    Task<string?> PickFile(FileDialogOptions options);
    void ShowError(string title, string text);

    /// <summary>Shows the finished picture and waits as <see cref="Pacing"/> says.</summary>
    void Present();
}
