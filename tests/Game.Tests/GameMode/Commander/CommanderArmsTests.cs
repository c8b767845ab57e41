/*
 * Takes soldiers, tanks, boats and aircraft through a commander's battle: placing them, giving
 * orders, driving them and handing them back. The tests use the screen's own buttons and clicks
 * where the handling matters, and call the mode directly for the rest. A unit exists before its
 * vehicle does, so they wait for IsAlive before they touch LivingVehicle. Vehicles that must
 * survive are protected through GodModeBuffCounter, which is raised and lowered and not simply
 * set.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.Commander.CommanderSteps;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode.Commander;

/// <summary>Units of all kinds in a commander's battle.</summary>
public sealed class CommanderArmsTests : ModeTests
{
    [Theory]
    [InlineData("brandt", "brandt", 90)]
    [InlineData("mi24", "ru251", 300)]
    [InlineData("bf109g", "bf109g", 600)]
    public void Taken_from_the_strip_and_placed_by_a_click_it_attacks_whom_it_is_told_to(string guid, string enemyGuid, float apart)
    {
        CommanderGameMode mode = Game.Command("coast");
        VehicleInfo kind = TestField.Info(guid);
        Screen.VehicleStripRoot.Part<TextBox>("gen_VehicleSearchField").Text = kind.GetDisplayName();
        Game.Run(1);
        // The search text narrows the strip, and the first visible card is taken as the wanted
        // kind; the check on VehicleInfo below confirms it.
        Game.Click(Screen.VehicleGrid.GetLogicalDescendants().OfType<Border>().First(card => card.Classes.Contains("vehicle") && Game.IsSeen(card)));
        Vector3 home = HomeOf(Team.blue), onward = Vector3.Normalize(HomeOf(Team.red) - home);
        // The camera must look at the place before OnScreen turns it into a point to click.
        Game.LookAt(mode, home, 100);
        Game.Click(OnScreen(home));
        CommanderPreviewInfo unit = Assert.Single(mode.Units);
        Assert.Same(kind, unit.VehicleInfo);

        // The distance suits the kind: 90 units for the soldiers, 600 for the aircraft.
        CommanderPreviewInfo enemy = mode.AddUnit(TestField.Info(enemyGuid), Team.red, Ground(home + onward * apart), Vector3.Zero);
        Game.RunUntil(() => unit.IsAlive && enemy.IsAlive, atMostSeconds: 60);
        // Neither side may fall before the order has been given and checked.
        unit.LivingVehicle!.basePawn!.GodModeBuffCounter++;
        enemy.LivingVehicle!.basePawn!.GodModeBuffCounter++;
        Game.StartBattle(mode);

        // The enemy must not move during the click.
        GameModeManager.Instance.ToggleVehicleLockState(isLock: true, enemy.LivingVehicle);
        Game.Click(Screen.SelectAllButton);
        Game.LookAt(mode, enemy.GetPosition(), 400);
        Game.RightClick(OnScreen(enemy.LivingVehicle!.GetPlayerPosition()));
        Assert.Same(enemy, unit.OrderTarget);
        // The order must reach the vehicle's own task too, not just the unit's entry in the mode.
        Assert.True(unit.LivingVehicle.TryGetCommanderTask(out CommanderTask? order) && order.AttackTarget.Get() == enemy.LivingVehicle);
        // The enemy can be hurt and move again from here, while the attacker stays protected.
        enemy.LivingVehicle.basePawn.GodModeBuffCounter--;
        GameModeManager.Instance.ToggleVehicleLockState(isLock: false, enemy.LivingVehicle);
        Game.Run(0.5f);
        Game.RunUntil(() => unit.VeterancyExperience > 0 || IsPilotFiring(), atMostSeconds: 120);

        // A pilot may miss for a long time, so an aircraft passes once it has the right target and
        // presses a trigger. The others must earn experience.
        bool IsPilotFiring() => unit.LivingVehicle is FlightInitSystem aircraft && aircraft.GetBotTasks()!.GetCurrentTarget() == enemy.LivingVehicle &&
            aircraft.flightComponents.fireSystems.Any(static weapon => weapon.isFirePressed.Get());
    }

    [Fact]
    public void A_tank_without_orders_finds_the_last_soldier_and_ends_the_battle()
    {
        CommanderGameMode mode = Game.Command();
        // Each starts at the other side's home, so the tank has to cross the whole way on its own.
        CommanderPreviewInfo tank = mode.AddUnit(TestField.Info("t34_85"), Team.red, HomeOf(Team.blue), Vector3.Zero);
        CommanderPreviewInfo soldier = mode.AddUnit(TestField.Info("brandt"), Team.blue, HomeOf(Team.red), Vector3.Zero);
        Game.StartBattle(mode);
        GameModeManager.Instance.ToggleVehicleLockState(isLock: true, soldier.LivingVehicle);
        // The soldier is locked in place, and the arrival of a result within 240 seconds is the
        // check itself.
        Game.RunUntil(() => Results.Count > 0, atMostSeconds: 240);
    }

    [Fact]
    public void Every_kind_of_unit_is_ordered_driven_and_given_back()
    {
        CommanderGameMode mode = Game.Command("coast");
        Vector3 water = PointManager.Instance.GetSpawnZones(Team.blue, ESpawnPointType.OnWater)[0].Center;
        // The boat is added apart from the others because it needs a spawn zone on water.
        CommanderPreviewInfo[] own = [.. mode.LineUp(Team.blue, HomeOf(Team.blue), 5, "t34_85", "kestrel", "brandt", "mi24", "bf109g"), mode.AddUnit(TestField.Info("s100"), Team.blue, water, Vector3.Zero)];
        mode.AddUnit(TestField.Info("t34_85"), Team.red, HomeOf(Team.red), Vector3.Zero);
        Game.RunUntil(() => mode.Units.TrueForAll(static unit => unit.IsAlive), atMostSeconds: 60);

        // The death of the last enemy would end the battle.
        mode.Units.ForEach(static unit => unit.LivingVehicle!.basePawn!.GodModeBuffCounter++);
        Game.StartBattle(mode);
        foreach (CommanderPreviewInfo unit in own)
        {
            // The order is given before the takeover and again after the return, to show that
            // driving a unit does not cost the commander his hold on it.
            Order(unit);
            // The card carries its unit as Tag, which finds the right one even among units of the
            // same kind.
            Game.Click(Screen.BattleHudLayer.GetLogicalDescendants().OfType<Button>().First(card => card.Tag == unit));
            Game.Click(Screen.TakeControlButton);
            Game.RunUntil(() => unit.LivingVehicle!.IsLocalPlayer(), atMostSeconds: 5);
            Game.Run(3);
            Assert.True(Vector3.Distance(Eye.Transform.Position, unit.GetPosition()) < 60, $"{unit.VehicleInfo.GetDisplayName()} is not seen");
            Vector3 begin = unit.GetPosition();
            Game.Hold(Key.W);
            Game.Run(3);
            Game.LetGo(Key.W);
            Assert.True(Vector3.Distance(begin, unit.GetPosition()) > 1, $"{unit.VehicleInfo.GetDisplayName()} does not move");

            // Alt is held throughout the click and released after it; the check below then wants
            // the mouse free without it.
            Game.Hold(Key.LeftAlt);
            Game.Click(Screen.StopControlButton);
            Game.LetGo(Key.LeftAlt);
            Game.Point(Middle);
            Game.Run(1);
            // Control is given back, the commander's buttons are visible again and the mouse is
            // not locked.
            Assert.Equal((false, true, false), (unit.LivingVehicle!.IsLocalPlayer(), Game.IsSeen(Screen.MoveButton), MouseLockManager.Instance.GetIsLock()));
            Order(unit);
        }

        Assert.Empty(Game.Errors);

        void Order(CommanderPreviewInfo unit)
        {
            mode.SelectUnit(unit, additive: false);
            // The target is counted from where the unit stands now, so the second order also leads
            // 200 units away.
            mode.IssueMoveOrder(unit.GetPosition() + Vector3.UnitX * 200);
            Assert.True(unit.HasMoveOrder, unit.VehicleInfo.GetDisplayName());
        }
    }
}
