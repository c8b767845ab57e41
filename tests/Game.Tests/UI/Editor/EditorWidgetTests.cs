/*
 * Drives a gallery page with a tree, a form and a context menu through simulated input, and checks
 * what the page reports. The page writes its reports as text to Heard, which the tests clear
 * before a step whose reports they want to see alone. The helpers at the end find rows, labels and
 * menu items by their text and fail unless exactly one matches. Effects that come with a delay
 * need frames to be run before they can be checked.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.UI.Toolkit;
using Xunit;

namespace Vantrel.Tests.UI.Editor;

/// <summary>The page of the gallery that has a tree, a form and a menu.</summary>
public sealed class EditorWidgetTests : IDisposable
{
    private const int Enter = 40, Escape = 41;

    /// <summary>
    /// The initializer runs before the constructor body, so the rig exists before the page is made.
    /// </summary>
    private readonly UiRig _ui = new(paints: true);
    private readonly EditorGallery _page;

    public EditorWidgetTests()
    {
        _page = new EditorGallery();
        _ui.Show(_page.Root);
    }

    private VirtualizedTree Tree => _page.Root.Part<VirtualizedTree>("hier-tree");

    /// <summary>
    /// Runs after each test, so a logged UI error fails even a test whose own assertions have
    /// passed.
    /// </summary>
    public void Dispose()
    {
        Assert.Empty(_ui.Errors);
        _ui.Dispose();
    }

    [Fact]
    public void The_page_can_be_looked_at()
    {
        // Button 1 is the right one; the menu it opens is meant to be in the picture.
        _ui.Click(Row("Gun"), button: 1);
        _ui.Save(Path.Combine(TestHome.Folder, "gallery-editors.png"));
        Assert.True(_page.Menu.IsVisible);
    }

    [Fact]
    public void The_tree_chooses_several_searches_renames_and_reports()
    {
        _ui.Click(Row("Sight"));
        ClickWith(Row("Gun"), KeyModifiers.Control);
        // Each change reports the whole selection in the order of choosing: Sight comes first
        // although Gun stands above it in the tree.
        Assert.Equal(["chosen Sight", "chosen Sight Gun"], _page.Heard);

        // A right click on one of several selected rows keeps the selection; on another row it selects that row first.
        _page.Heard.Clear();
        _ui.Click(Row("Gun"), button: 1);
        Assert.Empty(_page.Heard);
        // The menu must be gone before the next right click, since a press beside an open menu
        // serves to close it.
        _ui.Press(Escape);
        _page.Menu.Hide();
        _ui.Frame();
        _ui.Click(Row("Commander"), button: 1);
        Assert.Equal(["chosen Commander"], _page.Heard);
        _ui.Click(MenuItem("Delete"));
        // The page only reports the deletion. Commander stays in the tree, and the checks after
        // the search rely on that.
        Assert.Equal("deleted Commander", _page.Heard[^1]);
        Assert.False(_page.Menu.IsVisible);

        // Selected rows that the search has hidden are selected again when it ends, and groups return to their state.
        TextField search = _page.Root.Part<TextField>("hier-search");
        // The leading space must not matter. The filter acts with a delay: after 5 frames all five
        // rows are still there, after 15 only the match and its parent remain.
        search.Value = " eng";
        _ui.Frame(5);
        Assert.Equal(5, Tree.Rows.Count);
        _ui.Frame(10);
        Assert.Equal(["Hull", "Engine"], Names());
        Assert.Empty(Tree.Selection.SelectedIndexes);
        search.Value = "";
        _ui.Frame(15);
        Assert.Equal(["Hull", "Turret", "Gun", "Sight", "Commander"], Names());
        // Index 4 is Commander, the row selected before the search began.
        Assert.Equal([4], Tree.Selection.SelectedIndexes);

        _page.Heard.Clear();
        // Three renames that must report nothing: the same name once trimmed, one given up with
        // Escape, and a blank one.
        Rename("Hull", "  Hull ", Enter);
        Rename("Hull", "Wedge", Escape);
        Rename("Hull", " ", Enter);
        Assert.Empty(_page.Heard);
        Rename("Hull", " Bow ", Enter);
        Assert.Equal(["renamed Hull Bow"], _page.Heard);
        Assert.Equal("Bow", Names()[0]);
    }

    [Fact]
    public void A_number_is_dragged_sideways_or_typed()
    {
        _ui.Click(Row("Turret"));
        _page.Heard.Clear();
        Control label = FormLabel("Thickness");
        Vector2 from = _ui.MiddleOf(label);
        // The step from 3 to 4 pixels starts the drag, so 100 - 3 = 97 pixels count. From 80 this
        // gives 80 + 97 / 1920 * 80, about 84.042.
        _ui.Drag(from, from + new Vector2(1, 0), from + new Vector2(2, 0), from + new Vector2(3, 0), from + new Vector2(4, 0), from + new Vector2(100, 0));

        // A drag over the full width of 1920 pixels would double the value. The movement that starts the drag counts, earlier movements do not.
        float expected = 80 + 97 / 1920f * 80;
        // One report for the step that starts the drag and one for the jump to 100; the first
        // three steps report nothing.
        Assert.Equal(2, _page.Heard.Count);
        Assert.Equal(expected, float.Parse(_page.Heard[^1].Split(' ')[1], System.Globalization.CultureInfo.InvariantCulture), 1e-3f);

        // The field is found beside the label's parent, so this depends on how the form nests its
        // rows.
        TextField field = ((Panel)label.Parent!.Parent!).Children.OfType<TextField>().Single();
        Assert.Equal(expected.ToString("0.000", System.Globalization.CultureInfo.InvariantCulture), field.Value);
        _page.Heard.Clear();
        _ui.Click(field);
        // With everything selected, the first typed character replaces the old number, and the
        // result is 12.
        field.SelectAll();
        _ui.Type("1");
        _ui.Type("2");
        // Typing alone reports nothing; only Enter commits the value.
        Assert.Empty(_page.Heard);
        _ui.Press(Enter, '\r');
        Assert.Equal(["Thickness 12"], _page.Heard);
    }

    [Fact]
    public void A_form_is_built_again_from_the_same_rows_and_can_be_searched()
    {
        Panel form = _page.Root.Part<StackPanel>("Form");
        Control[] before = [.. form.GetLogicalDescendants().OfType<Control>().Where(static part => part.Classes.Contains("g-insp-row"))];
        _ui.Click(Row("Turret"));
        // Controls compare by reference, so equal sets mean that the same row objects are used
        // again. Their order is not checked.
        Assert.Equal(before.ToHashSet(), form.GetLogicalDescendants().OfType<Control>().Where(static part => part.Classes.Contains("g-insp-row")).ToHashSet());

        // The five buttons take two rows, and the filter finds a row by any of its buttons.
        Assert.Equal(12, _page.Form.Filter(""));
        Assert.Equal(1, _page.Form.Filter("paste"));
        // Filter returns the number of matching rows. "RAN" finds Rank, so upper and lower case
        // are treated alike.
        Assert.Equal(1, _page.Form.Filter("RAN"));
        Assert.True(FormLabel("Rank").IsEffectivelyVisible);
        Assert.False(FormLabel("Thickness").IsEffectivelyVisible);
    }

    [Fact]
    public void A_menu_stays_on_the_screen_and_closes_by_a_press_beside_it()
    {
        _page.Menu.Clear();
        _page.Menu.ShowAt(new Point(100, 100));
        // A menu without entries does not open.
        Assert.False(_page.Menu.IsVisible);

        _page.Menu.AddItem("One", () => { }).AddItem("Two", () => { }).ShowAt(new Point(1900, 1070));
        _ui.Frame();
        Control menu = _page.Root.Part<Border>("ctx-menu");
        // The point asked for is 20 pixels from the right edge and 10 from the bottom, too near
        // for the menu, which is therefore pushed back until its corner meets the screen's.
        Assert.Equal(new Point(1920, 1080), menu.Bounds.BottomRight);
        _ui.Click(new Vector2(300, 500));
        Assert.False(_page.Menu.IsVisible);
    }

    /// <summary>
    /// Each event carries the modifiers, and the move comes first so that the pointer is over the
    /// element when the button goes down.
    /// </summary>
    private void ClickWith(Control element, KeyModifiers modifiers)
    {
        Vector2 at = _ui.MiddleOf(element);
        _ui.Send(new InputEvent(InputEventKind.MouseMove) { Position = at, Modifiers = modifiers });
        _ui.Send(new InputEvent(InputEventKind.MouseDown) { Position = at, Modifiers = modifiers });
        _ui.Send(new InputEvent(InputEventKind.MouseUp) { Position = at, Modifiers = modifiers });
        _ui.Frame();
    }

    private void Rename(string name, string newName, int key)
    {
        _page.Tree.BeginRename(name);
        // The rename field needs these frames to appear and take the focus.
        _ui.Frame(2);
        TextField field = HierarchyNodeRow.Of(Row(name, isRenaming: true))!.renameField;
        Assert.True(field.IsFocused);
        field.Value = newName;
        _ui.Press(key);
        Assert.False(field.IsEffectivelyVisible);
    }

    /// <summary>
    /// Rows holds only what the tree currently lists, so children of closed groups are missing:
    /// Engine appears only during the search.
    /// </summary>
    private string[] Names() => [.. Tree.Rows.Select(static row => ((HierarchyNode)row.Node.Data!).name)];

    /// <summary>
    /// While a row is being renamed its label is hidden, so isRenaming looks for the hidden label
    /// instead of the visible one.
    /// </summary>
    private Control Row(string name, bool isRenaming = false) => Tree.GetLogicalDescendants().OfType<TextBlock>()
        .Single(label => label.Name == "hier-node-name" && label.Text == name && label.IsEffectivelyVisible != isRenaming);

    private Control MenuItem(string text) => _page.Root.Part<Panel>("ctx-entries").Children.Single(item => item is Button { Content: string name } && name == text);

    private Control FormLabel(string text) =>
        _page.Root.Part<StackPanel>("Form").GetLogicalDescendants().OfType<TextBlock>().Single(label => label.Name == "row-label" && label.Text == text && label.Classes.Contains("label"));
}
