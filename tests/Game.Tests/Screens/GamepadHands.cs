/*
 * Gives a HeadlessGame the moves of a gamepad player. Buttons and plugging go through Deliver,
 * which queues an event and runs one frame. Tilt only queues, so that both axes can change in the
 * same frame, and its caller has to run the game. PointAt steers the cursor with the left stick,
 * and PointAndPress then presses South.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.UI.Framework;

/// <summary>A player's input with a gamepad.</summary>
internal static class GamepadHands
{
    private const float Frame = 0.02f;

    public static void PlugInGamepad(this HeadlessGame game) => Deliver(game, new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad });

    public static void PullOutGamepad(this HeadlessGame game) => Deliver(game, new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad });

    public static void PointAndPress(this HeadlessGame game, Control element)
    {
        game.PointAt(element);
        game.Press(GamepadButton.South);
    }

    /// <summary>
    /// The middle is measured anew in every frame, so an element that is still moving is followed.
    /// </summary>
    public static void PointAt(this HeadlessGame game, Control element) => Steer(game, () => game.MiddleOf(element));

    public static void PointAt(this HeadlessGame game, Vector2 place) => Steer(game, () => place);

    public static void Tilt(this HeadlessGame game, GamepadAxis axis, float value) =>
        game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)axis, Value = value });

    public static void Hold(this HeadlessGame game, GamepadButton button) => Deliver(game, new InputEvent(InputEventKind.GamepadDown) { Code = (int)button });

    public static void LetGo(this HeadlessGame game, GamepadButton button) => Deliver(game, new InputEvent(InputEventKind.GamepadUp) { Code = (int)button });

    public static void Press(this HeadlessGame game, GamepadButton button)
    {
        game.Hold(button);
        game.LetGo(button);
    }

    /// <summary>Moves the cursor with the stick.</summary>
    private static void Steer(HeadlessGame game, Func<Vector2> goal)
    {
        // The cursor is hidden until the gamepad is used.
        game.Tilt(GamepadAxis.LeftX, 0.5f);
        // The loop below needs Shown to be set, so the cursor gets three frames to appear.
        game.Run(3 * Frame);
        // Ends within 6 units of the goal, or after 500 frames, which are 10 seconds, without
        // reporting a failure.
        for (int frames = 0; frames < 500 && goal() - VirtualCursorComponent.Shown!.Position is var way && way.Length() > 6; frames++)
        {
            // Full tilt when far away, half within 40 units, so as not to overshoot: a way of (30,
            // 40) gives (0.6, 0.8), and (18, 24) gives (0.3, 0.4).
            Vector2 tilt = Vector2.Normalize(way) * (way.Length() > 40 ? 1 : 0.5f);
            game.Tilt(GamepadAxis.LeftX, tilt.X);
            game.Tilt(GamepadAxis.LeftY, tilt.Y);
            game.Run(Frame);
        }

        // The stick keeps its last tilt, so it has to be centred. This takes effect with the next
        // frame.
        game.Tilt(GamepadAxis.LeftX, 0);
        game.Tilt(GamepadAxis.LeftY, 0);
    }

    private static void Deliver(HeadlessGame game, InputEvent input)
    {
        game.Host.Service<InputDevices>().Queue(input);
        game.Run(Frame);
    }
}
