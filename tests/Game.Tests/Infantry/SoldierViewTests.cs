/*
 * Checks where the camera over the shoulder goes when something stands in its way, how recoil
 * mixes with the player's own turning, and whether a captured view can be restored. The wall and
 * door tests share a course: note or know the free position, block it, remove the block, then look
 * once early and once after two seconds. This tells a smooth return from a jump.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierViewTests : IDisposable
{
    private readonly DrillGround _ground = new();

    private HeadlessGame Game => _ground.Game;

    public void Dispose() => _ground.Dispose();

    [Fact]
    public void A_wall_behind_him_pulls_the_view_in_and_fades_him_until_it_is_gone()
    {
        ArmyInitSystem soldier = _ground.Player();
        // The wall fills z from -1.4 to -0.4, so the view is pulled in from -2 to -0.2, in front
        // of its near face.
        SceneObject wall = DrillGround.Block(new Vector3(0, 1.5f, -0.9f), new Vector3(4, 3, 1));
        Game.Run(3 * DrillGround.Frame);
        Assert.Equal(-0.2f, soldier.View.ViewPosition.Z, 0.03f);
        Assert.InRange(soldier.View.BodyAlpha, 0.6f, 0.9f);
        Assert.Equal(0.1f, soldier.GetMainCamera()!.Near);

        wall.DestroyNow();
        Game.Run(0.1f);
        // After a tenth of a second the view must have left the wall's place without having
        // reached -2 yet.
        Assert.InRange(soldier.View.ViewPosition.Z, -1.2f, -0.25f);
        Game.Run(2);
        Assert.Equal(-2, soldier.View.ViewPosition.Z, 0.03f);
        Assert.Equal(1, soldier.View.BodyAlpha);
    }

    [Fact]
    public void Past_a_door_frame_the_view_comes_back_over_his_shoulder_by_and_by()
    {
        ArmyInitSystem soldier = _ground.Player();
        float free = soldier.View.ViewPosition.X;
        // The frame begins at x = 0.4, beside him, so it pushes the view sideways and not forward.
        SceneObject frame = DrillGround.Block(new Vector3(0.9f, 1.5f, 0), new Vector3(1, 3, 0.2f));
        Game.Run(3 * DrillGround.Frame);
        float beside = soldier.View.ViewPosition.X;
        Assert.InRange(beside, -0.1f, free - 0.1f);

        frame.DestroyNow();
        Game.Run(DrillGround.Frame);
        // One frame may bring back 5 cm at most; a jump to the free position would fail.
        Assert.InRange(soldier.View.ViewPosition.X, beside - 0.01f, beside + 0.05f);
        Game.Run(2);
        Assert.Equal(free, soldier.View.ViewPosition.X, 0.03f);
    }

    [Theory]
    [InlineData(0.5f, -1.5f, 0)]
    [InlineData(3, 0, 1)]
    [InlineData(-0.5f, -2, -0.5f)]
    public void Only_pulling_against_a_kick_takes_it_back_and_then_does_not_turn_the_view_as_well(float pull, float left, float turn)
    {
        var recoil = new ArmyViewRecoil();
        // The kick is -2. A pull of 0.5 leaves -1.5 and turns nothing; a pull of 3 uses 2 to
        // cancel the kick and turns by the remaining 1; a pull of -0.5 goes along with the kick,
        // so all of it turns the view and the kick stays whole.
        recoil.Punch(new Vector2(-2, 0));
        Assert.Equal(turn, recoil.Absorb(new Vector2(pull, 0)).X);
        recoil.Advance(0.25f);
        Assert.Equal(left, recoil.Target.X);
    }

    [Fact]
    public void A_captured_view_is_shown_again()
    {
        ArmyInitSystem soldier = _ground.Player();
        ArmyCameraPlugin plugin = ((GameCameraRig<ArmyCameraPlugin>)LocalPlayerController.Instance!.CameraManager.CurrentRig!).Plugin!;
        soldier.View.Tick(new Vector2(40, -20));
        soldier.Player!.RequestToggleZoom();
        Game.Run(1);
        PlayerCameraControlState aiming = plugin.CaptureControlState();
        // Turns him elsewhere and ends the zoom, so mode, angles and position all have to come
        // from the captured state.
        soldier.View.Tick(new Vector2(-90, 50));
        soldier.Player!.RequestToggleZoom();
        Game.Run(1);

        plugin.ApplyPlaybackControl(aiming, default);
        Assert.Equal((EPlayerCameraMode.ArmyAim, 20), (plugin.CameraMode, soldier.View.Pitch));
        Assert.Equal(40, soldier.View.Yaw, 0.01f);
        Assert.Equal(0, Vector3.Distance(aiming.Position, soldier.GetMainCamera()!.Transform.Position), 0.001f);
    }
}
