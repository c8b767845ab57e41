using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

public sealed class TargetLockTests
{
    [Fact]
    public void The_key_marks_an_enemy_also_without_aim_assist_and_marking_again_is_no_release()
    {
        using var field = new HudField();
        GameDataManager.IsAllowAutoAim = false;
        VehicleInitSystem player = field.SpawnPlayer(), enemy = field.Spawn("tiger_e", new Vector3(0, 0, 60), TeamManager.GetEnemyTeam());
        FireLockComponent locking = player.Entity!.Get<FireLockComponent>()!;
        var heard = new List<bool>();
        locking.OnToggleLockTargetState.AddListener(heard.Add);
        field.Game.Run(1);

        field.Game.Press(Key.X);
        Assert.Same(enemy, locking.lockTarget);
        locking.LockTarget();
        field.Game.Press(Key.X);
        Assert.Equal([true, true, false], heard);
    }
}
