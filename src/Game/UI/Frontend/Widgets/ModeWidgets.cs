/*
 * Menu widgets for picking a mode, setting the damage mode and opening the community link.
 * ModePickComponent asks for the list of modes with GameMainToggleModeMiscUIEvent, and a
 * ModeMiscCell sends the same event to close it before it picks its mode and goes on.
 * ModePickComponent redraws itself on GameMainPickedModeMiscEvent, while DamageModeTabComponent
 * uses the toggle event to select its tab again. Each widget attaches its handlers in AddListeners
 * and takes them off in RemoveListeners, so the two must be kept in step.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>Shows the mode that the player has picked. One button opens it, the other asks for the list of modes.</summary>
public sealed class ModePickComponent : MenuWidget
{
    protected override void AddListeners()
    {
        this.Part<Button>("startBattleBtn").Click += OnStartBattleClicked;
        this.Part<Button>("pickModeBtn").Click += OnPickModeClicked;
        VtrEventManager.AddListener<GameMainPickedModeMiscEvent>(OnPicked);
        // Picks made before the widget was attached raised no call here, so the current mode is
        // read once.
        Refresh();
    }

    protected override void RemoveListeners()
    {
        this.Part<Button>("startBattleBtn").Click -= OnStartBattleClicked;
        this.Part<Button>("pickModeBtn").Click -= OnPickModeClicked;
        VtrEventManager.RemoveListener<GameMainPickedModeMiscEvent>(OnPicked);
    }

    private static void OnStartBattleClicked(object? sender, RoutedEventArgs e)
    {
        // The next call may enter a battle at once, so the vehicle has to be selected before it.
        GarageManager.Instance.SelectShownVehicle();
        GameModeMiscManager.Instance.PickMapOrEnterBattle();
    }

    private static void OnPickModeClicked(object? sender, RoutedEventArgs e)
    {
        GarageManager.Instance.SelectShownVehicle();
        VtrEventManager.DispatchEvent(new GameMainToggleModeMiscUIEvent { IsVisible = true });
    }

    private void OnPicked(GameMainPickedModeMiscEvent pick) => Refresh();

    private void Refresh()
    {
        // With no mode picked, the title and picture stay as they are.
        if (GameModeMiscManager.Instance.GetPickedModeMisc() is not { } mode)
            return;

        this.Part<TextBlock>("modeMiscTitle").Text = mode.title.GetDisplayName();
        this.Part<Icon>("modeMiscImg").ShowPortrait(ModeMiscCell.LoadPicture(mode, mode.modeVerticalSprite.fileName));
    }
}

/// <summary>One mode in a list. A click opens it; a small button turns the card over to its long text.</summary>
public sealed class ModeMiscCell : MenuWidget
{
    /// <summary>
    /// Null until ConfigureCell has run. The click handlers rely on it, so a cell must be
    /// configured before it can be clicked.
    /// </summary>
    private ModeMiscConfig? _config;
    private bool _isShowTip;

    /// <summary>
    /// Clears _isShowTip as well, so a cell that is configured again starts with its title side and
    /// not with the long text.
    /// </summary>
    public void ConfigureCell(ModeMiscConfig config)
    {
        (_config, _isShowTip) = (config, false);
        RefreshTexts(config);
        this.Part<Icon>("backgroundImg").ShowPortrait(LoadPicture(config, config.modeHorizonSprite.fileName));
    }

    /// <summary>
    /// Gives null instead of a task if no file is named or no data is found for the mode, so
    /// callers must be able to pass on null.
    /// </summary>
    internal static Task<Texture?>? LoadPicture(ModeMiscConfig mode, string fileName) =>
        fileName.Length == 0 ? null : ConfigManager.Instance.GetMemoryData(mode.guid, mode.GetName())?.LoadAssetAsync<Texture>(fileName);

    protected override void AddListeners()
    {
        this.Part<Button>("pickBtn").Click += OnPickClicked;
        this.Part<Button>("tipBtn").Click += OnTipClicked;
    }

    protected override void RemoveListeners()
    {
        this.Part<Button>("pickBtn").Click -= OnPickClicked;
        this.Part<Button>("tipBtn").Click -= OnTipClicked;
    }

    private void OnPickClicked(object? sender, RoutedEventArgs e)
    {
        VtrEventManager.DispatchEvent(new GameMainToggleModeMiscUIEvent { IsVisible = false });
        // Must come before PickMapOrEnterBattle, which takes no argument and so depends on the
        // mode picked here.
        GameModeMiscManager.Instance.PickModeMisc(_config!);
        GameModeMiscManager.Instance.PickMapOrEnterBattle();
    }

    private void OnTipClicked(object? sender, RoutedEventArgs e)
    {
        _isShowTip = !_isShowTip;
        RefreshTexts(_config!);
    }

    /// <summary>
    /// Both sides share one card: the texts of the side turned away are emptied, not hidden, so
    /// each call has to write all three.
    /// </summary>
    private void RefreshTexts(ModeMiscConfig mode)
    {
        this.Part<TextBlock>("title").Text = _isShowTip ? "" : mode.title.GetDisplayName();
        this.Part<TextBlock>("shortDescription").Text = _isShowTip ? "" : mode.shortDescription.GetDisplayName();
        this.Part<TextBlock>("description").Text = _isShowTip ? mode.description.GetDisplayName() : "";
    }
}

/// <summary>Three tabs for the damage mode.</summary>
public sealed class DamageModeTabComponent : MenuWidget
{
    private TabComponent? _tabComponent;

    protected override void AddListeners()
    {
        // Ordered like EDamageMode.
        _tabComponent = new TabComponent([this.Part<Button>("moduleModeToggle"), this.Part<Button>("hybridModeToggle"), this.Part<Button>("hPModeToggle")], static (index, tab) =>
        {
            // The index is the tab's place in the array above, so moving a button changes the mode
            // it stores: the second tab stores the EDamageMode of value 1.
            tab.Classes.Set("g-selected", true);
            DamageModeChoice.Store((EDamageMode)index);
        }, static others => Array.ForEach(others, tab => tab.Classes.Set("g-selected", false)));
        // Keep this ahead of the selection, which reads GameDataManager.DamageMode.
        DamageModeChoice.Load();
        _tabComponent.SelectOption((int)GameDataManager.DamageMode);
        VtrEventManager.AddListener<GameMainToggleModeMiscUIEvent>(OnModesToggled);
    }

    protected override void RemoveListeners()
    {
        // Taken off before Dispose, so that no event reaches a disposed _tabComponent.
        VtrEventManager.RemoveListener<GameMainToggleModeMiscUIEvent>(OnModesToggled);
        _tabComponent?.Dispose();
    }

    /// <summary>
    /// Runs on opening and closing alike, as IsVisible is not checked, and brings the tabs in line
    /// with a mode set elsewhere.
    /// </summary>
    private void OnModesToggled(GameMainToggleModeMiscUIEvent toggle) => _tabComponent!.SelectOption((int)GameDataManager.DamageMode);
}

/// <summary>Link to the community. Hidden without an address.</summary>
public sealed class CommunityEntryCtrl : MenuWidget
{
    protected override void AddListeners()
    {
        // Only the visibility depends on the address. The handler is attached in either case, so
        // RemoveListeners needs no condition.
        IsVisible = UrlConst.Community.url.Length > 0;
        this.Part<Button>("iconBtn").Content = UrlConst.Community.Title;
        this.Part<Button>("iconBtn").Click += OnClicked;
    }

    protected override void RemoveListeners() => this.Part<Button>("iconBtn").Click -= OnClicked;

    private static void OnClicked(object? sender, RoutedEventArgs e) => UrlConst.JumpCommunity();
}
