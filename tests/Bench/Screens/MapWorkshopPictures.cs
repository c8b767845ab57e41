/*
 * Opens the map workshop from the garage, builds a small map and keeps pictures of its forms,
 * dialogs and catalogue. Show places one item for each name in Forms, groups some of them, and
 * selects them singly and then together. OpenDialogs goes through the file menu, and DragOut ends
 * the tour with pointer input in place of direct calls. View and Mode look up the open window and
 * the running mode at each use, so they work only after the workshop is open.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Bench.World;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.MapDIY;
using Vantrel.Core.MapWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Begins a map in the map workshop and keeps a picture of each step, and of the forms of many items.</summary>
internal sealed class MapWorkshopPictures : PictureTour
{
    /// <summary>
    /// Names of the items to place. They also name the pictures, so each must be known to
    /// BuiltMap.ItemOf and be distinct.
    /// </summary>
    private static readonly string[] Forms = ["Meadow", "Cottage", "RedStart", "Spawner", "Light", "Fog", "Navigation", "SubScene"];

    public override string Name => "map-pictures";
    public override string Summary => $"pictures of the map workshop ({CommonOptions}, --touch)";

    private static MapWorkshopMainWindow_ViewBinding View => PlayerHands.OpenView<MapWorkshopMainWindow_ViewBinding>();
    private static MapDIYGameMode Mode => (MapDIYGameMode)GameModeManager.Instance.GetGameMode()!;

    protected override async Task Show(Options options)
    {
        Press(PlayerHands.OpenView<GaragePanel_ViewBinding>().MapWorkshopButton);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.MAP_WORKSHOP_UI));
        // Set before the first picture, so that the whole tour shows the layout for touch.
        if (options.Has("--touch"))
            View.MobileModeToggle.Value = true;
        await Keep("empty", frames: 20);

        var items = new List<DIYMapItemComponent>();
        // The items stand 4 apart in one row: the first at x -12, the last of the eight at x 16.
        // Each is awaited before the next, so the list keeps the order of Forms.
        foreach ((int i, string name) in Forms.Index())
            items.Add(await Place(name, new Vector3(i * 4 - 12, 0, -12)));
        // The tree is not added to the list, so it gets no form picture and is not part of the
        // joint selection.
        await Place("Oak", new Vector3(0, 0, -24));
        var folder = new MapDIYCreateFolderCommand("Village");
        Mode.ExecuteCommand(folder);
        // The folder can be read from the command only once it has been executed. Meadow and
        // Cottage go into it.
        Mode.MoveToFolder(items.Take(2), folder.CreatedFolder);
        Mode.FocusItems(items.Skip(1));
        // Zip pairs by position, which is right only while items and Forms have the same order and
        // length.
        foreach ((DIYMapItemComponent item, string name) in items.Zip(Forms))
        {
            PlayerHands.Part<MapWorkshopSelectionUIComponent>().Select(item);
            await Keep($"{name}");
        }

        PlayerHands.Part<MapWorkshopSelectionUIComponent>().SetSelection(items);
        await Keep("several");
        await OpenDialogs();
        // The search text must be set before DragOut, which takes the first card that the
        // catalogue then lists.
        View.SearchField.Value = LocalizationManager.Get("map_item_Apple");
        await DragOut(isTouch: options.Has("--touch"));
    }

    /// <summary>Shows the navigation mesh, and the dialogs of the file menu.</summary>
    private async Task OpenDialogs()
    {
        View.NavMeshToggle.Value = true;
        await Keep("ways");
        View.NavMeshToggle.Value = false;
        Press(View.FileButton);
        await Keep("menu");
        // Each dialog is closed by its own button before the next entry is pressed, so no picture
        // shows two of them.
        foreach ((Button entry, Button close, string name) in ((Button, Button, string)[])
            [(View.FileSaveButton, View.SaveCancelButton, "save"), (View.FileLoadButton, View.LoadCloseButton, "load"), (View.FileSceneSettingsButton, View.SceneSettingsCancelButton, "settings")])
        {
            Press(entry);
            await Keep(name);
            Press(close);
        }
    }

    private static async Task<DIYMapItemComponent> Place(string name, Vector3 place) =>
        (await Mode.PlaceItemAsync(BuiltMap.ItemOf(name), place, Vector3.Zero, Vector3.One))!;

    /// <summary>Drags the first card of the catalogue onto the map. On a touch screen, taps both.</summary>
    private async Task DragOut(bool isTouch)
    {
        // Two frames are drawn first, so that the catalogue can follow the new search text. The
        // position of the card is measured from its laid-out bounds.
        await Frame.Drawn();
        await Frame.Drawn();
        Control card = View.ProjGridScroll.GetLogicalDescendants().OfType<Border>().First(static border => border.Classes.Contains("mw-item"));
        Vector2 from = MiddleOf(card), to = MiddleOf(View.SceneView);
        await Send(InputEventKind.MouseMove, from);
        await Send(InputEventKind.MouseDown, from);
        // With touch, the release ends a first tap that picks the card. With a mouse the button
        // stays down, and the move below becomes a drag.
        if (isTouch)
            await Send(InputEventKind.MouseUp, from);
        await Send(InputEventKind.MouseMove, to);
        await Keep("drag");

        // Press and release in the same frame: a tap is short, but a frame of this bench may take long.
        if (isTouch)
            Queue(InputEventKind.MouseDown, to);
        await Send(InputEventKind.MouseUp, to);
        await Keep("dropped", frames: 20);

        // Finds the middle in the element's own coordinates, carries it over to the window and
        // then to screen coordinates, which is what input events use.
        static Vector2 MiddleOf(Control element) =>
            UDocUIUtil.PanelToScreen(element, element.TranslatePoint(new Point(element.Bounds.Width / 2, element.Bounds.Height / 2), TopLevel.GetTopLevel(element)!)!.Value);

        static void Queue(InputEventKind kind, Vector2 at) => SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(kind) { Position = at });

        // Lets a frame pass after each event, so that the window handles a move before the press
        // or release that depends on it.
        static async Task Send(InputEventKind kind, Vector2 at)
        {
            Queue(kind, at);
            await Frame.Drawn();
        }
    }
}
