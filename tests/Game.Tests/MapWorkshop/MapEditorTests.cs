/*
 * Drives the map editor's screen with clicks, keys and drags, then compares what the tree, the
 * form and the catalogue show with the items behind them. The game, the view and the selection
 * come from the base class, and the constructor opens the editor. Helpers at the end find elements
 * by their visible text and act on them, so the tests read like a player's steps. As the screen
 * catches up while game time runs, several of them let a tenth of a second pass first. The history
 * of commands tells how many steps an input has made.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.MapWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>The map's items in tree, form and catalogue, edited with real input.</summary>
public sealed class MapEditorTests : MapScreenTests
{
    private readonly MapDIYGameMode _mode;

    /// <summary>
    /// xUnit creates the class anew for each test, so a test starts with an editor of its own.
    /// </summary>
    public MapEditorTests() => _mode = Home.Open();

    private int Steps => _mode.GetCommands().ExecutedCommands.Count;

    [Fact]
    public void Items_go_into_folders_and_back_in_one_step()
    {
        // The order matters below: items[1..] stands for the oak and the church.
        DIYMapItemComponent[] items = [Home.Place("Crates"), Home.Place("Oak"), Home.Place("Church")];
        Choose("Crates", MouseButton.Right);
        // While there are no folders, the item's menu has a hint in place of buttons.
        Assert.Equal([LocalizationManager.Get("MW_NoFolders")], Menu<TextBlock>().Select(static hint => hint.Text));
        Game.Press(Key.Escape);

        Game.Click(View.HierNewFolderButton);
        Game.Click(View.HierNewFolderButton);
        // Avalonia can take an underscore in a button's text as the mark of an access key and hide
        // it. The name has one so that the text shown in the menu can be checked for it. Of the
        // two folders with the same name, the upper one is renamed.
        Rename("New folder", "North_wood");
        Choose("Oak", MouseButton.Right);
        Assert.Contains("Move to “North_wood”", Menu<Button>().SelectMany(static entry => entry.GetVisualDescendants().OfType<TextBlock>()).Select(static text => text.Text));
        Game.Press(Key.Escape);
        Rename("North_wood", "Wood");
        // A row is the name followed by its badge, which is a count for folders and "Object" for
        // items.
        Assert.Equal(["Wood (0)", "New folder (0)", "Stack of crates Object", "Oak Object", "Church Object"], Rows());

        Selection.SetSelection(items[1..]);
        Pick("Oak", "Move to “New folder”");
        int steps = Steps;
        // The menu is opened on the church, yet the oak goes along because both are selected. The
        // move out of one folder and into another is a single step, so one undo brings both back
        // to "New folder".
        Pick("Church", "Move to “Wood”");
        Assert.Equal(steps + 1, Steps);
        Assert.Equal(["Wood (2)", "Oak Object", "Church Object", "New folder (0)", "Stack of crates Object"], Rows());
        Assert.Equal(items[1..], Selection.SelectedItems);
        _mode.RollCommand();
        Assert.Equal(["Wood (0)", "New folder (2)", "Oak Object", "Church Object", "Stack of crates Object"], Rows());

        // A folder cannot be moved on the map; the previous selection stays.
        Choose("Wood");
        Assert.Equal(items[1..], Selection.SelectedItems);
        Choose("Oak");
        Assert.Equal([items[1]], Selection.SelectedItems);
        Pick("Oak", "Take out of “New folder”");
        // The church is still in the folder when it is deleted. It stays on the map and moves to
        // the top level.
        Pick("New folder", "Delete the folder");
        Assert.Equal(["Wood (0)", "Stack of crates Object", "Oak Object", "Church Object"], Rows());
        // This deletion bypasses the screen; the tree and the selection have to notice it
        // themselves.
        _mode.DeleteItems([items[1]]);
        Assert.Equal(["Wood (0)", "Stack of crates Object", "Church Object"], Rows());
        Assert.Empty(Selection.SelectedItems);
    }

    [Fact]
    public void Chosen_items_move_turn_and_grow_together_and_each_field_is_a_step()
    {
        DIYMapItemComponent first = Home.Place("Crates", new Vector3(10, 0, 0)), second = Home.Place("Crates", new Vector3(14, 0, 2));
        Selection.SetSelection([first, second]);
        int steps = Steps;
        // The field shows the first item's X. Going from 10 to 20 is a shift of 10, so the second
        // item goes from 14 to 24 and keeps its distance.
        Enter(View.PosXField, "20");
        Assert.Equal((new Vector3(20, 0, 0), new Vector3(24, 0, 2)), (first.Transform.Position, second.Transform.Position));
        // Typing the value that is already there makes no step: the four entries up to the scale
        // count as three.
        Enter(View.PosXField, "20");
        Enter(View.RotYField, "90");
        // The pair turns around its middle. Between (20, 0, 0) and (24, 0, 2) that is (22, 0, 1),
        // from which the first item lies at (-2, 0, -1).
        Same(new Vector3(22, 0, 1) + Vector3.Transform(new Vector3(-2, 0, -1), Turn.Euler(0, 90, 0)), first.Transform.Position);
        Same(Vector3.Transform(Vector3.UnitX, Turn.Euler(0, 90, 0)), second.Transform.Right);
        Enter(View.ScaleYField, "3");
        Assert.Equal(new Vector3(1, 3, 1), second.Transform.LocalScale);
        Selection.Select(second);
        Assert.Equal(steps + 3, Steps);

        // Just the second item is selected now, so the first keeps its scale of 3.
        Game.Click(View.ResetScaleButton);
        Assert.Equal((Vector3.One, new Vector3(1, 3, 1)), (second.Transform.LocalScale, first.Transform.LocalScale));
        Assert.Equal(steps + 4, Steps);
        // Four undos take back the reset, the scale, the turn and the shift. The second item is
        // still selected, so the form shows its X of 14 again.
        for (int i = 0; i < 4; i++)
            _mode.RollCommand();
        Assert.Equal((new Vector3(10, 0, 0), new Vector3(14, 0, 2)), (first.Transform.Position, second.Transform.Position));
        Assert.Equal(14, View.PosXField.Value);

        // A ground has to be axis-aligned, so the form corrects its angles. Other items keep the angles that the player types.
        Enter(View.RotYField, "270");
        Assert.Equal(270, View.RotYField.Value);
        Selection.Select(Home.Place("Meadow"));
        // Counted anew after placing the ground. Both entries below are turned back, the angle to
        // 0 and the scale to 1, and neither leaves a step.
        steps = Steps;
        Enter(View.RotYField, "30");
        Enter(View.ScaleXField, "2");
        Selection.ClearSelection();
        Assert.Equal((steps, 0, 1), (Steps, View.RotYField.Value, View.ScaleXField.Value));

        static void Same(Vector3 expected, Vector3 actual) => Assert.True(Vector3.Distance(expected, actual) < 1e-3f, $"{actual} instead of {expected}");
    }

    [Fact]
    public void The_form_changes_the_values_of_each_kind()
    {
        DIYMapTagItemComponentJson place = Show<DIYMapTagItemComponentJson>("RedStart");
        Game.Click(In<Button>("Kind of place", "row-prev"));
        Assert.Equal(eTag.PatorlPoint, place.tag);
        // The first toggle takes the air out of the start's types, the second adds water.
        Game.Click(In<Toggle>("In the air", "row-toggle"));
        Game.Click(In<Toggle>("On water", "row-toggle"));
        Assert.Equal([ESpawnPointType.OnGround, ESpawnPointType.OnWater], place.spawnPointTypes);

        DIYMapEnvironSkyItemComponentJson sky = Show<DIYMapEnvironSkyItemComponentJson>("Sky");
        // Year is a short, so 70000 stops at 32767. "dusk" is no number and leaves the hour at 14,
        // and 12.9 is cut to 12 instead of rounded. The fields must then show the corrected
        // values.
        Type("Year", "70000");
        Type("Hour", "dusk");
        Type("Minute", "12.9");
        Assert.Equal((short.MaxValue, 14, 12), (sky.years, sky.hours, sky.minutes));
        Assert.Equal(("32767", "12"), (In<TextField>("Year", "row-field").Value, In<TextField>("Minute", "row-field").Value));

        DIYMapSpawnVehicleItemComponentJson spawner = Show<DIYMapSpawnVehicleItemComponentJson>("Spawner");
        // The vehicles are added without the form's knowledge, so the item is deselected and
        // selected again to have the rows built with them.
        spawner.spawnVehicles.AddRange(["is3", "t34_85"]);
        Selection.ClearSelection();
        Selection.Select(_mode.RegisteredItems.Last());
        Assert.Contains("Vehicles  (2)", View.PropertyContainer.GetLogicalDescendants().OfType<TextBlock>().Select(static title => title.Text));
        // Rows of a list count from 0, so this one is the second vehicle and "is3" stays.
        Type("[1]", "tiger");
        Assert.Equal(["is3", "tiger"], spawner.spawnVehicles);

        // Choose another map as the landscape of this one, and then none again.
        DIYMapSubSceneComponentJson below = Show<DIYMapSubSceneComponentJson>("SubScene");
        Dropdown maps = In<Dropdown>("Map", "row-dropdown");
        // Entry 0 means no map, so 1 is the first real one.
        maps.Value = 1;
        Game.Run(0.1f);
        Assert.Equal(below.pickMapData!.GetMapName(), below.pickMapDataName);
        maps.Value = 0;
        Game.Run(0.1f);
        Assert.Equal("", below.pickMapDataName);

        // Places an item, selects it so that the form shows it, and returns the object that the
        // form edits. Tests can thus read the result of an input from it directly.
        T Show<T>(string item) where T : DIYMapItemComponentJson
        {
            DIYMapItemComponent placed = Home.Place(item);
            Selection.Select(placed);
            return (T)placed.GetJson();
        }

        // The row may lie outside the visible part of the form, hence the scrolling. The value
        // counts once Enter is pressed.
        void Type(string label, string text)
        {
            TextField field = In<TextField>(label, "row-field");
            Game.ScrollAndClick(field);
            field.Value = text;
            Game.Press(Key.Enter);
        }
    }

    /// <summary>Every new value of an item needs a display name.</summary>
    [Fact]
    public void Every_value_and_action_has_a_name()
    {
        // The kinds are found by reflection, so a new one is checked without being listed here. A
        // label equal to the field's name, or one that starts with "DIY_", means that no text was
        // found.
        foreach (Type kind in typeof(DIYMapItemComponentJson).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(DIYMapItemComponentJson))))
            Assert.DoesNotContain(PropMeta.GetPropMetas(kind), static property => property.Label == property.fieldName || property.Label.StartsWith("DIY_"));
        // Actions depend on the kind of data, so one item for each kind is enough. A key that
        // comes back unchanged has no text.
        foreach (DIYMapBaseData item in DIYMapDataManager.Instance.GetAllDataList().DistinctBy(static item => item.GetJsonType()))
        {
            SceneObject placed = Scene.Create("item");
            Assert.DoesNotContain(item.CreateJson().AddTo(placed).Actions, static action => LocalizationManager.Get(action.TextKey) == action.TextKey);
            placed.DestroyNow();
        }
    }

    [Fact]
    public void A_card_is_dragged_out_of_the_catalogue_onto_the_map()
    {
        int all = DIYMapDataManager.Instance.GetAllDataList().Count;
        Assert.Equal(all, Cards().Length);
        // The search ignores case and finds parts of names.
        View.SearchField.Value = "OAK";
        Assert.Equal(["Oak", "Oak grove"], Cards().Select(static card => card.Part<TextBlock>("item-name").Text));
        // Category and search apply together: no house has "oak" in its name, so nothing is left.
        Game.Click(((Panel)View.ProjCategorySidebarScroll.Content!).Children.OfType<Button>().Single(static category => (string?)category.Content == "Houses"));
        Assert.Empty(Cards());
        Assert.Equal("0", View.ItemCountLabel.Text);
        // A blank search counts as none. Fewer cards than in the full catalogue show that the
        // category is still in force.
        View.SearchField.Value = " ";
        Assert.InRange(Cards().Length, 1, all - 1);

        // The new cards need a moment to be laid out before their place on the screen can be
        // measured.
        Game.Run(0.1f);
        Vector2 card = Game.MiddleOf(Cards()[0]);
        // Dropped right beside where it was picked up, and not on the map, a card places nothing.
        Game.Drag(card, card + new Vector2(5, 5));
        Assert.Empty(_mode.RegisteredItems);
        Game.Drag(card, Game.MiddleOf(View.SceneView));
        // The item is loaded in the background, so it may appear some time after the drop.
        Game.RunUntil(() => _mode.RegisteredItems.Count > 0, atMostSeconds: 10);
        Game.Run(0.1f);
        Assert.Equal([_mode.RegisteredItems.Single()], Selection.SelectedItems);
        Assert.Equal(View.ObjectNameLabel.Text, _mode.RegisteredItems.Single().GetDisplayName());
        Assert.False(Game.IsSeen(View.DragPreviewLabel));

        // On a touch screen, a tap on the card and then one on the map place an item.
        Game.Click(View.MobileModeToggle);
        // The card is kept, since its mark has to be looked up again after the item is placed.
        Control picked = Cards()[0];
        // The same drag that placed an item before must do nothing in this mode.
        Game.Drag(card, Game.MiddleOf(View.SceneView));
        Assert.Single(_mode.RegisteredItems);
        Game.Click(picked);
        Assert.Contains("g-selected", picked.Classes);
        Game.Click(View.SceneView);
        Game.RunUntil(() => _mode.RegisteredItems.Count > 1, atMostSeconds: 10);
        Assert.DoesNotContain("g-selected", picked.Classes);
    }

    /// <summary>
    /// Read afresh on each call, so the result follows the present search and category.
    /// </summary>
    private static Control[] Cards() => [.. ((Panel)View.ProjGridScroll.Content!).Children];

    private static IEnumerable<T> Menu<T>() where T : Control => View.root.Part<Panel>("ctx-entries").Children.OfType<T>();

    /// <summary>An element of the form's row with this name.</summary>
    private static T In<T>(string label, string element) where T : Control =>
        View.PropertyContainer.Children.First(row => UDocUIUtil.FindElement<TextBlock>(row, "row-label")?.Text == label && UDocUIUtil.FindElement<T>(row, element) is not null) is var row
            ? row.Part<T>(element)
            : throw new InvalidOperationException(label);

    /// <summary>
    /// Returns the visible rows from top to bottom, such as "Wood (2)" or "Oak Object", after
    /// giving the tree time to take in the last change.
    /// </summary>
    private string[] Rows()
    {
        Game.Run(0.1f);
        return [.. Nodes().Select(static row => $"{Text(row, "hier-node-name")} {Text(row, "hier-node-badge")}")];
    }

    private static string? Text(Control row, string name) => row.Part<TextBlock>(name).Text;

    /// <summary>
    /// The tree is virtualized: it has controls just for rows in or near view, and their order need
    /// not be that on the screen, so they are sorted by height.
    /// </summary>
    private static IEnumerable<Control> Nodes() => View.Hierarchy.Part<VirtualizedTree>("hier-tree").GetRealizedContainers().OrderBy(static row => row.Bounds.Y);

    /// <summary>
    /// Clicks the uppermost row whose name contains the text, in any case: "Crates" finds "Stack of
    /// crates". With two rows of the same name, the upper one is taken.
    /// </summary>
    private void Choose(string row, MouseButton button = MouseButton.Left)
    {
        Game.Run(0.1f);
        Game.Click(Nodes().First(node => Text(node, "hier-node-name")!.Contains(row, StringComparison.OrdinalIgnoreCase)).Part<TextBlock>("hier-node-name"), button);
    }

    /// <summary>
    /// The entry's text must match exactly. Single makes the test fail if the entry is missing or
    /// there twice.
    /// </summary>
    private void Pick(string row, string entry)
    {
        Choose(row, MouseButton.Right);
        Game.Click(Menu<Button>().Single(button => (string?)button.Content == entry));
    }

    private void Rename(string row, string name)
    {
        Pick(row, "Rename");
        Game.Run(0.1f);
        // More than one row may have a field for renaming, so the one that can be seen is taken.
        TextField field = View.Hierarchy.GetLogicalDescendants().OfType<TextField>().Single(field => field.Name == "hier-node-rename" && Game.IsSeen(field));
        field.Value = name;
        Game.Press(Key.Enter);
    }

    /// <summary>
    /// The click gives the field the focus, so that Enter reaches it and makes the typed text
    /// count.
    /// </summary>
    private void Enter(FloatField field, string text)
    {
        Game.Click(field);
        field.Text = text;
        Game.Press(Key.Enter);
    }
}
