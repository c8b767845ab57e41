/*
 * Checks how the map answers to mouse, keys and fingers, by reading the selection, the handles and
 * the list of executed commands. The constructor opens the workshop and sets a fixed view, so that
 * PixelOf can turn a place on the map into the pixel for a click, tap or drag. Click and Tap queue
 * raw events with time stamps of their own, which makes the length of a press independent of how
 * long the game runs. After input, the game has to run for a moment before a result is read.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.MapWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>Selecting, moving and placing items on the map, with mouse, keys and fingers.</summary>
public sealed class MapSelectionTests : MapScreenTests
{
    private readonly MapDIYGameMode _mode;

    /// <summary>
    /// xUnit creates a new instance for each test, so every test starts with an empty map and the
    /// same low view towards the origin.
    /// </summary>
    public MapSelectionTests()
    {
        _mode = Home.Open();
        FreeCamera camera = _mode.FreeCamSystem!.CameraController!;
        camera.MoveTo(Vector3.Zero);
        camera.SetOrbit(0, 5);
        camera.SetDistance(30);
        // The camera must have come to rest before a test calculates pixels from it.
        Game.Run(1);
    }

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    [Fact]
    public void Clicks_at_one_place_go_through_what_stands_there()
    {
        DIYMapItemComponent near = Home.Place("Barn"), far = Home.Place("Barn", new Vector3(0, 0, 20)), beside = Home.Place("Crate", new Vector3(6, 0, -8));
        // Seen from the low camera, both barns lie under this pixel, one behind the other.
        Vector2 barns = PixelOf(near.Transform.Position + new Vector3(-1.5f, 2, 0));
        // The third click returns to the near barn, because the round starts again after the last
        // item.
        foreach (DIYMapItemComponent expected in (DIYMapItemComponent[])[near, far, near])
        {
            Click(barns);
            Assert.Equal([expected], Selection.SelectedItems);
        }

        // With Shift held, the first click adds the item to the selection and the second takes it
        // out again.
        Click(PixelOf(beside.Transform.Position + Vector3.UnitY / 2), isShiftHeld: true);
        Assert.Equal([near, beside], Selection.SelectedItems);
        Click(PixelOf(beside.Transform.Position + Vector3.UnitY / 2), isShiftHeld: true);
        Assert.Equal([near], Selection.SelectedItems);

        // A long click and a drag select nothing.
        Click(PixelOf(beside.Transform.Position), seconds: 0.3f);
        Game.Drag(PixelOf(beside.Transform.Position), PixelOf(beside.Transform.Position) + new Vector2(40, 0));
        Assert.Equal([near], Selection.SelectedItems);
        // Beside the handle of the hierarchy panel, no item lies under the pointer, so a click
        // here clears the selection.
        Vector2 sky = Game.MiddleOf(View.HierarchyDragHandle) + new Vector2(40, 0);
        Click(sky);
        Assert.Empty(Selection.SelectedItems);
        Assert.Equal((EGizmoType.None, null), (Gizmo.Mode, Gizmo.Target));
        Assert.False(Game.IsSeen(View.DeleteButton));

        // After the selection is cleared, a click starts with the nearest item again.
        Click(barns);
        // Without this click, the next one would go on to the far barn.
        Click(sky);
        Click(barns);
        Assert.Equal([near], Selection.SelectedItems);
    }

    [Fact]
    public void A_drag_moves_all_that_is_chosen_and_is_one_step()
    {
        // The positions are uneven on purpose for the snapping below: the middle starts at X =
        // (-1.1 + 2) / 2 = 0.45.
        DIYMapItemComponent first = Home.Place("Crate", new Vector3(-1.1f, 0, 0)), second = Home.Place("Crate", new Vector3(2, 0, 0.7f));
        Selection.SetSelection([first, second]);
        int steps = _mode.GetCommands().ExecutedCommands.Count;
        Vector3 apart = second.Transform.Position - first.Transform.Position;
        Game.Click(View.CoordToggleButton);
        Game.Click(View.SnapBar.Part<Toggle>("snap-toggle"));
        Game.Click(View.GizmoMoveButton);

        // The handles must have reached the selection before their position is read.
        Game.Run(0.1f);
        // Two units from the centre along X, a place on the arrow that moves the items along this
        // axis.
        Vector2 arrow = PixelOf(Gizmo.Target!.Position + Vector3.UnitX * 2);
        Game.Run(0.1f);
        Game.Drag(arrow, arrow + new Vector2(120, 0));
        Game.Run(0.1f);

        // The handles stand in the middle between the items, and it is this middle that snaps. The
        // items keep their distance and may stand between the steps themselves.
        Vector3 middle = (first.Transform.Position + second.Transform.Position) / 2;
        Assert.True(middle.X > 1, $"It has only come to {middle}");
        Assert.Equal(TransformGizmoManager.Snap(middle.X, Gizmo.PositionSnapStep), middle.X, 0.001f);
        Assert.True(Vector3.Distance(apart, second.Transform.Position - first.Transform.Position) < 0.001f);
        Assert.Equal(steps + 1, _mode.GetCommands().ExecutedCommands.Count);
        Game.Hold(Key.LeftCtrl);
        Game.Press(Key.Z);
        Game.LetGo(Key.LeftCtrl);
        // Undo must bring back the exact old position, not the nearest snapped one.
        Assert.Equal(-1.1f, first.Transform.Position.X, 0.001f);
        Assert.True(View.RedoButton.IsEnabled);

        // Switching to another kind of handles cancels the drag.
        InputDevices devices = Game.Host.Service<InputDevices>();
        // The events are queued one by one because Game.Drag would also release the button, and
        // the key has to be pressed during the drag.
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = arrow });
        Game.Run(0.1f);
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = arrow });
        Game.Run(0.1f);
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = arrow + new Vector2(120, 0) });
        Game.Run(0.1f);
        // Proves that the drag was under way, so that the return to -1.1 below means something.
        Assert.True(first.Transform.Position.X > 0);
        Game.Press(Key.Digit2);
        Assert.Equal(-1.1f, first.Transform.Position.X, 0.001f);
        // The late release must not complete the cancelled drag.
        devices.Queue(new InputEvent(InputEventKind.MouseUp) { Position = arrow + new Vector2(120, 0) });
        Game.Run(0.1f);
        // The first drag has been undone and the second cancelled, so the count is back at its
        // starting value.
        Assert.Equal(steps, _mode.GetCommands().ExecutedCommands.Count);
    }

    [Fact]
    public void Keys_work_on_what_is_chosen_but_not_while_typing_or_behind_a_question()
    {
        DIYMapItemComponent barrel = Home.Place("Barrel");
        Selection.Select(barrel);
        foreach ((Key key, EGizmoType mode) in ((Key, EGizmoType)[])[(Key.Digit2, EGizmoType.Rotation), (Key.Digit3, EGizmoType.Scale), (Key.Digit4, EGizmoType.None), (Key.Digit1, EGizmoType.Position)])
        {
            Game.Press(key);
            Assert.Equal(mode, Gizmo.Mode);
        }

        Game.Press(Key.D);
        Game.Hold(Key.LeftCtrl);
        // Read between the two presses of D, so that the comparison shows whether D moves the view
        // while Ctrl is held.
        Vector3 view = _mode.FreeCamSystem!.CameraController!.target!.Position;
        Game.Press(Key.D);
        Game.LetGo(Key.LeftCtrl);
        Assert.Equal(view, _mode.FreeCamSystem.CameraController.target.Position);
        // The copy is not there at once, so the test waits for it. It then replaces the original
        // in the selection.
        Game.RunUntil(() => _mode.RegisteredItems.Count == 2, atMostSeconds: 10);
        Game.Run(0.2f);
        DIYMapItemComponent copy = Assert.Single(Selection.SelectedItems);
        Assert.NotSame(barrel, copy);

        Game.Click(View.FileButton);
        Game.Click(View.FileSaveButton);
        Game.Click(View.SaveNameField);
        // The name field has the focus, so Delete belongs to the text and must not remove the
        // copy.
        Game.Press(Key.Delete);
        Game.Click(View.SaveCancelButton);
        Assert.Equal([copy], Selection.SelectedItems);
        GameDialog.ShowConfirm("Overwrite?", null, hasCancel: true);
        Game.Run(0.2f);
        Game.Press(Key.Delete);
        GameDialog.Hide();
        Assert.Equal([copy], Selection.SelectedItems);
        // With another screen in front, neither key may reach the map: Delete would remove the
        // copy and Escape would clear the selection.
        UIManager.Instance.ShowGameComponentUI<BanPickUICtrl>(UIEnum.BANPICK_UI, static screen => screen.InitBanPickInfo([], vehicleList: null));
        Game.RunUntil(static () => UIManager.Instance.IsUIShown(UIEnum.BANPICK_UI), atMostSeconds: 5);
        Game.Press(Key.Delete);
        Game.Press(Key.Escape);
        Assert.Equal([copy], Selection.SelectedItems);

        using ColorPickerElement colours = ColorPickerElement.Create((Panel)View.root);
        colours.Show(Color.White, static _ => { });
        Game.Run(0.1f);
        // The drag and the click after it begin at the same pixel, but only the click may close
        // the picker.
        Game.Drag(new Vector2(300, 300), new Vector2(400, 300));
        Assert.True(colours.IsVisible);
        Game.Click(new Vector2(300, 300));
        Assert.False(colours.IsVisible);
        colours.Show(Color.White, static _ => { });
        Game.Run(0.1f);
        // While the picker is open, Delete must do nothing and Escape must close the picker
        // without clearing the selection.
        Game.Press(Key.Delete);
        Game.Press(Key.Escape);
        Assert.False(colours.IsVisible);
        Assert.Equal([copy], Selection.SelectedItems);
        // Nothing is in front any more, so the same key now works. The earlier presses were
        // therefore held back by what was open.
        Game.Press(Key.Delete);
        Assert.Equal([barrel], _mode.RegisteredItems);

        Selection.Select(barrel);
        Game.Press(Key.Escape);
        Assert.Empty(Selection.SelectedItems);
    }

    [Fact]
    public void The_sign_of_a_far_start_answers_like_its_box_and_the_next_click_goes_on_behind_it()
    {
        DIYMapItemComponent ground = Home.Place("Meadow"), start = Home.Place("RedStart", new Vector3(30, 2, 90));
        Game.Run(0.2f);
        // Aims 16 pixels to the left of and above the start's own pixel, near the edge of its
        // sign. The ground lies behind it and is next in the round.
        Vector2 rim = PixelOf(start.Transform.Position) + new Vector2(-16, -16);
        foreach (DIYMapItemComponent expected in (DIYMapItemComponent[])[start, ground, start])
        {
            Click(rim);
            Assert.Equal([expected], Selection.SelectedItems);
            Game.Press(Key.Digit4);   // the handles lie above the sign
        }
    }

    /// <summary>
    /// A folder can be lit up in the hierarchy while an item is still selected on the map. Delete
    /// must then spare the item, until a click on the map gives the keys back to it.
    /// </summary>
    [Fact]
    public void Keys_leave_alone_what_is_chosen_on_the_map_while_a_folder_is_lit_up()
    {
        Assert.True(Game.IsSeen(View.HierarchyEmptyLabel));
        DIYMapItemComponent barrel = Home.Place("Barrel");
        Selection.Select(barrel);
        Game.Run(0.1f);
        Assert.False(Game.IsSeen(View.HierarchyEmptyLabel));
        Game.Click(View.HierNewFolderButton);
        Game.Run(0.2f);
        Game.Click(View.Hierarchy.GetVisualDescendants().OfType<TextBlock>().First(static name => name.Text == LocalizationManager.Get("MW_NewFolder")));
        Game.Press(Key.Delete);
        Assert.Equal([barrel], _mode.RegisteredItems);
        Click(PixelOf(barrel.Transform.Position + Vector3.UnitY / 2));
        Game.Press(Key.Delete);
        Assert.Empty(_mode.RegisteredItems);
    }

    [Fact]
    public void Taps_choose_and_place()
    {
        DIYMapItemComponent near = Home.Place("Barn"), far = Home.Place("Barn", new Vector3(0, 0, 20));
        Game.Click(View.MobileModeToggle);
        Game.Run(0.2f);
        Vector2 barns = PixelOf(near.Transform.Position + new Vector3(-1.5f, 2, 0));
        foreach (DIYMapItemComponent expected in (DIYMapItemComponent[])[near, far, near])
        {
            Tap(barns);
            Assert.Equal([expected], Selection.SelectedItems);
            Assert.Equal(expected.GetDisplayName(), View.SelectionLabel.Text);
        }

        // Stands in for choosing a card in the catalogue; the next tap then places the item
        // instead of selecting one.
        PlayerHands.Part<MapWorkshopTouchInteractionUIComponent>().SetPendingPlacement(DIYMapDataManager.Instance.GetData(MapHome.Item("Crate")));
        var place = new Vector3(6, 0, -4);
        Tap(PixelOf(place));
        Game.RunUntil(() => _mode.RegisteredItems.Count == 3, atMostSeconds: 10);
        Game.Run(0.2f);
        // No ground has been placed, so the crate must stand at height zero under the tapped
        // pixel. The tolerance allows for the way from place to pixel and back.
        Assert.True(Vector3.Distance(place, Assert.Single(Selection.SelectedItems).Transform.Position) < 0.1f);
        Assert.False(Game.IsSeen(View.SelectionLabel));

        // A card places one item only; the next tap selects again.
        Tap(barns);
        // The taps before ended on the near barn, and placing an item has not restarted the round,
        // so it is the far one's turn.
        Assert.Equal([far], Selection.SelectedItems);
        Assert.Equal(3, _mode.RegisteredItems.Count);
    }

    [Fact]
    public void The_catalogue_stays_where_the_player_has_put_it()
    {
        Game.Click(View.BottomDockLayoutButton);
        Assert.True(Game.IsSeen(View.Project));
        // In the right dock, the catalogue and the inspector share one place, so only one of them
        // shows at a time.
        Assert.False(Game.IsSeen(View.Inspector) || Game.IsSeen(View.BottomDock));
        Game.Click(View.RightInspectorTabButton);
        Assert.True(Game.IsSeen(View.Inspector));

        // Far wider than the window. When the workshop opens again, both widths must be limited to
        // 40 percent of it.
        StorageAPI.SetNumberValue("MAP_DIY", "RIGHT_DOCK_WIDTH", 5000);
        StorageAPI.SetNumberValue("MAP_DIY", "HIERARCHY_WIDTH", 5000);
        Home.Leave();
        Home.Enter();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.MAP_WORKSHOP_UI), atMostSeconds: 10);
        Game.Run(0.2f);
        Assert.True(Game.IsSeen(View.Inspector) && Game.IsSeen(View.RightProjectTabButton));
        Assert.All([View.RightDock, View.Hierarchy], dock => Assert.Equal(0.4 * View.root.Bounds.Width, dock.Bounds.Width, 1));
        Game.Click(View.RightProjectTabButton);
        Game.Click(View.RightDockLayoutButton);
        Assert.True(Game.IsSeen(View.Inspector) && Game.IsSeen(View.Project) && Game.IsSeen(View.BottomDock));
    }

    /// <summary>
    /// Holds only for the camera's present position, so it must be calculated again after the view
    /// has moved.
    /// </summary>
    private static Vector2 PixelOf(Vector3 place) => CamManager.Instance.GetGameCamera()!.WorldToScreen(place).AsVector2();

    /// <summary>
    /// The length of the click comes from the time stamps, 1 and 1 + seconds, not from the half
    /// second that the game runs in between. With 0.3 it counts as a long click, with the default
    /// 0.1 as a short one.
    /// </summary>
    private void Click(Vector2 at, bool isShiftHeld = false, float seconds = 0.1f)
    {
        InputDevices devices = Game.Host.Service<InputDevices>();
        KeyModifiers keys = isShiftHeld ? KeyModifiers.Shift : KeyModifiers.None;
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = at, Time = 1 });
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = at, Time = 1, Modifiers = keys });
        Game.Run(0.5f);
        devices.Queue(new InputEvent(InputEventKind.MouseUp) { Position = at, Time = 1 + seconds, Modifiers = keys });
        Game.Run(0.1f);
    }

    /// <summary>
    /// One finger, down for 0.1 seconds by its time stamps, with no pointer movement before it.
    /// </summary>
    private void Tap(Vector2 at)
    {
        InputDevices devices = Game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.TouchDown) { Position = at, Device = 1, Time = 1 });
        Game.Run(0.5f);
        devices.Queue(new InputEvent(InputEventKind.TouchUp) { Position = at, Device = 1, Time = 1.1 });
        Game.Run(0.1f);
    }
}
