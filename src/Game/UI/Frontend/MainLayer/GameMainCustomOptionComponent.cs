using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Panel of options for scripts, which fill it through <see cref="_settingComponent"/>.</summary>
public sealed class GameMainCustomOptionComponent : GameMainUIComponent, IUpdatable
{
    private Action? _onClose;
    private LuaOwner? _owner;
    private bool _isOpen;

    public static GameMainCustomOptionComponent? Instance { get; private set; }

    public UniversalSettingComponent _settingComponent { get; private set; } = null!;

    /// <summary>Shows an empty panel, or hides it.</summary>
    /// <param name="closeCallback">Action of the close button; null for no button.</param>
    public void ToggleUI(bool state, Action? closeCallback)
    {
        (_isOpen, _onClose, _owner) = (state, closeCallback, LuaOwner.Current);
        view.closeCustomOption.IsVisible = closeCallback is not null;
        SetVisible(state);
        _settingComponent.ClearSettings();
    }

    public override void OnActivate()
    {
        _settingComponent = new UniversalSettingComponent(view.popOptionsBar, view.optionTemplate, view.settingSliderTemplate, view.settingDropdownTemplate,
            view.settingButtonTemplate, view.titleTemplate, view.inputFieldTemplate, view.textContentTemplate, view.statsTemplate, view.vector3Template, view.popTitle);
        Instance = this;
        ToggleUI(false, null);
    }

    /// <summary>Hides the panel while its script is suspended, as the script could neither react nor close it.</summary>
    public void Update(float dt) => SetVisible(_isOpen && _owner is not { IsSuspended: true });

    public override void AddListeners()
    {
        view.closeCustomOption.Click += OnClose;
        view.popOptionConfirm.Click += OnOptionConfirmed;
    }

    public override void OnDeactivate()
    {
        SetVisible(false);
        _settingComponent.Dispose();
        Instance = null;
        base.OnDeactivate();
    }

    /// <summary>Shows or hides the panel. While it is visible, the pointer is free, even in a battle, and keys do not reach the player's unit.</summary>
    private void SetVisible(bool isVisible)
    {
        if (view.customOption.IsVisible == isVisible)
            return;

        view.customOption.IsVisible = isVisible;
        if (isVisible)
        {
            MouseLockManager.Instance.AddUnLock(this);
            InputActionManager.Instance.AddDisable(this);
            return;
        }

        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveDisable(this);
    }

    private void OnClose(object? sender, RoutedEventArgs e) => _onClose?.Invoke();
    private void OnOptionConfirmed(object? sender, RoutedEventArgs e) => _settingComponent.OnPopOptionConfirmed();
}
