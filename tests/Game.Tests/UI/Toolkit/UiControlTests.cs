/*
 * Tests single UI controls on a UiRig, without a running game. Each test shows a control, sends it
 * clicks, text or raw input events, and advances the screen by a counted number of frames before
 * it reads values, rows or reported changes. Many of them check both what happens and how often it
 * is reported, because code reacts to those events. The rig is new for each test and disposed
 * after it; the painting test makes a second rig that really draws.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.VisualTree;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiControlTests : IDisposable
{
    private const int Enter = 40, Escape = 41;

    private readonly UiRig _ui = new();

    public void Dispose() => _ui.Dispose();

    [Theory]
    [InlineData(1920, 1080)]
    [InlineData(2880, 1620)]
    [InlineData(1280, 1024)]
    public void A_mark_stands_where_the_game_says(int width, int height)
    {
        var mark = new Panel { Width = 44, Height = 20 };
        // The place is the same for all three sizes, of which two share the shape 16:9 and the
        // third is 5:4. Neither scale nor shape may move the middle of the mark by a whole unit.
        var place = new Vector2(300, 200);
        _ui.Display.SetSize(new Int2(width, height));
        CanvasMark.Place(mark, place);
        _ui.Show(new Panel { Children = { mark } });
        Assert.True(Vector2.Distance(place, _ui.MiddleOf(mark)) < 1);
    }

    [Fact]
    public void No_label_shows_a_text_that_would_take_seconds_to_lay_out()
    {
        ContentControl caption = _ui.Show(new ContentControl { Content = new string('x', 50_000) });
        TextBlock label = caption.GetVisualDescendants().OfType<TextBlock>().Single();
        // A text of 50,000 characters is cut to its first 10,000.
        Assert.Equal(10_000, label.Text!.Length);
        caption.Content = "short";
        // Cutting must not break the link between content and label, or the long text would stay.
        Assert.Equal("short", label.Text);
    }

    [Fact]
    public void Fields_report_the_player_and_code_but_not_quiet_changes()
    {
        var log = new List<object>();
        Toggle toggle = new() { Content = "Sound" };
        SliderField slider = new() { Maximum = 10, Width = 200 };
        Dropdown list = new() { Width = 200 };
        TextField text = new() { Width = 200 };
        toggle.Changed += v => log.Add(v);
        slider.Changed += v => log.Add(v);
        list.Changed += v => log.Add(v);
        text.Changed += v => log.Add(v);
        // The handlers are attached before the choices are set and the controls are shown, so the
        // check for an empty log covers this preparation as well as the quiet changes.
        list.SetChoices(["one", "two", "three"]);
        _ui.Show(new StackPanel { Children = { toggle, slider, list, text } });

        toggle.SetQuietly(true);
        slider.SetQuietly(5);
        list.SetQuietly(1);
        text.SetQuietly("a");
        Assert.Equal((true, 5, 1, "a"), (toggle.Value, slider.Value, list.Value, text.Value));
        Assert.Empty(log);

        _ui.Click(toggle);
        slider.Value = 7;
        _ui.Click(list);
        _ui.Click(list.ContainerFromIndex(2)!);
        _ui.Click(text);
        _ui.Type("b");
        // The toggle was quietly set to true, so the click gives false. The slider reports 7 from
        // code, the list the index 2, and the field its quiet "a" with the typed "b". Opening the
        // list adds no entry.
        Assert.Equal([false, 7f, 2, "ab"], log);
    }

    [Fact]
    public void A_list_whose_page_goes_while_it_is_pressed_stays_closed()
    {
        Dropdown list = _ui.Show(new Dropdown { Width = 200, ItemsSource = (string[])["one", "two"] });
        Vector2 at = _ui.MiddleOf(list);
        // Press and release are sent separately so that the list can disappear between them. The
        // position is measured beforehand, while the list is still laid out.
        _ui.Send(new InputEvent(InputEventKind.MouseDown) { Position = at });
        list.IsVisible = false;
        _ui.Send(new InputEvent(InputEventKind.MouseUp) { Position = at });
        list.IsVisible = true;
        _ui.Frame();
        Assert.False(list.IsDropDownOpen);
    }

    /// <summary>Combining characters, as from the Vietnamese keyboard of Windows. An existing password may contain them.</summary>
    [Theory]
    [InlineData('\0', "Nguy\u1EC5n A")]
    [InlineData('•', "Nguye\u0302\u0303n A")]
    public void A_mark_that_is_typed_by_itself_joins_its_letter(char hidden, string expected)
    {
        TextField text = new() { Width = 200, PasswordChar = hidden };
        _ui.Show(text);
        _ui.Click(text);
        _ui.Type("Nguyn A");
        // The caret stands after "Nguy". In plain text the three keys become one letter, giving 8
        // characters with the caret at 5. In a password they stay three characters, giving 10 with
        // the caret at 7. Both times "n A" remains behind the caret, hence the length minus 3.
        text.CaretIndex = 4;
        foreach (string key in new[] { "e", "\u0302", "\u0303" })
            _ui.Type(key);
        Assert.Equal((expected, expected.Length - 3), (text.Value, text.CaretIndex));
    }

    [Theory]
    [InlineData("2,5", 2.5f)]
    [InlineData("２．５", 2.5f)]
    [InlineData("-3", -3f)]
    [InlineData("1e3", 1000f)]
    [InlineData("NaN", 1f)]
    [InlineData("two", 1f)]
    [InlineData("", 1f)]
    public void A_number_counts_when_it_is_finished(string typed, float expected)
    {
        var seen = new List<float>();
        FloatField field = new() { Width = 200, Value = 1 };
        field.Changed += seen.Add;
        _ui.Show(field);

        _ui.Click(field);
        field.SelectAll();
        // Typing an empty string would leave the selected text in place, so the field is cleared
        // directly.
        if (typed.Length > 0)
            _ui.Type(typed);
        else
            field.Text = "";
        // Nothing is reported while the number is still being typed; Enter completes it.
        Assert.Empty(seen);
        _ui.Press(Enter, '\r');

        Assert.Equal(expected, field.Value);
        // Unreadable input falls back to the old value 1, which is no change and therefore not
        // reported.
        Assert.Equal(expected == 1 ? [] : [expected], seen);
        // The text is rewritten in its plain form: "2,5" becomes "2.5" and "1e3" becomes "1000".
        Assert.Equal(expected == 1 ? "1" : expected.ToString(System.Globalization.CultureInfo.InvariantCulture), field.Text);

        // Escape discards the typed text.
        seen.Clear();
        field.SelectAll();
        _ui.Type("7");
        _ui.Press(Escape);
        // Losing the focus after Escape must not bring the discarded 7 back.
        _ui.Ui.Root.FocusManager!.Focus(null);
        Assert.Equal((expected, 0), (field.Value, seen.Count));

        // The field rounds this value to "1", which the player has not typed.
        field.SetWithoutNotify(1.00004f);
        _ui.Press(Enter, '\r');
        Assert.Equal(1.00004f, field.Value);
    }

    [Fact]
    public void A_game_slider_follows_the_movement_and_stops_at_its_ends()
    {
        var values = new List<float>();
        int ends = 0;
        GameSlider slider = _ui.Show(new GameSlider { Width = 200, Height = 20 });
        slider.SetValueWithoutNotify(0.2f);
        slider.onValueChanged += values.Add;
        slider.onDragEnded += () => ends++;
        Vector2 from = _ui.MiddleOf(slider);

        // The drag starts in the middle, not at the value 0.2, so the movement counts and not the
        // position. 50 of 200 pixels add 0.25, giving 0.45. The next point goes past the end and
        // stops at 1, and the one after changes nothing. Going back 50 then gives 0.75 at once,
        // without first making up the excess; the height is ignored.
        _ui.Drag(from, from + new Vector2(50, 0), from + new Vector2(400, 0), from + new Vector2(500, 0), from + new Vector2(450, 300));
        Assert.Equal([0.45f, 1, 0.75f], values, (a, b) => MathF.Abs(a - b) < 1e-4f);
        Assert.Equal(1, ends);

        slider.SetRange(-10, 10);
        // The value lies within the wider range and is kept as it is, not scaled to it.
        Assert.Equal(0.75f, slider.Value, 1e-4f);
        // An empty range forces the value to 2 without a report. Dragging then cannot change it,
        // so the count of values stays at 3, but the end of the drag is still reported.
        slider.SetRange(2, 2);
        _ui.Drag(from, from + new Vector2(50, 0));
        Assert.Equal(2, slider.Value);
        Assert.Equal((3, 2), (values.Count, ends));
    }

    [Fact]
    public void A_list_makes_only_the_rows_in_sight()
    {
        int made = 0;
        var list = new VirtualizedList
        {
            Width = 300,
            Height = 400,
            ItemsSource = Enumerable.Range(0, 5000).ToArray(),
            MakeRow = () =>
            {
                made++;
                return new TextBlock();
            },
            BindRow = (row, index) => ((TextBlock)row).Text = "node " + index
        };
        _ui.Show(list);
        // Jumps 50 times, to row 4900 at last. With new rows for each jump, the count would go far
        // beyond the 60 allowed below, so rows must be reused and bound again.
        for (int row = 0; row < 5000; row += 100)
        {
            list.ScrollIntoView(row);
            _ui.Frame();
        }

        Control last = list.ContainerFromIndex(4900)!;
        Assert.Equal("node 4900", ((last as ListBoxItem)!.Content as TextBlock)!.Text);
        Assert.InRange(made, 5, 60);
        _ui.Click(last);
        Assert.Equal(4900, list.SelectedIndex);
    }

    [Fact]
    public void A_tree_opens_closes_and_keeps_what_was_chosen()
    {
        // The nodes are nested from the inside out: 1 contains 2, which contains 3. Node 4 is a
        // second root.
        TreeNode gun = new(3), turret = new(2, Children: [gun]), hull = new(1, Children: [turret]);
        VirtualizedTree tree = _ui.Show(new VirtualizedTree { Height = 300, SelectionMode = SelectionMode.Multiple });
        int told = 0;
        tree.SelectedIdsChanged += () => told++;
        tree.SetRoots([hull, new TreeNode(4)]);
        Assert.Equal([1, 4], tree.Rows.Select(r => r.Node.Id));

        tree.SetExpanded(1, true);
        tree.SetExpanded(2, true);
        tree.SelectQuietly(4, 3);
        Assert.Equal([(1, 0), (2, 1), (3, 2), (4, 0)], tree.Rows.Select(r => (r.Node.Id, r.Depth)));
        // These are positions in the visible rows, not ids: node 3 is in row 2 and node 4 in row
        // 3.
        Assert.Equal([2, 3], tree.Selection.SelectedIndexes);

        // A selected node in a collapsed group is selected again when the group opens.
        tree.SetExpanded(1, false);
        Assert.Equal([1, 4], tree.Rows.Select(r => r.Node.Id));
        Assert.Equal([1], tree.Selection.SelectedIndexes);
        // The new roots come with group 1 opened. Group 2 keeps its own open state, so node 3 is
        // visible again and its selection returns.
        tree.SetRoots([hull, new TreeNode(4)], [(1, true)]);
        Assert.Equal([4, 3], tree.SelectedIds);
        Assert.Equal([2, 3], tree.Selection.SelectedIndexes);
        // None of the changes made by code may be reported as a choice of the player.
        Assert.Equal(0, told);

        // The selection is restored only until the player selects another node.
        tree.SetExpanded(1, false);
        _ui.Frame();
        _ui.Click(tree.ContainerFromIndex(0)!);
        // Node 3 is hidden at this moment, yet the click has to forget it together with node 4,
        // and to report this once.
        Assert.Equal([1], tree.SelectedIds);
        Assert.Equal(1, told);
    }

    [Fact]
    public void A_tree_that_grows_shows_what_is_chosen_and_keeps_its_rows()
    {
        int bound = 0;
        VirtualizedTree tree = _ui.Show(new VirtualizedTree { Height = 300, SelectionMode = SelectionMode.Multiple, BindNode = (_, _) => bound++ });
        List<TreeNode> nodes = [.. Enumerable.Range(0, 2000).Select(static id => new TreeNode(id))];
        for (int added = 0; added < 4; added++)
        {
            nodes.Add(new TreeNode(nodes.Count));
            tree.SetRoots([.. nodes]);
            // The ids equal the positions here, so the count minus 1 is the node just added.
            tree.SelectQuietly(nodes.Count - 1);
            _ui.Frame(3);
            Control last = tree.ContainerFromIndex(nodes.Count - 1)!;
            // The last row must lie fully inside the height of 300, with 2 units of tolerance.
            Assert.InRange(last.TranslatePoint(default, tree)!.Value.Y, 0, 300 - last.Bounds.Height + 2);
            // The first round fills the view and may bind up to 100 rows. Later rounds add one
            // node, so binding more than 20 would mean that existing rows were not kept.
            Assert.InRange(bound, 1, added == 0 ? 100 : 20);
            bound = 0;
        }

        // The list does not scroll back if the player has scrolled away since.
        tree.Scroll!.Offset = default;
        nodes.RemoveAt(5);
        tree.SetRoots([.. nodes]);
        // After node 5 is removed, 2003 nodes remain with ids up to 2003, so the count itself is
        // now the id of the last one.
        tree.SelectQuietly(nodes.Count);
        _ui.Frame(3);
        Assert.Equal(0, tree.Scroll.Offset.Y);
        Assert.Equal([0, 1, 2, 3, 4, 6, 7], tree.Rows.Take(7).Select(static row => row.Node.Id));
        // The rows behind the removed node have moved up by one, and the containers must know
        // their new index.
        Assert.Equal(6, tree.IndexFromContainer(tree.ContainerFromIndex(6)!));
    }

    [Fact]
    public void Timers_run_while_their_element_is_on_a_screen()
    {
        int once = 0, often = 0;
        var note = new TextBlock();
        UiTimer hide = note.After(100, () => once++);
        note.Every(50, () => often++);
        _ui.Frame(20);
        // Time does not count before the element is shown.
        Assert.Equal((0, 0), (once, often));

        _ui.Show(note);
        _ui.Frame(60);
        // 60 frames last one second, in which the timer of 50 ms fires 20 times and the one of 100
        // ms once.
        Assert.Equal((1, 20), (once, often));
        // Started again just before the element is removed, the timer must wait. It fires after
        // the element returns, within 6 frames, which is about 100 ms.
        hide.Restart(100);
        _ui.Ui.Documents.Children.Remove(note);
        _ui.Frame(60);
        Assert.Equal((1, 20), (once, often));
        _ui.Show(note);
        _ui.Frame(6);
        Assert.Equal(2, once);
    }

    [Fact]
    public void Painted_parts_show_their_share()
    {
        // The shared rig does not paint, so this test makes its own, whose pixels can be read.
        using var ui = new UiRig(paints: true, 640, 360);
        (FillFrom From, double Amount, bool LowerLeft, bool UpperRight)[] cases =
        [
            (FillFrom.Left, 0.5, true, false), (FillFrom.Right, 0.5, false, true), (FillFrom.Bottom, 0.5, true, false),
            (FillFrom.Clock, 0.25, false, true), (FillFrom.Clock, 0.75, true, true), (FillFrom.Clock, 0, false, false)
        ];
        foreach (var (from, amount, lowerLeft, upperRight) in cases)
        {
            var image = new FilledImage { Fill = Brushes.Red, From = from, Amount = amount };
            ui.Show(image);
            ui.Frame();
            // The height counts from the bottom, so (160, 90) is the middle of the lower left
            // quarter and (480, 270) that of the upper right one. Any opacity above 0 counts as
            // painted.
            Assert.Equal((lowerLeft, upperRight), (ui.ColorAt(new Vector2(160, 90)).A > 0, ui.ColorAt(new Vector2(480, 270)).A > 0));
            // Removed before the next case, or its paint would still show at the points that must
            // be empty.
            ui.Ui.Documents.Children.Remove(image);
        }
    }
}
