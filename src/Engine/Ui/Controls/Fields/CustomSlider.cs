using Avalonia.Interactivity;

namespace Vantrel.Engine;

/// <summary>A slider that also reports when the player grabs and releases it, each time with its value.</summary>
public sealed class CustomSlider : SliderField
{
    // Listen to handled events too: thumb and track mark those of the pointer as handled.
    public CustomSlider()
    {
        AddHandler(PointerPressedEvent, (_, _) => Hold(true), RoutingStrategies.Bubble, handledEventsToo: true);
        AddHandler(PointerReleasedEvent, (_, _) => Hold(false), RoutingStrategies.Bubble, handledEventsToo: true);
        AddHandler(Avalonia.Controls.Primitives.Thumb.DragCompletedEvent, (_, _) => Hold(false), RoutingStrategies.Bubble, handledEventsToo: true);
    }

    public event Action<float>? onPointerDown, onPointerUp;

    public bool IsHeld { get; private set; }

    private void Hold(bool isHeld)
    {
        if (isHeld == IsHeld)
            return;

        IsHeld = isHeld;
        (isHeld ? onPointerDown : onPointerUp)?.Invoke((float)Value);
    }
}
