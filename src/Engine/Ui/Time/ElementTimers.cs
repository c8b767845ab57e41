/*
 * Holds the timers of one element and passes them the time of each frame. A UiTimer adds itself on
 * restart and removes itself when paused or finished, while UiClock calls Pass. The clock is set
 * only while the element is attached, so off screen the timers keep their remaining time.
 */
using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>The running timers of one element. They advance only while the element is on a screen.</summary>
internal sealed class ElementTimers
{
    private static readonly AttachedProperty<ElementTimers?> OfProperty = AvaloniaProperty.RegisterAttached<ElementTimers, Control, ElementTimers?>("Of");

    private readonly List<UiTimer> _timers = [];
    private readonly List<UiTimer> _due = [];
    private UiClock? _clock;

    private ElementTimers(Control element)
    {
        element.AttachedToVisualTree += (_, _) => Start(element);
        element.DetachedFromVisualTree += (_, _) => Stop();
        // An element that is already on a screen gets no attach event now, so try at once.
        Start(element);
    }

    public static ElementTimers Of(Control element)
    {
        ElementTimers? timers = element.GetValue(OfProperty);
        if (timers is null)
        {
            timers = new ElementTimers(element);
            element.SetValue(OfProperty, timers);
        }

        return timers;
    }

    public void Add(UiTimer timer)
    {
        // Restarting a running timer comes here again; a second entry would count each frame
        // twice.
        if (!_timers.Contains(timer))
            _timers.Add(timer);
    }

    public void Remove(UiTimer timer) => _timers.Remove(timer);

    public void Pass(float milliseconds)
    {
        if (_timers.Count == 0)
            return;

        // Work on a copy, because timers start and stop others.
        _due.Clear();
        _due.AddRange(_timers);
        foreach (UiTimer timer in _due)
        {
            // An earlier action in this round may have paused this timer or closed the screen.
            if (_clock is not null && _timers.Contains(timer))
                timer.Pass(milliseconds);
        }
    }

    private void Start(Control element)
    {
        if (_clock is null && UiHost.Of(element) is { } ui)
        {
            _clock = ui.Clock;
            _clock.Add(this);
        }
    }

    private void Stop()
    {
        _clock?.Remove(this);
        _clock = null;
    }
}
