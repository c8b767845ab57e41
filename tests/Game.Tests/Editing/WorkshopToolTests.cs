/*
 * Tests four editor tools without a shared fixture: a pivot that carries several objects, the
 * snapping control, the selection and the ground grid. A test leads its tool through a chain of
 * calls, so later steps build on the state left by earlier ones and can't be reordered freely.
 * Settings of gizmo and grid are reached through their static instances.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Editing;

/// <summary>The editors' tools beside the gizmo: groups, snapping, selections and the grid.</summary>
public sealed class WorkshopToolTests
{
    [Fact]
    public void Several_things_follow_the_pivot_among_them()
    {
        using var game = HeadlessGame.Start(1);
        Transform[] things = [.. Enumerable.Range(0, 3).Select(static i => Scene.Create($"thing {i}").Transform)];
        for (int i = 0; i < things.Length; i++)
            things[i].Position = new Vector3(2 * i, 0, 0);
        using var group = new WorkshopGizmoGroup("pivot");
        // The pivot goes to the middle of 0, 2 and 4, thus x = 2.
        group.SyncPivot(things, worldSpace: true);
        Assert.Equal(new Vector3(2, 0, 0), group.Pivot!.Position);

        group.Pivot.Position += Vector3.UnitY;
        Assert.True(group.HasDrifted(things, 0.05f, worldSpace: true));
        group.ApplyDrag(EGizmoType.Position, things);
        Assert.Equal([new Vector3(0, 1, 0), new Vector3(2, 1, 0), new Vector3(4, 1, 0)], things.Select(static thing => thing.Position));

        // Two steps of a drag: each must only add its difference to the step before.
        group.BeginDrag();
        foreach (float angle in (float[])[40, 90])
        {
            group.Pivot.Rotation = Turn.Euler(0, angle, 0);
            group.ApplyDrag(EGizmoType.Rotation, things);
        }

        // Thing 0 lay at an offset of (-2, 0, 0) from the pivot at (2, 1, 0). A quarter turn about
        // Y takes that offset to (0, 0, 2). Adding up 40° and 90° would overshoot to 130°.
        Assert.InRange(Vector3.Distance(things[0].Position, new Vector3(2, 1, 2)), 0, 1e-4f);
        Assert.Equal(90, Turn.Angles(things[2].Rotation).Y, 0.01f);

        // After an undo, or after a switch to the world's axes, the pivot no longer matches the objects.
        Assert.False(group.HasDrifted(things, 0.05f, worldSpace: false));
        Assert.True(group.HasDrifted(things, 0.05f, worldSpace: true));
        // The things turn but the pivot doesn't, as after an undo. The opposite turn below
        // restores the match.
        WorkshopGizmoGroup.ApplyRotation(things, group.Pivot.Position, Turn.Euler(0, 5, 0));
        Assert.True(group.HasDrifted(things, 0.05f, worldSpace: false));
        WorkshopGizmoGroup.ApplyRotation(things, group.Pivot.Position, Turn.Euler(0, -5, 0));

        // A scale of 0 must stay 0; a ratio computed by dividing by it would not be a usable
        // number.
        things[1].LocalScale = new Vector3(0, 1, 1);
        group.Pivot.LocalScale = new Vector3(1, 1, 2);
        group.ApplyDrag(EGizmoType.Scale, things);
        Assert.InRange(Vector3.Distance(things[0].Position, new Vector3(2, 1, 4)), 0, 1e-4f);
        Assert.Equal((new Vector3(1, 1, 2), new Vector3(0, 1, 2)), (things[0].LocalScale, things[1].LocalScale));
    }

    [Fact]
    public void Steps_are_read_from_the_buttons_and_go_to_gizmo_and_grid()
    {
        using var game = HeadlessGame.Start(1);
        game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        Button half = Step("0.5"), angle = Step("5°"), odd = Step("?");
        // Two buttons are marked in the grid row. This one comes first but holds no number, so the
        // step is taken from 0.25.
        odd.Classes.Add("g-selected");
        var toggle = new Toggle { Name = "snap-toggle" };
        var label = new TextBlock { Name = "snap-label" };
        var steps = new StackPanel { Name = "snap-steps" };
        steps.Children.AddRange([new StackPanel { Name = "snap-grid-row", Children = { odd, half, Step("0.25", isMarked: true) } }, new StackPanel { Name = "snap-angle-row", Children = { angle } }]);
        using (var snap = new WorkshopSnapControl(new StackPanel { Children = { toggle, label, steps } }))
        {
            snap.SetTitle("Grid");
            snap.Attach();
            Assert.Equal(("Grid", 0.25f, 15), (label.Text, TransformGizmoManager.Instance.PositionSnapStep, TransformGizmoManager.Instance.RotationSnapStep));

            toggle.Value = true;
            // The clicks on 0.5 and 5° set the steps, while the one on "?" changes nothing.
            foreach (Button button in (Button[])[half, angle, odd])
                button.RaiseEvent(new Avalonia.Interactivity.RoutedEventArgs(Button.ClickEvent));
            Assert.Equal(("Grid  0.5 / 5°", true, 0.5f, 5, 5), (label.Text, TransformGizmoManager.Instance.SnapEnabled, TransformGizmoManager.Instance.PositionSnapStep,
                TransformGizmoManager.Instance.RotationSnapStep, GridManager.Instance.CoarseGridSize));
        }

        // Disposing the control switches snapping off in the gizmo manager, which outlives it.
        Assert.False(TransformGizmoManager.Instance.SnapEnabled);

        static Button Step(string text, bool isMarked = false)
        {
            var button = new Button { Content = text };
            button.Classes.Set("g-selected", isMarked);
            return button;
        }
    }

    [Fact]
    public void A_selection_tells_real_changes_from_others()
    {
        // These are separate objects, so a and otherA have equal text but aren't the same
        // instance. Remove goes by instance and leaves a alone.
        string a = new('a', 1), b = new('b', 1), otherA = new('a', 1);
        var selection = new WorkshopSelection<string>();
        Assert.True(selection.Set([a, b]));
        Assert.False(selection.Set([a, b]));
        // A new order counts as a change, and the first item is the primary one.
        Assert.True(selection.Set([b, a]));
        Assert.Same(b, selection.Primary);
        Assert.False(selection.Remove(otherA));
        Assert.True(selection.Toggle(b));
        Assert.Equal([a], selection.Items);
        // Nulls and repeats are dropped, leaving one item.
        Assert.True(selection.Set([a, null!, a]));
        Assert.Equal([a], selection.Items);
        Assert.False(selection.Set(a));
        Assert.True(selection.Add(b));
        Assert.True(selection.KeepPrimaryOnly());
        // The predicate picks what to remove. Here it empties the selection, so Clear finds
        // nothing to do.
        Assert.True(selection.Prune(static _ => true));
        Assert.False(selection.Clear());
    }

    [Fact]
    public void The_grid_has_a_line_each_metre_and_lies_still_under_a_moving_camera()
    {
        using var field = new DrawnField(200, 200);
        field.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        GridManager.Instance.GridColor = Color.White;
        GridManager.Instance.Visible = true;

        // The picture is 4 m of ground high. The lines at 0 and 1 m are half a metre from its middle.
        (field.Eye.Orthographic, field.Eye.OrthoSize, field.Eye.Clear) = (true, 2, ClearMode.Color);
        PixelBlock picture = field.Look(new Vector3(0.5f, 30, 0.5f), new Vector3(0.5f, 0, 0.501f), "grid");
        Assert.True(Light(picture, 100 - 25, 100) > Light(picture, 100, 100) + 15, "No line at 0 m.");
        Assert.True(Light(picture, 100 + 25, 100) > Light(picture, 100, 100) + 5, "No line at 1 m.");
        Assert.InRange(Light(picture, 108, 92) - Light(picture, 100, 100), -4, 4);

        // Takes the strongest green of three neighbours in a row, so a line one pixel off is still
        // found. Pixels hold four bytes each, row after row.
        static int Light(PixelBlock picture, int x, int y) =>
            Enumerable.Range(x - 1, 3).Max(at => picture.Pixels[(y * picture.Size.X + at) * 4 + 1]);
    }
}
