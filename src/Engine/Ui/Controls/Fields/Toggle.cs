using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>Checkbox that can be set without raising <see cref="Changed"/>.</summary>
public sealed class Toggle : CheckBox
{
    private bool _isQuiet;

    /// <summary>Raised by the player's choice and by <c>Value = …</c>, not by <see cref="SetQuietly"/>.</summary>
    public event Action<bool>? Changed;

    public bool Value
    {
        get => IsChecked == true;
        set => IsChecked = value;
    }

    protected override Type StyleKeyOverride => typeof(CheckBox);

    public void SetQuietly(bool value)
    {
        _isQuiet = true;
        Value = value;
        _isQuiet = false;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == IsCheckedProperty && !_isQuiet)
            Changed?.Invoke(Value);
    }
}
