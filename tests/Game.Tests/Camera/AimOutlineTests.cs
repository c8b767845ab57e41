/*
 * Checks which vehicle AimOutlineManager marks under the setting, after a death and while the
 * enemy is unspotted. The first test locks the player's camera on an enemy and lets the game loop
 * do the aiming. The second has no player: it takes a collider from a raycast and hands it to
 * UpdateAim itself, so that only the vision rules decide.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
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

        // The lock on the enemy stays throughout, so switching the setting back on must bring the
        // outline back without aiming anew.
        settings.isAimOutline = false.ToOption();
        field.Game.RunUntil(() => outline.CurrentVehicle is null, atMostSeconds: 1);
        settings.isAimOutline = true.ToOption();
        field.Game.RunUntil(() => outline.CurrentVehicle == enemy, atMostSeconds: 1);

        // The setting is on and the lock was not lifted, so only the death can remove the outline.
        enemy.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        field.Game.RunUntil(() => outline.CurrentVehicle is null, atMostSeconds: 1);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void An_enemy_that_nobody_has_spotted_gets_no_outline_however_long_it_is_aimed_at()
    {
        var mode = new PlainMode();
        using var field = new HudField(mode);
        mode.StartPlugins();
        VehicleInitSystem enemy = field.Spawn("tiger_e", new Vector3(0, 0, 60), TeamManager.GetEnemyTeam());
        // The test does not rely on the enemy being hidden right after it spawns, but waits until
        // the player's team no longer sees it.
        field.Game.RunUntil(() => !VisionPlugin.Instance!.IsVisibleToTeam(enemy, GameDataManager.PlayerTeam), atMostSeconds: 20);
        // The ray starts 30 in front of the enemy, is 60 long and tests only the layer of the
        // bounding boxes.
        Assert.True(Physics.Raycast(new Vector3(0, 1.5f, 30), Vector3.UnitZ, out RayHit aim, 60, 1 << SceneLayers.HitBoxAABBLayer));
        AimOutlineManager.Instance.BindView();

        Assert.Null(OutlinedAfter(seconds: 1));
        // Revealed for 2 seconds: the look after 1 second finds the outline, and the one after 3
        // in all does not.
        VisionPlugin.Instance!.Reveal(enemy, 2);
        Assert.Same(enemy, OutlinedAfter(seconds: 1));
        Assert.Null(OutlinedAfter(seconds: 2));

        BaseInitSystem? OutlinedAfter(float seconds)
        {
            field.Game.Run(seconds);
            // Aims only after the time has passed, so the answer reflects what the team sees at
            // that moment.
            AimOutlineManager.Instance.UpdateAim(aim.Collider);
            return AimOutlineManager.Instance.CurrentVehicle;
        }
    }
}
