using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>
/// Context menu of an editor's screen. To open it, clear it, add the items, and show it at a point or below an element. A press outside
/// closes it, and so does the back key.
/// </summary>
public sealed class UIContextMenu : IDisposable
{
    private const string ShellTemplate = "tpl-context-menu", ItemTemplate = "tpl-ctx-item", DividerTemplate = "tpl-ctx-divider", HintTemplate = "tpl-ctx-hint";
    private const string DangerClass = "g-danger-hover", AccentClass = "g-ctx-item--accent";

    /// <summary>Above everything else on the screen.</summary>
    private const int TopZIndex = 1000;

    private readonly Control _container, _overlay, _menu;
    private readonly Panel _entries;
    private readonly TemplateSlot _itemTemplate, _dividerTemplate, _hintTemplate;

    /// <summary>The requested position. The menu may be moved from there to fit the screen.</summary>
    private Point _anchor;

    private UIContextMenu(Control container, Func<string, TemplateSlot?> templates)
    {
        _container = container;
        _overlay = container.Part<Control>("ctx-overlay");
        _menu = container.Part<Control>("ctx-menu");
        _entries = container.Part<Panel>("ctx-entries");
        (_itemTemplate, _dividerTemplate, _hintTemplate) = (templates(ItemTemplate)!, templates(DividerTemplate)!, templates(HintTemplate)!);
        _overlay.ClosesOnBack(Hide);
        _overlay.PointerPressed += OnPressedOutside;
        _menu.SizeChanged += (_, _) => ClampToScreen();
    }

    public bool IsVisible => !_overlay.Classes.Contains(UDocUIUtil.HiddenClass);

    /// <param name="root">Root of the screen.</param>
    /// <param name="templates">Finds a template by name, as <see cref="UDocUIUtil.SharedTemplate"/> does.</param>
    public static UIContextMenu Create(Panel root, Func<string, TemplateSlot?> templates)
    {
        Control container = templates(ShellTemplate)!.CloneInto(root);
        container.ZIndex = TopZIndex;
        return new UIContextMenu(container, templates);
    }

    /// <param name="action">Runs after the menu has closed, so it may open the menu again.</param>
    /// <param name="danger">Marks an action that deletes something.</param>
    /// <param name="accent">Highlights the item.</param>
    public UIContextMenu AddItem(string text, Action action, bool danger = false, bool accent = false)
    {
        var button = (Button)_itemTemplate.CloneInto(_entries);
        UDocUIUtil.SetCaption(button, text);
        button.Classes.Set(DangerClass, danger);
        button.Classes.Set(AccentClass, accent);
        button.Click += (_, _) =>
        {
            Hide();
            action();
        };
        return this;
    }

    public UIContextMenu AddDivider()
    {
        _dividerTemplate.CloneInto(_entries);
        return this;
    }

    /// <summary>Adds a line of text without an action.</summary>
    public UIContextMenu AddHint(string text)
    {
        ((TextBlock)_hintTemplate.CloneInto(_entries)).Text = text;
        return this;
    }

    public void Clear() => _entries.Children.Clear();

    /// <summary>Opens the menu at this position. An empty menu stays closed.</summary>
    public void ShowAt(Point panelPosition)
    {
        if (_entries.Children.Count == 0)
            return;

        UDocUIUtil.SetVisible(_overlay, true);
        _overlay.UpdateLayout();
        _anchor = TopLevel.GetTopLevel(_overlay)!.TranslatePoint(panelPosition, _overlay) ?? panelPosition;
        _menu.MaxHeight = _overlay.Bounds.Height;
        ClampToScreen();
    }

    public void ShowBelow(Control anchor) =>
        ShowAt(anchor.TranslatePoint(new Point(0, anchor.Bounds.Height), TopLevel.GetTopLevel(anchor)!) ?? default);

    public void Hide() => UDocUIUtil.SetVisible(_overlay, false);

    public void Dispose()
    {
        Hide();
        (_container.Parent as Panel)?.Children.Remove(_container);
    }

    private void OnPressedOutside(object? sender, PointerPressedEventArgs e)
    {
        Hide();
        e.Handled = true;
    }

    private void ClampToScreen()
    {
        Size overlaySize = _overlay.Bounds.Size, own = _menu.Bounds.Size;
        Canvas.SetLeft(_menu, Math.Clamp(_anchor.X, 0, Math.Max(0, overlaySize.Width - own.Width)));
        Canvas.SetTop(_menu, Math.Clamp(_anchor.Y, 0, Math.Max(0, overlaySize.Height - own.Height)));
    }
}
