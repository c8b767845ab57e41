namespace Vantrel.Engine;

/// <summary>A display without a window: it has a size and remembers all settings, so that the game runs as usual.</summary>
public sealed class HeadlessDisplay(Int2 size) : IDisplay
{
    /// <summary>Hidden pixels at the left, top, right and bottom.</summary>
    private Vector4 _hidden;

    public HeadlessDisplay() : this(new Int2(1920, 1080)) { }

    public event Action? CloseRequested;
    public event Action? SizeChanged;
    public event Action? ModeChanged;
    public event Action? LowMemory;
    public event Action<string>? OpenFailed;

    public Int2 PixelSize { get; private set; } = size;
    public RectF SafeArea => new(_hidden.X, _hidden.Y, PixelSize.X - _hidden.X - _hidden.Z, PixelSize.Y - _hidden.Y - _hidden.W);
    public float Dpi => 96;
    public float BatteryLevel { get; set; } = -1;
    public float RefreshRate => 60;
    public bool Focused { get; set; } = true;
    public FramePacing Pacing { get; set; }
    public bool FullSpeedInBackground { get; set; }
    public CursorMode Cursor { get; set; }
    public bool HideSystemCursor { get; set; }
    public string Clipboard { get; set; } = "";
    public bool KeepAwake { get; set; }
    public bool HasBrowser { get; set; } = true;
    public PlayerLocale Locale { get; set; } = new("en", "US");
    public IDisplayGl? Gl => null;
    public IInputHardware? InputHardware => null;
    public Func<bool>? MayClose { get; set; }

    /// <summary>The last page, folder or file that the game tried to open.</summary>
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

    /// <summary>Hides some pixels at each edge, as a notch would.</summary>
    public void SetNotch(int left, int top = 0, int right = 0, int bottom = 0)
    {
        _hidden = new Vector4(left, top, right, bottom);
        SizeChanged?.Invoke();
    }

    public void WarnOfLowMemory() => LowMemory?.Invoke();

    public void OpenPage(Uri page)
    {
        OpenedPage = page;
        if (!HasBrowser)
            OpenFailed?.Invoke(page.AbsoluteUri);
    }

    public void OpenFolder(DirectoryInfo folder) => OpenedPage = new Uri(folder.FullName);
    public void RequestClose() => CloseRequested?.Invoke();

    public void SetCursor(CursorShape shape) { }
    public void BeginTextInput(RectF field) { }
    public void EndTextInput() { }
    public Task<string?> PickFile(FileDialogOptions options) => Task.FromResult<string?>(null);
    public void Pump(List<InputEvent> input, double now) { }
    public void Present() { }
    public void Dispose() { }
}
