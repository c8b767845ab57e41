/*
 * Turns the drag of one pointer into changes of a lower and an upper whole number. A press
 * captures the pointer, and Follow then maps each position to a value, picks the handle, stores
 * the result and raises the matching event. SetQuietly replaces the values and the range without
 * an event. Both paths end in Redraw, which places the handles and the fill as fractions of the
 * track.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>A slider with two handles for a range of whole numbers. The handles cannot pass each other.</summary>
public sealed class RangeSlider : Panel
{
    private readonly FractionPanel _track = new() { Classes = { "game-slider__track" }, IsHitTestVisible = false };
    private readonly Border _fill = new() { Classes = { "game-slider__fill" } };
    private readonly Border _lower = new() { Name = "low", Classes = { "game-slider__dragger" } };
    private readonly Border _upper = new() { Name = "high", Classes = { "game-slider__dragger" } };

    private float _lowest, _highest = 1;
    /// <summary>
    /// The pointer that drags now, or null. Presses and moves of other pointers are ignored until
    /// its capture ends.
    /// </summary>
    private IPointer? _pointer;

    /// <summary>
    /// The handle that the last press has grabbed. Null while both are under the pointer: the direction of the first move then decides.
    /// </summary>
    private Border? _held;

    public RangeSlider()
    {
        // A panel without a background gets no pointer input, and the track itself is excluded
        // from hit tests.
        Background = Brushes.Transparent;
        FractionPanel.SetH(_fill, 1);
        foreach (Border handle in (Border[])[_lower, _upper])
        {
            FractionPanel.SetY(handle, 0.5);
            FractionPanel.SetCentred(handle, true);
        }

        // Later children are drawn on top, so the handles cover the fill.
        _track.Children.AddRange([_fill, _lower, _upper]);
        Children.Add(_track);
    }

    /// <summary>Raised only when the player moves a handle.</summary>
    public event Action<float>? MinChanged, MaxChanged;

    public float MinValue { get; private set; }
    public float MaxValue { get; private set; }

    /// <summary>Values beyond the track's ends are kept until their handle is moved.</summary>
    public void SetQuietly(float minValue, float maxValue, float lowest, float highest)
    {
        (MinValue, MaxValue, _lowest, _highest) = (minValue, maxValue, lowest, highest);
        Redraw();
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        if (_pointer is not null || !e.Properties.IsLeftButtonPressed)
            return;

        _pointer = e.Pointer;
        _held = null;
        e.Pointer.Capture(this);
        Follow(e);
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        if (e.Pointer == _pointer)
            Follow(e);
    }

    protected override void OnPointerReleased(PointerReleasedEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        e.Handled = true;
        // Giving up the capture leads to OnPointerCaptureLost, which clears _pointer, so a drag
        // that is interrupted ends the same way.
        e.Pointer.Capture(null);
    }

    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        if (e.Pointer == _pointer)
            _pointer = null;
    }

    private void Follow(PointerEventArgs e)
    {
        e.Handled = true;
        if (_track.Bounds.Width <= 0)
            return;

        float at = float.Lerp(_lowest, _highest, (float)Math.Clamp(e.GetPosition(_track).X / _track.Bounds.Width, 0, 1));
        float value = MathF.Round(at);
        // With 2 and 8 set, a press at 4.6 is below the middle, 5, and takes the lower handle.
        // With both at 4, a press at 4.3 rounds to 4 and decides nothing; a move to 4.6 then takes
        // the upper one.
        if (_held is null && (value != MinValue || value != MaxValue))
            _held = at < (MinValue + MaxValue) / 2 ? _lower : _upper;

        // The other handle's value is the limit, so a handle dragged past it stops there.
        if (_held == _lower && MathF.Min(value, MaxValue) is var lower && lower != MinValue)
        {
            MinValue = lower;
            MinChanged?.Invoke(lower);
        }
        else if (_held == _upper && MathF.Max(value, MinValue) is var upper && upper != MaxValue)
        {
            MaxValue = upper;
            MaxChanged?.Invoke(upper);
        }

        Redraw();
    }

    private void Redraw()
    {
        double from = ShareOf(MinValue), to = ShareOf(MaxValue);
        FractionPanel.SetX(_lower, from);
        FractionPanel.SetX(_upper, to);
        FractionPanel.SetX(_fill, from);
        FractionPanel.SetW(_fill, Math.Max(0, to - from));
    }

    /// <summary>
    /// Values beyond the ends are drawn at the ends, and an empty range gives 0 instead of a
    /// division by zero.
    /// </summary>
    private double ShareOf(float value) => _highest > _lowest ? Math.Clamp((value - _lowest) / (_highest - _lowest), 0, 1) : 0;
}
