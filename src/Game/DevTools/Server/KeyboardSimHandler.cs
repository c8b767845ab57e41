/*
 * Simulates key presses and typed text. HandlePress checks the complete list of names before it
 * gives PressAsync to SimulatedInput.Play, so a wrong name leaves all keys untouched. PressAsync
 * then presses, waits and releases over several frames, while HandleText passes its characters on
 * and replies within the same call.
 */
namespace Vantrel.Core.DebugServer;

/// <summary>Routes for simulating the keyboard.</summary>
public static class KeyboardSimHandler
{
    /// <summary>
    /// In seconds. GamepadSimHandler limits its duration by this value, too.
    /// </summary>
    internal const float MaxHoldSeconds = 10;

    private const string Usage =
        """
        Usage: /key_press?key=w  or  ?key=leftCtrl,c  [&duration=0.1]
        Key names are those of the Key enum (w, space, enter, leftShift, f1, digit1...).
        All listed keys are pressed together, held for duration seconds (default one frame), then released.
        """;

    public static void HandlePress(DebugRequest request)
    {
        string? names = request.Query["key"];
        if (string.IsNullOrEmpty(names))
        {
            DebugHttpHelper.SendText(request, Usage);
            return;
        }

        List<Key> keys = [];
        foreach (string name in names.Split(','))
        {
            // Key.None is a defined name that the parser accepts, so it needs its own check. An
            // empty part, as in "w,", is refused as unknown.
            if (RequestValueParser.Enum<Key>(name.Trim()) is not { } key || key == Key.None)
            {
                DebugHttpHelper.SendText(request, $"Unknown key '{name}'. Names are those of the Key enum, such as w, space, leftCtrl, digit1 or f5.");
                return;
            }

            keys.Add(key);
        }

        // Without a valid duration this is 0, so the reply names no time. A value of 25 becomes
        // 10.
        float duration = Math.Clamp(RequestValueParser.Float(request.Query["duration"]) ?? 0, 0, MaxHoldSeconds);
        SimulatedInput.Play(request, () => PressAsync(keys, duration));
    }

    public static void HandleText(DebugRequest request)
    {
        string? text = request.Query["text"];
        if (string.IsNullOrEmpty(text))
        {
            DebugHttpHelper.SendText(request, "Usage: /key_text?text=... — types text into the focused input field");
            return;
        }

        // A character may consist of two UTF-16 units, which must not be separated.
        foreach (System.Text.Rune character in text.EnumerateRunes())
            SimulatedInput.Hands.Type(character.ToString());
        DebugHttpHelper.SendText(request, $"Typed {text.Length} character(s)");
    }

    /// <summary>
    /// The list goes to SetKeys in one call, so leftCtrl and c are down together, and the empty
    /// list releases them. The text is returned one frame after the release.
    /// </summary>
    private static async Task<string> PressAsync(List<Key> keys, float duration)
    {
        SimulatedInput.Hands.SetKeys(keys);
        await SimulatedInput.Hold(duration);
        SimulatedInput.Hands.SetKeys([]);
        await SimulatedInput.NextFrame();
        return $"Pressed {string.Join('+', keys)}{(duration > 0 ? $" for {duration:F2}s" : "")}";
    }
}
