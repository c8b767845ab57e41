/*
 * Walks through two groups of screens in a fixed order: first the settings with the gamepad cursor
 * and the HUD editor, then the setup of a free-for-all battle. Pictures are saved through Keep,
 * and long pages through KeepAll, which scrolls and calls Keep once per part. Buttons are found by
 * name, either in a whole view or in the row of a given label. The steps build on each other: a
 * press works on the screen that the previous step left open, so moving one changes what the later
 * pictures show.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Goes through the settings and the setup of a battle, and keeps pictures of them.</summary>
internal sealed class ScreenPictures : PictureTour
{
    public override string Name => "screens";
    public override string Summary => $"pictures of all settings and pickers ({CommonOptions})";

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    /// <summary>
    /// Looks up the open view again on each access, so the steps hold no reference to a form that
    /// has since been closed or rebuilt.
    /// </summary>
    private static BattleConfig_ViewBinding Form => PlayerHands.OpenView<BattleConfig_ViewBinding>();

    private static void Press(Control root, string button) => Press(root.Part<Button>(button));

    /// <summary>
    /// Many rows share the same button names, so the row is found by its translated label first,
    /// and the button is then looked up below the label's parent. First throws if no label has that
    /// text, for example when the row isn't on the form.
    /// </summary>
    private static void PressInRow(string label, string button) =>
        Press((Control)Form.ContentContainer.GetLogicalDescendants().OfType<TextBlock>().First(text => text.Name == "label" && text.Text == LocalizationManager.Get(label)).Parent!, button);

    protected override async Task Show(Options options)
    {
        await ShowSettings();
        await ShowSetup();
    }

    private async Task ShowSettings()
    {
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        // Puts the current map into the list of garage maps before the settings open, so that the
        // pages have an entry to show. The list is emptied again once the settings pictures are
        // done.
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = MapDataManager.Instance.currentMap!.GetGuid(), isSelected = true, isOverridePosition = true });
        GameSettingXmlCtrl? settings = null;
        UDocUIManager.Instance.ShowGameComponentUI<GameSettingXmlCtrl>(UDocUIEnum.GAME_SETTING_PANEL, screen => settings = screen);
        // The screen arrives through the callback, so the tabs can't be changed before it has run.
        await Until(() => settings is not null);
        foreach (eGameSettingTab tab in Enum.GetValues<eGameSettingTab>())
        {
            settings!.SetTab(tab);
            await KeepAll($"settings-{tab}", PlayerHands.OpenView<SettingPanel_ViewBinding>().ContentScroll);
        }

        await ShowGamepad(settings!);
        CommonDataManager.Instance.GetGarageMapInfoList().Clear();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_SETTING_PANEL);
        bool isEditing = false;
        UIManager.Instance.ShowGameComponentUI(UIEnum.HUD_CUSTOMIZE_UI, _ => isEditing = true);
        await Until(() => isEditing);
        await Keep("hud-layout");
        UIManager.Instance.RemoveUI(UIEnum.HUD_CUSTOMIZE_UI);
    }

    /// <summary>Shows the gamepad's cursor, which must be visible above an open list.</summary>
    private async Task ShowGamepad(GameSettingXmlCtrl settings)
    {
        InputDevices devices = SceneHost.Current.Service<InputDevices>();
        // The gamepad exists only as a queued event. The matching removal at the end of this
        // method keeps it out of the pictures that follow.
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad });
        settings.SetTab(eGameSettingTab.Misc);
        // The dropdown is looked up in the tab chosen just above, after a frame in which that tab
        // could be built and laid out.
        await Frame.Drawn();
        settings.ViewResource.root.Part<Panel>("gen_LanguageDropdown").FindLogicalDescendantOfType<Dropdown>()!.IsDropDownOpen = true;
        GamePreLoadRoot.Instance.Object.Get<VirtualCursorComponent>()!.Mouse.Position = new System.Numerics.Vector2(800, 500);
        await Keep("gamepad");
        devices.Queue(new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad });
    }

    private async Task ShowSetup()
    {
        // Presets and weather are switched on before the mode starts, so the setup finds them
        // enabled when it opens.
        CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled = EToggleOption.opened;
        CommonDataManager.Instance.GetDynamicWeatherConfig().enabled = true;
        GameModeManager.Instance.StartGameMode(new FreeForAllGameMode());
        await Until(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
        await Keep("presets");
        Press(Form.root, "gen_ConfirmButton");
        await KeepAll("form", Form.ContentScroll);

        PressInRow("BanPick", "button");
        await Keep("bans-empty");
        Press(Form.root, "gen_BanPickEditButton");
        Press(Form.root, "gen_VehiclePickerSelectAllButton");
        await Keep("vehicles");
        Press(Form.root, "gen_VehiclePickerBackButton");
        Press(Form.root, "gen_BanPickSaveButton");
        await Keep("bans");
        Press(Form.root, "gen_DialogCancelButton");
        Press(Form.root, "gen_BanPickBackButton");
        // Empties the list that the select-all button filled, so the later pictures of the form
        // start without these vehicles.
        CommonDataManager.Instance.GetBPVehicleList().Clear();

        PressInRow("VehicleMode", "next");
        // KeepAll and the presses in rows can leave the page scrolled down. Going back to the top
        // gives the next picture a known position.
        Form.ContentScroll.ScrollToHome();
        await Keep("form-obstacle");
        PressInRow("VehicleQueue", "button");
        await Keep("queues");
        Press(Form.QueueScrollList, "select");
        Form.ContentScroll.ScrollToHome();
        await Keep("form-queue");
        ModeAPI.ExitMode();
        await Until(() => !BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
    }

    /// <summary>Scrolls through a page, and saves a picture of each part.</summary>
    private async Task KeepAll(string name, ScrollViewer page)
    {
        await Keep($"{name}-1");
        double seen = page.Viewport.Height;
        // Moves on by one viewport per picture. With a viewport of 600 and an extent of 1500, the
        // offsets are 0, 600 and 1200, which gives three pictures; the scroll viewer limits the
        // last offset to 900, so that picture overlaps the one before. A page that fits gets just
        // the first picture, and the 1 taken off stops a rounding remainder from adding another.
        for (int part = 2; seen < page.Extent.Height - 1; part++)
        {
            page.Offset = new Vector(0, seen);
            seen += page.Viewport.Height;
            await Keep($"{name}-{part}");
        }
    }

    // More frames for pages with thumbnails, which appear one after the other.
    private Task Keep(string name) => Keep(name, name.StartsWith("settings", StringComparison.Ordinal) ? 3 : 20);
}
