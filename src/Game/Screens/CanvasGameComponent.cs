namespace Vantrel.Core;

/// <summary>
/// The controller of a canvas screen, which is a template object copied whole: the displays of a vehicle, the main layer,
/// the reward. <see cref="UIManager"/> opens and closes it by its key.
/// </summary>
public abstract class CanvasGameComponent : GameComponent, IMadeAnew
{
    public UiCanvas Canvas { get; internal set; } = null!;

    /// <summary>The named elements, as the class that <see cref="GetViewType"/> answers.</summary>
    public UIViewResource ViewResource { get; internal set; } = null!;

    public bool IsShown { get; private set; }
    public override int UpdateOrder => ComponentOrder.UI;

    /// <summary>The asset key of the template, as in "tankuisystem.ui".</summary>
    public abstract string GetLoadPath();

    /// <summary>Screens with a higher order lie above others of their band.</summary>
    public abstract int GetUIOrder();

    /// <summary>The <see cref="UIViewResource"/> that knows the elements.</summary>
    public abstract Type GetViewType();

    /// <summary>The band that the screen lies in.</summary>
    public virtual UiBand GetPanelSettings() => UiBand.Screens;

    /// <summary>True for a screen that stays when the assets of a battle are unloaded.</summary>
    public virtual bool IsPersistent() => false;

    public virtual void OnShown() { }
    public virtual void OnHidden() { }

    public void Show()
    {
        sceneObject!.Active = true;
        IsShown = true;
        Entity.SetEnabled(true);
        OnShown();
    }

    public void Hide()
    {
        OnHidden();
        Entity.SetEnabled(false);
        IsShown = false;
        sceneObject!.Active = false;
    }
}
