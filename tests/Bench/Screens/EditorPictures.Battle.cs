/*
 * Stages a warzone battle with module damage, and keeps one picture of a hit's replay and one of
 * the player's death. ShowBattle spawns the player, sets two idle tanks ahead of him and has
 * Strike launch shells at chosen points, so no gun has to be aimed. The player's tank hits the
 * target first; then the avenger hits the player's tank until a knockdown is reported.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

// Pictures of the replays of a hit and of the player's own death.
internal sealed partial class EditorPictures
{
    /// <summary>Fires into the side of the hull, from close by.</summary>
    private static void Strike(VehicleInitSystem shooter, BaseInitSystem target, Vector3 at)
    {
        TankFire gun = shooter.vehicleComponents.mainTankFire!;
        // The ray starts six units to the side of the aimed point: for (0, 1.4, 1.6) it runs from
        // (-6, 1.4, 1.6) along X.
        Ray way = GarageWork.RayAt(target, at - Vector3.UnitX * 6, at);
        BulletComponent shell = BulletManager.Instance.GetBullet(gun.bulletDataList[0])!;
        (shell.Position, shell.Rotation) = (way.Origin, Turn.Look(way.Direction));
        // The time in hundredths of a second tells one shooter's shells apart: shots 0.3 seconds
        // apart differ by about 30.
        shell.Initialize(BulletUIDUtil.EncodeUID(shooter.GetIndex(), 0, (long)(GameTime.Now * 100), 0), gun, gun.bulletDataList[0], way.Origin);
    }

    private async Task ShowBattle()
    {
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = EToggleOption.closed;
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        BattleSteps.Choose("warzone", ("FriendNum", 0), ("EnemyNum", 1));
        GameModeManager.Instance.StartGameMode(new WarZoneGameMode());
        await Until(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.WARZONE_PANEL));
        await Frame.Next();
        Press(PlayerHands.OpenView<WarZonePanel_ViewBinding>().SpawnButton);
        await Until(() => BattleSteps.Player.IsAlive);

        var own = (VehicleInitSystem)BattleSteps.Player.Vehicle!;
        VehicleInitSystem target = Enemy(6), avenger = Enemy(-6);
        await Until(() => target.IsLoaded && avenger.IsLoaded);
        // This bot player serves to give the avenger a name and an avatar, set before he kills the
        // player.
        OfflineBotBattlePlayer killer = BattlePlayerManager.Instance.CreateOfflineBotPlayer(99, BattlePlayerManager.GetRandomBotName(), null);
        (avenger.PlayerName, avenger.PlayerAvatarInfo) = (killer.NickName, killer.AvatarInfo!);
        await Frame.Delay(1.5f);
        Strike(own, target, new Vector3(0, 1.4f, 1.6f));
        await Frame.Delay(2.4f);
        await Keep("battle-replay");

        // Stops at the first knockdown, or after 20 shots. The aim moves back by 0.1 each time,
        // from Z 1.1 to -0.8, so that successive shells meet different parts of the tank.
        for (int shot = 0; shot < 20 && own.ModuleManager!.GetKnockdownType() == ModuleKnockdownType.none; shot++)
        {
            // Cleared before each shot rather than once, so that it is off even if it was switched
            // on in between.
            own.IsGodMode = false;
            Strike(avenger, own, new Vector3(0, 1.2f, 1.1f - 0.1f * shot));
            await Frame.Delay(0.3f);
        }

        await Frame.Delay(2.2f);
        await Keep("battle-death");

        // The offset turns with the player's tank, so Enemy(6) stands 25 ahead and 6 aside however
        // he spawned, facing the same way as he does.
        VehicleInitSystem Enemy(float aside) => CreateVehicleUtility.CreateTankBot(
            TestField.Info("tiger_e"), own.GetPosition() + Vector3.Transform(new Vector3(aside, 1, 25), own.GetRotation()), own.GetRotation(), TeamManager.Team.blue, isIdle: true);
    }
}
