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
        BattleRoad.Choose("capturezone", ("FriendTankNum", 3), ("EnemyTankNum", 3), ("StrategyType", (int)VehicleStrategyType.Queue));
        StorageAPI.SetStringValue("capturezone_queue", "QueueGuid", Troops.Queue);
        _game.Fight(new CaptureZoneGameMode());
        Assert.All(BattleRoad.Players, static player => Assert.IsType<ArmyInitSystem>(player.Vehicle));

        var soldier = (ArmyInitSystem)BattleRoad.Player.Vehicle!;
        _game.RunUntil(() => soldier.Parts.playerData.CanControl, atMostSeconds: 20);
        CaptureZoneInfo zone = CaptureZoneAPI.GetCaptureZoneInfos()[0];
        BaseInitSystem bot = BattleRoad.Players.First(static player => !player.IsLocalPlayer()).Vehicle!;
        Vector3 start = bot.GetPosition();
        soldier.PutAt(Troops.GroundNear(zone.point, 3));
        _game.RunUntil(() => zone.IsHeldBy(soldier.OwnerTeam), atMostSeconds: 60);
        _game.Run(10);
        Assert.True(Vector3.Distance(start, bot.GetPosition()) > 20);

        GameModeManager.Instance.ExitGameMode();
        _game.GoOnToGarage();
        Assert.Empty(_game.Errors);
    }
}
