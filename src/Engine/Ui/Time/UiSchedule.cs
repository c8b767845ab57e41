using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Timers of elements: <c>note.After(2000, Hide)</c>. They run in real time, so that the pause menu fades while the battle is
/// paused, and only while their element is on a screen. For game time, use <see cref="Frame.Delay"/>.
/// </summary>
public static class UiSchedule
{
    /// <summary>Calls the action once, after some milliseconds; 0 means when the timers advance next.</summary>
    public static UiTimer After(this Control element, float milliseconds, Action action) => Add(element, milliseconds, null, action);

    /// <summary>Calls the action repeatedly, for the first time after one interval.</summary>
    public static UiTimer Every(this Control element, float milliseconds, Action action) => Add(element, milliseconds, milliseconds, action);

    private static UiTimer Add(Control element, float delay, float? interval, Action action)
    {
        var timer = new UiTimer(ElementTimers.Of(element), interval, action);
        timer.Restart(delay);
        return timer;
    }
}
