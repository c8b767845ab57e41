using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Helper methods for the elements of document screens.</summary>
public static class UDocUIUtil
{
    /// <summary>Style class of elements that are removed from the layout.</summary>
    public const string HiddenClass = "g-hidden";

    public static void SetVisible(Control? element, bool visible) => element?.Classes.Set(HiddenClass, !visible);

    /// <summary>Converts a point on a screen into pixels from the lower left corner.</summary>
    public static Vector2 PanelToScreen(Control root, Point point) => UiHost.Of(root)!.ToScreen(point);

    /// <summary>Sets a button's text literally. In a normal caption, the first "_" marks an access key.</summary>
    public static void SetCaption(Button button, string name)
    {
        button.ContentTemplate ??= new FuncDataTemplate<string>((text, _) => new TextBlock { Text = text, FontSize = button.FontSize });
        button.Content = name;
    }

    /// <summary>Makes an element clickable. A press that is released elsewhere is no click.</summary>
    public static void OnClick(Control element, Action action) => element.PointerReleased += (_, e) =>
    {
        if (e.InitialPressMouseButton == Avalonia.Input.MouseButton.Left && new Rect(element.Bounds.Size).Contains(e.GetPosition(element)))
            action();
    };

    /// <summary>Enter in a text field triggers the button next to it, unless a question covers both.</summary>
    public static void OnEnter(Control field, Action action) => field.KeyDown += (_, e) =>
    {
        if (e.Key == Avalonia.Input.Key.Enter && !GameDialog.IsAsking)
            action();
    };

    /// <summary>Markup from the theme that several screens clone.</summary>
    public static TemplateSlot SharedTemplate(string key) => (TemplateSlot)Application.Current!.FindResource(key)!;

    /// <summary>The first element with this type and name in <paramref name="root"/>, or null.</summary>
    public static T? FindElement<T>(Control root, string name) where T : Control
    {
        foreach (Control element in Elements.SelfAndDescendants(root))
        {
            if (element is T found && found.Name == name)
                return found;
        }

        return null;
    }

    /// <summary>The first element with this type and name in <paramref name="root"/>. Throws if there is none.</summary>
    public static T Part<T>(this Control root, string name) where T : Control =>
        FindElement<T>(root, name) ?? throw new InvalidOperationException($"There is no {typeof(T).Name} '{name}' in {PlaceOf(root)}.");

    /// <summary>
    /// Describes an element for an error message by its name or classes, and its named ancestors. Rows and cards seldom have names.
    /// </summary>
    private static string PlaceOf(Control root) => string.Join(" in ", root.GetSelfAndLogicalAncestors().OfType<Control>()
        .Where(element => element == root || element.Name is not null)
        .Select(static element => $"{element.GetType().Name} '{element.Name ?? string.Join(' ', element.Classes)}'"));
}
