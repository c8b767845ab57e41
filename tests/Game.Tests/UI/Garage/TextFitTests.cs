/*
 * Shows one screen after another in each language and gathers the faults that ScreenReader finds
 * in the texts. Read opens a screen, waits for its root and calls Note; tests that open a screen
 * by clicks or by starting a mode call Note themselves. Note adds the faults to _faults, and a
 * test asserts at its very end that the set is empty, so a single run reports all of them. Screens
 * are removed or closed before the next one is read, since Note looks at the whole user interface.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Garage;

/// <summary>
/// Goes through the game's screens and checks their texts in every language, at the size of a small laptop's screen.
/// </summary>
public sealed class TextFitTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();
    /// <summary>
    /// A set, because the same fault can turn up more than once on a screen, and sorted, so that
    /// the report has a steady order.
    /// </summary>
    private readonly SortedSet<string> _faults = [];

    private static IEnumerable<ELangOption> Languages => Enum.GetValues<ELangOption>().Where(static option => option != ELangOption.system_lang);

    /// <summary>
    /// Set before any screen is read, as the room for a text depends on this size.
    /// </summary>
    public TextFitTests() => _game.Display.SetSize(new Int2(1366, 768));

    public void Dispose() => _game.Dispose();

    [Fact]
    public void No_text_is_cut_off()
    {
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        foreach (ELangOption language in Languages)
        {
            LocalizationManager.ChangeLanguage(language);
            Read(UDocUIEnum.GARAGE_PANEL);
            // The ammunition screen takes its vehicle from this static field, so it has to be
            // filled before the screen is shown.
            AmmunitionXmlCtrl.vehicleInfo = GarageManager.Instance.GetVehicle()!.VehicleInfo;
            foreach (UDocUIEnum key in new[] { UDocUIEnum.MODE_SELECT_PANEL, UDocUIEnum.AMMUNITION_PANEL, UDocUIEnum.VEHICLE_PICK_PANEL })
            {
                Read(key);
                // Left open, the screen would be read again under the name of the next one.
                UDocUIManager.Instance.RemoveUI(key);
            }

            // The panel stays open while its tabs are gone through, with the tab set before each
            // reading, and is removed after the last.
            foreach (eGameSettingTab tab in Enum.GetValues<eGameSettingTab>())
                Read(UDocUIEnum.GAME_SETTING_PANEL, screen => ((GameSettingXmlCtrl)screen).SetTab(tab));
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_SETTING_PANEL);
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void No_text_of_lists_crew_and_mods_is_cut_off()
    {
        // Static as well, and filled once, since the same vehicle stays in the garage for the
        // whole test.
        EquipmentXmlCtrl.vehicle = GarageManager.Instance.GetVehicle();
        foreach (ELangOption language in Languages)
        {
            LocalizationManager.ChangeLanguage(language);
            foreach (UDocUIEnum key in new[] { UDocUIEnum.TECH_TREE_PANEL, UDocUIEnum.EQUIPMENT_PANEL, UDocUIEnum.CREW_PANEL, UDocUIEnum.AVATAR_PANEL, UDocUIEnum.MOD_HUB })
            {
                Read(key);
                UDocUIManager.Instance.RemoveUI(key);
            }
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void No_text_of_the_editors_of_a_vehicle_is_cut_off()
    {
        (string Entry, UDocUIEnum Screen)[] editors =
        [
            ("inspect_armor", UDocUIEnum.ARMOR_PANEL), ("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL), ("gun_mark", UDocUIEnum.GUN_MARK_PANEL),
            ("sight", UDocUIEnum.GARAGE_PANEL), ("decal", UDocUIEnum.DECAL_PANEL)
        ];
        // Here the languages change inside an open editor, so the editor is entered just once.
        // This also covers texts that have to be refreshed while they are on the screen.
        foreach ((string entry, UDocUIEnum screen) in editors)
        {
            _game.Click(GarageWork.MenuEntry(entry));
            _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(screen), atMostSeconds: 10);
            foreach (ELangOption language in Languages)
            {
                LocalizationManager.ChangeLanguage(language);
                Read(screen);
            }

            // Leads back to the garage, where the menu entry of the next editor is clicked.
            _game.Press(Key.Escape);
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    [Fact]
    public void No_text_of_the_setup_of_a_battle_is_cut_off()
    {
        // Switched on before the form below adds its weather section.
        CommonDataManager.Instance.GetDynamicWeatherConfig().enabled = true;
        foreach (ELangOption language in Languages)
        {
            LocalizationManager.ChangeLanguage(language);
            Read(UDocUIEnum.BATTLE_CONFIG, screen =>
            {
                // Fills the form by hand with one of each part, without a game mode behind it. The
                // callbacks do nothing, since nobody presses anything here.
                var form = (BattleConfigCtrl)screen;
                form.AddQueuePicker("VehicleQueue", null, [], 1, static _ => { }, null);
                form.AddOptionToggle("VehicleMode", ["VehicleQueue"], 0, static _ => { });
                form.AddWeatherSection();
                form.SetTitle("BattleConfig");
                // The check returns a message instead of null, so the line for problems has a text
                // to be measured.
                form.SetChecks(static () => LocalizationManager.Label(LocalizationManager.Get("Enemy"), LocalizationManager.Get("NoVehicleFits")));
            });
            // The form stays open, and its three dialogs are shown on it in turn. All of them go
            // when the form is removed below.
            Read(UDocUIEnum.BATTLE_CONFIG, static screen => ((BattleConfigCtrl)screen).BanPick.Show());
            Read(UDocUIEnum.BATTLE_CONFIG, static screen => ((BattleConfigCtrl)screen).QueuePicker.Show());
            Read(UDocUIEnum.BATTLE_CONFIG, static screen => ((BattleConfigCtrl)screen).VehiclePicker.Show());
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    [Fact]
    public void No_text_over_a_battle_is_cut_off()
    {
        // Has to be set before the battle starts.
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        BattleSteps.Choose("capturezone", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        _game.Fight(new CaptureZoneGameMode());
        BattleSteps.LockAllVehicles();
        _game.Run(1);
        GameModeTacticalMapXmlComponent map = PlayerHands.Part<GameModeTacticalMapXmlComponent>();
        foreach (ELangOption language in Languages)
        {
            LocalizationManager.ChangeLanguage(language);
            UIEnum[] displays = [UIEnum.VEHICLE_BASE_UI, UIEnum.TANK_UI];
            // The displays are taken away and shown again, so that they are built in the new
            // language.
            Array.ForEach(displays, UIManager.Instance.RemoveUI);
            Array.ForEach(displays, UIManager.Instance.ShowUI);
            _game.Run(0.2f);
            Note("display");

            VtrEventManager.FastDispatchEvent<ModeMenuToggleEvent>();
            _game.Run(0.1f);
            Note("menu");
            // The event toggles the menu, so sending it a second time closes it before the teams
            // are shown.
            VtrEventManager.FastDispatchEvent<ModeMenuToggleEvent>();
            GameModeManager.Instance.GetGameMode()!.ShowTeam();
            _game.Run(0.1f);
            Note("teams");
            // Closed before the map opens, and the map is hidden at the end of the round, so the
            // next language starts with the plain display.
            GameModeTeamXmlComponent.Current!.Hide();
            map.Show();
            _game.Run(0.1f);
            Note("map");
            map.Hide();
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    [Fact]
    public void No_text_of_the_workshops_and_the_campaign_is_cut_off()
    {
        (Func<BaseGameMode> Begin, UDocUIEnum Screen)[] editors =
            [(static () => new VehicleDIYGameMode(), UDocUIEnum.VEHICLE_WORKSHOP_UI), (static () => new MapDIYGameMode(), UDocUIEnum.MAP_WORKSHOP_UI), (static () => new HistoricalGameMode(), UDocUIEnum.HISTORICAL_GAME_MODE)];
        foreach ((Func<BaseGameMode> begin, UDocUIEnum screen) in editors)
        {
            GameModeManager.Instance.StartGameMode(begin());
            // The campaign stops at its battle form first and goes on to its own screen after the
            // confirmation.
            if (screen == UDocUIEnum.HISTORICAL_GAME_MODE)
            {
                _game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
                _game.Click(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
            }

            _game.RunUntil(() => BattleSteps.IsShown(screen) && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
            _game.Run(0.5f);
            foreach (ELangOption language in Languages)
            {
                LocalizationManager.ChangeLanguage(language);
                _game.Run(0.1f);
                Note($"{screen}");
            }

            GameModeManager.Instance.ExitGameMode();
            // The next mode is started from the garage, so the way back has to be finished first.
            _game.GoOnToGarage();
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    [Fact]
    public void No_text_of_a_vehicle_in_the_workshop_is_cut_off()
    {
        var workshop = new VehicleDIYGameMode();
        GameModeManager.Instance.StartGameMode(workshop);
        // The screen being shown is not enough: the design is loaded once the workshop's camera
        // exists too.
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_WORKSHOP_UI) && workshop.FreeCamSystem is not null, atMostSeconds: 60);
        string example = Directory.GetFiles(Path.Combine(GamePaths.GameData, "examples"), "Mongrel*").Single();
        _game.RunUntilCompleted(workshop.AsyncLoadNewUserDefined(DesignFile.Read(File.ReadAllBytes(example))!));
        DIYUserDefined.Rule gun = workshop.GetRules().First(static rule => DIYDataManager.Instance.GetData(rule.itemGuid)!.GetDataType() == DIYDataEnum.Gun);
        // Gives the gun a round, so that there is ammunition at index 0 to pick below.
        VehicleDIYSubObjects.AddAmmo(workshop, "Gun", gun.ruleGuid, 0);
        foreach (ELangOption language in Languages)
        {
            LocalizationManager.ChangeLanguage(language);
            foreach (DIYUserDefined.Rule part in workshop.GetRules())
            {
                workshop.PickInHierarchy(part.ruleGuid);
                _game.Run(0.1f);
                // An empty inspector has no text that could be cut off and would pass unnoticed,
                // so it must hold fields.
                Assert.NotEmpty(((Panel)_game.View<VehicleWorkshopMainWindow_ViewBinding>().InspectorFields).Children);
                Note(DIYDataManager.Instance.GetData(part.itemGuid)!.GetDisplayName());
            }

            // These belong to the gun and are not among the rules gone through above, so they are
            // picked by their kind and index.
            foreach (EVehicleSubObject kind in (EVehicleSubObject[])[EVehicleSubObject.Ammo, EVehicleSubObject.Module, EVehicleSubObject.HitBox])
            {
                workshop.PickSubObject("Gun", gun.ruleGuid, kind, 0);
                _game.Run(0.1f);
                Note($"{kind}");
            }
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    private void Read(UDocUIEnum key, Action<UIGameComponent>? prepare = null)
    {
        Control? root = null;
        UDocUIManager.Instance.ShowGameComponentUI(key, screen =>
        {
            // Runs before root is set. When the wait below ends, the screen has therefore been
            // prepared.
            prepare?.Invoke(screen);
            root = screen.UIDocument.Root;
        });
        _game.RunUntil(() => root is not null, atMostSeconds: 5);
        // Gives the layout time to settle, since the faults depend on the final sizes.
        _game.Run(0.1f);
        Note($"{key}");
    }

    private void Note(string screen)
    {
        foreach (string fault in ScreenReader.FaultsOf(_game.Ui()))
            _faults.Add($"{fault} ({LocalizationManager.lang}, {screen})");
    }
}
