using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Engine;

/// <summary>
/// A text field for a number. The entry is applied at Enter or when the field loses the focus. If it is not a number, or the
/// player presses Escape, the previous number returns.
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
        // The field shows fewer digits than the value may have, so parsing an untouched text would change the value.
        if (Text != Format(_value) && TryRead(Diacritics.ToHalfWidth(Text ?? ""), out T entered))
            Value = entered;
        Text = Format(_value);
    }
}
