using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Avalonia.LogicalTree;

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
        foreach (Control element in Elements.SelfAndDescendants(root))
        {
            if (element is T found && found.Name == name)
                return found;
        }

        return null;
    }

    /// <summary>The first element of this kind and name below <paramref name="root"/>, which the markup must have.</summary>
    public static T Part<T>(this Control root, string name) where T : Control =>
        FindElement<T>(root, name) ?? throw new InvalidOperationException($"There is no {typeof(T).Name} '{name}' in {PlaceOf(root)}.");

    /// <summary>Rows and cards seldom have a name, so their classes and the names around them must do.</summary>
    private static string PlaceOf(Control root) => string.Join(" in ", root.GetSelfAndLogicalAncestors().OfType<Control>()
        .Where(element => element == root || element.Name is not null)
        .Select(static element => $"{element.GetType().Name} '{element.Name ?? string.Join(' ', element.Classes)}'"));
}
