using Avalonia;
using Avalonia.Animation;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Plays short animations. They are visual only: code that must run after an animation uses <see cref="UiSchedule"/>.
/// </summary>
public static class UiAnimation
{
    private const string Prefix = "Motion";

    private static readonly AttachedProperty<CancellationTokenSource?> RunningProperty =
        AvaloniaProperty.RegisterAttached<Control, CancellationTokenSource?>("RunningMotion", typeof(UiAnimation));

    /// <summary>
    /// Plays the animation of this name once: "Flash" is the resource "MotionFlash". Replaces one that is still running.
    /// </summary>
    public static void Play(Control element, string name)
    {
        if (!element.TryFindResource(Prefix + name, out object? found) || found is not Animation motion)
        {
            EngineLog.Warning($"The theme has no motion '{name}'.");
            return;
        }

        Stop(element);
        var running = new CancellationTokenSource();
        element.SetValue(RunningProperty, running);
        motion.RunAsync(element, running.Token).Forget($"motion {name}");
    }

    public static void Stop(Control element)
    {
        element.GetValue(RunningProperty)?.Cancel();
        element.SetValue(RunningProperty, null);
    }
}
