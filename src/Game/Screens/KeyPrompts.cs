using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>
/// Whatever names a key on a screen. It is written anew when the player takes up another device, switches the keyboard's layout or has
/// closed the settings, without opening the screen anew.
/// </summary>
public static class KeyPrompts
{
    private static readonly AttachedProperty<Action?> WriterProperty = AvaloniaProperty.RegisterAttached<Control, Action?>("Writer", typeof(KeyPrompts));

    /// <summary>Writes now, and again whenever the player would press something else, as long as the element is on a screen.</summary>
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
