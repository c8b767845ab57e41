using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A part of a document screen: a tab, a list, its keys.</summary>
public abstract class UIChildComponent : GameComponent, INotPooled, IUnscaledTick
{
    private readonly CancellationTokenSource _alive = new();

    /// <summary>The screen that this part belongs to.</summary>
    public UIGameComponent RootUI { get; private set; } = null!;

    /// <summary>Cancelled when the part goes. Whatever it waits for takes this token.</summary>
    public CancellationToken AliveToken => _alive.Token;

    /// <summary>Ask after each wait, before touching the screen.</summary>
    public bool IsAlive => !_alive.IsCancellationRequested;

    public override int UpdateOrder => ComponentOrder.UI;

    /// <summary>Writes the texts that the markup cannot know. Called when the part begins and after each change of language.</summary>
    public virtual void BindL10n() { }

    public virtual void OnShown() { }
    public virtual void OnHidden() { }

    /// <summary>True while the player types into a field of this screen: keys are letters then.</summary>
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

/// <summary>A part that knows which screen it belongs to, and that screen's elements.</summary>
public abstract class UIChildComponent<TScreen, TView> : UIChildComponent where TScreen : UIGameComponent where TView : UdocUIViewResource
{
    protected TScreen ctrl => (TScreen)RootUI;
    protected TView view => (TView)RootUI.ViewResource;
}
