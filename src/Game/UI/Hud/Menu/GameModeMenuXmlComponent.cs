/*
 * Runs the pause menu from one observable value, _isMenuVisible. The back key, the toggle event,
 * the end of the battle and the menu's own buttons change that value, and OnVisibilityChanged
 * turns the change into ShowMenu or HideMenu. ShowMenu pauses the game, unlocks the pointer and
 * hides the damage replay window; ResumeBattle undoes these three, also when the listeners are
 * removed with the menu open. RefreshStatus fills the texts and button states from the game's
 * current state. Buttons of mods come and go by events and are kept by mod and name.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Pause menu. Pauses the battle while open, if that is possible, and offers the ways out. Mods can add buttons.</summary>
public sealed class GameModeMenuXmlComponent : UIChildComponent<GameModeMenuXmlCtrl, GameModeMenu_ViewBinding>
{
    private const string MenuVisibleClass = "gm-menu-overlay--visible";
    /// <summary>
    /// Milliseconds that the overlay stays visible after it has lost its class, so that a fade can
    /// be seen.
    /// </summary>
    private const int FadeMs = 250;

    private readonly PropValue<bool> _isMenuVisible = new();
    /// <summary>
    /// Keyed by mod and name together, so two mods can use the same option name without replacing
    /// each other's button.
    /// </summary>
    private readonly Dictionary<(string Mod, string Name), Control> _menuElements = [];
    private TemplateSlot _menuOptionTemplate = null!;
    /// <summary>
    /// Timer of the last HideMenu. ShowMenu must stop it, or it would hide a menu that is opened
    /// again within FadeMs.
    /// </summary>
    private UiTimer? _pendingHide;

    /// <summary>
    /// Looked up at each use, and null if there is no game mode or the mode lacks the plugin.
    /// </summary>
    private static PhotoModePlugin? Photo => GameModeManager.Instance.GetGameMode()?.GetPlugin<PhotoModePlugin>();

    /// <summary>Whether the menu is loaded, so that the back key opens it.</summary>
    public static bool IsMenuLoaded { get; private set; }

    /// <summary>
    /// Set by ShowMenu and cleared by ResumeBattle and OnDeactivate, apart from _isMenuVisible.
    /// Static, so that it can be read without the component.
    /// </summary>
    public static bool IsMenuOpen { get; private set; }

    public override void OnActivate()
    {
        // OnAddOption clones this template, so it must be found before a mod adds its first
        // button.
        _menuOptionTemplate = RootUI.GetTemplate("tpl-menu-option")!;
        IsMenuLoaded = true;
        view.MenuOverlay.ClosesOnBack(Toggle, static () => IsMenuOpen);
    }

    public override void OnDeactivate()
    {
        IsMenuLoaded = IsMenuOpen = false;
        base.OnDeactivate();
    }

    /// <summary>Updates the menu's texts, as the player can open the settings from the menu and change the language.</summary>
    public override void BindL10n()
    {
        if (IsMenuOpen)
            RefreshStatus();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, BindL10n);
        view.ResumeButton.Click += OnResumeClicked;
        view.AbandonButton.Click += OnAbandonClicked;
        view.GraphicsButton.Click += OnGraphicsClicked;
        view.PhotoModeButton.Click += OnPhotoClicked;
        view.ExitBattleButton.Click += OnExitClicked;
        view.ScreenshotToggle.Changed += OnScreenshotToggled;
        view.DebugLogToggle.Changed += GameLogOverlayCtrl.SetDebugLog;
        Listen(_isMenuVisible, OnVisibilityChanged);
        Listen<ModeMenuToggleEvent>(_ => Toggle());
        // The result closes the menu by the usual path, which also releases the pause.
        Listen<ModeShowVictoryOrDefeatEvent>(_ => _isMenuVisible.Set(false));
        Listen<ModeAddCustomMenuOptionEvent>(OnAddOption);
        Listen<ModeRemoveCustomMenuOptionEvent>(OnRemoveOption);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();

        // If the menu is still open when the player leaves the battle, release the pause and the pointer.
        if (_isMenuVisible.Get())
            ResumeBattle();
    }

    private void Toggle() => _isMenuVisible.Set(!_isMenuVisible.Get());

    private void OnVisibilityChanged(bool wasVisible, bool isVisible)
    {
        if (isVisible)
            ShowMenu();
        else
            HideMenu();
    }

    private void ShowMenu()
    {
        _pendingHide?.Pause();
        IsMenuOpen = true;
        // The component itself is the key of this request and the next; ResumeBattle must pass the
        // same object to withdraw them.
        MouseLockManager.Instance.AddUnLock(this);
        DamageReplayWindowVisibility.AddHide(this);
        GameModeManager.Instance.PauseGame();
        RefreshStatus();
        view.MenuOverlay.IsVisible = true;
        // The class follows in a later step, so that the overlay is already visible when its style
        // changes. The value is read only then: if the menu has been closed meanwhile, the class
        // stays off.
        view.MenuOverlay.After(0, () => view.MenuOverlay.Classes.Set(MenuVisibleClass, _isMenuVisible.Get()));
    }

    /// <summary>
    /// The battle continues at once, while the overlay remains for another 250 ms to fade.
    /// </summary>
    private void HideMenu()
    {
        ResumeBattle();
        view.MenuOverlay.Classes.Set(MenuVisibleClass, false);
        _pendingHide = view.MenuOverlay.After(FadeMs, () => view.MenuOverlay.IsVisible = false);
    }

    /// <summary>
    /// Counterpart of ShowMenu: whatever that acquires must be released here, because
    /// RemoveListeners calls this without HideMenu.
    /// </summary>
    private void ResumeBattle()
    {
        IsMenuOpen = false;
        MouseLockManager.Instance.RemoveUnLock(this);
        DamageReplayWindowVisibility.RemoveHide(this);
        GameModeManager.Instance.ContinueGame();
    }

    /// <summary>
    /// Takes a snapshot when the menu opens, and again through BindL10n while it is open. Nothing
    /// here updates by itself, so the clock and battery show the moment of the last refresh.
    /// </summary>
    private void RefreshStatus()
    {
        // For online battles, show the number that friends need to join.
        if (!GameDataManager.OfflineMode.Get() && GameModeManager.Instance.GetGameMode() is { } online)
            view.MenuTitleLabel.Text = $"{LocalizationManager.Get(online.GetModeName())}  #{online.GetBattleUid()}";

        // A test drive loses no vehicle, and the button to leave ends it, too.
        view.AbandonButton.IsVisible = GameModeManager.HasActiveBattle;
        // Without a living unit, the button can still be seen but not pressed.
        view.AbandonButton.IsEnabled = LocalPlayerController.Instance?.Pawn?.InitSystem is { IsAlive: true };
        view.PhotoModeButton.IsVisible = Photo?.CanEnter() == true;
        view.MenuTimeLabel.Text = $"{TimeProvider.System.GetLocalNow():HH:mm}";
        float battery = SceneHost.Current.Service<DisplayService>().Display.BatteryLevel;
        // A negative level hides the label. Otherwise it is a fraction: 0.456 becomes 45.6 and is
        // shown as 46%.
        view.MenuBatteryLabel.IsVisible = battery >= 0;
        view.MenuBatteryLabel.Text = battery >= 0 ? $"{IntMath.Round(battery * 100)}%" : "";
        view.ScreenshotToggle.SetQuietly(ScreenshotModeManager.Instance.IsButtonEnabled);
        view.DebugLogToggle.SetQuietly(GameLog.Enabled);
        view.MenuMapLabel.Text = MapDataManager.Instance.GetMapName();
        view.MenuDamageModeLabel.Text = LocalizationManager.Get(GameDataManager.DamageMode.ToString());
        string objective = GameModeManager.Instance.GetGameMode()?.GetObjective() ?? "";
        view.MenuObjective.IsVisible = objective.Length > 0;
        view.MenuObjectiveLabel.Text = objective;
        view.MenuSettingsLabel.Text = BattleRulesText.Write();
    }

    private void OnResumeClicked(object? sender, RoutedEventArgs e) => _isMenuVisible.Set(false);

    /// <summary>
    /// Closes the menu before giving up the vehicle, so that the pause is released first.
    /// </summary>
    private void OnAbandonClicked(object? sender, RoutedEventArgs e)
    {
        _isMenuVisible.Set(false);
        GameModeManager.AbandonVehicle();
    }

    private void OnPhotoClicked(object? sender, RoutedEventArgs e)
    {
        // Checked again, as the button's visibility dates from the last refresh and the mode may
        // have changed since.
        if (Photo is not { } photo || !photo.CanEnter())
            return;

        photo.Enter();
        _isMenuVisible.Set(false);
    }

    private static void OnGraphicsClicked(object? sender, RoutedEventArgs e) => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_SETTING_PANEL);
    private static void OnScreenshotToggled(bool isOn) => ScreenshotModeManager.Instance.SetButtonEnabled(isOn);

    private void OnExitClicked(object? sender, RoutedEventArgs e)
    {
        _isMenuVisible.Set(false);
        GameModeManager.Instance.GetGameMode()?.LeaveBattle();
    }

    private void OnAddOption(ModeAddCustomMenuOptionEvent option)
    {
        // A button replaces the mod's earlier one of the same name, which could otherwise not be removed.
        RemoveOption(option.Mod, option.OptionName);
        // Read once, when the button is added; a null callback gives a button that does nothing.
        Action? callback = option.Callback;
        Control element = _menuOptionTemplate.CloneInto(view.CustomMenuContainer);
        Button button = element.Part<Button>("option-btn");
        UDocUIUtil.SetCaption(button, LocalizationManager.Get(option.OptionName));
        button.Click += (_, _) => callback?.Invoke();
        // Add throws on a duplicate key, so this relies on the removal above. If a mod adds the
        // same name twice, the first button goes and one remains.
        _menuElements.Add((option.Mod, option.OptionName), element);
    }

    private void OnRemoveOption(ModeRemoveCustomMenuOptionEvent option) => RemoveOption(option.Mod, option.OptionName);

    /// <summary>
    /// Does nothing for an unknown key, so OnAddOption can call it for a new button, too.
    /// </summary>
    private void RemoveOption(string mod, string name)
    {
        if (_menuElements.Remove((mod, name), out Control? element))
            view.CustomMenuContainer.Children.Remove(element);
    }
}
