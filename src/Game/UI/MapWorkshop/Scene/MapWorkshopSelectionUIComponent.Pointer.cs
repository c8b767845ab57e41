using Avalonia;
using Avalonia.Input;

namespace Vantrel.Core.MapWorkshop;

// Selection by mouse click. Taps are handled by another component.
public sealed partial class MapWorkshopSelectionUIComponent
{
    /// <summary>In milliseconds and units of the interface. Longer presses or movements are no clicks.</summary>
    private const ulong ClickTimeThreshold = 250;
    private const double ClickDistThreshold = 10;

    private readonly MapItemPicker _picker = new();
    private Press? _pressed;

    /// <summary>Selects the item at a position, in pixels from the lower left.</summary>
    /// <param name="shift">Toggles the item in the selection instead.</param>
    public void TrySelectAtScreenPoint(float x, float y, bool shift)
    {
        var pixel = new Vector2(x, y);
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        if (_picker.Pick(camera.ScreenRay(pixel), pixel) is not { } item)
            ClearSelection();
        else if (shift)
            ToggleSelect(item);
        else
            Select(item);
    }

    private void AttachPointer()
    {
        view.SceneView.PointerPressed += OnPressed;
        view.SceneView.PointerReleased += OnReleased;
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (!IsMobileMode && e.Properties.PointerUpdateKind == PointerUpdateKind.LeftButtonPressed)
            _pressed = new Press(e.GetPosition(RootUI.UIDocument.Root), e.Timestamp, e.KeyModifiers.HasFlag(Avalonia.Input.KeyModifiers.Shift));
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (_pressed is not { } press || e.InitialPressMouseButton != Avalonia.Input.MouseButton.Left)
            return;

        _pressed = null;
        Point end = e.GetPosition(RootUI.UIDocument.Root);
        if (e.Timestamp - press.Time >= ClickTimeThreshold || Point.Distance(press.Place, end) >= ClickDistThreshold)
            return;

        Vector2 pixel = UDocUIUtil.PanelToScreen(RootUI.UIDocument.Root, end);
        TrySelectAtScreenPoint(pixel.X, pixel.Y, press.IsShiftHeld);
    }

    /// <param name="Time">Timestamp of the input event in milliseconds, as frames may take longer than a click.</param>
    private sealed record Press(Point Place, ulong Time, bool IsShiftHeld);
}
