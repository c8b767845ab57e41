/*
 * Fills the mode selection panel with mode cards, three damage mode tabs, a preset toggle and
 * social links. OnActivate builds the table of damage modes, and AddListeners turns its buttons
 * into tabs, so OnActivate has to run first. BindL10n redraws the tabs and cards in the current
 * language. A click on a card records the mode, goes on to the map choice or the battle, and
 * removes the panel.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>Shows the modes as cards, and the tabs for the damage mode. A click on a card opens the mode.</summary>
public sealed class ModeSelectCardComponent : UIChildComponent<ModeSelectXmlCtrl, ModeSelectPanel_ViewBinding>
{
    /// <summary>
    /// Ties each tab button to its damage mode and to the localisation key of its description.
    /// TabComponent reports a tab by index, which is looked up here, so the order of the entries is
    /// also the order of the tabs.
    /// </summary>
    private (Button Button, EDamageMode Mode, string Description)[] _damageModes = [];
    /// <summary>
    /// Exists only from AddListeners on; RemoveListeners disposes it and relies on that.
    /// </summary>
    private TabComponent _damageTabs = null!;

    public override void OnActivate()
    {
        _damageModes =
        [
            (view.ModuleBasedButton, EDamageMode.ModuleBased, "DamageModeModuleDesc"),
            (view.HybridBasedButton, EDamageMode.HybridHealthModuleBased, "DamageModeHybridDesc"),
            (view.HealthBasedButton, EDamageMode.HealthBased, "DamageModeHealthDesc")
        ];
        DamageModeChoice.Load(unchosen: EDamageMode.ModuleBased);
        view.PresetToggle.SetQuietly(BaseGameMode.IsPresetEnabled);
        view.LuaModesButton.IsVisible = GameMainLuaModeUIComponent.ListedModes.Any();
        foreach (UrlConst.SocialLink link in UrlConst.GetSocialLinks())
            AddSocialLink(link);
    }

    public override void BindL10n()
    {
        RefreshDamageModes();
        RefreshCards();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.CloseButton.Click += OnCloseClicked;
        view.PresetToggle.Changed += OnPresetsToggled;
        view.LuaModesButton.Click += OnLuaModesClicked;
        // The buttons are passed in the order of _damageModes, so tab 1 stores
        // HybridHealthModuleBased.
        _damageTabs = new TabComponent([.. _damageModes.Select(static entry => entry.Button)], (index, _) => DamageModeChoice.Store(_damageModes[index].Mode), _ => RefreshDamageModes());
    }

    public override void RemoveListeners()
    {
        _damageTabs.Dispose();
        base.RemoveListeners();
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.MODE_SELECT_PANEL);

    private static void OnCloseClicked(object? sender, RoutedEventArgs e) => Close();
    private static void OnLuaModesClicked(object? sender, RoutedEventArgs e) => VtrEventManager.FastDispatchEvent<GameModeSelectLuaModeEvent>();

    private static void OnPresetsToggled(bool isOn)
    {
        CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled = isOn.ToOption();
        CommonDataManager.Instance.SaveStorage();
    }

    private void AddSocialLink(UrlConst.SocialLink link)
    {
        var button = new Button { Name = $"social-{link.trackName}", Content = link.Title, Classes = { "tight", link.ussClass } };
        button.Click += (_, _) => UrlConst.Open(link);
        view.SocialBar.Children.Add(button);
    }

    private void RefreshDamageModes()
    {
        foreach ((Button button, EDamageMode mode, string description) in _damageModes)
        {
            // The highlight follows the current damage mode, not the clicked index, so the same
            // method serves the first display and later changes.
            button.Classes.Set("g-selected", mode == GameDataManager.DamageMode);
            if (mode == GameDataManager.DamageMode)
                view.DamageModeDescLabel.Text = LocalizationManager.Get(description);
        }
    }

    private void RefreshCards()
    {
        // BindL10n can run again, and without clearing the grid a second run would add each card
        // twice.
        view.CardGrid.Children.Clear();
        TemplateSlot template = RootUI.GetTemplate("tpl-card")!;
        string? picked = GameModeMiscManager.Instance.GetPickedModeMisc()?.guid;
        // The supervised version drops modes marked isOversea, the other version those marked
        // isNonOversea; a mode with neither mark appears in both. Lower priority numbers come
        // first, and modes of equal priority keep their configured order, because OrderBy is
        // stable.
        foreach (ModeMiscConfig mode in ConfigManager.Instance.GetConfigList<ModeMiscConfig>(EConfigType.ModeMisc)
            .Where(static mode => !(GameDataManager.isSupervisedVersion ? mode.isOversea : mode.isNonOversea)).OrderBy(static mode => mode.priority))
        {
            Control card = template.CloneInto(view.CardGrid);
            Write(card, "card-title", mode.title);
            Write(card, "card-desc", mode.shortDescription);
            Write(card, "card-long-desc", mode.description);
            card.Classes.Set("g-selected", mode.guid == picked);
            card.Part<Control>("card-badge").IsVisible = mode.guid == picked;
            // A card that was just added has no layout yet, so scrolling to it waits until it is
            // loaded.
            if (mode.guid == picked)
                card.Loaded += (_, _) => card.BringIntoView();
            // Each card gets this text, but only the picked one shows its badge.
            card.Part<TextBlock>("card-badge-text").Text = LocalizationManager.Get(GameModeMiscManager.Instance.HasPicked ? "LastPlayed" : "Recommended");
            UDocUIUtil.OnClick(card, () => Start(mode));
            // Not awaited, so the cards appear at once and each picture follows when its texture
            // is loaded.
            ShowPicture(card.Part<Icon>("card-bg"), mode).Forget("The picture of a mode");
        }
    }

    private static void Write(Control card, string name, LocalizedName text) => card.Part<TextBlock>(name).Text = text.GetDisplayName();

    private static async Task ShowPicture(Icon picture, ModeMiscConfig mode)
    {
        // Without data for the mode, the card keeps the picture of its template.
        if (ConfigManager.Instance.GetMemoryData(mode.guid, mode.GetName()) is { } file)
            picture.Sprite = UiSprite.Of(await file.LoadAssetAsync<Texture>(mode.modeHorizonSprite.fileName));
    }

    private static void Start(ModeMiscConfig mode)
    {
        // PickMapOrEnterBattle receives no mode, so the choice has to be recorded before the call.
        GameModeMiscManager.Instance.PickModeMisc(mode);
        GameModeMiscManager.Instance.PickMapOrEnterBattle();
        Close();
    }
}
