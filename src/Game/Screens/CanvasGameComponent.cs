namespace Vantrel.Core;

/// <summary>
/// The controller of a canvas screen, which is a template object copied whole: the displays of a vehicle, the main layer,
/// the reward. <see cref="UIManager"/> opens and closes it by its key.
/// </summary>
public abstract class CanvasGameComponent : ScreenComponent<UIViewResource>
{
    /// <summary>Group of screens that this one belongs to, which decides what it covers.</summary>
    public virtual UiBand GetPanelSettings() => UiBand.Screens;

    /// <summary>True for a screen that stays when the assets of a battle are unloaded.</summary>
    public virtual bool IsPersistent() => false;

    protected override void BindView(UIViewResource view)
    {
        view.mainCanvas = Canvas;
        view.BindView(Canvas.Root);
    }
}
