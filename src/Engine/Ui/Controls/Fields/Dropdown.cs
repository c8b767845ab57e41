using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Engine;

/// <summary>A choice of one entry from a list that opens on a click.</summary>
public sealed class Dropdown : ComboBox
{
    private bool _isQuiet;

    /// <summary>Raised with the number of the entry by the player's choice and by <c>Value = …</c>, not by <see cref="SetQuietly"/>.</summary>
    public event Action<int>? Changed;

    /// <summary>The number of the chosen entry, -1 for none.</summary>
    public int Value
    {
        get => SelectedIndex;
        set => SelectedIndex = value;
    }

    protected override Type StyleKeyOverride => typeof(ComboBox);

    /// <summary>Replaces the entries and keeps the chosen number, if there still is such an entry.</summary>
    public void SetChoices(IReadOnlyList<string> choices)
    {
        int chosen = SelectedIndex;
        _isQuiet = true;
        ItemsSource = choices;
        SelectedIndex = chosen < choices.Count ? chosen : -1;
        _isQuiet = false;
    }

    public void SetQuietly(int value)
    {
        _isQuiet = true;
        Value = value;
        _isQuiet = false;
    }

    protected override void OnPointerReleased(PointerReleasedEventArgs e)
    {
        // Its page may have gone since the press. An unseen list closes as soon as it opens, and the toolkit would open it again, without end.
        if (!IsEffectivelyVisible)
            PseudoClasses.Set(":pressed", false);
        base.OnPointerReleased(e);
    }

    /// <summary>The wheel turns the open list. On a closed one it is meant for the page.</summary>
    protected override void OnPointerWheelChanged(PointerWheelEventArgs e)
    {
        if (IsDropDownOpen)
            base.OnPointerWheelChanged(e);
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == SelectedIndexProperty && !_isQuiet)
            Changed?.Invoke(Value);
    }
}
