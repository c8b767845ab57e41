/*
 * Turns horizontal dragging into a float between LowValue and HighValue. A left press stores and
 * captures the pointer; each move then adds the distance since the last one, as a share of the
 * track's width, to _dragValue. Move stores the result, tells the property system and places fill
 * and dragger. Release, CancelDrag and a lost capture all end in EndDrag.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>
/// A slider that is dragged by relative movement: a press does not make the value jump, and fine changes are possible anywhere on
/// the track.
/// </summary>
public sealed class GameSlider : Panel
{
    public static readonly StyledProperty<float> LowValueProperty = AvaloniaProperty.Register<GameSlider, float>(nameof(LowValue));
    public static readonly StyledProperty<float> HighValueProperty = AvaloniaProperty.Register<GameSlider, float>(nameof(HighValue), 1);
    /// <summary>
    /// A direct property keeps no value of its own: it reads _value, so Move has to raise the
    /// change itself.
    /// </summary>
    public static readonly DirectProperty<GameSlider, float> ValueProperty =
        AvaloniaProperty.RegisterDirect<GameSlider, float>(nameof(Value), slider => slider.Value, (slider, value) => slider.Value = value);

    private readonly FractionPanel _track = new() { Name = "track", IsHitTestVisible = false };
    private readonly Border _fill = new() { Name = "fill" };
    private readonly Border _dragger = new() { Name = "dragger" };

    private float _value;
    /// <summary>
    /// The pointer that drags, null between drags. Events of other pointers are ignored.
    /// </summary>
    private IPointer? _pointer;
    private double _lastX;

    /// <summary>The value that the drag has reached. Clamped to the range.</summary>
    private float _dragValue;

    public GameSlider()
    {
        // Without a background only the parts would receive the pointer, and these are not hit-testable.
        Background = Brushes.Transparent;
        Classes.Add("game-slider");
        _track.Classes.Add("game-slider__track");
        _fill.Classes.Add("game-slider__fill");
        _dragger.Classes.Add("game-slider__dragger");
        FractionPanel.SetH(_fill, 1);
        FractionPanel.SetY(_dragger, 0.5);
        FractionPanel.SetCentred(_dragger, true);
        _track.Children.AddRange([_fill, _dragger]);
        Children.Add(_track);
        Redraw();
    }

    /// <summary>Raised with the new value whenever a drag changes it.</summary>
    public event Action<float>? onValueChanged;

    /// <summary>Raised once at the end of each drag, however it ends.</summary>
    public event Action? onDragEnded;

    public float LowValue
    {
        get => GetValue(LowValueProperty);
        set => SetValue(LowValueProperty, value);
    }

    public float HighValue
    {
        get => GetValue(HighValueProperty);
        set => SetValue(HighValueProperty, value);
    }

    /// <summary>Always clamped to the range, so write the range first in markup. Setting it does not raise <see cref="onValueChanged"/>.</summary>
    public float Value
    {
        get => _value;
        set => SetValueWithoutNotify(value);
    }

    public bool IsDragging => _pointer is not null;

    public void SetRange(float low, float high)
    {
        LowValue = low;
        HighValue = high;
    }

    public void SetValueWithoutNotify(float newValue)
    {
        // Resets the drag's value too, so a value set during a drag is where the next movement
        // continues.
        _dragValue = Clamp(newValue);
        Move(_dragValue);
    }

    public void CancelDrag()
    {
        // Giving up the capture can itself lead to EndDrag through OnPointerCaptureLost; the call
        // below then finds no pointer and does nothing.
        _pointer?.Capture(null);
        EndDrag();
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == LowValueProperty || change.Property == HighValueProperty)
        {
            // The old value may lie outside the new range: 5 becomes 3 when HighValue drops from
            // 10 to 3.
            SetValueWithoutNotify(Value);
            Redraw();
        }
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        if (IsDragging || !e.Properties.IsLeftButtonPressed)
            return;

        _pointer = e.Pointer;
        _lastX = e.GetPosition(this).X;
        _dragValue = Value;
        e.Pointer.Capture(this);
        e.Handled = true;
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        e.Handled = true;
        double x = e.GetPosition(this).X;
        double moved = x - _lastX;
        // Stored before the width is checked, so that movement over a track without width is
        // dropped and not made up for later in one jump.
        _lastX = x;
        if (_track.Bounds.Width <= 0)
            return;

        // With a track 200 wide and a range of 0 to 10, moving by 50 adds 2.5. Movement past an
        // end is lost in the clamp, so turning back takes effect at once.
        _dragValue = Clamp(_dragValue + (float)(moved / _track.Bounds.Width) * (HighValue - LowValue));
        // A step too small to count stays in _dragValue and adds up with the next ones. Pushing on
        // at an end of the range raises no event either.
        if (IsNearly(_dragValue, Value))
            return;

        Move(_dragValue);
        onValueChanged?.Invoke(Value);
    }

    protected override void OnPointerReleased(PointerReleasedEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        e.Handled = true;
        CancelDrag();
    }

    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        if (e.Pointer == _pointer)
            EndDrag();
    }

    /// <summary>
    /// The tolerance grows with the values, about 0.001 near 1000. The Epsilon term keeps it above
    /// zero, so that two zeros count as equal.
    /// </summary>
    private static bool IsNearly(float a, float b) =>
        MathF.Abs(a - b) < MathF.Max(1e-6f * MathF.Max(MathF.Abs(a), MathF.Abs(b)), float.Epsilon * 8);

    /// <summary>
    /// LowValue wins if the range is inverted: with 5 and 1 as limits every number becomes 5.
    /// </summary>
    private float Clamp(float value) => MathF.Max(LowValue, MathF.Min(HighValue, value));

    private void EndDrag()
    {
        if (_pointer is null)
            return;

        // Cleared before the event, so a handler sees IsDragging as false and can call CancelDrag
        // without raising the event again.
        _pointer = null;
        onDragEnded?.Invoke();
    }

    private void Move(float value)
    {
        float before = _value;
        _value = value;
        RaisePropertyChanged(ValueProperty, before, value);
        Redraw();
    }

    private void Redraw()
    {
        float range = HighValue - LowValue;
        // An empty or inverted range puts the dragger at the start and avoids a division by zero.
        // Otherwise 2.5 in 0 to 10 gives 0.25.
        double share = range > 0 ? (Value - LowValue) / range : 0;
        FractionPanel.SetW(_fill, share);
        FractionPanel.SetX(_dragger, share);
    }
}
