/*
 * Steers the player's soldier with keys over blocks built for each test, and drives a tank at
 * soldiers who stand in its way. Blocks are placed before the player appears, and Hold keeps a key
 * down through later steps until LetGo. The tests watch state, position and vertical speed, mostly
 * through conditions that RunUntil polls as the game advances. Some of those conditions also
 * record a value or stop early on a failure, which the assertion after them then shows.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierMovementTests : IDisposable
{
    private readonly DrillGround _ground = new();

    private HeadlessGame Game => _ground.Game;

    public void Dispose() => _ground.Dispose();

    [Theory]
    [InlineData(20)]
    [InlineData(60)]
    [InlineData(240)]
    public void He_moves_alike_at_any_frame_rate(int rate)
    {
        ArmyInitSystem soldier = _ground.Player();
        Game.Press(Key.Space);
        float highest = 0, ground = 0;
        // Records the top of the jump frame by frame. After 1.5 s he has landed, so the height
        // read next is that of the ground.
        Run(1.5f, () => highest = MathF.Max(highest, soldier.GetPosition().Y));
        ground = soldier.GetPosition().Y;
        Assert.Equal(1.3f, highest - ground, 0.05f);

        Game.Hold(Key.W);
        Assert.Equal(4.2f, Speed(), 0.1f);
        Game.Hold(Key.LeftShift);
        Assert.Equal(6.5f, Speed(), 0.1f);

        Game.Press(Key.C);
        Game.LetGo(Key.LeftShift);
        // Starts with three frames of DrillGround.Frame for the steps around the key presses,
        // because the local Run below counts just its own.
        float slide = 3 * DrillGround.Frame;
        Run(3, () => slide += soldier.State == EArmyMoveState.Slide ? 1f / rate : 0);
        Assert.Equal(2, slide, 0.15f);

        // The key toggles, so pressing it when he already crouches after the slide would make him
        // stand up.
        if (soldier.State != EArmyMoveState.Crouch)
            Game.Press(Key.C);
        Assert.Equal(2, Speed(), 0.1f);
        Assert.Empty(Game.Errors);

        void Run(float seconds, Action? eachFrame = null)
        {
            for (int frame = 0; frame < seconds * rate; frame++)
            {
                // Steps the host directly, so that each frame has the length under test: 1.5 s at
                // 20 frames a second are 30 steps of 0.05 s.
                Game.Host.StepFrame(1f / rate);
                eachFrame?.Invoke();
            }
        }

        float Speed()
        {
            // Leaves time to reach the new speed before the 2 s that are measured.
            Run(1.5f);
            Vector3 from = soldier.GetPosition();
            Run(2);
            return Vector3.Distance(from, soldier.GetPosition()) / 2;
        }
    }

    [Fact]
    public void He_climbs_stairs_and_keeps_his_feet_on_a_steep_way_down()
    {
        const int steps = 20;
        const float rise = 0.2f, top = steps * rise, edge = 12;
        for (int step = 1; step <= steps; step++)
            DrillGround.Block(new Vector3(0, rise * step / 2, (2 + step * 0.35f + edge) / 2), new Vector3(6, rise * step, edge - 2 - step * 0.35f));
        Vector3 down = Vector3.Transform(Vector3.UnitZ, Turn.Euler(30, 0, 0)), up = Vector3.Transform(Vector3.UnitY, Turn.Euler(30, 0, 0));
        // Half the length along the slope and half the thickness below it put the upper edge of
        // the ramp exactly at the end of the top step, without a gap.
        DrillGround.Block(new Vector3(0, top, edge) + down * 5 - up * 0.5f, new Vector3(6, 1, 10), pitch: 30);
        ArmyInitSystem soldier = _ground.Player();

        Game.Hold(Key.W);
        Game.RunUntil(() => soldier.GetPosition().Y > top - 0.05f, atMostSeconds: 4);
        Game.Hold(Key.LeftShift);
        // Stops as well when he loses the ground, which the game reports as Jump; the assertion
        // then fails.
        Game.RunUntil(() => soldier.GetPosition().Z > 22 || soldier.State == EArmyMoveState.Jump, atMostSeconds: 4);
        Assert.Equal(EArmyMoveState.Run, soldier.State);
    }

    [Theory]
    [InlineData(0.1f, true)]
    [InlineData(0.3f, false)]
    public void Just_after_he_has_begun_to_fall_he_can_still_jump(float late, bool jumps)
    {
        DrillGround.Block(new Vector3(0, 5, 0), new Vector3(4, 10, 4));
        ArmyInitSystem soldier = _ground.Player(Vector3.UnitY * 10);
        Game.Hold(Key.W);
        // Walking off the edge also counts as Jump, so this is the first moment of the fall.
        Game.RunUntil(() => soldier.State == EArmyMoveState.Jump, atMostSeconds: 2);
        Game.Run(late);
        Game.Press(Key.Space);
        // A falling man has a negative speed, so a positive one means that the late jump was
        // accepted.
        Assert.Equal(jumps, soldier.Parts.physicsController.VerticalSpeed > 0);
    }

    [Theory]
    [InlineData(Key.Space, false, EArmyMoveState.Jump)]
    [InlineData(Key.C, false, EArmyMoveState.Crouch)]
    [InlineData(Key.C, true, EArmyMoveState.Slide)]
    public void A_key_that_is_pressed_just_before_he_lands_counts_when_he_does(Key key, bool runs, EArmyMoveState then)
    {
        ArmyInitSystem soldier = _ground.Player();
        Game.Hold(Key.W);
        if (runs)
            Game.Hold(Key.LeftShift);
        Game.Press(Key.Space);
        // He is on his way down and less than 0.5 m up, so the key comes while he is still in the
        // air.
        Game.RunUntil(() => soldier.Parts.physicsController.VerticalSpeed < 0 && soldier.GetPosition().Y < 0.5f, atMostSeconds: 2);
        Game.Press(key);
        Game.Run(0.3f);
        Assert.Equal(then, soldier.State);
    }

    [Fact]
    public void A_low_roof_keeps_him_down()
    {
        // The underside is at 1.95 - 0.5 = 1.45 m and the roof spans z = 2 to 6: he fits under it
        // crouching but not upright.
        DrillGround.Block(new Vector3(0, 1.95f, 4), new Vector3(6, 1, 4));
        ArmyInitSystem soldier = _ground.Player();
        Game.Press(Key.C);
        Game.Hold(Key.W);
        Game.RunUntil(() => soldier.GetPosition().Z > 3, atMostSeconds: 4);
        Game.Press(Key.C);
        Game.Press(Key.Space);
        // Neither standing up nor jumping is allowed while the roof is above him.
        Assert.Equal(EArmyMoveState.Crouch, soldier.State);

        Game.RunUntil(() => soldier.GetPosition().Z > 7, atMostSeconds: 4);
        Game.Press(Key.C);
        Game.Run(0.2f);
        // W is still held, so once he can stand up he walks at once.
        Assert.Equal(EArmyMoveState.Walk, soldier.State);
    }

    [Theory]
    [InlineData(EDamageMode.ModuleBased, false)]
    [InlineData(EDamageMode.ModuleBased, true)]
    [InlineData(EDamageMode.HealthBased, false)]
    [InlineData(EDamageMode.HealthBased, true)]
    public void A_tank_runs_down_enemies_and_pushes_friends_aside(EDamageMode mode, bool isFriend)
    {
        GameDataManager.DamageMode = mode;
        ArmyInitSystem soldier = _ground.Target(new Vector3(0, 0, 30), isFriend);
        // Ends the protection after the spawn, so that being run down counts.
        soldier.basePawn!.GodModeBuffCounter = 0;
        VehicleInitSystem tank = _ground.Field.Spawn("t34_85", isPlayer: true);
        Game.Hold(Key.W);
        Game.RunUntil(() => tank.GetPosition().Z > 40, atMostSeconds: 20);
        // An enemy must be destroyed and counted once for the tank; a friend must survive and add
        // nothing.
        Assert.Equal((!isFriend, isFriend ? 0 : 1), (soldier.IsDestroyed, tank.basePawn!.totalDestroyed.Get()));
        // The friend stood in the tank's path, so he has to end up beside it, neither under it nor
        // thrown far away.
        if (isFriend)
            Assert.InRange(MathF.Abs(soldier.GetPosition().X - tank.GetPosition().X), 1.4f, 4);
    }

    [Fact]
    public void A_tank_that_drives_at_him_keeps_its_speed()
    {
        ArmyInitSystem soldier = _ground.Target(new Vector3(0, 0, 40));
        VehicleInitSystem tank = _ground.Field.Spawn("t34_85", isPlayer: true);
        Game.Hold(Key.W);
        Game.RunUntil(() => tank.GetPosition().Z > 34, atMostSeconds: 20);
        // Measured at z = 34, about 6 m before the man, as the speed to compare with.
        float before = tank.GetRigidbody()!.Velocity.Z, slowest = before;
        // The condition keeps the lowest speed of each poll, and ends the run early if the tank is
        // thrown backwards.
        Game.RunUntil(() => (slowest = MathF.Min(slowest, tank.GetRigidbody()!.Velocity.Z)) < 0 || tank.GetPosition().Z > 48, atMostSeconds: 10);
        Assert.InRange(slowest, before * 0.9f, before);
        // He must be neither pressed into the ground nor flung high into the air.
        Assert.InRange(soldier.GetPosition().Y, -0.1f, 3);
    }
}
