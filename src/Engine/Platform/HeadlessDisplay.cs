namespace Vantrel.Engine;

/// <summary>A display that nobody sees: it has a size and remembers what it was told, so that the game runs as usual.</summary>
public sealed class HeadlessDisplay(Int2 size) : IDisplay
{
    public HeadlessDisplay() : this(new Int2(1920, 1080)) { }

    public event Action? CloseRequested;
    public event Action? SizeChanged;
    public event Action? ModeChanged;

    public Int2 PixelSize { get; private set; } = size;
    public float Scale => 1;
    public float RefreshRate => 60;
    public bool Focused => true;
    public FramePacing Pacing { get; set; }
    public bool FullSpeedInBackground { get; set; }
    public CursorMode Cursor { get; set; }
    public string Clipboard { get; set; } = "";
    public bool KeepAwake { get; set; }
    public bool HasFileChooser => false;
    public PlayerLocale Locale { get; set; } = new("en", "US");
    public IDisplayGl? Gl => null;
    public IInputHardware? InputHardware => null;

    /// <summary>The page that the player's browser would show now.</summary>
    public Uri? OpenedPage { get; private set; }

    public WindowMode Mode
    {
        get;
        set
        {
            if (field == value)
                return;

            field = value;
            ModeChanged?.Invoke();
        }
    }

    public void SetSize(Int2 size)
    {
        if (size == PixelSize)
            return;

        PixelSize = size;
        SizeChanged?.Invoke();
    }

    public void OpenPage(Uri page) => OpenedPage = page;
    public void RequestClose() => CloseRequested?.Invoke();

    public void SetCursor(CursorShape shape) { }
    public void BeginTextInput(RectF field) { }
    public void EndTextInput() { }
    public Task<string?> PickFile(FileDialogOptions options) => Task.FromResult<string?>(null);
    public void ShowError(string title, string text) => EngineLog.Error($"{title}: {text}");
    public void Pump(List<InputEvent> input, double now) { }
    public void Present() { }
    public void Dispose() { }
}
