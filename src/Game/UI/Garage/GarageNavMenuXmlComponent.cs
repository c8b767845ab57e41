/*
 * Fits the navigation buttons to the running build and sends their clicks to screens, game modes,
 * the news or a web page. _menuEntries ties buttons to screens: OnActivate fills it and
 * AddListeners hooks a shared handler to each entry, so activation must come first. The online
 * count is polled on each quarter tick, and the view is touched only when it changes.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Navigation buttons of the garage. Buttons of screens that this build lacks are hidden.</summary>
public sealed class GarageNavMenuXmlComponent : GarageXmlComponent, IQuarterTickable
{
    /// <summary>
    /// Negative, to differ from a lobby with 0 players, which is still shown.
    /// </summary>
    private const int NoLobby = -1;

    /// <summary>
    /// Differs from NoLobby and from real counts, so the first refresh gets past the comparison and
    /// sets the visibility.
    /// </summary>
    private int _shownOnlineCount = int.MinValue;
    private (Button Button, UDocUIEnum Screen)[] _menuEntries = [];

    private static string StatsUrl => UrlConst.Stats;

    public override void OnActivate()
    {
        _menuEntries =
        [
            (view.SettingButton, UDocUIEnum.GAME_SETTING_PANEL), (view.TechTreeButton, UDocUIEnum.TECH_TREE_PANEL),
            (view.ModHubButton, UDocUIEnum.NET_WORKSHOP), (view.ReplayButton, UDocUIEnum.REPLAY_PANEL)
        ];
        // A screen without an entry in TypeMapping gets no visible button. The lines that follow
        // only narrow this result, so they must come after the loop.
        foreach ((Button button, UDocUIEnum screen) in _menuEntries)
            button.IsVisible = UDocUIManager.Instance.TypeMapping.ContainsKey(screen);
        // With &= a button that the loop has hidden stays hidden.
        view.ModHubButton.IsVisible &= AccountManager.IsConfigured;   // without a server there is no workshop
        if (GameDataManager.isSupervisedVersion)
            view.TechTreeButton.IsVisible = view.ModHubButton.IsVisible = false;
        view.NewsButton.IsVisible = !GameDataManager.isSupervisedVersion;

        // Phones need no exit button: the system ends programs.
        view.ExitButton.IsVisible = !GameDataManager.isMobile;
        // Without an address the status takes no clicks, but can still show the count.
        view.OnlineStatus.IsHitTestVisible = StatsUrl.Length > 0;
        RefreshOnlineStatus();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((Button button, _) in _menuEntries)
            button.Click += OnPlaceClicked;
        view.TankWorkshopButton.Click += OnTankWorkshopClicked;
        view.MapWorkshopButton.Click += OnMapWorkshopClicked;
        view.ShowcaseButton.Click += OnShowcaseClicked;
        view.NewsButton.Click += OnNewsClicked;
        view.ExitButton.Click += OnExitClicked;
        view.OnlineStatus.Click += OnOnlineStatusClicked;
    }

    public void QuarterTick(float interval) => RefreshOnlineStatus();

    private void RefreshOnlineStatus()
    {
        int count = NetworkDelegateUtil.GetLobbyPlayerCountDelegate?.Invoke() ?? NoLobby;
        if (count == _shownOnlineCount)
            return;

        _shownOnlineCount = count;
        // NoLobby hides the status, so the -1 written to the label is not seen.
        view.OnlineStatus.IsVisible = count >= 0;
        view.OnlineCountLabel.Text = LocalizationManager.Number(count);
    }

    private static void OnOnlineStatusClicked(object? sender, RoutedEventArgs e) => WebViewManager.Instance.OpenURL(StatsUrl);

    /// <summary>
    /// Finds the screen by the button that sent the click. For a button outside _menuEntries,
    /// Array.Find would return a default entry, so hook this handler only to buttons listed there.
    /// </summary>
    private void OnPlaceClicked(object? sender, RoutedEventArgs e) =>
        UDocUIManager.Instance.ShowGameComponentUI(Array.Find(_menuEntries, entry => entry.Button == sender).Screen, static screen =>
        {
            // Settings opened from here start on the garage tab; other screens are left as they
            // are.
            if (screen is GameSettingXmlCtrl settings)
                settings.SetTab(eGameSettingTab.Garage);
        });

    private static void OnTankWorkshopClicked(object? sender, RoutedEventArgs e) => GameModeManager.Instance.StartGameMode(new VehicleDIYGameMode());

    private static void OnMapWorkshopClicked(object? sender, RoutedEventArgs e) => GameModeManager.Instance.StartGameMode(new MapDIYGameMode());

    private static void OnNewsClicked(object? sender, RoutedEventArgs e) => GameNewsUtil.ShowFeature();

    private static void OnShowcaseClicked(object? sender, RoutedEventArgs e)
    {
        if (GarageManager.Instance.GetVehicle() is not { IsLoaded: true })
            return;

        // Only announces the showcase: GarageMainXmlComponent answers by hiding the panels and
        // fading its mask.
        VtrEventManager.DispatchEvent(new GarageHeroCameraToggledEvent { IsActive = true });
    }

    private static void OnExitClicked(object? sender, RoutedEventArgs e) => GameModeManager.Instance.AskToQuit();
}
