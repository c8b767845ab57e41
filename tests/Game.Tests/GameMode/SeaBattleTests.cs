using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class SeaBattleTests
{
    [Fact]
    public void On_the_coast_boats_start_afloat_put_to_sea_and_fight()
    {
        using var field = new Battlefield();
        BattleRoad.Choose("capturezone", ("FriendMinRank", 8), ("FriendMaxRank", 8), ("EnemyMinRank", 8), ("EnemyMaxRank", 8), ("FriendTankNum", 4), ("EnemyTankNum", 4));
        BattleConfig_ViewBinding form = field.Game.OpenForm(new CaptureZoneGameMode());
        TextBlock coast = form.ContentContainer.GetLogicalDescendants().OfType<TextBlock>().First(static text => text.Text?.Contains("Coast") == true);
        field.Game.Run(0.1f);
        coast.BringIntoView();
        field.Game.Click(coast);
        field.Game.Confirm();
        field.Game.Deploy();
        field.Game.RunUntil(() => BattleRoad.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);

        AbstractBattlePlayer[] captains = [.. BattleRoad.Players.Where(static player => !player.IsLocalPlayer())];
        Vector3[] berths = [.. captains.Select(static captain => captain.Vehicle!.GetPosition())];
        Assert.All(captains, static captain => Assert.Contains(captain.VehicleInfo!.GetLoadGUID(), Roster.Boats));
        Assert.All(berths, static berth => Assert.InRange(OceanManager.Instance.GetSeaLevel() - berth.Y, 0.5f, 2));

        field.Game.Run(45);
        Assert.All(captains, (captain, i) => Assert.InRange(Vector3.Distance(berths[i], captain.Vehicle!.GetPosition()), 80, 1200));
        field.Game.RunUntil(() => captains.Any(static captain => captain.GetTotalDamage() > 0), atMostSeconds: 200);
        Assert.Empty(field.Game.Errors);
    }
}
