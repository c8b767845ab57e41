using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;
using Color = Vantrel.Engine.Color;
using UiColor = Avalonia.Media.Color;

namespace Vantrel.Core;

/// <summary>Colour picker over the rest of a screen. Reports every change at once; cancelling reports the initial colour again.</summary>
public sealed class ColorPickerElement : IDisposable
{
    private const double ClickDistance = 10;

    private readonly Panel _svBox, _hueBar;
    private readonly Control _svCursor, _hueCursor;
    private readonly Border _preview, _original;
    private readonly TextField _hexField;
    private readonly EditorDialog _dialog;

    /// <summary>The current colour in the HSV model, each component from 0 to 1.</summary>
    private double _hue, _saturation, _value;

    private Color _initialColor;
    private Action<Color>? _onColorChanged;
    private IPointer? _dragging;

    private ColorPickerElement(Control overlay)
    {
        Overlay = overlay;
        _dialog = new EditorDialog(overlay, Cancel);
        (_svBox, _svCursor, _hueBar, _hueCursor) = (Find<Panel>("sv-box"), Find<Control>("sv-cursor"), Find<Panel>("hue-bar"), Find<Control>("hue-cursor"));
        (_preview, _original, _hexField) = (Find<Border>("preview"), Find<Border>("original"), Find<TextField>("hex-field"));

        FollowDrags(_svBox, at => (_saturation, _value) = (at.X, 1 - at.Y));
        FollowDrags(_hueBar, at => _hue = at.X);
        _hexField.Changed += OnHexTyped;
        Find<Button>("confirm-btn").Click += (_, _) => Hide();
        Find<Button>("cancel-btn").Click += (_, _) => Cancel();
        UDocUIUtil.OnClick(_original, Cancel);

        // Close on a click only, not after a drag.
        Point pressed = default;
        overlay.PointerPressed += (_, e) => pressed = e.GetPosition(overlay);
        overlay.PointerReleased += (_, e) =>
        {
            if (e.Source == overlay && e.InitialPressMouseButton == Avalonia.Input.MouseButton.Left && Point.Distance(pressed, e.GetPosition(overlay)) <= ClickDistance)
                Cancel();
        };
    }

    /// <summary>The element that covers the screen while the picker is open.</summary>
    public Control Overlay { get; }

    public bool IsVisible => Overlay.IsVisible;

    public static ColorPickerElement Create(Panel parent) => new(UDocUIUtil.SharedTemplate("tpl-color-picker").CloneInto(parent));

    /// <summary>Parses three, four, six or eight hexadecimal digits: red, green, blue and perhaps alpha. Null for any other text.</summary>
    public static Color? ParseHex(string text)
    {
        string digits = text.Length is 3 or 4 ? string.Concat(text.Select(static digit => $"{digit}{digit}")) : text;
        if (digits.Length is not (6 or 8) || !digits.All(char.IsAsciiHexDigit))
            return null;

        byte[] channels = [.. Convert.FromHexString(digits), byte.MaxValue];
        return new Color(channels[0] / 255f, channels[1] / 255f, channels[2] / 255f, channels[3] / 255f);
    }

    public void SetTitle(string title) => Find<TextBlock>("title").Text = title;

    public void Show(Color initialColor, Action<Color> onColorChanged)
    {
        (_initialColor, _onColorChanged, _original.Background) = (initialColor, onColorChanged, HudColors.Brush(initialColor));
        _dialog.Open();
        SetColor(initialColor);
        WriteHex(initialColor);
    }

    public void Cancel()
    {
        _onColorChanged?.Invoke(_initialColor);
        Hide();
    }

    /// <summary>Closes the picker and keeps the last reported colour.</summary>
    public void Hide()
    {
        _dragging?.Capture(null);
        (_dragging, _onColorChanged) = (null, null);
        _dialog.Close();
    }

    public void Dispose()
    {
        Hide();
        (Overlay.Parent as Panel)?.Children.Remove(Overlay);
    }

    private static UiColor ToUi(Color color) => ((ISolidColorBrush)HudColors.Brush(color)).Color;

    private T Find<T>(string name) where T : Control => Overlay.Part<T>($"color-picker-{name}");

    /// <param name="move">Called with the pointer's position, as fractions of the area from its upper left.</param>
    private void FollowDrags(Control area, Action<Point> move)
    {
        area.PointerPressed += (_, e) =>
        {
            _dragging = e.Pointer;
            e.Pointer.Capture(area);
            Follow(e);
        };
        area.PointerMoved += (_, e) => Follow(e);
        area.PointerCaptureLost += (_, _) => _dragging = null;

        void Follow(PointerEventArgs e)
        {
            if (e.Pointer != _dragging || area.Bounds is not { Width: > 0, Height: > 0 } size)
                return;

            Point at = e.GetPosition(area);
            move(new Point(Math.Clamp(at.X / size.Width, 0, 1), Math.Clamp(at.Y / size.Height, 0, 1)));
            UiColor mixed = HsvColor.ToRgb(_hue * 360, _saturation, _value);
            var color = new Color(mixed.R / 255f, mixed.G / 255f, mixed.B / 255f);
            Paint(color);
            WriteHex(color);
            _onColorChanged?.Invoke(color);
            e.Handled = true;
        }
    }

    private void OnHexTyped(string text)
    {
        if (ParseHex(text) is not { } color)
            return;

        SetColor(color);
        _onColorChanged?.Invoke(color);
    }

    private void SetColor(Color color)
    {
        HsvColor parts = ToUi(color).ToHsv();
        (_hue, _saturation, _value) = (parts.H / 360, parts.S, parts.V);
        Paint(color);
    }

    private void WriteHex(Color color) => _hexField.SetQuietly((ToUi(color).ToUInt32() & 0xFFFFFF).ToString("X6"));

    /// <summary>Shows a colour in the picker. Its square consists of the pure hue under a white and a black gradient.</summary>
    private void Paint(Color color)
    {
        _preview.Background = HudColors.Brush(color);
        _svBox.Background = new SolidColorBrush(HsvColor.ToRgb(_hue * 360, 1, 1));
        FractionPanel.SetX(_svCursor, _saturation);
        FractionPanel.SetY(_svCursor, 1 - _value);
        FractionPanel.SetX(_hueCursor, _hue);
    }
}
