namespace Vantrel.Core;

/// <summary>
/// Base class for the controllers of canvas screens, such as the displays of a vehicle or the reward. The screen's elements
/// are a copy of a template object. <see cref="UIManager"/> opens and closes the screen by its key.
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
