using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Garage;

/// <summary>Goes through the screens between battles and reads each of them in every language.</summary>
public sealed class TextFitTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();
    private readonly SortedSet<string> _cut = [];

    public void Dispose() => _game.Dispose();

    [Fact]
    public void No_text_is_cut_off()
    {
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        foreach (ELangOption language in Enum.GetValues<ELangOption>().Where(option => option != ELangOption.system_lang))
        {
            LocalizationManager.ChangeLanguage(language);
            Read(UDocUIEnum.GARAGE_PANEL);
            AmmunitionXmlCtrl.vehicleInfo = GarageManager.Instance.GetVehicle()!.VehicleInfo;
            foreach (UDocUIEnum key in new[] { UDocUIEnum.MODE_SELECT_PANEL, UDocUIEnum.AMMUNITION_PANEL, UDocUIEnum.VEHICLE_PICK_PANEL })
            {
                Read(key);
                UDocUIManager.Instance.RemoveUI(key);
            }

            foreach (eGameSettingTab tab in Enum.GetValues<eGameSettingTab>())
                Read(UDocUIEnum.GAME_SETTING_PANEL, screen => ((GameSettingXmlCtrl)screen).SetTab(tab));
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_SETTING_PANEL);
        }

        Assert.True(_cut.Count == 0, string.Join('\n', _cut));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void No_text_of_lists_crew_and_mods_is_cut_off()
    {
        EquipmentXmlCtrl.vehicle = GarageManager.Instance.GetVehicle();
        foreach (ELangOption language in Enum.GetValues<ELangOption>().Where(option => option != ELangOption.system_lang))
        {
            LocalizationManager.ChangeLanguage(language);
            foreach (UDocUIEnum key in new[] { UDocUIEnum.TECH_TREE_PANEL, UDocUIEnum.EQUIPMENT_PANEL, UDocUIEnum.CREW_PANEL, UDocUIEnum.AVATAR_PANEL, UDocUIEnum.MOD_HUB })
            {
                Read(key);
                UDocUIManager.Instance.RemoveUI(key);
            }
        }

        Assert.True(_cut.Count == 0, string.Join('\n', _cut));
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
        foreach ((string entry, UDocUIEnum screen) in editors)
        {
            _game.Click(GarageWork.MenuEntry(entry));
            _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(screen), atMostSeconds: 10);
            foreach (ELangOption language in Enum.GetValues<ELangOption>().Where(option => option != ELangOption.system_lang))
            {
                LocalizationManager.ChangeLanguage(language);
                Read(screen);
            }

            _game.Press(Key.Escape);
        }

        Assert.True(_cut.Count == 0, string.Join('\n', _cut));
    }

    [Fact]
    public void No_text_of_the_setup_of_a_battle_is_cut_off()
    {
        CommonDataManager.Instance.GetDynamicWeatherConfig().enabled = true;
        foreach (ELangOption language in Enum.GetValues<ELangOption>().Where(option => option != ELangOption.system_lang))
        {
            LocalizationManager.ChangeLanguage(language);
            Read(UDocUIEnum.BATTLE_CONFIG, screen =>
            {
                var form = (BattleConfigCtrl)screen;
                form.AddQueuePicker("VehicleQueue", null, [], 1, static _ => { }, null);
                form.AddOptionToggle("VehicleMode", ["VehicleQueue"], 0, static _ => { });
                form.AddWeatherSection();
            });
            Read(UDocUIEnum.BATTLE_CONFIG, static screen => ((BattleConfigCtrl)screen).BanPick.Show());
            Read(UDocUIEnum.BATTLE_CONFIG, static screen => ((BattleConfigCtrl)screen).QueuePicker.Show());
            Read(UDocUIEnum.BATTLE_CONFIG, static screen => ((BattleConfigCtrl)screen).VehiclePicker.Show());
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
        }

        Assert.True(_cut.Count == 0, string.Join('\n', _cut));
    }

    private void Read(UDocUIEnum key, Action<UIGameComponent>? prepare = null)
    {
        Control? root = null;
        UDocUIManager.Instance.ShowGameComponentUI(key, screen =>
        {
            prepare?.Invoke(screen);
            root = screen.UIDocument.Root;
        });
        _game.RunUntil(() => root is not null, atMostSeconds: 5);
        _game.Run(0.1f);
        foreach (TextBlock label in root!.GetVisualDescendants().OfType<TextBlock>().Where(IsCut))
            _cut.Add($"{LocalizationManager.lang} {key}: {label.Text}");
    }

    /// <summary>Labels that wrap or end in dots know what to do with a long text.</summary>
    private static bool IsCut(TextBlock label)
    {
        if (!label.IsEffectivelyVisible || string.IsNullOrEmpty(label.Text) || label.TextWrapping != TextWrapping.NoWrap || label.TextTrimming != TextTrimming.None)
            return false;

        using var whole = new TextLayout(label.Text, new Typeface(label.FontFamily, label.FontStyle, label.FontWeight), label.FontSize, fontFeatures: label.FontFeatures);
        double room = label.GetSelfAndVisualAncestors().Min(visual => visual.Bounds.Width);
        return whole.Width > room + 1;
    }
}
