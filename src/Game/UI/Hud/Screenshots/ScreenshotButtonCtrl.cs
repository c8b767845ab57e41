/*
 * Lets the player drag a button around the screen, or click it to toggle the screenshot mode.
 * UIDragHelper reports movement to Place and the release to HandleDragEnded, which tells a click
 * from a drag, picks the nearest edge and remembers the place. After a change of size, OnResized
 * works out the position again from the remembered fractions. ScreenshotModeManager sets the
 * active look through ButtonComponent.
 */
using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen with the screenshot button, the only one that stays visible while all other screens are hidden.</summary>
public sealed class ScreenshotButtonCtrl : UIGameComponent
{
    /// <summary>
    /// Valid only after OnActivate has added the component.
    /// </summary>
    public ScreenshotButtonComponent ButtonComponent => Entity.Get<ScreenshotButtonComponent>()!;

    public override string GetLoadPath() => "screenshotbutton_ui.udoc";
    public override int GetUIOrder() => 100;
    public override Type GetViewType() => typeof(ScreenshotButton_ViewBinding);
    public override bool IsRecycle() => true;

    public override void OnActivate() => AddChild<ScreenshotButtonComponent>();
}

public sealed class ScreenshotButton_ViewBinding : UdocUIViewResource
{
    public Border ScreenshotBtn = null!;
}

/// <summary>Button that hides or shows all screens. After a drag, it snaps to the nearest edge.</summary>
public sealed class ScreenshotButtonComponent : UIChildComponent<ScreenshotButtonCtrl, ScreenshotButton_ViewBinding>
{
    private const double EdgeMargin = 15, DefaultTop = 315;
    private const string ActiveClass = "ss-btn--active", SnappingClass = "ss-btn--snapping";

    /// <summary>
    /// Exists only between AddListeners and RemoveListeners. Place needs it for clamping, so it
    /// can't run outside that time.
    /// </summary>
    private UIDragHelper? _drag;

    /// <summary>Saved position as fractions of the screen, so that the button stays at its edge when the window is resized.</summary>
    private (double Left, double Top)? _savedPosition;

    private Border Button => view.ScreenshotBtn;
    private Control Screen => (Control)Button.Parent!;

    public void SetActiveState(bool isActive) => Button.Classes.Set(ActiveClass, isActive);

    public override void AddListeners()
    {
        base.AddListeners();
        _drag = new UIDragHelper(Button, Button, Screen, UIDragHelper.DragAxis.Both)
        {
            EdgeMargin = EdgeMargin,
            OnDragged = (left, top) => Place(left, top, isSnapping: false),
            OnDragEnded = HandleDragEnded
        };
        _drag.Register();
        // Takes the subscription and its removal as a pair, so RemoveListeners needs no line of
        // its own for it.
        Listen(() => Screen.SizeChanged += OnResized, () => Screen.SizeChanged -= OnResized);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _drag!.Unregister();
        _drag = null;
    }

    private void OnResized(object? sender, SizeChangedEventArgs e)
    {
        (double left, double top) = _savedPosition is { } saved ? (saved.Left * e.NewSize.Width, saved.Top * e.NewSize.Height) : (e.NewSize.Width, DefaultTop);
        // Without a saved position, the left value is the full width, which clamping pulls back to
        // the right edge.
        Place(left, top, isSnapping: false);
    }

    private void HandleDragEnded(bool wasDragged)
    {
        // A press without movement counts as a click and leaves the position alone.
        if (!wasDragged)
        {
            ScreenshotModeManager.Instance.ToggleScreenshotMode();
            return;
        }

        // Each edge is listed with its distance from the button's centre and the position to go
        // to. On a screen of 1000 by 600 with the centre at (900, 300), the distances are 900,
        // 100, 300 and 300, so the button goes right.
        Rect bounds = Button.Bounds;
        Size screenSize = Screen.Bounds.Size;
        (double Distance, double Left, double Top)[] edges =
        [
            (bounds.Center.X, 0, bounds.Y), (screenSize.Width - bounds.Center.X, screenSize.Width, bounds.Y),
            (bounds.Center.Y, bounds.X, 0), (screenSize.Height - bounds.Center.Y, bounds.X, screenSize.Height)
        ];
        (_, double left, double top) = edges.MinBy(static edge => edge.Distance);
        // Saved before clamping, so the right edge is exactly 1 and remains the edge at any width.
        // A top of 300 on a height of 600 is saved as 0.5 and becomes 450 on a height of 900.
        _savedPosition = (left / screenSize.Width, top / screenSize.Height);
        Place(left, top, isSnapping: true);
    }

    private void Place(double left, double top, bool isSnapping)
    {
        (left, top) = _drag!.ClampPosition(left, top);
        // Set before the margin, so the style for snapping already applies when the button moves;
        // a drag or resize turns it off.
        Button.Classes.Set(SnappingClass, isSnapping);
        Button.Margin = new Thickness(left, top, 0, 0);
    }
}
