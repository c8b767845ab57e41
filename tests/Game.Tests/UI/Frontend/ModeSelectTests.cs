/*
 * Tests the screen for choosing a mode, which the constructor opens from the garage with the
 * button for battle. One test follows a card to the battle form and back; the other changes rules
 * and checks that they hold without any confirmation. A rule lives in two places, the stored
 * GameModeSetting and the running GameDataManager, and both have to agree.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Frontend;

/// <summary>The screen on which the player chooses a mode and the rules of battles.</summary>
public sealed class ModeSelectTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    public ModeSelectTests() => _game.Click(_game.View<GaragePanel_ViewBinding>().StartBattleButton);

    private ModeSelectPanel_ViewBinding View => _game.View<ModeSelectPanel_ViewBinding>();
    private static GameModeSetting Rules => CommonDataManager.Instance.GetGameModeSetting();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_card_leads_to_the_form_of_its_mode_and_from_there_back_to_the_garage()
    {
        // Remembered before leaving, since the same vehicle has to be passed on to the battle form
        // and stand in the garage again after the return.
        VehicleInfo shown = GarageManager.Instance.GetVehicle()!.VehicleInfo!;
        _game.Click(View.CardGrid.Children[0]);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL) || UDocUIManager.Instance.IsUIShown(UDocUIEnum.MODE_SELECT_PANEL));
        Assert.Equal(shown, PlayerGameData.SelectedVehicleInfo);

        _game.Click(_game.View<BattleConfig_ViewBinding>().ExitButton);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        // The garage panel is shown before the vehicle has to be ready, so the test waits for it
        // separately.
        GarageVisit.WaitForVehicle(_game);
        Assert.Equal(shown, GarageManager.Instance.GetVehicle()!.VehicleInfo);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Rules_hold_at_once_and_one_of_them_hides_another()
    {
        _game.Click(View.HealthBasedButton);
        Assert.Equal(EDamageMode.HealthBased, GameDataManager.DamageMode);
        _game.Click(View.ModuleBasedButton);

        Assert.NotNull(Row("RangeFinder"));
        // The range finder row exists only while DispersionMode is off. The first step turns the
        // mode on and removes the row, the second brings it back.
        Next("DispersionMode");
        Assert.True(GameDataManager.DispersionMode);
        Assert.Null(Row("RangeFinder"));
        Next("DispersionMode");
        Assert.NotNull(Row("RangeFinder"));

        // After the last choice comes the first one.
        Next("ShellStrength");
        Next("ShellStrength");
        // Two steps from the initial value pass the end of the choices and arrive at low, in the
        // stored setting as well as in the running game.
        Assert.Equal((ShellStrength.low, ShellStrength.low), (Rules.shellStrength, GameDataManager.ShellStrength));
        Next("ShellStrength");
        _game.Press(Key.Escape);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.MODE_SELECT_PANEL));
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL));
    }

    /// <summary>
    /// Looks the row up anew on each call and gives null when the list doesn't have it, which is
    /// how the test notices a hidden rule.
    /// </summary>
    private Control? Row(string key) => GarageVisit.Row(View.SettingsList, key);

    private void Next(string key) => GarageVisit.Step(_game, View.SettingsList, key);
}
