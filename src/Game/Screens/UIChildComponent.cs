using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Base class for the components of document screens. Each handles a part of its screen, such as a tab or a list.</summary>
public abstract class UIChildComponent : GameComponent, INotPooled, IUnscaledTick
{
    private readonly CancellationTokenSource _alive = new();

    /// <summary>The screen that this part belongs to.</summary>
    public UIGameComponent RootUI { get; private set; } = null!;

    /// <summary>Cancelled when the component is removed. Pass it to everything that the component awaits.</summary>
    public CancellationToken AliveToken => _alive.Token;

    /// <summary>Check this after each await, before accessing the screen.</summary>
    public bool IsAlive => !_alive.IsCancellationRequested;

    public override int UpdateOrder => ComponentOrder.UI;

    /// <summary>Sets the texts that are not in the markup. Called at the start and after each change of language.</summary>
    public virtual void BindL10n() { }

    public virtual void OnShown() { }
    public virtual void OnHidden() { }

    /// <summary>True while the player types into a field of any screen, so that keys must not trigger actions.</summary>
    public bool IsTextFieldFocused() => RootUI?.UIDocument?.Root is { } root && UDocUIManager.FocusedTextField(root) is not null;

    public override void PreActivate() => RootUI = this.FindScreen<UIGameComponent>()!;

    public override void AddListeners()
    {
        Listen(LocalizationManager.onLangLoaded, BindL10n);
        BindL10n();
    }

    public override void OnDeactivate()
    {
        _alive.Cancel();
        base.OnDeactivate();
    }
}

/// <summary>A component with typed access to its screen and that screen's elements.</summary>
public abstract class UIChildComponent<TScreen, TView> : UIChildComponent where TScreen : UIGameComponent where TView : UdocUIViewResource
{
    protected TScreen ctrl => (TScreen)RootUI;
    protected TView view => (TView)RootUI.ViewResource;
}
