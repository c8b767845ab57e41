using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Engine;

/// <summary>A line or block of text that the player can change.</summary>
public sealed class TextField : TextBox
{
    private bool _isQuiet;
    private string _known = "";

    /// <summary>Raised when a new text is applied, but not by <see cref="SetQuietly"/>.</summary>
    public event Action<string>? Changed;

    /// <summary>Whether typed text is applied only at Enter, or when the field loses the focus. Escape discards it.</summary>
    public bool IsDelayed { get; set; }

    /// <summary>Changes each new text before <see cref="Changed"/> is raised, but not one from <see cref="SetQuietly"/>.</summary>
    public Func<string, string>? Filter { get; set; }

    public string Value
    {
        get => Text ?? "";
        set => Text = value;
    }

    protected override Type StyleKeyOverride => typeof(TextBox);

    public void SetQuietly(string value)
    {
        _isQuiet = true;
        Value = value;
        _isQuiet = false;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == TextProperty && (_isQuiet || !IsDelayed || !IsFocused))
            Take();
    }

    /// <summary>
    /// Some keyboards send a diacritical mark by itself, after its letter. Both are composed to one character, as other keyboards
    /// send it and as searches expect it. Passwords stay as typed, since one may have been set like that.
    /// </summary>
    protected override void OnTextInput(TextInputEventArgs e)
    {
        if (PasswordChar == '\0' && SelectionStart == SelectionEnd && CaretIndex > 0 && e.Text is { Length: 1 } mark
            && Diacritics.Compose($"{Value[CaretIndex - 1]}{mark}") is { Length: 1 } letter)
        {
            (SelectionStart, SelectionEnd) = (CaretIndex - 1, CaretIndex);
            e.Text = letter;
        }

        base.OnTextInput(e);
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        if (IsDelayed && e.Key == Avalonia.Input.Key.Enter)
            Take();
        else if (IsDelayed && e.Key == Avalonia.Input.Key.Escape)
            SetQuietly(_known);
        base.OnKeyDown(e);
    }

    protected override void OnLostFocus(FocusChangedEventArgs e)
    {
        if (IsDelayed)
            Take();
        base.OnLostFocus(e);
    }

    private void Take()
    {
        string before = _known;
        _known = _isQuiet || Filter is null ? Value : Filter(Value);
        if (_known != Value)
            SetQuietly(_known);
        if (!_isQuiet && _known != before)
            Changed?.Invoke(_known);
    }
}
