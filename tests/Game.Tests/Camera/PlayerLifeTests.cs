using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>From the intro flight around a new tank to the reward for its battle, and the state that is left for the next tank.</summary>
public sealed class PlayerLifeTests
{
    [Fact]
    public void The_view_flies_to_a_fresh_tank_and_a_click_ends_the_flight_but_fires_nothing()
    {
        using var field = new PlayerField(withIntro: true);
        TankFire gun = field.Parts.mainTankFire!;
        bool hasFired = false;
        gun.OnFired.AddListener((_, _) => hasFired = true);
        Assert.Equal(EPlayerCameraMode.Intro, field.View.ActiveMode);
        field.HoldMouse(MouseButton.Left);
        field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 20);
        field.Game.Run(0.5f);
        field.LetGoMouse(MouseButton.Left);
        Assert.Equal((EPlayerCameraMode.GroundThirdPerson, false), (field.View.ActiveMode, hasFired));

        // After the intro, the camera must not move by itself.
        field.Game.Run(0.5f);
        Vector3 before = field.Eye.Forward;
        field.Game.Run(1);
        Assert.InRange(Turn.Between(before, field.Eye.Forward), 0, 0.2f);
        Assert.InRange(Turn.Between(field.Tank.InstanceMesh!.Transform.Forward, field.Eye.Forward), 0, 2);
        field.HoldMouse(MouseButton.Left);
        Assert.True(hasFired);
    }

    [Fact]
    public void The_players_end_is_shown_slowly_until_they_have_seen_enough()
    {
        using var field = new PlayerField();
        GameModeManager.Instance.StartGameMode(new PlainMode());
        MouseLockManager.Instance.AddLock(this);
        VehicleInitSystem killer = field.Spawn("is3", new Vector3(0, 0, 200));
        Vector3 muzzle = killer.vehicleComponents.mainTankFire!.GetFFPoint()!.Position, hit = field.Tank.GetBotPoint()!.Position;
        field.Game.Press(Key.E);

        // As after a fatal hit: first the replay, then the death.
        BattleVehiclePawn pawn = field.Parts.battleVehiclePawn!;
        pawn.SetDeathReplayInfo(new InternalModuleDamageInfo
        {
            fireOwner = killer.vehicleComponents.mainTankFire,
            hitPoint = hit,
            bulletDir = Vector3.Normalize(hit - muzzle)
        });
        pawn.OnDeadActionCalled(EDeadActionType.Normal);
        Camera camera = CamManager.Instance.GetGameCamera()!;
        field.Game.Run(0.1f);
        Assert.Equal((0.2f, EBattleHudContext.Killcam, false), (GameTime.Scale, GameModeManager.Instance.HudContext.Get(), LocalPlayerController.HasPossessedPawn));
        Assert.InRange(Vector3.Distance(camera.Transform.Position, muzzle), 0, 12);

        // The replay cannot be skipped in its first moment: the player may have been tapping the key when he was hit.
        field.Game.Press(Key.Space);
        Assert.Equal(0.2f, GameTime.Scale);
        field.Game.Run(1);
        field.Game.Press(Key.Space);
        Assert.Equal(1, GameTime.Scale);
        field.Game.Run(2.5f);
        Assert.InRange(Vector3.Distance(camera.Transform.Position, hit), 0, 12);
        field.Game.RunUntil(static () => GameModeManager.Instance.HudContext.Get() == EBattleHudContext.Driving, atMostSeconds: 3);

        // The wreck disappears, and its camera with it.
        field.Game.RunUntil(() => CamManager.Instance.GetGameCamera() == CamManager.Instance.backgroundCamera, atMostSeconds: 3);
        Assert.Empty(field.Game.Errors);
        GameModeManager.Instance.ExitGameMode();
        field.Game.GoOnToGarage();
        Assert.Equal((1, 0, null), (GameTime.Scale, CameraCullingMaskComponent.Live.Count, LocalPlayerController.Instance));
    }

    [Fact]
    public void The_player_changes_tanks_and_a_held_trigger_stays_behind()
    {
        using var field = new PlayerField("panther_g");
        VehicleInitSystem other = field.Spawn("t34_85", new Vector3(15, 0, 0), TeamManager.Team.red);
        field.Game.Hold(Key.Q);
        Assert.True(field.Tank.Entity!.Get<VehicleWeaponInputComponent>()!.SubFireHeld);
        Vector3 before = field.Eye.Position;

        other.vehicleComponents.battleVehiclePawn!.ToPlayer();
        field.Game.Run(0.02f);
        Assert.False(field.Tank.Entity.Get<VehicleWeaponInputComponent>()!.SubFireHeld);
        Assert.Null(field.Parts.playerCamera);
        Camera camera = CamManager.Instance.GetGameCamera()!;
        Assert.Same(camera, other.vehicleComponents.mainCamera);

        // The camera glides over to the other vehicle.
        Assert.InRange(Vector3.Distance(before, camera.Transform.Position), 0.1f, 12);
        field.Game.Run(1);
        Assert.InRange(Vector3.Distance(other.GetPosition(), camera.Transform.Position), 8, 16);
        field.Game.LetGo(Key.Q);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Who_ends_the_game_in_a_tank_leaves_no_listener_for_the_next_one()
    {
        new PlayerField().Dispose();
        int before = VtrEventManager.ListenerCount;
        new PlayerField().Dispose();
        Assert.Equal(before, VtrEventManager.ListenerCount);
    }

    [Fact]
    public void With_few_pictures_a_second_a_tap_between_two_of_them_still_fires()
    {
        using var field = new PlayerField();
        int shots = 0;
        foreach (TankFire gun in field.Tank.GetBaseFireSystems().OfType<TankFire>())
            gun.OnFired.AddListener((_, _) => shots++);

        field.Game.RunUntil(() => field.Parts.mainTankFire!.IsReloaded(), atMostSeconds: 20);
        Tap(new InputEvent(InputEventKind.MouseDown), new InputEvent(InputEventKind.MouseUp));
        Assert.Equal(1, shots);
        Tap(new InputEvent(InputEventKind.KeyDown) { Code = (int)Key.Q }, new InputEvent(InputEventKind.KeyUp) { Code = (int)Key.Q });
        Assert.True(shots > 1, "the machine gun kept silent");

        void Tap(InputEvent press, InputEvent release)
        {
            field.Devices.Queue(press);
            field.Devices.Queue(release);
            field.Game.Run(0.1f);
        }
    }

    [Fact]
    public void What_the_tank_did_is_on_record_once()
    {
        using var field = new PlayerField("is3");
        BattleRewardData.battleRewardQueue.Clear();
        VehicleInitSystem enemy = field.Spawn("t34_85", new Vector3(0, 0, 60));
        field.View.SetCameraDirection(enemy.GetBotPoint()!.Position);
        field.HoldMouse(MouseButton.Left);
        field.Game.RunUntil(() => enemy.IsDestroyed, atMostSeconds: 200);
        field.LetGoMouse(MouseButton.Left);

        field.Tank.Entity!.Get<IBattleRecorder>()!.TrySaveBattleResult();
        field.Parts.battleVehiclePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        field.Game.Run(6);
        BattleRewardData reward = Assert.Single(BattleRewardData.battleRewardQueue);
        Assert.Equal((1, "is3"), (reward.destroyCount, reward.vehicleGuid));
        Assert.True(reward.totalBulletCost > 0, "its shells cost nothing");
        BattleRewardData.battleRewardQueue.Clear();
    }

    [Fact]
    public void An_aid_keeps_the_view_on_an_enemy_until_the_player_pulls_away()
    {
        using var field = new PlayerField();
        VehicleInitSystem enemy = field.Spawn("is3", new Vector3(60, 0, 80));
        FireAssistComponent assist = field.Tank.Entity!.Get<FireAssistComponent>()!;
        bool wasAllowed = GameDataManager.IsAllowAutoAim;
        GameDataManager.IsAllowAutoAim = false;
        assist.ToggleLockTarget();
        Assert.False(field.View.isAutoAimLock);

        GameDataManager.IsAllowAutoAim = true;
        assist.ToggleLockTarget();
        field.Game.Run(3);
        Assert.Same(enemy, assist.lockBaseInitSystem);
        Assert.InRange(Turn.Between(enemy.GetPlayerPosition() - field.Eye.Position, field.Eye.Forward), 0, 2);

        field.Game.RunUntil(() =>
        {
            field.MoveMouse(40, 0);
            return !field.View.isAutoAimLock;
        }, atMostSeconds: 5);
        Assert.InRange(Turn.Between(enemy.GetPlayerPosition() - field.Eye.Position, field.Eye.Forward), 2, 15);
        GameDataManager.IsAllowAutoAim = wasAllowed;
    }

    private sealed class PlainMode : BaseGameMode
    {
        public override bool IsOfflineMode() => true;
    }
}
