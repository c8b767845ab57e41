/*
 * Offers the same gestures for two kinds of player, so that one test can serve both: isTouch
 * decides between finger events and the cursor of a gamepad. With a gamepad, PickUp must come
 * before the first gesture. Hold and LetGo send touch events in either case.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.UI.Framework;

/// <summary>A player without a mouse: with fingers, or with the cursor of a gamepad.</summary>
internal sealed class OtherHands(HeadlessGame game, bool isTouch)
{
    private const float Frame = 0.02f;
    /// <summary>
    /// Fingers 1 and 2 serve the other gestures, so those can run while this one rests on the
    /// screen.
    /// </summary>
    private const int HoldingFinger = 3;

    /// <summary>
    /// Where the resting finger lies; LetGo lifts it there.
    /// </summary>
    private Vector2 _held;

    /// <summary>Connects the gamepad. A touch screen is always there.</summary>
    public void PickUp()
    {
        if (!isTouch)
            game.PlugInGamepad();
    }

    public void Tap(Control element)
    {
        game.WaitUntilClickable();
        Tap(game.MiddleOf(element));
    }

    /// <summary>
    /// A drag without distance: no moves are sent between press and release.
    /// </summary>
    public void Tap(Vector2 place) => Drag(place, place);

    public void Drag(Vector2 from, Vector2 to)
    {
        if (isTouch)
        {
            Touch(InputEventKind.TouchDown, from);
            // Ten equal moves, each with its own share of the way: over 100 units, every step
            // reports 10.
            for (int step = 1; step <= 10 && from != to; step++)
                Touch(InputEventKind.TouchMove, Vector2.Lerp(from, to, step / 10f), (to - from) / 10);
            Touch(InputEventKind.TouchUp, to);
            return;
        }

        game.PointAt(from);
        // The button stays down while the cursor travels, which makes it a drag.
        game.Hold(GamepadButton.South);
        if (from != to)
            game.PointAt(to);
        game.LetGo(GamepadButton.South);
    }

    /// <summary>Puts a finger down, slides it and leaves it there.</summary>
    public void Hold(Vector2 from, Vector2 to)
    {
        Touch(InputEventKind.TouchDown, from, finger: HoldingFinger);
        for (int step = 1; step <= 6; step++)
            Touch(InputEventKind.TouchMove, Vector2.Lerp(from, to, step / 6f), (to - from) / 6, HoldingFinger);
        _held = to;
    }

    public void LetGo() => Touch(InputEventKind.TouchUp, _held, finger: HoldingFinger);

    /// <param name="swipe">The direction in which a finger would move the content.</param>
    public void Scroll(Control list, Vector2 swipe)
    {
        game.Run(3 * Frame);
        // Only a finger uses the swipe. The stick scrolls down whatever its direction.
        if (isTouch)
            Drag(game.MiddleOf(list), game.MiddleOf(list) + swipe);
        else
            TurnWheel(game.MiddleOf(list), -1);
        // Gives the content two seconds to come to rest.
        game.Run(2);
    }

    public void ZoomIn(Vector2 at)
    {
        if (!isTouch)
        {
            TurnWheel(at, 1);
            return;
        }

        // Two fingers start 40 units to either side and move out to 80, so their distance doubles
        // from 80 to 160.
        foreach ((InputEventKind kind, float apart) in (ReadOnlySpan<(InputEventKind, float)>)[(InputEventKind.TouchDown, 40), (InputEventKind.TouchMove, 80), (InputEventKind.TouchUp, 80)])
        {
            Touch(kind, at - new Vector2(apart, 0));
            Touch(kind, at + new Vector2(apart, 0), finger: 2);
        }
    }

    private void TurnWheel(Vector2 place, float way)
    {
        game.PointAt(place);
        game.Tilt(GamepadAxis.RightY, way);
        // The tilt works for as long as it lasts, so this time sets how far it scrolls or zooms.
        game.Run(0.3f);
        game.Tilt(GamepadAxis.RightY, 0);
    }

    private void Touch(InputEventKind kind, Vector2 place, Vector2 way = default, int finger = 1)
    {
        // Device carries the finger's number, which keeps the fingers of one gesture apart.
        game.Host.Service<InputDevices>().Queue(new InputEvent(kind) { Device = finger, Position = place, Delta = way, Time = GameTime.RealNow });
        game.Run(Frame);
    }
}
