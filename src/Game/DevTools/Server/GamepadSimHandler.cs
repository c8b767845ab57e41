/*
 * Sets one complete gamepad state from a query, holds it and returns the gamepad to neutral.
 * Handle checks the request first and answers an empty or wrong one itself. A valid one goes to
 * SimulatedInput.Play with HoldAsync as its callback, which applies the state, waits and returns
 * the text that describes the result.
 */
namespace Vantrel.Core.DebugServer;

/// <summary>Route for simulating a gamepad, even without a real one.</summary>
public static class GamepadSimHandler
{
    private const string Usage =
        """
        Usage: /gamepad_state?buttons=south,leftShoulder&lx=..&ly=..&rx=..&ry=..&lt=..&rt=..[&duration=0.1]
        Button names are those of the GamepadButton enum: south or a, east or b, west or x, north or y, dpadUp, start, leftStickPress, rightStickPress...
        Sticks are -1..1, triggers 0..1. State is held for duration seconds (default one frame), then neutral.
        """;

    /// <summary>
    /// The order matters, as HoldAsync reads the parsed values by index: 0 and 1, then 2 and 3 for
    /// the sticks, 4 and 5 for the triggers.
    /// </summary>
    private static readonly string[] Axes = ["lx", "ly", "rx", "ry", "lt", "rt"];

    public static void Handle(DebugRequest request)
    {
        string? names = request.Query["buttons"];
        // An axis counts as given even if its text is no number, so ?lx=abc passes this check and
        // plays with lx at 0.
        if (string.IsNullOrEmpty(names) && Array.TrueForAll(Axes, axis => request.Query[axis] is null))
        {
            DebugHttpHelper.SendText(request, Usage);
            return;
        }

        List<GamepadButton> buttons = [];
        foreach (string name in string.IsNullOrEmpty(names) ? [] : names.Split(','))
        {
            // One unknown name refuses the whole request before anything is played. That includes
            // the empty part after the comma in "south,".
            if (RequestValueParser.Enum<GamepadButton>(name.Trim()) is not { } button)
            {
                DebugHttpHelper.SendText(request, $"Unknown gamepad button '{name}'. Names are those of the GamepadButton enum, such as south, a, dpadUp or start.");
                return;
            }

            buttons.Add(button);
        }

        float[] axes = Array.ConvertAll(Axes, axis => ReadFloat(request.Query[axis]));
        // A missing, invalid or negative duration becomes 0, which the reply calls one frame, and
        // 60 becomes 10.
        float duration = Math.Clamp(ReadFloat(request.Query["duration"]), 0, KeyboardSimHandler.MaxHoldSeconds);
        SimulatedInput.Play(request, () => HoldAsync(buttons, axes, duration));
    }

    /// <summary>The number, or 0 if it is missing or invalid.</summary>
    public static float ReadFloat(string? text) => RequestValueParser.Float(text) ?? 0;

    private static async Task<string> HoldAsync(List<GamepadButton> buttons, float[] axes, float duration)
    {
        InputSimulator simulator = SimulatedInput.Hands;
        simulator.SetGamepad(buttons, new Vector2(axes[0], axes[1]), new Vector2(axes[2], axes[3]), axes[4], axes[5]);
        await SimulatedInput.Hold(duration);
        simulator.SetGamepad([], default, default, 0, 0);
        await SimulatedInput.NextFrame();
        return $"Gamepad state {(duration > 0 ? $"held {duration:F2}s" : "applied for one frame")}, back to neutral";
    }
}
