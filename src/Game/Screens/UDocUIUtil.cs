using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;

namespace Vantrel.Core;

/// <summary>What many document screens need to do with their elements.</summary>
public static class UDocUIUtil
{
    /// <summary>Elements with this class are not there.</summary>
    public const string HiddenClass = "g-hidden";

    public static void SetVisible(Control? element, bool visible) => element?.Classes.Set(HiddenClass, !visible);

    /// <summary>Where a place on the screens lies in pixels from the lower left.</summary>
    public static Vector2 PanelToScreen(Control root, Point point) => UiHost.Of(root)!.ToScreen(point);

    /// <summary>Writes a name on a button as somebody has given it. Elsewhere, the first "_" marks the letter of a short cut.</summary>
    public static void SetCaption(Button button, string name)
    {
        button.ContentTemplate ??= new FuncDataTemplate<string>((text, _) => new TextBlock { Text = text, FontSize = button.FontSize });
        button.Content = name;
    }

    /// <summary>Makes a card or a row as good as a button. A press that left it before it ended is no click.</summary>
    public static void OnClick(Control element, Action action) => element.PointerReleased += (_, e) =>
    {
        if (e.InitialPressMouseButton == Avalonia.Input.MouseButton.Left && new Rect(element.Bounds.Size).Contains(e.GetPosition(element)))
            action();
    };

    /// <summary>Enter in a field does what the button beside it does, unless a question covers both.</summary>
    public static void OnEnter(Control field, Action action) => field.KeyDown += (_, e) =>
    {
        if (e.Key == Avalonia.Input.Key.Enter && !GameDialog.IsAsking)
            action();
    };

    /// <summary>Markup that several screens clone. It stands in the theme.</summary>
    public static TemplateSlot SharedTemplate(string key) => (TemplateSlot)Application.Current!.FindResource(key)!;

    /// <summary>The first element of this kind and name below <paramref name="root"/>, or null.</summary>
    public static T? FindElement<T>(Control root, string name) where T : Control
    {
        foreach (Control element in Elements.In(root))
        {
            if (element is T found && found.Name == name)
                return found;
        }

        return null;
    }
}
