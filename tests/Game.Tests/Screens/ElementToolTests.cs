/*
 * Tests two helpers for controls on a UiRig: UIPoolComponent, which hands out clones of a template
 * row, and UIDragHelper, which lets a panel be dragged by its handle. The pool test counts how
 * many children the list gains. The drag test sends pointer input and reads the panel's place
 * afterwards; the helper passes the new left and top to OnDragged, and the callback given here
 * moves the panel.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Toolkit;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

public sealed class ElementToolTests : IDisposable
{
    private readonly UiRig _ui = new();

    public void Dispose() => _ui.Dispose();

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 4)]
    public void Clones_are_used_again_and_leave_a_gap_only_where_they_keep_their_place(bool isReparent, int inPanel)
    {
        Control screen = _ui.Show(new UiMarkup("avares://Game.Tests/UiSample.axaml").Build());
        TemplateSlot prototype = screen.Part<TemplateSlot>("#obj_Row");
        var list = (Panel)prototype.Parent!;
        int others = list.Children.Count;

        using var pool = new UIPoolComponent(prototype, preload: 3, isReparent);
        // The three preloaded clones are not active yet. They stand in the list only if they keep
        // their place there.
        Assert.Equal((0, isReparent ? 0 : 3), (pool.GetActiveCount(), list.Children.Count - others));
        // One more than was preloaded, so the pool has to make a fourth clone.
        Control[] first = [pool.Get(), pool.Get(), pool.Get(), pool.Get()];
        Assert.All(first, clone => Assert.True(UIExtension.IsVisible(clone)));
        pool.Clear();
        Assert.All(first, clone => Assert.False(UIExtension.IsVisible(clone)));
        Assert.Contains(pool.Get(), first);
        // With reparenting, the list holds just the clone in use; without it, all four stay in the
        // list, three of them hidden.
        Assert.Equal((1, inPanel), (pool.GetActiveCount(), list.Children.Count - others));
    }

    [Fact]
    public void A_panel_follows_its_handle_and_stays_inside()
    {
        // The button covers the right 40 of the handle's 200 units, so the middle of the handle is
        // free to be gripped.
        var button = new Button { Width = 40, Height = 20, MinWidth = 0, MinHeight = 0, HorizontalAlignment = Avalonia.Layout.HorizontalAlignment.Right };
        var handle = new Panel { Height = 20, Background = Brushes.Gray, VerticalAlignment = Avalonia.Layout.VerticalAlignment.Top, Children = { button } };
        var map = new Panel { Width = 200, Height = 100, Children = { handle } };
        var room = new Canvas { Width = 800, Height = 600, Children = { map } };
        Canvas.SetLeft(map, 100);
        Canvas.SetTop(map, 100);
        _ui.Show(new Panel { Children = { room } });
        room.HorizontalAlignment = Avalonia.Layout.HorizontalAlignment.Left;
        room.VerticalAlignment = Avalonia.Layout.VerticalAlignment.Top;
        _ui.Frame();

        List<bool> ends = [];
        var drag = new UIDragHelper(handle, map, room, UIDragHelper.DragAxis.Both)
        {
            OnDragged = (left, top) =>
            {
                Canvas.SetLeft(map, left);
                Canvas.SetTop(map, top);
            },
            OnDragEnded = ends.Add
        };
        drag.Register();

        Vector2 grip = _ui.MiddleOf(handle);
        // Three units are too little for a drag: the panel stays, and OnDragEnded reports false.
        _ui.Drag(grip, grip + new Vector2(3, 0));
        Assert.Equal(new Point(100, 100), map.Bounds.Position);
        // Screen positions count upwards and Canvas.Top downwards, so -20 moves the panel from 100
        // to 120.
        _ui.Drag(grip, grip + new Vector2(50, -20));
        Assert.Equal(new Point(150, 120), map.Bounds.Position);
        grip = _ui.MiddleOf(handle);
        // The panel stops 30 units from the edges: 800 - 200 - 30 = 570 on the right, and 30 at
        // the top.
        _ui.Drag(grip, grip + new Vector2(900, 900));
        Assert.Equal(new Point(570, 30), map.Bounds.Position);
        Assert.Equal([false, true, true], ends);

        // A release that is cancelled by a switch to another window must not count as a click.
        _ui.Send(new InputEvent(InputEventKind.MouseDown) { Position = _ui.MiddleOf(handle) });
        _ui.Send(new InputEvent(InputEventKind.MouseUp) { Position = _ui.MiddleOf(handle), IsCancelled = true });
        Assert.Equal(3, ends.Count);

        // Buttons on the handle still work.
        int clicks = 0;
        button.Click += (_, _) => clicks++;
        _ui.Click(button);
        Assert.Equal((1, 3), (clicks, ends.Count));
        // NaN falls back to the lower limit of 30, and 9999 is cut to 600 - 100 - 30 = 470.
        Assert.Equal((30, 470), drag.ClampPosition(double.NaN, 9999));
    }
}
