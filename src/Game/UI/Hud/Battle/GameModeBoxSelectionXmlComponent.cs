/*
 * Turns a drag over the touch area into a selection box and reports its two corners in screen
 * coordinates. A start event makes the area visible and open to input; a release by the dragging
 * pointer ends the selection and, if the box is large enough, also completes it. A box sent by the
 * mode takes the same drawing path, but without input. Both ways keep the fixed corner in
 * _startPos, which DrawTo reads, so it must be set first.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Box selection of a commander's units. The mode passes the box to show, or requests that the next drag draws one.</summary>
public sealed class GameModeBoxSelectionXmlComponent : GameModeXmlComponent
{
    /// <summary>In units of the interface. A smaller drag is a tap, which cancels the selection.</summary>
    private const double MinBoxSize = 8;

    private Point _startPos;
    /// <summary>
    /// The pointer that draws the box, or null between drags. Other pointers are ignored meanwhile,
    /// so a second finger cannot pull the corner away.
    /// </summary>
    private IPointer? _pointer;

    public override void OnActivate()
    {
        view.SelectionTouchArea.PointerPressed += OnPressed;
        view.SelectionTouchArea.PointerMoved += OnMoved;
        view.SelectionTouchArea.PointerReleased += OnReleased;
        // A drag that loses its capture gets no release here; with the pointer still set,
        // OnPressed would refuse the next press.
        view.SelectionTouchArea.PointerCaptureLost += (_, _) => _pointer = null;
        view.SelectionTouchArea.ClosesOnBack(End, () => view.SelectionTouchArea.IsHitTestVisible);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<GameModeStartBoxSelectionEvent>(OnStart);
        Listen<GameModeSelectionBoxEvent>(OnBox);
    }

    private void OnStart(GameModeStartBoxSelectionEvent start)
    {
        view.SelectionTouchArea.IsVisible = view.SelectionTouchArea.IsHitTestVisible = true;
        view.SelectionBox.IsVisible = false;
    }

    private void OnBox(GameModeSelectionBoxEvent box)
    {
        view.SelectionTouchArea.IsHitTestVisible = false;
        view.SelectionTouchArea.IsVisible = box.Visible;
        _startPos = UiHost.Of(view.root)!.ToPanel(box.StartPoint);
        DrawTo(UiHost.Of(view.root)!.ToPanel(box.EndPoint));
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (_pointer is not null)
            return;

        _pointer = e.Pointer;
        // Also shrinks the box to zero, so that a tap without a move is not measured by the
        // previous drag's size.
        DrawTo(_startPos = e.GetPosition(null));
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (e.Pointer == _pointer)
            DrawTo(e.GetPosition(null));
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (e.Pointer != _pointer)
            return;

        // Comes before the size check because a tap must end the selection too. The box keeps its
        // size, which the check reads.
        End();
        // The longer side decides: 40 by 2 is a selection, 7 by 7 a tap.
        if (Math.Max(view.SelectionBox.Width, view.SelectionBox.Height) < MinBoxSize)
            return;

        VtrEventManager.DispatchEvent(new GameModeCompleteBoxSelectionEvent
        {
            StartPoint = new Vector3(UDocUIUtil.PanelToScreen(view.root, _startPos), 0),
            EndPoint = new Vector3(UDocUIUtil.PanelToScreen(view.root, e.GetPosition(null)), 0),
            Additive = BoxSelectionUtil.IsAdditiveHeld
        });
    }

    private void End()
    {
        _pointer = null;
        view.SelectionTouchArea.IsVisible = false;
        VtrEventManager.FastDispatchEvent<GameModeEndBoxSelectionEvent>();
    }

    private void DrawTo(Point corner)
    {
        // The screen avoids a notch, so its corner may differ from the display's.
        Point origin = view.root.TranslatePoint(default, UiHost.Of(view.root)!.Root) ?? default;
        // Normalize allows a drag in any direction: from (100, 80) to (60, 50) gives a box at (60,
        // 50) of 40 by 30.
        Rect box = new Rect(_startPos - origin, corner - origin).Normalize();
        Canvas.SetLeft(view.SelectionBox, box.X);
        Canvas.SetTop(view.SelectionBox, box.Y);
        (view.SelectionBox.Width, view.SelectionBox.Height, view.SelectionBox.IsVisible) = (box.Width, box.Height, true);
    }
}
