using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// The controller of a document screen: it says what the screen is made of and where it lies, and adds the
/// <see cref="UIChildComponent"/>s that do its work. <see cref="UDocUIManager"/> opens and closes it by its key.
/// </summary>
public abstract class UIGameComponent : GameComponent, IMadeAnew
{
    private readonly Dictionary<string, TemplateSlot> _templates = [];

    /// <summary>The elements of the screen; null while the controller waits in its pool.</summary>
    public UiCanvas UIDocument { get; internal set; } = null!;

    /// <summary>The named elements, as the class that <see cref="GetViewType"/> answers.</summary>
    public UdocUIViewResource ViewResource { get; internal set; } = null!;

    public bool IsShown { get; private set; }
    public override int UpdateOrder => ComponentOrder.UI;

    /// <summary>The asset key of the markup, as in "garage_ui.udoc".</summary>
    public abstract string GetLoadPath();

    /// <summary>Screens with a higher order lie above others of their band.</summary>
    public abstract int GetUIOrder();

    /// <summary>The <see cref="UdocUIViewResource"/> that knows the elements.</summary>
    public abstract Type GetViewType();

    /// <summary>True for a screen that closing only hides. The next open shows it as it was.</summary>
    public virtual bool IsRecycle() => false;

    /// <summary>False for a screen that needs every pixel: a picture, or marks that follow the scene.</summary>
    public virtual bool IsInSafeArea() => true;

    /// <summary>The band of screens that this one belongs to; null for the usual one.</summary>
    public virtual UiBand? GetPanelSettings() => null;

    /// <summary>The screen has appeared, or was opened once more while it stood there.</summary>
    public virtual void OnShown()
    {
        for (int i = 0; i < Entity.Components.Count; i++)
            (Entity.Components[i] as UIChildComponent)?.OnShown();
    }

    /// <summary>The screen is about to disappear.</summary>
    public virtual void OnHidden()
    {
        for (int i = 0; i < Entity.Components.Count; i++)
            (Entity.Components[i] as UIChildComponent)?.OnHidden();
    }

    public void Show()
    {
        UIDocument.Root.IsVisible = true;
        IsShown = true;
        Entity.SetEnabled(true);
        OnShown();
    }

    public void Hide()
    {
        OnHidden();
        Entity.SetEnabled(false);
        IsShown = false;
        UIDocument.Root.IsVisible = false;
    }

    /// <summary>The markup for rows or cards that stands in the screen under this name, or null.</summary>
    public TemplateSlot? GetTemplate(string elementName)
    {
        if (_templates.TryGetValue(elementName, out TemplateSlot? known))
            return known;

        if (UDocUIUtil.FindElement<TemplateSlot>(ViewResource.root, elementName) is { } found)
            _templates.Add(elementName, known = found);
        return known;
    }
}
