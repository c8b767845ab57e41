using System.Text.Json;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>A panel of a canvas screen that the player can drag and scale. It stores its position, but not its size.</summary>
public sealed class DragScaleableUI : Panel
{
    private const float ScaleStep = 0.25f, MinScale = 0.5f, MaxScale = 4;

    /// <summary>The panel's centre stays at least this many pixels inside the screen.</summary>
    private const float EdgePixels = 50;

    private readonly TranslateTransform _shift = new();
    private Size _originalSize;
    private IPointer? _pointer;
    private Vector2 _offSet;

    /// <summary>Centre of the panel, in pixels from the lower left corner; null for the position in the markup.</summary>
    private Vector2? _pixelPosition;

    public DragScaleableUI()
    {
        Background = Brushes.Transparent;
        RenderTransform = _shift;
        Classes.Add(UiInput.BlockCameraInputClass);
        AddHandler(Button.ClickEvent, OnButton);
    }

    public event Action? OnScaleChanged;

    /// <summary>Key under which the panel's position is stored; empty to store nothing.</summary>
    public string buttonName { get; set; } = "";

    /// <summary>Button that enlarges the panel; null if it has none.</summary>
    [ResolveByName]
    public Button? upscaleBtn { get; set; }

    [ResolveByName]
    public Button? downscaleBtn { get; set; }

    public float scale { get; private set; } = 1;

    private string SaveKey => $"Drag_{buttonName}";

    /// <summary>Enlarges the panel by one step, or shrinks it if the number is negative.</summary>
    public void DeltaScale(float delta)
    {
        scale = Math.Clamp(scale + (delta >= 0 ? ScaleStep : -ScaleStep), MinScale, MaxScale);
        SetScale();
    }

    public void SetScale()
    {
        if (_originalSize != default)
            (Width, Height) = _originalSize * scale;
        OnScaleChanged?.Invoke();
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property != BoundsProperty || Bounds.Width <= 0)
            return;

        if (_originalSize == default)
        {
            _originalSize = Bounds.Size;
            _pixelPosition = ReadPlace();
        }

        // Wait until the layout has positioned the surrounding panels.
        if (_pixelPosition is not null)
            LayoutUpdated += RestorePosition;
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        if (_pointer is not null || !e.Properties.IsLeftButtonPressed)
            return;

        _pointer = e.Pointer;
        _offSet = (_pixelPosition ?? UiHost.Of(this)!.ToScreen(GetLayoutCenter())) - PixelOf(e);
        e.Pointer.Capture(this);
        e.Handled = true;
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        if (e.Pointer == _pointer)
            MoveTo(PixelOf(e) + _offSet);
    }

    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        _pointer = null;
        if (buttonName.Length > 0 && _pixelPosition is { } place)
            KeyValueStore.Shared.Set(SaveKey, JsonSerializer.Serialize(new DragScaleableUIConfig(new Place(place.X, place.Y, 0))));
    }

    private void OnButton(object? sender, RoutedEventArgs e)
    {
        if (e.Source == upscaleBtn || e.Source == downscaleBtn)
            DeltaScale(e.Source == upscaleBtn ? 1 : -1);
    }

    private void RestorePosition(object? sender, EventArgs e)
    {
        LayoutUpdated -= RestorePosition;
        MoveTo(_pixelPosition!.Value);
    }

    private void MoveTo(Vector2 pixel)
    {
        if (UiHost.Of(this) is not { } ui)
            return;

        var edge = new Vector2(EdgePixels);
        Size screen = ui.Root.ClientSize * ui.Scale;
        _pixelPosition = Vector2.Clamp(pixel, edge, new Vector2((float)screen.Width, (float)screen.Height) - edge);
        (_shift.X, _shift.Y) = ui.ToPanel(_pixelPosition.Value) - GetLayoutCenter();
    }

    private Point GetLayoutCenter() => this.GetVisualParent()!.TranslatePoint(Bounds.Center, TopLevel.GetTopLevel(this)!) ?? default;

    private Vector2 PixelOf(PointerEventArgs e) => UiHost.Of(this)!.ToScreen(e.GetPosition(null));

    private Vector2? ReadPlace()
    {
        if (buttonName.Length == 0 || !KeyValueStore.Shared.Has(SaveKey))
            return null;

        try
        {
            return JsonSerializer.Deserialize<DragScaleableUIConfig>(KeyValueStore.Shared.GetString(SaveKey))?.pos is { } place
                ? new Vector2(place.x, place.y)
                : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private sealed record DragScaleableUIConfig(Place? pos);

    private sealed record Place(float x, float y, float z);
}
