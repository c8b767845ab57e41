using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Timers of elements: <c>note.After(2000, Hide)</c>. They run on real time, so that the pause menu fades while the battle
/// stands still, and only while their element is on a screen. Whatever waits for the battle's own time uses <see cref="Frame.Delay"/>.
/// </summary>
public static class UiSchedule
{
    /// <summary>Runs once, after so many milliseconds; 0 means in the next frame.</summary>
    public static UiTimer After(this Control element, float milliseconds, Action action) => Add(element, milliseconds, null, action);

    /// <summary>Runs again and again, for the first time after one interval.</summary>
    public static UiTimer Every(this Control element, float milliseconds, Action action) => Add(element, milliseconds, milliseconds, action);

    private static UiTimer Add(Control element, float delay, float? interval, Action action)
    {
        var timer = new UiTimer(ElementTimers.Of(element), interval, action);
        timer.Restart(delay);
        return timer;
    }
}
