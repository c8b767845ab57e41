using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>A slider whose thumb goes where the player clicks.</summary>
public class SliderField : Slider
{
    private bool _isQuiet;

    /// <summary>Raised when the player changes the value and by <c>Value = …</c>, not by <see cref="SetQuietly"/>.</summary>
    public event Action<float>? Changed;

    protected override Type StyleKeyOverride => typeof(Slider);

    public void SetQuietly(float value)
    {
        _isQuiet = true;
        Value = value;
        _isQuiet = false;
    }

    /// <summary>Sets the range without raising an event. The value is clamped to it.</summary>
    public void SetRangeQuietly(float minimum, float maximum)
    {
        _isQuiet = true;
        (Minimum, Maximum) = (minimum, maximum);
        _isQuiet = false;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == ValueProperty && !_isQuiet)
            Changed?.Invoke((float)Value);
    }
}
