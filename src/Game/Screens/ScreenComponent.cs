namespace Vantrel.Core;

/// <summary>The controller of a screen: it says what the screen is made of and where it lies, and adds the parts that do its work.</summary>
/// <typeparam name="TView">Knows the elements of such screens.</typeparam>
public abstract class ScreenComponent<TView> : GameComponent, IScreen where TView : class
{
    public UiCanvas Canvas { get; private set; } = null!;

    /// <summary>The named elements, as the class that <see cref="GetViewType"/> answers.</summary>
    public TView ViewResource { get; private set; } = null!;

    public bool IsShown { get; private set; }
    public override int UpdateOrder => ComponentOrder.UI;

    /// <summary>The asset key of what the screen is made of, as in "garage_ui.udoc" or "tankuisystem.ui".</summary>
    public abstract string GetLoadPath();

    /// <summary>Screens with a higher order lie above others of their band.</summary>
    public abstract int GetUIOrder();

    /// <summary>The <typeparamref name="TView"/> that knows the elements.</summary>
    public abstract Type GetViewType();

    /// <summary>The screen has appeared, or was opened once more while it stood there.</summary>
    public virtual void OnShown() { }

    /// <summary>The screen is about to disappear.</summary>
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

/// <summary>What <see cref="ScreenManagerBase{TManager, TKey, TScreen}"/> wants of a controller.</summary>
public interface IScreen : INotPooled, IUnscaledTick
{
    UiCanvas Canvas { get; }
    bool IsShown { get; }

    string GetLoadPath();
    void Show();
    void Hide();

    /// <summary>Once, before the screen is shown for the first time.</summary>
    internal void Bind(UiCanvas canvas);
}
