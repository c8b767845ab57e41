using System.Numerics;
using System.Runtime.InteropServices;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media.Imaging;
using Avalonia.Platform;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;
using Color = Avalonia.Media.Color;

namespace Vantrel.Tests.UI.Toolkit;

/// <summary>The interface without a window: real clicks and keys, optional rendering, and a clock that the test advances.</summary>
internal sealed class UiRig : IDisposable
{
    private const double FrameSeconds = 1 / 60.0;

    private readonly MemorySurface? _picture;
    private double _now;

    public UiRig(bool paints = false, int width = 1920, int height = 1080)
    {
        UiToolkit.Start(() => new GameTheme());
        Display = new HeadlessDisplay(new Int2(width, height));
        _picture = paints ? new MemorySurface() : null;
        Ui = new UiHost(Display, (IUiSurface?)_picture ?? new NullSurface());
        EngineLog.Written += Listen;
    }

    public HeadlessDisplay Display { get; }
    public UiHost Ui { get; }
    public UiInput Input => Ui.Input;

    /// <summary>Number of frames that have been painted.</summary>
    public int Pictures => _picture!.Version;

    /// <summary>The errors that were logged since the start.</summary>
    public List<string> Errors { get; } = [];

    /// <summary>Adds an element and lets it be laid out. Clicks find it from then on.</summary>
    public T Show<T>(T element) where T : Control
    {
        Ui.Documents.Children.Add(element);
        Frame();
        return element;
    }

    public void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++)
        {
            _now += FrameSeconds;
            Ui.Clock.Advance(FrameSeconds);
            Ui.Update();
            Ui.Paint();
            Ui.Input.StartFrame(FrameSeconds);
        }
    }

    /// <summary>The middle of an element in pixels, counted from the lower left like all input.</summary>
    public Vector2 MiddleOf(Control element)
    {
        var middle = new Point(element.Bounds.Width / 2, element.Bounds.Height / 2);
        return Ui.ToScreen(element.TranslatePoint(middle, Ui.Root)!.Value);
    }

    /// <summary>True if a click into the middle of the element would hit it.</summary>
    public bool IsOnTop(Control element) => Input.Pick(MiddleOf(element)) is { } hit && (hit == element || element.IsVisualAncestorOf(hit));

    /// <summary>Clicks like a player, and runs the frame. Returns true if the interface handled the click.</summary>
    public bool Click(Control element, int button = 0) => Click(MiddleOf(element), button);

    public bool Click(Vector2 at, int button = 0)
    {
        Send(new InputEvent(InputEventKind.MouseMove) { Position = at });
        bool isTaken = Send(new InputEvent(InputEventKind.MouseDown) { Position = at, Code = button });
        Assert.Equal(isTaken, Send(new InputEvent(InputEventKind.MouseUp) { Position = at, Code = button }));
        Frame();
        return isTaken;
    }

    /// <summary>Presses the left button, moves and lets go.</summary>
    public void Drag(Vector2 from, params ReadOnlySpan<Vector2> way)
    {
        Send(new InputEvent(InputEventKind.MouseMove) { Position = from });
        Send(new InputEvent(InputEventKind.MouseDown) { Position = from });
        Vector2 at = from;
        foreach (Vector2 to in way)
        {
            Send(new InputEvent(InputEventKind.MouseMove) { Position = to, Delta = to - at });
            at = to;
        }

        Send(new InputEvent(InputEventKind.MouseUp) { Position = at });
        Frame();
    }

    /// <summary>Presses and releases a key by its USB usage number. True if the interface took it.</summary>
    public bool Press(int key, int symbol = 0, KeyModifiers modifiers = KeyModifiers.None)
    {
        bool isTaken = Send(new InputEvent(InputEventKind.KeyDown) { Code = key, Symbol = symbol, Modifiers = modifiers });
        Assert.Equal(isTaken, Send(new InputEvent(InputEventKind.KeyUp) { Code = key, Symbol = symbol, Modifiers = modifiers }));
        Frame();
        return isTaken;
    }

    public void Type(string text)
    {
        Send(new InputEvent(InputEventKind.Text) { Text = text });
        Frame();
    }

    public bool Send(InputEvent e) => Input.TryHandle(e with { Time = _now });

    /// <summary>The colour of a pixel, with premultiplied alpha.</summary>
    public Color ColorAt(Vector2 pixel)
    {
        using ILockedFramebuffer picture = _picture!.Bitmap!.Lock();
        int row = picture.Size.Height - 1 - (int)pixel.Y;
        int bytes = Marshal.ReadInt32(picture.Address, row * picture.RowBytes + (int)pixel.X * 4);
        return Color.FromArgb((byte)(bytes >> 24), (byte)bytes, (byte)(bytes >> 8), (byte)(bytes >> 16));
    }

    /// <summary>Writes the picture to a file, to look at.</summary>
    public void Save(string path)
    {
        Frame(2);
        _picture!.Bitmap!.Save(path, PngBitmapEncoderOptions.Default);
    }

    public void Dispose()
    {
        EngineLog.Written -= Listen;
        Ui.Dispose();
    }

    private void Listen(EngineLogEntry entry)
    {
        if (entry.Level == EngineLogLevel.Error)
            Errors.Add(entry.Message);
    }
}
