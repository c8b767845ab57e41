using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>
/// Updates texts that name a key: when the player changes the device or the keyboard
/// layout, or has closed the settings. The screen need not be reopened.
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
