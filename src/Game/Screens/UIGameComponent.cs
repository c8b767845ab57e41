using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Base class of document screens. Defines the screen's markup and position, and adds the
/// <see cref="UIChildComponent"/>s that do its work. <see cref="UDocUIManager"/> opens and closes it by its key.
/// </summary>
public abstract class UIGameComponent : ScreenComponent<UdocUIViewResource>
{
    private readonly Dictionary<string, TemplateSlot> _templates = [];

    public UiCanvas UIDocument => Canvas;

    /// <summary>The screen that was replaced by this one, and returns when the player closes it.</summary>
    public UDocUIEnum? CameFrom { get; set; }

    /// <summary>Whether the screen is only hidden when it is closed.</summary>
    public virtual bool IsRecycle() => false;

    /// <summary>Whether the screen keeps to the display's safe area. Pictures, for example, fill the whole display.</summary>
    public virtual bool IsInSafeArea() => true;

    /// <summary>
    /// Group of screens that this one belongs to, which decides what it covers; null for <see cref="UDocUIManager.PanelSettings"/>.
    /// </summary>
    public virtual UiBand? GetPanelSettings() => null;

    public override void OnShown()
    {
        for (int i = 0; i < Entity.Components.Count; i++)
            (Entity.Components[i] as UIChildComponent)?.OnShown();
    }

    public override void OnHidden()
    {
        for (int i = 0; i < Entity.Components.Count; i++)
            (Entity.Components[i] as UIChildComponent)?.OnHidden();
    }

    /// <summary>The template with this name in the screen; null if there is none.</summary>
    public TemplateSlot? GetTemplate(string elementName)
    {
        if (_templates.TryGetValue(elementName, out TemplateSlot? known))
            return known;

        if (UDocUIUtil.FindElement<TemplateSlot>(ViewResource.root, elementName) is { } found)
            _templates.Add(elementName, known = found);
        return known;
    }

    /// <summary>Opens the screen that this one has replaced, if there is one. Called when the player closes this one.</summary>
    public void GoBack()
    {
        (UDocUIEnum? before, CameFrom) = (CameFrom, null);
        if (before is { } screen)
            UDocUIManager.Instance.ShowGameComponentUI(screen);
    }

    protected override void BindView(UdocUIViewResource view)
    {
        Canvas.Root.Classes.Set(UDocUIManager.MobilePlatformClass, GameDataManager.isMobile);
        Canvas.Root.Classes.Add("g-document");
        view.BindView(Canvas.Root);
    }
}
