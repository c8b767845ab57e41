using System.Numerics;
using Vantrel.Core;
using Vantrel.Tests.UI.Hud;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class AimOutlineTests
{
    [Fact]
    public void Only_a_living_enemy_is_outlined_and_only_if_the_player_wants_it()
    {
        using var field = new HudField();
        VehicleInitSystem player = field.SpawnPlayer(), enemy = field.Spawn("tiger_e", new Vector3(0, 0, 60), TeamManager.GetEnemyTeam());
        AimOutlineManager outline = AimOutlineManager.Instance;
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        player.vehicleComponents.playerCamera!.LockTarget(enemy);
        field.Game.RunUntil(() => outline.CurrentVehicle == enemy, atMostSeconds: 5);

        settings.isAimOutline = false.ToOption();
        field.Game.RunUntil(() => outline.CurrentVehicle is null, atMostSeconds: 1);
        settings.isAimOutline = true.ToOption();
        field.Game.RunUntil(() => outline.CurrentVehicle == enemy, atMostSeconds: 1);

        enemy.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        field.Game.RunUntil(() => outline.CurrentVehicle is null, atMostSeconds: 1);
        Assert.Empty(field.Game.Errors);
    }
}
