/*
 * Simulates moving, clicking, dragging and scrolling. TryReadPixel reads positions and converts
 * them to an origin at the lower left, which the simulator calls and the replies then use. Moves
 * and scrolls are passed on at once. Clicks and drags need several frames, so SimulatedInput.Play
 * gets ClickAsync or DragAsync, which return the text that describes the result.
 */
using System.Collections.Specialized;

namespace Vantrel.Core.DebugServer;

/// <summary>Routes for simulating the mouse.</summary>
public static class MouseSimHandler
{
    private const int MaxClicks = 3;
    private const float DefaultDrag = 0.3f, MinDragSeconds = 0.05f, MaxDragSeconds = 5;

    /// <summary>
    /// Seconds from a press to its release, and to the next press. Counted in frames, clicks in a slow game would become long presses.
    /// </summary>
    private const double PressSeconds = 0.05, ClickSeconds = 0.1;

    private const string PositionUsage =
        """
        Usage: ?x=..&y=..[&origin=topleft|bottomleft]
        Coordinates are native screen pixels, origin topleft by default (image convention).
        If you measured on a resized /screenshot, scale first: x by screen width / image width, y by screen height / image height.
        mouse_click extras: &button=left|right|middle &clicks=1..3; mouse_scroll extra: &delta=1
        """;

    private const string DragUsage = "Usage: /mouse_drag?x1=..&y1=..&x2=..&y2=..[&duration=0.3&button=left|right|middle&origin=topleft]";

    public static void HandleMove(DebugRequest request)
    {
        if (!TryParsePosition(request, out Vector2 position))
            return;

        // Null stands for no button, so this moves the pointer without pressing.
        SimulatedInput.Hands.SetMouse(position, null);
        DebugHttpHelper.SendText(request, $"Mouse moved to ({position.X:F0}, {position.Y:F0})");
    }

    public static void HandleClick(DebugRequest request)
    {
        if (!TryParsePosition(request, out Vector2 position))
            return;

        MouseButton button = ParseButton(request.Query["button"]);
        // A missing or invalid number means one click. 0 is raised to 1, and 9 is lowered to 3.
        int clicks = Math.Clamp(RequestValueParser.Int(request.Query["clicks"]) ?? 1, 1, MaxClicks);
        SimulatedInput.Play(request, () => ClickAsync(position, button, clicks));
    }

    public static void HandleDrag(DebugRequest request)
    {
        if (!TryReadPixel(request.Query, "x1", "y1", out Vector2 from) || !TryReadPixel(request.Query, "x2", "y2", out Vector2 to))
        {
            DebugHttpHelper.SendText(request, DragUsage);
            return;
        }

        MouseButton button = ParseButton(request.Query["button"]);
        // The lower limit also keeps DragAsync from skipping its loop, which would leave out the
        // movement with the button held, and from dividing by zero.
        float duration = Math.Clamp(RequestValueParser.Float(request.Query["duration"]) ?? DefaultDrag, MinDragSeconds, MaxDragSeconds);
        SimulatedInput.Play(request, () => DragAsync(from, to, button, duration));
    }

    public static void HandleScroll(DebugRequest request)
    {
        if (!TryParsePosition(request, out Vector2 position))
            return;

        // The amount has no limits and may be negative. It is 1 if missing or invalid.
        float amount = RequestValueParser.Float(request.Query["delta"]) ?? 1;
        SimulatedInput.Hands.Scroll(position, amount);
        DebugHttpHelper.SendText(request, $"Scrolled {amount:F1} at ({position.X:F0}, {position.Y:F0})");
    }

    /// <summary>Reads x and y. If this fails, replies with an explanation.</summary>
    public static bool TryParsePosition(DebugRequest request, out Vector2 position)
    {
        if (TryReadPixel(request.Query, "x", "y", out position))
            return true;

        // The usage is the reply to this request, so callers must return on false without sending
        // another.
        DebugHttpHelper.SendText(request, PositionUsage);
        return false;
    }

    /// <summary>
    /// Reads a position on the screen, and converts it to an origin at the lower left. Programs use the top left, as in images, unless they
    /// say otherwise.
    /// </summary>
    public static bool TryReadPixel(NameValueCollection query, string xKey, string yKey, out Vector2 position)
    {
        position = default;
        if (RequestValueParser.Float(query[xKey]) is not { } x || RequestValueParser.Float(query[yKey]) is not { } y)
            return false;

        int height = SceneHost.Current.Service<DisplayService>().Display.PixelSize.Y;
        // Rows run from 0 to height - 1. At a height of 1080, y=0 from the top becomes 1079 and
        // y=1079 becomes 0; without the - 1, the top row would lie outside the screen. Any origin
        // other than exactly "bottomleft" counts as top left.
        position = new Vector2(x, query["origin"] == "bottomleft" ? y : height - 1 - y);
        return true;
    }

    /// <summary>
    /// Ignores case. A missing or unknown name gives the left button instead of an error.
    /// </summary>
    public static MouseButton ParseButton(string? text) => text?.ToLowerInvariant() switch
    {
        "right" => MouseButton.Right,
        "middle" => MouseButton.Middle,
        _ => MouseButton.Left
    };

    private static async Task<string> ClickAsync(Vector2 position, MouseButton button, int clicks)
    {
        InputSimulator simulator = SimulatedInput.Hands;
        simulator.SetMouse(position, null);
        // The pointer arrives without a button first, so the press comes in a later frame than the
        // move.
        await SimulatedInput.NextInputFrame();

        // Read once, after the wait, as the common base for the times of all clicks.
        double start = SceneHost.Current.RealNow;
        for (int click = 0; click < clicks; click++)
        {
            // Times follow from the number of the click, not from the frames that have passed.
            // Three clicks are pressed at 0, 0.1 and 0.2 seconds after start and released at 0.05,
            // 0.15 and 0.25, however long the frames take.
            double press = start + click * ClickSeconds;
            simulator.SetMouse(position, button, press);
            // Press and release get separate frames. Code that looks at the button once per frame
            // could otherwise miss the click.
            await SimulatedInput.NextFrame();
            simulator.SetMouse(position, null, press + PressSeconds);
            await SimulatedInput.NextFrame();
        }

        return $"Clicked {button} x{clicks} at ({position.X:F0}, {position.Y:F0})";
    }

    private static async Task<string> DragAsync(Vector2 from, Vector2 to, MouseButton button, float duration)
    {
        InputSimulator simulator = SimulatedInput.Hands;
        simulator.SetMouse(from, null);
        await SimulatedInput.NextInputFrame();
        // The button goes down at the starting point and stays there for a frame, so the drag
        // begins at from and not somewhere along the way.
        simulator.SetMouse(from, button);
        await SimulatedInput.NextFrame();

        // Moves by the time passed, not by a fixed number of steps. With a duration of 0.3 and
        // frames of 0.125 seconds, the pointer is at 42%, 83% and 100% of the way; the last step
        // would be 125% without the limit of 1.
        for (float passed = 0; passed < duration;)
        {
            passed += (float)SceneHost.Current.RealDelta;
            simulator.SetMouse(Vector2.Lerp(from, to, Math.Min(passed / duration, 1)), button);
            await SimulatedInput.NextFrame();
        }

        // The loop has already held the button at the end point for a frame, so the release
        // happens there without a further movement.
        simulator.SetMouse(to, null);
        await SimulatedInput.NextFrame();
        return $"Dragged {button} from ({from.X:F0}, {from.Y:F0}) to ({to.X:F0}, {to.Y:F0}) in {duration:F2}s";
    }
}
