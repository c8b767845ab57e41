/*
 * Plays a whole interception through input events alone: a fighter turns towards a bomber, closes
 * in and fires until it is destroyed. Each frame, the test measures how far the aim and the nose
 * are off the target and hands the correction to a Hands object, which turns it into events for
 * one device. The loop then runs the game for one frame, which consumes those events. Hands itself
 * is the mouse, while Thumbs and Fingers override the same two actions for the gamepad and the
 * touch screen.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>A whole attack with nothing but what the player's hands do: the turn, the chase and the shots.</summary>
public sealed class PursuitTests : IDisposable
{
    private readonly Airspace _air = new();

    public void Dispose()
    {
        // The queue is static and outlives the game. A reward left in it could end the wait for a
        // reward in SortieTests too early.
        BattleRewardData.battleRewardQueue.Clear();
        _air.Dispose();
    }

    [Theory]
    [InlineData(InputDeviceType.ForceKeyboardMouse)]
    [InlineData(InputDeviceType.ForceGamePad)]
    [InlineData(InputDeviceType.ForceTouchScreen)]
    public void A_fighter_runs_a_bomber_down_and_shoots_it_out_of_the_sky(InputDeviceType device)
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.GravityAssist_v2, settings.multiTouchSupport) = (device, true.ToOption(), true.ToOption());
        if (device == InputDeviceType.ForceGamePad)
            _air.Send(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad });
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        Flight own = _air.Fly("bf109g");
        FlightAutopilot? autopilot = null;
        // The bomber starts about 728 units away, to the right, above and ahead. Its autopilot is
        // made on the first call, when the simulation is at hand, and kept for later ones; the
        // goal moves along 500 units ahead, so the bomber flies straight along Z.
        Flight bomber = _air.Launch("ju88", own.Body.Position + new Vector3(600, 100, 400),
            sim => (autopilot ??= new FlightAutopilot(sim)).FlyTowards(sim.planeRig.Position + Vector3.UnitZ * 500), TeamAPI.GetEnemyTeam());
        _air.Game.Run(0.5f);
        // Made after half a second of play, because Fingers looks up the fire button and the
        // camera as soon as it is created.
        Hands hands = device switch { InputDeviceType.ForceGamePad => new Thumbs(_air), InputDeviceType.ForceTouchScreen => new Fingers(_air), _ => new Hands(_air) };

        bool isFiring = false;
        Vector2 allowance = Vector2.Zero;
        for (int frame = 0; !bomber.Pawn.isDestroyed; frame++)
        {
            Assert.True(frame * Airspace.Frame < 90 && !own.Pawn.isDestroyed, $"The bomber is {bomber.Body.Position - own.Body.Position} away and has {bomber.Pawn.hp.Get()} hit points.");

            // The guns point above the aim by the angle of attack, and a pilot learns to allow for that.
            Vector3 way = bomber.Unit.GetPosition() - own.Unit.GetPosition();
            Vector2 miss = AnglesOf(way) - AnglesOf(own.Aim), gunMiss = AnglesOf(way) - AnglesOf(own.Nose);
            // Only a small gun error is added up, so the wide first turn does not spoil the
            // allowance. A steady error of 2 degrees raises it by 1 degree per second.
            if (gunMiss.Length() < 5)
                allowance += gunMiss * (0.5f * Airspace.Frame);
            hands.Point(miss + allowance);
            // The trigger is touched only when the wish to fire changes, and stays as it is in
            // between. Firing needs less than 400 units of distance and less than 2 degrees of gun
            // error.
            if (isFiring != (way.Length() < 400 && gunMiss.Length() < 2))
                hands.Pull(isFiring = !isFiring);
            _air.Game.Run(Airspace.Frame);
        }

        Assert.Equal((1, false), (own.Pawn.totalDestroyed.Get(), own.Pawn.isDestroyed));
        Assert.Empty(_air.Game.Errors);

        // Angles to the right and upwards, as the player sees them.
        Vector2 AnglesOf(Vector3 direction)
        {
            Vector3 seen = own.Eye.DirectionToLocal(direction);
            return new Vector2(MathF.Atan2(seen.X, seen.Z), MathF.Atan2(seen.Y, seen.Z)) * Turn.ToDegrees;
        }
    }

    /// <summary>
    /// By the mouse test, one unit turns the aim by an eighth of a degree, so half a unit per
    /// degree closes about a sixteenth of the gap in each frame.
    /// </summary>
    private class Hands(Airspace air)
    {
        protected Airspace Air => air;

        /// <summary>
        /// Moves the aim towards a target for one frame. The angles lead from the aim to the target; a single frame covers only a part of them.
        /// </summary>
        public virtual void Point(Vector2 degrees) => air.Devices.Queue(new InputEvent(InputEventKind.MouseMove) { Delta = degrees * 0.5f });

        public virtual void Pull(bool isHeld) => air.Devices.Queue(new InputEvent(isHeld ? InputEventKind.MouseDown : InputEventKind.MouseUp) { Code = (int)MouseButton.Left });
    }

    private sealed class Thumbs(Airspace air) : Hands(air)
    {
        private const float DeadZone = 0.125f;

        public override void Point(Vector2 degrees)
        {
            // A zero vector cannot be normalised, so it leaves the stick centred. Otherwise the
            // push starts just at the dead zone, so small errors still count, and grows with the
            // angle: 5 degrees give 0.325, and from about 22 degrees on it is full.
            Vector2 stick = degrees == Vector2.Zero ? default : Vector2.Normalize(degrees) * MathF.Min(DeadZone + degrees.Length() * 0.04f, 1);
            Push(GamepadAxis.RightX, stick.X);
            Push(GamepadAxis.RightY, stick.Y);
        }

        public override void Pull(bool isHeld) => Push(GamepadAxis.RightTrigger, isHeld ? 1 : 0);

        private void Push(GamepadAxis axis, float value) => Air.Devices.Queue(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)axis, Value = value });
    }

    /// <summary>One finger drags and one fires; tilting the device flies wide turns.</summary>
    private sealed class Fingers : Hands
    {
        private readonly Vector2 _trigger;
        private Vector2 _place;

        public Fingers(Airspace air) : base(air)
        {
            _trigger = air.Game.MiddleOf(air.Game.Screen<FlightUICtrl>().GetView()!.mainFire);
            Camera camera = GameCameraSystem.Current!.Camera;
            _place = new Vector2(camera.PixelSize.X * 0.6f, camera.PixelSize.Y * 0.5f);
            // The dragging finger goes down once and stays down, as later calls only move it. The
            // trigger uses finger 2, so that firing does not interrupt the drag.
            Touch(InputEventKind.TouchDown, 1, _place);
        }

        public override void Point(Vector2 degrees)
        {
            Touch(InputEventKind.TouchMove, 1, _place += degrees * 0.3f);
            // The device tilts by about 17 degrees while the target is more than 15 degrees to the
            // side, and is held level otherwise, leaving the fine aim to the finger.
            Air.Devices.Accelerometer.Injected = Vector3.Normalize(new Vector3(MathF.Abs(degrees.X) > 15 ? MathF.CopySign(0.3f, degrees.X) : 0, 0, -1));
        }

        public override void Pull(bool isHeld) => Touch(isHeld ? InputEventKind.TouchDown : InputEventKind.TouchUp, 2, _trigger);

        private void Touch(InputEventKind kind, int finger, Vector2 place) => Air.Devices.Queue(new InputEvent(kind) { Device = finger, Position = place });
    }
}
