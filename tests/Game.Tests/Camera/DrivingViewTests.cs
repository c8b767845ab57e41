/*
 * Plays a tank through simulated input and checks the view, the sight, the gun and the range set
 * for it. The tests build their own PlayerField, queue mouse, key or gamepad events, let game time
 * pass and then compare the directions of eye and gun. Time must run between input and check,
 * because the view and the turret need a while to follow. Fire and Block serve the tests that need
 * a shot or an obstacle.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>What a player sees and does from a tank.</summary>
public sealed class DrivingViewTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_same_movement_of_the_hand_ends_at_the_same_view_at_any_frame_rate(bool isStick)
    {
        // Both runs last one second and receive the same total: 600 mouse counts to the side are
        // 20 per frame at 30 frames and about 4.2 at 144.
        Vector3 slow = LookAround(framesPerSecond: 30), fast = LookAround(framesPerSecond: 144);
        // Without this range, two views that never moved would count as equal.
        Assert.InRange(slow.Y, 50, 70);
        Assert.True(Vector3.Distance(slow, fast) < 0.5f, $"{slow} at 30, {fast} at 144 frames a second");

        Vector3 LookAround(int framesPerSecond)
        {
            using var field = new PlayerField();
            if (isStick)
                field.Devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7 });
            for (int i = 0; i < framesPerSecond; i++)
            {
                field.Devices.Queue(isStick
                    ? new InputEvent(InputEventKind.GamepadAxis) { Device = 7, Code = (int)GamepadAxis.RightX, Value = 1 }
                    : new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(600, -120) / framesPerSecond });
                field.Game.Host.StepFrame(1f / framesPerSecond);
            }

            // The stick keeps its last value, so it is released before the view settles; otherwise
            // it would turn for two more seconds.
            field.Devices.Queue(new InputEvent(InputEventKind.GamepadAxis) { Device = 7, Code = (int)GamepadAxis.RightX, Value = 0 });
            field.Game.Run(2);
            return Turn.Angles(field.Eye.Rotation);
        }
    }

    [Fact]
    public void The_camera_stays_out_of_the_ground_walls_and_the_own_hull()
    {
        using var field = new PlayerField("panther_g");
        // A wall whose near face is at z = -8.5, with its top at y = 6, so that it cuts into the
        // camera's orbit behind the tank.
        Block(new Vector3(0, 0, -9), new Vector3(30, 12, 1));
        // A wide slab to the side, rolled by 15 degrees, serves as a slope.
        Block(new Vector3(25, 0, 0), new Vector3(30, 4, 60)).Transform.LocalRotation = Turn.Euler(0, 0, 15);
        field.Game.Run(1);
        // These bounds are in the space of the mesh, so Check converts the eye before it compares.
        // The front is then set to mirror the rear: a rear at z = -3 gives a front at z = 3.
        Bounds hull = field.Tank.hitboxBounds;

        // Ignore the barrel, which extends the hull in front: below it there is room.
        hull = hull with { Max = hull.Max with { Z = -hull.Min.Z } };
        var problems = new List<string>();
        // Sweeps in a zigzag: 40 steps vertically, 10 steps sideways, then 40 steps vertically the
        // other way. That makes 600 checked views, and all failures are gathered before the
        // assertion.
        for (int yaw = 0; yaw < 12; yaw++)
        {
            for (int i = 0; i < 40; i++)
            {
                field.MoveMouse(0, yaw % 2 == 0 ? 45 : -45);
                Check();
            }

            for (int i = 0; i < 10; i++)
            {
                field.MoveMouse(33, 0);
                Check();
            }
        }

        Assert.Empty(problems);

        void Check()
        {
            Vector3 eye = field.Eye.Position, pivot = field.View.GetCurrentTargetPosition(12);
            // The height is tested on its own, besides the line from the pivot to the eye.
            bool isFree = eye.Y > 0.1f && !Physics.Linecast(pivot, eye, SceneLayers.NonWaterEnvironmentMasks);
            if (!isFree || hull.Contains(field.Tank.InstanceMesh!.Transform.ToLocal(eye)))
                problems.Add($"{eye} looking {Turn.Angles(field.Eye.Rotation)}");
        }
    }

    [Fact]
    public void The_wheel_leads_into_the_sight_and_out_again_and_the_view_does_not_swing()
    {
        using var field = new PlayerField();
        // Turned away from the starting direction first, so that a sight which opens straight
        // ahead would show up as a swing.
        field.MoveMouse(300, 20);
        field.Game.Run(8);
        Vector3 before = field.Eye.Forward;
        while (!field.View.IsInSight)
            field.Scroll(1);
        Assert.Equal(0, Turn.Between(before, field.Eye.Forward), 1f);
        // Taken on entering the sight; one more notch has to bring the field of view below half of
        // this.
        float widest = field.View.mainCamera!.FieldOfView;
        field.Scroll(1);
        field.Game.Run(1);
        Assert.True(field.View.mainCamera.FieldOfView < widest / 2, "it does not magnify");
        Assert.Equal(0, Turn.Between(before, field.Eye.Forward), 1f);

        // The largest deviation within one second is kept, because a view that swings away and
        // comes back would look right at the end.
        float swing = 0;
        while (field.View.inZoomState)
            field.Scroll(-1);
        for (int i = 0; i < 50; i++)
        {
            field.Game.Run(0.02f);
            swing = MathF.Max(swing, Turn.Between(before, field.Eye.Forward));
        }

        Assert.InRange(swing, 0, 1);
        field.Scroll(-1);
        Assert.True(field.View.Input!.commonInput.distance > 1);
    }

    /// <param name="isInPlaceOfKeys">Whether a key replaces the wheel's own binding, and the wheel's two directions are bound as two keys.</param>
    [Theory, InlineData(false), InlineData(true)]
    public void A_wheel_with_fine_steps_leads_as_far_as_any_other(bool isInPlaceOfKeys)
    {
        using var field = new PlayerField();
        // With false the array is empty and the bindings stay as they are. With true, binding 0
        // becomes a key and bindings 2 and 3 take the two directions of the wheel.
        foreach ((int place, string path) in isInPlaceOfKeys ? [(0, "<Keyboard>/x"), (2, "<Mouse>/scroll/down"), (3, "<Mouse>/scroll/up")] : Array.Empty<(int, string)>())
            InputActionManager.Instance.gameControl.Ground.Zoom.OverrideBinding(place, path);
        float before = field.View.commonInput.distance;
        // 240 steps of 1/120 add up to two notches, worth a tenth of maxDistance each. Dropping
        // the fractions would leave the distance unchanged, and counting each step as a notch
        // would overshoot. Four half notches then lead back.
        for (int step = 0; step < 240; step++)
            field.Scroll(1 / 120f);
        Assert.Equal(before - 0.2f * field.View.maxDistance, field.View.commonInput.distance, 0.01f);
        for (int step = 0; step < 4; step++)
            field.Scroll(-0.5f);
        Assert.Equal(before, field.View.commonInput.distance, 0.01f);
    }

    [Theory]
    [InlineData(InputEventKind.GamepadAxis)]
    [InlineData(InputEventKind.FocusLost)]
    [InlineData(InputEventKind.DeviceRemoved)]
    public void A_gamepad_keeps_the_sight_open_for_as_long_as_its_trigger_is_held(InputEventKind end)
    {
        using var field = new PlayerField();
        // The second round shows that the way the first one ended does not keep the sight from
        // opening again.
        for (int round = 0; round < 2; round++)
        {
            field.Game.PlugInGamepad();
            // Starts from a released trigger, so that the next pull is a change from 0 to 1.
            Pull(0);
            Pull(1);
            Assert.True(field.View.IsInSight);
            // Code names the axis for an axis event and the kind of device otherwise. Value is
            // left at 0, which for the axis means that the trigger is let go.
            field.Devices.Queue(new InputEvent(end) { Code = end == InputEventKind.GamepadAxis ? (int)GamepadAxis.LeftTrigger : (int)DeviceKind.Gamepad });
            field.Game.Run(0.1f);
            Assert.False(field.View.inZoomState);
            field.Devices.Queue(new InputEvent(InputEventKind.FocusGained));
        }

        // A tap that begins and ends between two frames leaves the sight closed.
        field.Game.PlugInGamepad();
        Pull(0);
        // Tilt runs no frame, so this pull and the release after it are handled together.
        field.Game.Tilt(GamepadAxis.LeftTrigger, 1);
        Pull(0);
        Assert.False(field.View.inZoomState);

        void Pull(float depth)
        {
            field.Game.Tilt(GamepadAxis.LeftTrigger, depth);
            field.Game.Run(0.1f);
        }
    }

    [Fact]
    public void Through_the_sight_the_player_sees_where_the_gun_can_point()
    {
        using var field = new PlayerField();
        field.Game.Press(Key.E);
        Assert.True(field.View.IsInSight);
        // Checked after each move, since the view must not run ahead of a turret that turns more
        // slowly than the hand.
        for (int i = 0; i < 100; i++)
        {
            field.MoveMouse(400, 0);
            Assert.InRange(Turn.Between(field.Parts.mainTankFire!.GetFFPoint()!.Forward, field.Eye.Forward), 0, 5.5f);
        }

        // The binoculars look anywhere, and the gun stays.
        field.Game.Run(3);
        // Read after three seconds of rest, so that a turret still turning is not mistaken for one
        // that follows the binoculars.
        Vector3 gun = field.Parts.mainTankFire!.GetFFPoint()!.Forward;
        field.Game.Press(Key.E);
        field.View.Zoom!.ToggleCameraZoomType();
        for (int i = 0; i < 60; i++)
            field.MoveMouse(-400, 0);
        field.Game.Run(3);
        Assert.True(field.View.IsInBinocular);
        Assert.True(Turn.Between(gun, field.Eye.Forward) > 20, "the binoculars hang on the gun");
        Assert.InRange(Turn.Between(gun, field.Parts.mainTankFire.GetFFPoint()!.Forward), 0, 1);
    }

    [Fact]
    public void On_a_slope_the_sight_follows_the_hand_as_on_flat_ground()
    {
        using var field = new PlayerField();
        RigidBody hull = field.Tank.GetRigidbody()!;
        // Kinematic, so that physics does not tip the hull back to level from its roll of 25
        // degrees.
        hull.IsKinematic = true;
        hull.Rotation = Turn.Euler(0, 0, 25);
        field.Game.Press(Key.E);
        field.Game.Run(3);
        Vector3 before = field.Eye.Forward;
        // The sight rolls with the hull; without that roll the test would only repeat the case of
        // flat ground.
        Assert.Equal(25, Turn.Angles(field.Eye.Rotation).Z, 2f);

        // Mouse counts for one degree, from the zoom speed and the player's sensitivity: a speed
        // of 5 and a sensitivity of 2 give 10 / 5 / 2 * 2 = 2 counts, so four degrees would take
        // 8.
        float degree = 10 / field.View.Input!.GetZoomSpeed(1) / CommonDataManager.Instance.GetControlSetting().ZoomSensitivity * 2;
        field.MoveMouse(4 * degree, 0);
        field.Game.Run(0.14f);
        Assert.InRange(Turn.Between(before, field.Eye.Forward), 3.5f, 4.5f);
    }

    [Fact]
    public void While_the_turret_is_locked_the_player_looks_around_and_the_gun_stays()
    {
        using var field = new PlayerField();
        field.Game.Run(1);
        field.HoldMouse(MouseButton.Right);
        field.MoveMouse(900, 0);
        field.Game.Run(3);
        Assert.True(Turn.Between(Vector3.UnitZ, field.Eye.Forward) > 60);
        Assert.InRange(Turn.Between(Vector3.UnitZ, field.Parts.mainTankFire!.GetFFPoint()!.Forward), 0, 1);
        // After the release, view and gun have to meet again within 2 degrees; which of them moves
        // is left open.
        field.LetGoMouse(MouseButton.Right);
        field.Game.Run(8);
        Assert.InRange(Turn.Between(field.Eye.Forward, field.Parts.mainTankFire.GetFFPoint()!.Forward), 0, 2);
    }

    [Fact]
    public void A_shot_lands_where_the_cross_was_when_the_range_was_set()
    {
        using var field = new PlayerField();
        const int range = 800;
        // The wall is 2 deep and centred at range + 1, which puts its near face at exactly 800.
        Block(new Vector3(0, 0, range + 1), new Vector3(200, 80, 2));
        TankFire gun = field.Parts.mainTankFire!;
        var hits = new List<Vector3>();
        gun.OnBulletApplyDamage.AddListener(hit => hits.Add(hit.hitPoint));
        float wanted = 0;
        // Kept in a variable because the same delegate is needed to remove the listener later.
        EventDispatcherDelegate<TankCrewSightSkillEvent> onMeasured = measured => wanted = measured.FireAngle;
        VtrEventManager.AddListener(onMeasured);

        field.View.SetCameraDirection(new Vector3(30, 12, range));
        field.Game.Run(1);
        field.Game.Press(Key.E);
        field.Game.Run(5);
        // The cross is taken before the range is set. It is the reference for all three shots, so
        // nothing may move the mouse from here on.
        Assert.True(Physics.Raycast(field.Eye.Position, field.Eye.Forward, out RayHit cross, 2 * range, SceneLayers.NonWaterEnvironmentMasks));
        // Fired without a set range, as the reference that shows how far a shell drops.
        Fire(field);
        field.Game.Press(Key.G);
        field.Game.RunUntil(() => wanted > 0, atMostSeconds: 6);

        // The crew only measures the range; the player elevates the gun.
        GunElevationController elevation = field.Eye.Object.Get<GunElevationController>()!;
        field.Game.Hold(Key.Y);
        // Stops in the first frame that reaches the measured angle, so the gun may end slightly
        // above it.
        field.Game.RunUntil(() => elevation.FireAngle >= wanted, atMostSeconds: 5);
        field.Game.LetGo(Key.Y);
        VtrEventManager.RemoveListener(onMeasured);

        // The set range also applies to slower shells.
        foreach (int kind in new[] { 0, gun.bulletDataList.FindIndex(static shell => shell is HEATBullet) })
        {
            // Index 0 comes first, then the first HEAT shell. A change of shell needs a reload,
            // hence the long wait.
            gun.SelectBullet(kind);
            field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 20);
            Fire(field);
        }

        // One shot before the range was set and two after it.
        Assert.Equal(3, hits.Count);
        Assert.True(cross.Point.Y - hits[0].Y > 3, "shells do not fall");
        Assert.All(hits.Skip(1), hit => Assert.InRange(Vector3.Distance(cross.Point, hit), 0, 2));
    }

    [Fact]
    public void A_howitzer_raised_as_far_as_it_goes_keeps_its_range_with_every_shell()
    {
        using var field = new PlayerField("m109");
        TankFire gun = field.Parts.mainTankFire!;
        field.Game.Press(Key.E);
        field.Game.Run(2);
        GunElevationController elevation = field.Eye.Object.Get<GunElevationController>()!;
        // Asks for far more than the gun allows; the angle has to stop at 45.
        elevation.ElevationChange(100);
        // The selector changes the gun as it runs, so the order counts: first shell, smoke, first
        // shell again. The last one shows that switching back restores the range as well.
        float[] reached = [.. new[] { 0, gun.bulletDataList.FindIndex(static shell => shell is SmokeBullet), 0 }.Select(kind =>
        {
            gun.SelectBullet(kind);
            field.Game.Run(0.1f);
            BulletData shell = gun.bulletDataList[kind];
            // The range is calculated from the current angle and the data of the shell; no shell
            // is fired.
            return BallisticSolver.GetRange(elevation.FireAngle, shell.velocity, shell.GetGravityDamper(), shell.GetDrag());
        })];
        Assert.Equal(45, elevation.FireAngle);
        // The whole number 1 selects the overload with decimal places, so the ranges must agree to
        // one decimal. In other assertions here, 1f is a tolerance.
        Assert.All(reached, range => Assert.Equal(reached[0], range, 1));
    }

    [Fact]
    public void The_range_is_the_same_when_the_player_comes_back_to_his_vehicle()
    {
        using var field = new PlayerField();
        TurretController turret = field.Parts.mainTurretController!;
        field.Game.Hold(Key.Y);
        field.Game.RunUntil(() => turret.fireAngle > 0, atMostSeconds: 1);
        field.Game.LetGo(Key.Y);
        float range = turret.fireAngle;

        PlayerCameraManager cameras = LocalPlayerController.Instance!.CameraManager;
        // Parking has to come first, as reclaiming takes the parked camera back.
        Assert.True(cameras.Park(field.Tank) && cameras.TryReclaimRig(field.Tank, out GameCameraRig? _));
        field.Game.Run(0.1f);
        // The eye is looked up again after the return, and both the turret and the controller on
        // the camera must hold the old angle.
        Assert.Equal((range, range), (turret.fireAngle, field.Eye.Object.Get<GunElevationController>()!.FireAngle));
    }

    [Fact]
    public void With_a_free_cursor_the_mouse_neither_turns_the_view_nor_fires()
    {
        using var field = new PlayerField();
        // With an unloaded gun, zero shots would prove nothing about the cursor.
        field.Game.RunUntil(field.Parts.mainTankFire!.IsReloaded, atMostSeconds: 20);
        int shots = 0;
        field.Parts.mainTankFire.OnFired.AddListener((_, _) => shots++);
        Quaternion before = field.Eye.Rotation;
        DisplayService display = field.Game.Host.Service<DisplayService>();

        display.Display.Cursor = CursorMode.Free;
        // Stays pressed to the end of the test: once the cursor is locked again, the held button
        // alone fires the one expected shot.
        field.HoldMouse(MouseButton.Left);
        field.MoveMouse(500, 100);
        field.Scroll(-1);
        field.Game.Run(1);
        Assert.Equal((0, 12), (shots, field.View.Input!.commonInput.distance));
        Assert.InRange(Turn.Between(Vector3.Transform(Vector3.UnitZ, before), field.Eye.Forward), 0, 0.5f);

        display.Display.Cursor = CursorMode.Locked;
        field.Game.Run(0.1f);
        Assert.Equal(1, shots);
    }

    /// <summary>
    /// Waits for the gun to be loaded, clicks once and leaves three seconds for the shell to land,
    /// so that callers can read the hits at once.
    /// </summary>
    private static void Fire(PlayerField field)
    {
        field.Game.RunUntil(field.Parts.mainTankFire!.IsReloaded, atMostSeconds: 20);
        field.HoldMouse(MouseButton.Left);
        field.LetGoMouse(MouseButton.Left);
        field.Game.Run(3);
    }

    /// <summary>
    /// The position is the centre of the box. The building layer makes the block count in the
    /// environment checks, and the returned object lets a caller turn it.
    /// </summary>
    private static SceneObject Block(Vector3 at, Vector3 size)
    {
        SceneObject block = Scene.Create("Block");
        block.Layer = SceneLayers.BuildingLayer;
        block.Transform.Position = at;
        block.Add<BoxCollider>(box => box.Size = size);
        return block;
    }
}
