/*
 * Takes an aircraft through the garage and through the screens that lead into a battle. The
 * constructor selects it, loads it and waits until the garage holds a loaded FlightInitSystem, so
 * the tests may cast to that type at once. From there they work through the view bindings: they
 * click, run the game until the next screen is shown, and read its texts or the resulting player
 * vehicle.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>Tests the garage, and the screens before a battle, with an aircraft.</summary>
public sealed class HangarTests : IDisposable
{
    /// <summary>
    /// Field initializers run in textual order, before the constructor's body, so the game is up
    /// when the vehicle's data are asked for on the next line.
    /// </summary>
    private readonly HeadlessGame _game = GarageVisit.Begin();
    private readonly VehicleInfo _aircraft = TestField.Info("il2");

    public HangarTests()
    {
        PlayerGameData.SelectedVehicleInfo = _aircraft;
        GarageManager.Instance.LoadVehicle(_aircraft);
        _game.RunUntil(static () => GarageManager.Instance.GetVehicle() is FlightInitSystem { IsLoaded: true }, atMostSeconds: 20);
        _game.Run(0.2f);
    }

    private GaragePanel_ViewBinding Garage => _game.View<GaragePanel_ViewBinding>();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_garage_tells_its_figures_and_shows_belts_that_cannot_be_changed()
    {
        var unit = (FlightInitSystem)GarageManager.Instance.GetVehicle()!;
        HashSet<string?> figures = TextsIn(Garage.VehicleDataContainer);
        Assert.Contains("VYa-23", figures);
        // Compares only the beginning, so the label may go on after the knots. The set can hold
        // null, which the comparison with true counts as no match.
        Assert.Contains(figures, text => text?.StartsWith($"{unit.flightTextData!.TopKnots} kn", StringComparison.Ordinal) == true);
        Assert.InRange(VehiclePerformanceManager.Instance.GetVehiclePerformance(unit).triangleCount, 1000, 100_000);
        Assert.Equal(3, Garage.AmmunitionSlots.Children.Count);

        _game.Click(Garage.AmmunitionButton);
        _game.Run(0.1f);

        Panel belts = _game.View<AmmunitionPanel_ViewBinding>().BeltContainer;
        Assert.Contains("FAB-250", TextsIn(belts));
        // Sliders may exist in the tree, but none may be visible: an aircraft's belts are shown
        // without a means to change them.
        Assert.DoesNotContain(belts.GetLogicalDescendants().OfType<SliderField>(), static slider => slider.IsEffectivelyVisible);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_guns_cross_where_the_pilot_has_chosen_before_the_start()
    {
        _game.Click(Garage.StartBattleButton);
        _game.Click(_game.View<ModeSelectPanel_ViewBinding>().CardGrid.Children[1]);
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        _game.Click(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
        // The pick panel can be up while the loading panel still covers it, so the wait ends when
        // the first is shown and the second is gone.
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        _game.RunUntil(() => pick.VPConvergenceSection.IsVisible, atMostSeconds: 5);
        Assert.Equal("400 m", pick.VPConvergenceField.SelectedItem);

        // Chosen before the confirming click, since that click brings the aircraft into battle
        // with the distance set here.
        pick.VPConvergenceField.SelectedItem = "1500 m";
        _game.Click(pick.VPConfirmButton);
        // Requires a loaded aircraft that belongs to the local player, which also makes the cast
        // below valid.
        _game.RunUntil(static () => BaseInitSystem.MainPlayer is FlightInitSystem { IsLoaded: true, InstanceNetType: InstanceNetType.LocalPlayer }, atMostSeconds: 20);

        Assert.Equal(1500, ((FlightInitSystem)BaseInitSystem.MainPlayer!).ConvergenceDistance);
        Assert.Empty(_game.Errors);
    }

    /// <summary>
    /// Collects texts from the logical tree whether visible or not. Duplicates collapse, so it can
    /// tell that a text exists but not how often.
    /// </summary>
    private static HashSet<string?> TextsIn(Control root) => [.. root.GetLogicalDescendants().OfType<TextBlock>().Select(static label => label.Text)];
}
