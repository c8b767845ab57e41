/*
 * Shows the label while the field's value is empty; Attach subscribes and also checks once,
 * because a value set earlier raised no event here.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Placeholder text over an empty text field.</summary>
public sealed class UITextPlaceholder(TextField field, TextBlock label)
{
    public void SetText(string text)
    {
        label.Text = text;
        Apply(field.Value);
    }

    public void Attach()
    {
        field.Changed += Apply;
        Apply(field.Value);
    }

    public void Detach() => field.Changed -= Apply;

    private void Apply(string value) => UDocUIUtil.SetVisible(label, value.Length == 0);
}
