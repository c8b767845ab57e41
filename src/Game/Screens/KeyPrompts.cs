using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>
/// Updates texts that name a key while their screen is open: after a change of device or
/// keyboard layout, and when the settings are closed, where the player can change keys.
/// </summary>
public static class KeyPrompts
{
    private static readonly AttachedProperty<Action?> WriterProperty = AvaloniaProperty.RegisterAttached<Control, Action?>("Writer", typeof(KeyPrompts));

    /// <summary>Writes the text now, and again whenever the key's name changes while the element is on a screen.</summary>
    public static void Bind(Control sign, Action write)
    {
        sign.SetValue(WriterProperty, write);
        write();
    }

    internal static void Refresh(Control screens)
    {
        foreach (Control sign in screens.GetLogicalDescendants().OfType<Control>().Where(static control => control.IsSet(WriterProperty)).ToArray())
            sign.GetValue(WriterProperty)!();
    }
}
