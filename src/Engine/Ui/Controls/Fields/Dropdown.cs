using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Engine;

/// <summary>Drop-down list to choose one entry.</summary>
public sealed class Dropdown : ComboBox
{
    private bool _isQuiet;

    /// <summary>Raised with the index of the entry by the player's choice and by <c>Value = …</c>, not by <see cref="SetQuietly"/>.</summary>
    public event Action<int>? Changed;

    /// <summary>Index of the chosen entry, -1 for none.</summary>
    public int Value
    {
        get => SelectedIndex;
        set => SelectedIndex = value;
    }

    protected override Type StyleKeyOverride => typeof(ComboBox);

    /// <summary>Replaces the entries and keeps the chosen index, if there still is such an entry.</summary>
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
        // The page may have been hidden since the press. A hidden drop-down closes as soon as it opens, and the toolkit would
        // open it again, endlessly.
        if (!IsEffectivelyVisible)
            PseudoClasses.Set(":pressed", false);
        base.OnPointerReleased(e);
    }

    /// <summary>The wheel scrolls the open list. Over a closed one it must scroll the page.</summary>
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
