using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Hud;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>The views of a tank, and the switches between them.</summary>
public sealed class SpecialViewTests : IDisposable
{
    private readonly PlayerField _field = new();

    private HeadlessGame Game => _field.Game;
    private VehicleCameraPlugin View => _field.View;
    private TankFire Gun => _field.Parts.mainTankFire!;

    public void Dispose() => _field.EndWithoutErrors(Game);

    [Fact]
    public void With_the_classic_camera_the_shell_lands_where_the_player_looks()
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        settings.dispersionModeCameraControlType = settings.realisticModeCameraControlType = ECameraControlOption.Classic;
        BeginAnew();
        Assert.IsType<OrbitGroundCameraController>(View.GetCurrentCameraModule());
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 0, 161), new Vector3(400, 120, 2));
        _field.MoveMouse(60, 0);
        Game.Run(3);
        Assert.True(Physics.Raycast(_field.Eye.Position, _field.Eye.Forward, out RayHit aim, 200, SceneLayers.EnvironmentMasks));

        Vector3? impact = null;
        Fire().Ending += shell => impact = shell.Position;
        Game.RunUntil(() => impact is not null, atMostSeconds: 2);
        Assert.InRange(Vector3.Distance(aim.Point, impact!.Value), 0, 1);
    }

    [Fact]
    public void The_player_rides_a_shell_to_its_end_and_finds_the_view_as_it_was()
    {
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 0, 900), new Vector3(900, 400, 2));
        View.SetCameraDirection(new Vector3(40, 60, 900));
        Game.Run(4);
        (Vector3 place, Vector3 ahead) = (_field.Eye.Position, _field.Eye.Forward);
        Fire();
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        _field.MoveMouse(200, 0);
        Game.RunUntil(() => _field.Eye.Position.Z > 850, atMostSeconds: 3);

        Game.RunUntil(() => View.ActiveMode == EPlayerCameraMode.GroundThirdPerson, atMostSeconds: 3);
        Game.Run(2);
        Assert.InRange(Vector3.Distance(place, _field.Eye.Position), 0, 0.5f);
        Assert.InRange(Turn.Between(ahead, _field.Eye.Forward), 0, 0.5f);
    }

    [Fact]
    public void A_shell_that_is_gone_already_leaves_the_view_alone()
    {
        _field.MoveMouse(300, -40);
        CameraInputCache before = View.commonInput;
        ((FollowBulletCameraController)View.GetCameraMode(EPlayerCameraMode.GroundFollowBullet)!).SetFollowTarget(12345);
        View.SetCameraMode(EPlayerCameraMode.GroundFollowBullet, restart: false);
        Assert.Equal((EPlayerCameraMode.GroundThirdPerson, before), (View.ActiveMode, View.commonInput));
    }

    [Fact]
    public void A_shell_can_be_followed_out_of_the_sight_and_back_into_it()
    {
        View.SetCameraDirection(new Vector3(0, 100, 900));
        Game.Run(3);
        View.ToggleZoomState();
        Fire();
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(0.5f);
        Assert.Equal((EPlayerCameraMode.GroundFollowBullet, false), (View.ActiveMode, View.inZoomState));
        Assert.InRange(_field.Eye.Position.Z, 200, 600);

        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(0.1f);
        Assert.Equal(EPlayerCameraMode.GroundSight, View.ActiveMode);
    }

    [Fact]
    public void Artillery_that_was_laid_from_above_is_so_again_after_a_ride()
    {
        _field.Tank.CurPlayerStateParam.vehicleType = VehicleType.SPG;
        BeginAnew();
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, -1, 0), new Vector3(2000, 2, 2000));
        View.SetCameraMode(EPlayerCameraMode.GroundGodView, restart: false);
        ((GodViewCameraController)View.GetCurrentCameraModule()!).UpdatePos(new Vector3(200, 0, 150));
        Game.Run(3);
        Vector3 place = _field.Eye.Position;

        Fire();
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(0.3f);
        Assert.Equal(EPlayerCameraMode.GroundFollowBullet, View.ActiveMode);
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(0.04f);
        Assert.Equal(EPlayerCameraMode.GroundGodView, View.ActiveMode);
        Assert.InRange(Vector3.Distance(place, _field.Eye.Position), 0, 0.5f);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_lock_that_ends_during_a_ride_leaves_the_view_where_it_was(bool isInSight)
    {
        VehicleInitSystem target = _field.Spawn("t55", new Vector3(0, 0, 150));
        Game.Run(1);
        GameDataManager.IsAllowAutoAim = true;
        View.SetCameraDirection(target.GetPosition());
        Game.Run(1);
        _field.Tank.Entity!.Get<FireAssistComponent>()!.LockTarget();
        target.GetRigidbody()!.Position = new Vector3(100, 0, 150);
        Game.Run(4);
        if (isInSight)
            View.ToggleZoomState();
        Game.Run(3);
        Vector3 ahead = _field.Eye.Forward;
        Assert.InRange(Turn.Between(ahead, target.GetPosition() - _field.Eye.Position), 0, 3);

        Fire();
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(0.1f);
        _field.Tank.Entity!.Get<FireAssistComponent>()!.UnlockTarget();
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(2);
        Assert.Equal(isInSight, View.IsInSight);
        Assert.InRange(Turn.Between(ahead, _field.Eye.Forward), 0, 1);
    }

    [Fact]
    public void Binoculars_leave_the_gun_alone_also_after_a_photo_out_of_them()
    {
        View.SetCameraDirection(new Vector3(900, 20, 0));
        Game.Run(8);
        View.Zoom!.ToggleCameraZoomType();
        _field.MoveMouse(400, 0);
        Vector3 gun = Gun.GetFFPoint()!.Forward;
        FreeCameraInitSystem photo = CreateVehicleUtility.CreateFreeCamera(Vector3.UnitY * 20, Quaternion.Identity, static unit => unit.UIMode = FreeCameraUIMode.NoUI);
        Game.RunUntil(() => photo.OutputCamera is not null, atMostSeconds: 1);
        photo.HideCam();
        Game.Run(3);
        Assert.True(View.IsInBinocular);
        Assert.InRange(Turn.Between(gun, Gun.GetFFPoint()!.Forward), 0, 1);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void A_gun_that_is_held_stays_on_what_it_was_aimed_at(float height)
    {
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 0, 101), new Vector3(400, 120, 2));
        View.SetCameraDirection(new Vector3(10, height, 100));
        Game.Run(5);
        Vector3 gun = Gun.GetFFPoint()!.Forward;
        _field.HoldMouse(MouseButton.Right);
        for (int i = 0; i < 10; i++)
            _field.MoveMouse(100, 10);
        Game.Run(2);
        Assert.InRange(Turn.Between(gun, Gun.GetFFPoint()!.Forward), 0, 0.05f);
    }

    [Theory]
    [InlineData(ECameraControlOption.Classic)]
    [InlineData(ECameraControlOption.DirectionIndicator)]
    public void Whoever_holds_the_gun_during_the_ride_finds_it_as_it_was(ECameraControlOption view)
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        settings.dispersionModeCameraControlType = settings.realisticModeCameraControlType = view;
        BeginAnew();
        View.SetCameraDirection(new Vector3(900, 100, 900));
        Game.Run(8);
        Vector3 before = Gun.GetFFPoint()!.Forward;
        Fire();
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        _field.MoveMouse(300, 0);
        _field.HoldMouse(MouseButton.Right);
        _field.Tank.Entity!.Get<VehiclePlayerBehavior>()!.ToggleFollowBullet();
        Game.Run(4);
        Assert.InRange(Turn.Between(before, Gun.GetFFPoint()!.Forward), 0, 2);
    }

    [Fact]
    public void Binoculars_of_artillery_are_in_the_vehicle_also_after_a_look_from_above()
    {
        _field.Tank.CurPlayerStateParam.vehicleType = VehicleType.SPG;
        BeginAnew();
        View.ToggleCameraController();
        Game.Run(1);
        Assert.InRange(_field.Eye.Position.Y, 25, 50);
        _field.HoldMouse(MouseButton.Middle);
        Game.Run(0.1f);
        Assert.Equal(EPlayerCameraMode.GroundBinocular, View.ActiveMode);
        Assert.InRange(_field.Eye.Position.Y, 1, 6);
    }

    [Theory]
    [InlineData(ECameraControlOption.Classic)]
    [InlineData(ECameraControlOption.DirectionIndicator)]
    public void The_wheel_leads_past_the_vehicle_if_the_player_has_asked_for_that(ECameraControlOption view)
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        settings.dispersionModeCameraControlType = settings.realisticModeCameraControlType = view;
        CommonDataManager.Instance.GetCameraConfigure().Add(new CommonData.CameraConfigure
        {
            vehicleGuid = _field.Tank.VehicleInfo!.GetLoadGUID(),
            isOverrideNegativeExtraDistance = true.ToOption(),
            negativeExtraDistance = 4
        });
        BeginAnew();
        while (View.commonInput.distance >= 0)
            _field.Scroll(1);
        Game.Run(2);
        Assert.Equal(-View.commonInput.distance, View.curTargetTrans.ToLocal(_field.Eye.Position).Z, 0.2f);
    }

    [Fact]
    public void Marks_beside_the_picture_keep_to_the_edge_of_the_window_as_it_is_now()
    {
        foreach (Int2 size in (Int2[])[new(1280, 720), new(800, 600)])
        {
            Game.Display.SetSize(size);
            Game.Run(0.1f);
            Assert.False(ScreenManager.GetScreenIconPosition(_field.Eye.ToWorld(new Vector3(100, 0, 10)), out Vector3 place, out EIconPosition side));
            Assert.Equal(EIconPosition.Right, side);
            Assert.InRange(Vector3.Distance(new Vector3(size.X - 80, size.Y / 2, 0), place), 0, 1);
        }
    }

    [Theory]
    [InlineData(25)]
    [InlineData(200)]
    public void The_view_of_artillery_pans_over_a_high_ridge_as_far_at_any_frame_rate(int framesPerSecond)
    {
        _field.Tank.CurPlayerStateParam.vehicleType = VehicleType.SPG;
        BeginAnew();
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 150, 250), new Vector3(400, 300, 100));
        View.SetCameraMode(EPlayerCameraMode.GroundGodView, restart: false);
        var artillery = (GodViewCameraController)View.GetCurrentCameraModule()!;
        artillery.UpdatePos(new Vector3(0, 0, 150));
        Game.Run(2);

        for (int frame = 0; frame < framesPerSecond; frame++)
        {
            artillery.HandleDelta(0, -100f / framesPerSecond);
            Game.Host.StepFrame(1f / framesPerSecond);
        }

        Game.Run(3);
        Assert.InRange(Vector3.Distance(new Vector3(0, 390, 250), _field.Eye.Position), 0, 2);
    }

    [Fact]
    public void What_glides_is_chased_from_behind()
    {
        typeof(VehicleInitSystem).GetProperty(nameof(VehicleInitSystem.groundType))!.SetValue(_field.Tank, EGroundControlType.Aero);
        BeginAnew();
        View.ToggleCameraController();
        Game.Run(4);
        Assert.Equal(EPlayerCameraMode.GroundFollow, View.ActiveMode);
        Assert.InRange(Vector3.Distance(View.curTargetTrans.Position + new Vector3(0, 2, -6), _field.Eye.Position), 0, 0.3f);
    }

    [Fact]
    public void Saved_distances_and_heights_hold_in_every_next_life()
    {
        float usual = View.maxDistance, height = View.curTargetTrans.Parent!.LocalPosition.Y;
        CommonDataManager.Instance.GetCameraConfigure().Add(new CommonData.CameraConfigure
        {
            vehicleGuid = _field.Tank.VehicleInfo!.GetLoadGUID(),
            isOverrideExtraDistance = true.ToOption(),
            extraDistance = 7,
            isOverrideHeight = true.ToOption(),
            height = 2
        });
        for (int life = 0; life < 2; life++)
        {
            BeginAnew();
            Assert.Equal(usual + 7, View.maxDistance);
            Assert.Equal(height + 2, View.curTargetTrans.Parent!.LocalPosition.Y, 0.001f);
        }
    }

    [Fact]
    public void A_recorded_minute_plays_back_to_the_same_poses()
    {
        var film = new List<(PlayerCameraControlState State, Vector3 Place, Vector3 Ahead, float Angle, bool IsZoomed)>();
        for (int frame = 0; frame < 3000; frame++)
        {
            if (frame % 400 == 399)
                View.ToggleZoomState();
            _field.MoveMouse(6 * MathF.Sin(frame / 70f), MathF.Cos(frame / 30f));
            film.Add((View.CaptureControlState(), _field.Eye.Position, _field.Eye.Forward, View.mainCamera!.FieldOfView, View.inZoomState));
        }

        for (int frame = 0; frame < film.Count; frame++)
        {
            View.ApplyPlaybackControl(film[frame].State, new PlayerCameraFrameContext(frame * 20, 0.02f, 0.02f, IsCut: frame == 0));
            Assert.InRange(Vector3.Distance(film[frame].Place, _field.Eye.Position) + Vector3.Distance(film[frame].Ahead, _field.Eye.Forward), 0, 0.001f);
            Assert.Equal((film[frame].Angle, film[frame].IsZoomed), (View.mainCamera!.FieldOfView, View.inZoomState));
        }
    }

    private BulletComponent Fire()
    {
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 15);
        Gun.Fire();
        return BulletManager.Instance.GetBulletComponents()[^1];
    }

    /// <summary>Recreates the camera with the current settings and vehicle.</summary>
    private void BeginAnew()
    {
        _field.Parts.battleVehiclePawn!.SpawnDefaultController();
        _field.Parts.battleVehiclePawn.ToPlayer();
        Game.RunUntil(() => _field.Parts.playerCamera is { IsAttached: true }, atMostSeconds: 2);
        Game.Run(0.5f);
    }
}
