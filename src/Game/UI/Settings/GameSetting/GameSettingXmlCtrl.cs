using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Pages of the settings. Other screens can open a specific one.</summary>
public enum eGameSettingTab { Graphic = 0, Control = 1, Mapping = 2, Misc = 3, Sound = 4, GameMode = 5, Garage = 6 }

/// <summary>Settings screen. Most changes take effect at once: there is no button to apply them.</summary>
public sealed class GameSettingXmlCtrl : UIGameComponent
{
    private SettingPanel_ViewBinding _view = null!;
    private (Button Tab, GameSettingXmlComponent Page)[] _pages = [];
    private bool _hadBanner;

    public override string GetLoadPath() => "gamesetting_ui.udoc";
    public override int GetUIOrder() => 99;
    public override Type GetViewType() => typeof(SettingPanel_ViewBinding);

    public void SetTab(eGameSettingTab tab)
    {
        GameSettingXmlComponent shown = _pages[(int)tab].Page;
        foreach ((Button button, GameSettingXmlComponent page) in _pages)
        {
            button.Classes.Set("g-selected", page == shown);
            page.SetShown(page == shown);
        }

        _view.ContentScroll.Offset = default;
    }

    /// <summary>Hides the settings, which lie above almost everything, for a screen opened from one of their pages.</summary>
    internal void HideForChildScreen() => Hide();

    /// <summary>Shows the settings again after a screen that was opened from one of their pages has closed.</summary>
    internal static void Reopen() => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_SETTING_PANEL);

    public override void OnActivate()
    {
        _view = (SettingPanel_ViewBinding)ViewResource;
        ViewResource.root.Classes.Set("g-solid", !GarageManager.Instance.inGarage.Get());
        _pages =
        [
            (_view.GraphicTab, AddChild<GameSettingGraphicXmlComponent>()), (_view.ControlTab, AddChild<GameSettingControlXmlComponent>()),
            (_view.MappingTab, AddChild<GameSettingMappingXmlComponent>()), (_view.MiscTab, AddChild<GameSettingMiscXmlComponent>()),
            (_view.SoundTab, AddChild<GameSettingSoundXmlComponent>()), (_view.GameModeTab, AddChild<GameSettingGameModeXmlComponent>()),
            (_view.GarageTab, AddChild<GameSettingGarageXmlComponent>())
        ];
        SetTab(eGameSettingTab.Graphic);

        // The banner would cover the close button.
        _hadBanner = AdManager.IsBannerRequested;
        AdManager.HideBanner();
    }

    public override void OnDeactivate()
    {
        if (_hadBanner)
            AdManager.ShowBanner();
        base.OnDeactivate();
        if (!GameRoot.IsQuitting)
            CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
    }

    public override void AddListeners()
    {
        MouseLockManager.Instance.AddUnLock(this);

        // In an online battle the vehicle must not drive off with the key that is just being chosen.
        InputActionManager.Instance.AddDisable(this);
        _view.CloseButton.Click += OnCloseClicked;
        foreach ((Button tab, _) in _pages)
            tab.Click += OnTabClicked;
    }

    public override void RemoveListeners()
    {
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveDisable(this);
    }

    private void OnCloseClicked(object? sender, RoutedEventArgs e)
    {
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_SETTING_PANEL);
        GoBack();
    }

    private void OnTabClicked(object? sender, RoutedEventArgs e) => SetTab((eGameSettingTab)Array.FindIndex(_pages, page => page.Tab == sender));
}

public sealed class SettingPanel_ViewBinding : UdocUIViewResource
{
    public Button GraphicTab = null!;
    public Button ControlTab = null!;
    public Button MappingTab = null!;
    public Button SoundTab = null!;
    public Button MiscTab = null!;
    public Button GameModeTab = null!;
    public Button GarageTab = null!;
    public Button CloseButton = null!;
    public ScrollViewer ContentScroll = null!;
    public Panel Content = null!;
    public Panel GarageContent = null!;
    public Panel GraphicContent = null!;
    public Panel SoundContent = null!;
    public Panel ControlContent = null!;
    public Panel MappingContent = null!;
    public Panel MiscContent = null!;
    public Panel GameModeContent = null!;
    public Control CompileOverlay = null!;
    public TextBlock CompileOverlayText = null!;
    public Control RebindOverlay = null!;
    public TextBlock RebindText = null!;
    public Button RebindCancelButton = null!;
}
