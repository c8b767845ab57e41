namespace Vantrel.Core;

/// <summary>Base class of screen controllers. Defines the screen's markup and position, and adds the components that do its work.</summary>
/// <typeparam name="TView">Provides access to the screen's elements.</typeparam>
public abstract class ScreenComponent<TView> : GameComponent, IScreen where TView : class
{
    public UiCanvas Canvas { get; private set; } = null!;

    /// <summary>The named elements, as an instance of <see cref="GetViewType"/>.</summary>
    public TView ViewResource { get; private set; } = null!;

    public bool IsShown { get; private set; }
    public override int UpdateOrder => ComponentOrder.UI;

    /// <summary>Asset key of the screen's markup, as in "garage_ui.udoc" or "tankuisystem.ui".</summary>
    public abstract string GetLoadPath();

    /// <summary>Screens with a higher order lie above the other screens of their group.</summary>
    public abstract int GetUIOrder();

    /// <summary>The subclass of <typeparamref name="TView"/> with the screen's elements.</summary>
    public abstract Type GetViewType();

    /// <summary>Called when the screen has appeared, or was opened again while visible.</summary>
    public virtual void OnShown() { }

    /// <summary>Called before the screen is hidden. Not called if it is removed.</summary>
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

    public override void OnDeactivate()
    {
        IsShown = false;
        base.OnDeactivate();
    }

    void IScreen.Bind(UiCanvas canvas)
    {
        Canvas = canvas;
        ViewResource = (TView)Activator.CreateInstance(GetViewType())!;
        BindView(ViewResource);
    }

    protected abstract void BindView(TView view);
}

/// <summary>The interface of controllers for <see cref="ScreenManagerBase{TManager, TKey, TScreen}"/>.</summary>
public interface IScreen : INotPooled, IUnscaledTick
{
    UiCanvas Canvas { get; }
    bool IsShown { get; }

    string GetLoadPath();
    void Show();
    void Hide();

    /// <summary>Called once, before the screen is shown for the first time.</summary>
    internal void Bind(UiCanvas canvas);
}
