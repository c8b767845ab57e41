/*
 * Plays whole battles from the garage with soldiers in them, in three game modes. Each test
 * chooses the settings or the selected vehicle first, because the mode reads them when Fight
 * starts it. Two of the tests also go back to the garage, so that errors while a battle is being
 * left are caught.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierModeTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Soldiers_come_from_a_queue_and_one_takes_a_zone()
    {
        BattleSteps.Choose("capturezone", ("FriendTankNum", 3), ("EnemyTankNum", 3), ("StrategyType", (int)VehicleStrategyType.Queue));
        StorageAPI.SetStringValue("capturezone_queue", "QueueGuid", Troops.Queue);
        _game.Fight(new CaptureZoneGameMode());
        Assert.All(BattleSteps.Players, static player => Assert.IsType<ArmyInitSystem>(player.Vehicle));

        var soldier = (ArmyInitSystem)BattleSteps.Player.Vehicle!;
        // He is moved by the test only after the game has given him control.
        _game.RunUntil(() => soldier.Parts.playerData.CanControl, atMostSeconds: 20);
        CaptureZoneInfo zone = CaptureZoneAPI.GetCaptureZoneInfos()[0];
        BaseInitSystem bot = BattleSteps.Players.First(static player => !player.IsLocalPlayer()).Vehicle!;
        // Taken before the wait for the zone, so the 20 m below cover all the time the bot has had
        // to move.
        Vector3 start = bot.GetPosition();
        soldier.PutAt(Troops.GroundNear(zone.point, 3));
        _game.RunUntil(() => zone.IsHeldBy(soldier.OwnerTeam), atMostSeconds: 60);
        _game.Run(10);
        // Shows that the bots are not just standing at their spawn while the player takes the
        // zone.
        Assert.True(Vector3.Distance(start, bot.GetPosition()) > 20);

        GameModeManager.Instance.ExitGameMode();
        _game.GoOnToGarage();
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void In_a_blitz_he_meets_tanks_with_the_weapons_of_its_tiers_and_has_his_sorties()
    {
        PlayerGameData.SelectedVehicleInfo = TestField.Info("brandt");
        BattleSteps.Choose("nvn", ("FriendTankNum", 2), ("EnemyTankNum", 2), ("Sorties", 2));
        NvsNGameMode mode = _game.Fight(new NvsNGameMode());
        // Two against two makes four in battle; all but the player, who is a soldier, sit in
        // tanks.
        Assert.Equal(3, BattleSteps.Players.Count(static player => player.Vehicle is VehicleInitSystem));

        // The ranks of the soldier's weapons decide which tanks he meets. By a rank of his own, he would only meet the smallest ones.
        (int min, int max) = mode.GetArmyWeaponRankRange();
        Assert.InRange(min, 2, 6);
        Assert.All(BattleSteps.Players.Select(static player => player.Vehicle).OfType<VehicleInitSystem>(), tank => Assert.InRange(tank.VehicleInfo!.GetRank(), min, max));
        // Two sorties mean two deaths with different ends: after the first he may pick and deploy
        // again, after the second he is left with the free camera.
        foreach (UDocUIEnum next in new[] { UDocUIEnum.VEHICLE_PICK_PANEL, UDocUIEnum.FREE_CAMERA_PANEL })
        {
            // The pattern also holds off while Player or Vehicle is null between two sorties.
            _game.RunUntil(() => BattleSteps.Player is { IsAlive: true, Vehicle: ArmyInitSystem { Container.playerData.CanControl: true } } && _game.IsOpen<ArmyUICtrl>(), atMostSeconds: 20);
            _game.Run(10);
            BattleSteps.Player.Kill();
            _game.RunUntil(() => BattleSteps.IsShown(next), atMostSeconds: 8);
            if (next == UDocUIEnum.VEHICLE_PICK_PANEL)
                _game.Deploy();
        }

        GameModeManager.Instance.ExitGameMode();
        Assert.Equal(2, _game.GoOnToGarage());
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Waves_are_fought_in_a_tank_also_by_one_who_has_a_soldier_in_his_garage()
    {
        // The same soldier is selected as in the blitz, but this mode must put the player into a
        // tank.
        PlayerGameData.SelectedVehicleInfo = TestField.Info("brandt");
        _game.Fight(new RoguelikeGameMode());
        Assert.IsType<VehicleInitSystem>(BattleSteps.Player.Vehicle);
        Assert.Empty(_game.Errors);
    }
}
