using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Engine;

/// <summary>
/// A field for a number. What the player types counts when Enter is pressed or the field loses the focus; what is no number
/// by then gives way to the one that was there before, as does all that he has typed when he presses Escape.
/// </summary>
public abstract class NumberField<T> : TextBox where T : struct, IEquatable<T>
{
    private T _value;

    protected NumberField() => Text = Format(default);

    /// <summary>Raised by the player's entry and by <c>Value = …</c>, not by <see cref="SetWithoutNotify"/>.</summary>
    public event Action<T>? Changed;

    public T Value
    {
        get => _value;
        set
        {
            if (_value.Equals(value))
                return;

            SetWithoutNotify(value);
            Changed?.Invoke(value);
        }
    }

    protected override Type StyleKeyOverride => typeof(TextBox);

    public void SetWithoutNotify(T value)
    {
        _value = value;
        Text = Format(value);
    }

    protected abstract string Format(T value);
    protected abstract bool TryRead(string text, out T value);

    protected override void OnKeyDown(KeyEventArgs e)
    {
        if (e.Key == Avalonia.Input.Key.Enter)
            Commit();
        else if (e.Key == Avalonia.Input.Key.Escape)
            Text = Format(_value);
        base.OnKeyDown(e);
    }

    protected override void OnLostFocus(FocusChangedEventArgs e)
    {
        Commit();
        base.OnLostFocus(e);
    }

    private void Commit()
    {
        // The field shows fewer digits than the value may have: an untouched text would be a new value.
        if (Text != Format(_value) && TryRead(Diacritics.ToHalfWidth(Text ?? ""), out T entered))
            Value = entered;
        Text = Format(_value);
    }
}
