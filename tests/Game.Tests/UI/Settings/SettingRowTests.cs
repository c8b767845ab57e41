using System.Numerics;
using System.Reflection;
using System.Text.Json;
using System.Text.RegularExpressions;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Settings;

/// <summary>The rows of the settings, and their values after a restart.</summary>
public sealed class SettingRowTests : IDisposable
{
    /// <summary>Settings that several rows write to.</summary>
    private static readonly string[] Shared = [nameof(SoundSetting.voiceToggles), nameof(RPNGraphicSetting.vehicleShaderOverrideGuid)];
    private static readonly JsonSerializerOptions WithFields = new() { IncludeFields = true };

    private HeadlessGame _game;

    public SettingRowTests()
    {
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        _game = GarageVisit.Begin(new Edition { ClientType = EClientType.Definition });
    }

    private SettingPanel_ViewBinding View => _game.View<SettingPanel_ViewBinding>();

    public void Dispose()
    {
        _game.Dispose();
        GamePaths.Configure(["--home", TestHome.Folder]);
    }

    [Theory]
    [InlineData(eGameSettingTab.Graphic)]
    [InlineData(eGameSettingTab.Control)]
    [InlineData(eGameSettingTab.Misc)]
    [InlineData(eGameSettingTab.Sound)]
    [InlineData(eGameSettingTab.GameMode)]
    public void Each_row_changes_a_setting_of_its_own_which_a_restart_keeps(eGameSettingTab tab)
    {
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        Open(tab);
        var owners = new Dictionary<string, string>();
        var done = new HashSet<string> { "gen_GraphicLevelDropdown", "gen_LanguageDropdown" };

        // Change the settings from the bottom up: a switch may show or hide the rows below it.
        while (Changeable().LastOrDefault(control => !done.Contains(control.Name!)) is { } control)
        {
            done.Add(control.Name!);
            string[] before = Stored();
            Change(control);
            string[] changed = [.. Stored().Except(before).Select(static line => line[..line.IndexOf('=')])];
            Assert.True(changed.Length > 0, $"{control.Name} changes nothing.");
            foreach (string setting in changed.Where(static setting => !Shared.Any(setting.EndsWith)))
                Assert.True(owners.TryAdd(setting, control.Name!), $"{control.Name} and {owners[setting]} both change {setting}.");
            if (control is Slider slider)
                Assert.Equal((changed[0], slider.Minimum, slider.Maximum), (changed[0], (double)RangeOf(changed[0]).Lowest, (double)RangeOf(changed[0]).Highest));
        }

        string[] stored = Stored();
        Restart();
        Assert.True(owners.Count > 5);
        Assert.Equal(stored, Stored());
    }

    [Fact]
    public void Manual_graphics_survive_another_level_and_a_restart()
    {
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        CommonDataManager.Instance.GetRPNGraphic().isFxaa = EToggleOption.opened;
        Open(eGameSettingTab.Graphic);
        GarageVisit.Step(_game, View.Content, "GraphicLevel", "picker-prev");
        Assert.Equal(EToggleOption.closed, CommonDataManager.Instance.GetRPNGraphic().isFxaa);

        Restart();
        Open(eGameSettingTab.Graphic);
        GarageVisit.Step(_game, View.Content, "GraphicLevel");
        Assert.Equal(EToggleOption.opened, CommonDataManager.Instance.GetRPNGraphic().isFxaa);
    }

    [Fact]
    public void What_is_stored_is_shown_even_if_it_is_not_on_offer_and_no_text_is_missing()
    {
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        CommonDataManager.Instance.GetRPNGraphic().fsr = (EFsrOption)7;
        Open(eGameSettingTab.Graphic);
        Assert.Equal("7", Named<Panel>("FsrDropdown").Part<TextBlock>("picker-value").Text);

        // A row whose text is missing shows the text key. In Russian, it stands out by its Latin letters.
        CommonDataManager.Instance.GetRPNGraphic().fsr = EFsrOption.closed;
        Open(eGameSettingTab.Misc);
        Named<Panel>("LanguageDropdown").FindLogicalDescendantOfType<Dropdown>()!.SelectedItem = "Русский";
        foreach (eGameSettingTab tab in Enum.GetValues<eGameSettingTab>())
            Open(tab);
        string[] keys = [.. View.Content.GetLogicalDescendants().OfType<TextBlock>()
            .Where(static label => label.Name is "label" or "picker-value" || label.Name?.StartsWith("gen_") == true)
            .Select(static label => label.Text ?? "").Where(static text => text != "Tarnhold")
            .Where(static text => Regex.IsMatch(text, @"^[A-Za-z]\w+$") && !LocalizationManager.LanguageKey.Values.Contains(text))];
        Assert.Empty(keys);
    }

    [Fact]
    public void The_common_edition_offers_nothing_that_only_the_other_one_draws()
    {
        string[] richer = ["OceanQualityDropdown", "SkyQualityDropdown", "GlobalIlluminationDropdown"];
        Assert.Equal(richer, Offered());
        _game.Dispose();
        _game = GarageVisit.Begin(new Edition { ClientType = EClientType.Common });
        Assert.Empty(Offered());

        string[] Offered()
        {
            CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
            Open(eGameSettingTab.Graphic);
            return Array.FindAll(richer, name => UDocUIUtil.FindElement<Panel>(View.Content, $"gen_{name}") is { IsEffectivelyVisible: true });
        }
    }

    [Fact]
    public void The_keys_that_are_listed_are_those_that_the_game_reads()
    {
        string[] sources = [.. EveryScreenTests.GameSources()
            .Where(static file => !Path.GetFileName(file).StartsWith("GameControl") && !Path.GetFileName(file).StartsWith("GameSetting"))
            .Select(File.ReadAllText).Where(static code => Regex.IsMatch(code, @"[gG]ameControl|\w+Actions\b"))];
        InputAction[] listed = [.. GameSettingMappingXmlComponent.ReadActions().SelectMany(static actions => actions)];
        IEnumerable<InputAction> all = listed.Select(static action => action.Map!).Distinct().SelectMany(static map => map.Actions);
        Assert.All(all, action => Assert.Equal(sources.Any(code => Regex.IsMatch(code, $@"(?<!EVehicleAction|identity)\.{action.Name}\b(?!\()")), listed.Contains(action)));
    }

    [Fact]
    public void A_pose_that_is_typed_in_moves_the_tank_and_nonsense_does_not()
    {
        Open(eGameSettingTab.Garage);
        Change(Named<Panel>("GarageMapDropdown"));
        Change(Named<Panel>("OverrideStartPointDropdown"));
        FloatField across = Named<FloatField>("GroundStartPosX");
        foreach (string typed in (string[])["2.5", "abc", "1e99", "1e30"])
        {
            _game.ScrollAndClick(across);
            across.SelectAll();
            _game.Type(typed);
            _game.Press(Key.Enter);
            _game.Run(0.2f);
            Assert.Equal(("2.5", 2.5f), (across.Text, MathF.Round(GarageManager.Instance.GetVehicle()!.GetPosition().X, 2)));
        }

        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_button_is_in_battle_as_it_was_left_in_the_editor_also_in_a_smaller_window_until_it_is_reset()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        Open(eGameSettingTab.Mapping);
        _game.ScrollAndClick(Named<Button>("GroundLayoutButton"));
        _game.RunUntil(() => _game.IsOpen<HudCustomizeUICtrl>(), atMostSeconds: 5);
        _game.Run(0.1f);
        var editor = (HudCustomizePanel_UIViewResource)_game.Screen<HudCustomizeUICtrl>().ViewResource;
        Vector2 usual = _game.MiddleOf(FireButton(editor.ground)), moved = new(900, 600);
        _game.Drag(usual, moved);
        _game.Drag(_game.MiddleOf(editor.dragScale), new Vector2(1900, 1000));
        _game.Drag(_game.MiddleOf(editor.dragAlpha), new Vector2(0, 1000));
        _game.Press(Key.Escape);
        Assert.True(BattleSteps.IsShown(UDocUIEnum.GAME_SETTING_PANEL));

        Restart();
        _game.Display.SetSize(new Int2(960, 540));
        _game.Fight(new FreeForAllGameMode());
        _game.RunUntil(() => _game.IsOpen<TankUICtrl>(), atMostSeconds: 10);
        _game.Run(0.2f);
        DragCustom fire = FireButton(_game.Screen<TankUICtrl>().Canvas.Root);

        // The window is half as wide and half as high as it was in the editor.
        Assert.InRange(Vector2.Distance(moved / 2, _game.MiddleOf(fire)), 0, 30);
        Assert.Equal((2, 0.1f), (fire.GetUIScale(), fire.GetUIAlpha()));

        Open(eGameSettingTab.Mapping);
        _game.ScrollAndClick(Named<Button>("ResetUIButton"));
        Assert.Equal((2, 0.1f), (fire.GetUIScale(), fire.GetUIAlpha()));
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.InRange(Vector2.Distance(usual / 2, _game.MiddleOf(fire)), 0, 30);
        Assert.Equal((1, 1), (fire.GetUIScale(), fire.GetUIAlpha()));

        static DragCustom FireButton(Control hud) => hud.Part<Control>("#btn_Fire01").FindLogicalAncestorOfType<DragCustom>()!;
    }

    [Fact]
    public void The_editor_has_the_buttons_of_aircraft_too()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        Open(eGameSettingTab.Mapping);
        _game.ScrollAndClick(Named<Button>("GroundLayoutButton"));
        _game.RunUntil(() => _game.IsOpen<HudCustomizeUICtrl>(), atMostSeconds: 5);
        var editor = (HudCustomizePanel_UIViewResource)_game.Screen<HudCustomizeUICtrl>().ViewResource;
        Control trigger = editor.ground.Part<Control>("#obj_Bomb");
        Assert.False(_game.IsSeen(trigger));

        _game.Click(editor.flight);
        _game.Run(0.1f);
        Assert.True(_game.IsSeen(trigger));
        Vector2 moved = new(900, 600);
        _game.Drag(_game.MiddleOf(trigger), moved);

        Assert.InRange(Vector2.Distance(moved, _game.MiddleOf(trigger)), 0, 2);
        Assert.NotNull(CommonDataManager.Instance.GetUICustom("FlightBomb"));

        // The editor closes with its map, and the settings, which it had hidden, must open again.
        UIManager.Instance.RemoveAllNonPersistentUIs();
        Assert.True(BattleSteps.IsShown(UDocUIEnum.GAME_SETTING_PANEL));
    }

    /// <summary>Every setting as a line of "name=value".</summary>
    private static string[] Stored()
    {
        CommonDataManager profile = CommonDataManager.Instance;
        object[] records = [profile.GetBaseGraphic(), profile.GetRPNGraphic(), profile.GetSoundSetting(), profile.GetControlSetting(), profile.GetMiscSetting(), profile.GetGameModeSetting()];
        return [.. records.SelectMany(static record => record.GetType().GetFields().Where(static field => !field.IsStatic), static (record, field) =>
            $"{record.GetType().Name}.{field.Name}={JsonSerializer.Serialize(field.GetValue(record), WithFields)}")];
    }

    /// <summary>The allowed range of a setting, which also applies to files.</summary>
    private static ValueRangeAttribute RangeOf(string setting) =>
        typeof(SoundSetting).Assembly.GetType($"Vantrel.Core.{setting[..setting.IndexOf('.')]}")!.GetField(setting[(setting.IndexOf('.') + 1)..])!.GetCustomAttribute<ValueRangeAttribute>() ?? throw new InvalidOperationException($"Nothing bounds {setting}.");

    private void Restart()
    {
        _game.Run(0.1f);
        Assert.Empty(_game.Errors);
        _game.Dispose();
        _game = GarageVisit.Begin(new Edition { ClientType = EClientType.Definition });
    }

    private void Open(eGameSettingTab tab)
    {
        UDocUIManager.Instance.ShowGameComponentUI<GameSettingXmlCtrl>(UDocUIEnum.GAME_SETTING_PANEL, screen => screen.SetTab(tab));
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GAME_SETTING_PANEL), atMostSeconds: 5);
        _game.Run(0.1f);
    }

    private T Named<T>(string name) where T : Control => View.Content.Part<T>($"gen_{name}");

    /// <summary>Visible sliders and pickers that have more than one value.</summary>
    private IEnumerable<Control> Changeable() => View.Content.GetLogicalDescendants().OfType<Control>().Where(static control => control.IsEffectivelyVisible
        && (control is Slider || control.Name?.EndsWith("Dropdown") == true && UDocUIUtil.FindElement<Panel>(control, "picker-dots") is not { Children.Count: 1 }));

    private void Change(Control control)
    {
        if (control is Slider slider)
        {
            slider.BringIntoView();
            _game.Run(0.1f);
            _game.Drag(_game.MiddleOf(slider), _game.MiddleOf(slider) + new Vector2(37, 0));
        }
        else if (control.FindLogicalDescendantOfType<Dropdown>() is { } list)
        {
            list.Value = (list.Value + 1) % list.ItemCount;
        }
        else
        {
            _game.ScrollAndClick(control.Part<Button>("picker-next"));
        }

        GarageVisit.WaitForVehicle(_game);
    }
}
