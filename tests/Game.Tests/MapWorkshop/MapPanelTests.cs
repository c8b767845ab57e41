/*
 * Operates the map workshop's panels with simulated clicks, drags and keys, then checks the
 * outcome in the game mode, the store of saved maps and the visible controls. The base class
 * supplies a fresh home for each test; View and Dialog are looked up again at every use. Menu,
 * SaveAs and Choose hold the steps that several tests share, and each ends by running the game
 * briefly so that the panels catch up. Shares plays the sharing service and is installed before
 * the workshop opens, because the file menu offers only what somebody answers.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>The panels of the map workshop, operated with real input.</summary>
public sealed class MapPanelTests : MapScreenTests
{
    private static GameDialog_ViewBinding Dialog => PlayerHands.OpenView<GameDialog_ViewBinding>();
    private static UserDIYMapDataManager Store => UserDIYMapDataManager.Instance;

    /// <summary>
    /// These delegates are static and outlive the test's game. Left in place, they would reach
    /// later tests, and Nothing_is_offered_that_nobody_answers relies on finding none.
    /// </summary>
    public override void Dispose()
    {
        (NetworkDelegateUtil.UploadMapUserDefineDelegate, NetworkDelegateUtil.OpenUgcDelegate) = (null, null);
        // The delegates are already cleared here, so they are reset even if the check for logged
        // errors throws.
        base.Dispose();
    }

    [Fact]
    public void A_stroke_of_the_brush_shapes_the_ground_and_is_one_step()
    {
        // Without a GPU, the game's textures have no pixels, so the test supplies the brushes.
        var white = new Texture(new TextureInfo(4, 4, PixelFormat.Rgba8), [[.. Enumerable.Repeat(byte.MaxValue, 64)]]);
        // Replaced in the catalogue's data before the ground is placed. The 64 bytes are 4 x 4
        // pixels with four channels each, all at 255.
        foreach (DIYMapTerrainData ground in DIYMapDataManager.Instance.GetAllDataList().OfType<DIYMapTerrainData>())
            ground.brushTextures = [white];
        MapDIYGameMode mode = Home.Open();
        var terrain = (DIYMapTerrainItemComponent)Home.Place("Meadow");
        Choose(terrain);
        Assert.True(Game.IsSeen(View.TerrainBrushPanel));
        // The pixel in the middle of the scene view must lie on the ground, or the strokes below
        // would hit nothing.
        mode.FreeCamSystem!.CameraController!.MoveTo(new Vector3(250, 0, 250));
        mode.FreeCamSystem.CameraController.SetOrbit(0, 60);
        Game.Run(1);
        // Counted after the ground is placed, so that the difference below comes from the stroke
        // only.
        int steps = mode.GetCommands().ExecutedCommands.Count;
        Vector2 middle = Game.MiddleOf(View.SceneView);
        // The toggle in the first row has not been clicked yet, so pressing on the ground must
        // leave it flat.
        Game.Drag(middle, middle);
        Assert.Equal(0, Highest());

        Game.Click(Row(0).OfType<Toggle>().Single());
        Game.Drag(middle, middle + new Vector2(40, 0));
        Assert.InRange(Highest(), 0.5f / 255, 10f / 255);
        // The whole drag of 40 pixels must be one command, so that a single undo makes the ground
        // flat again.
        Assert.Equal(steps + 1, mode.GetCommands().ExecutedCommands.Count);
        mode.RollCommand();
        Assert.Equal(0, Highest());

        // Stepping back from the first kind of brush leads to the last. Only the third has a target height.
        Step("row-prev");
        Assert.Equal(LocalizationManager.Get("Smooth"), TypeShown());
        Step("row-prev");
        TextField height = Row(4).OfType<TextField>().Single();
        Game.Click(height);
        height.Value = "25";
        Game.Press(Key.Enter);
        // The entered 25 is above the limit, so Enter turns it into 10, shown with three decimals.
        Assert.Equal("10.000", height.Value);
        Game.Drag(middle, middle);
        // The undo left the ground flat, so this height comes from the third kind of brush alone,
        // without any movement of the mouse.
        Assert.InRange(Highest(), 0.5f / 255, 10f / 255);

        float Highest() => terrain.CaptureVertexHeights().Max();
        string? TypeShown() => View.TerrainBrushContainer.Part<TextBlock>("row-value").Text;
        void Step(string button) => Game.Click(View.TerrainBrushContainer.Part<Button>(button));
        IEnumerable<ILogical> Row(int index) => View.TerrainBrushContainer.Children[index].GetLogicalDescendants();
    }

    /// <summary>
    /// The peak is the height at vertex (0, 0), which starts at 2 and gets the brush's centre of
    /// 0.5. Raiser gives 2 + 0.5 = 2.5 and Lower 2 - 0.5 = 1.5. Flatten stops at the level of 2.2
    /// instead of going on to 2.5, and Smooth goes down towards the lower neighbours.
    /// </summary>
    [Theory]
    [InlineData(DIYTerrainBrushManager.eBrushType.Raiser, 2.5f)]
    [InlineData(DIYTerrainBrushManager.eBrushType.Lower, 1.5f)]
    [InlineData(DIYTerrainBrushManager.eBrushType.Flatten, 2.2f)]
    [InlineData(DIYTerrainBrushManager.eBrushType.Smooth, 1.5f)]
    public void A_brush_works_only_within_the_ground(DIYTerrainBrushManager.eBrushType type, float peak)
    {
        // The brush is called directly, so the workshop's screen is not needed.
        Home.Enter();
        var terrain = (DIYMapTerrainItemComponent)Home.Place("Meadow");
        terrain.SetHeights(0, 0, new float[,] { { 2 } });
        terrain.SetHeights(249, 249, new float[,] { { 2, 2 }, { 2, 2 } });
        // The centre differs from the rim, so a brush applied one vertex off would show: Raiser
        // would give 2.1 instead of 2.5.
        float[,] brush = { { 0.1f, 0.1f, 0.1f }, { 0.1f, 0.5f, 0.1f }, { 0.1f, 0.1f, 0.1f } };
        // Starting at -1 puts the brush's centre on vertex (0, 0); its first row and column fall
        // outside and must be cut off.
        DIYTerrainBrushManager.Modify(terrain, -1, -1, brush, type, strength: 1, level: 2.2f);
        // Covers vertices 248 to 250, with the centre on 249. The part on 250 must have no effect.
        DIYTerrainBrushManager.Modify(terrain, 248, 248, brush, type, strength: 1, level: 2.2f);
        // Lies wholly beyond the ground in one direction, and must pass without an exception.
        DIYTerrainBrushManager.Modify(terrain, 250, 400, brush, type, strength: 1, level: 2.2f);
        Assert.Equal(peak, terrain.GetHeights(0, 0, 1, 1)[0, 0], 1e-5f);

        // The last row and column of the ground keep their height.
        Assert.Equal(2, terrain.GetHeights(250, 249, 1, 1)[0, 0]);
        Assert.Equal(2, terrain.GetHeights(249, 250, 1, 1)[0, 0]);
        // The vertex just inside the edge has changed, which proves that the stroke was cut off
        // there and not dropped.
        Assert.NotEqual(2, terrain.GetHeights(249, 249, 1, 1)[0, 0]);
    }

    /// <summary>
    /// Follows two maps, "Hill 112" with four items and "Crates" with five. The later steps depend
    /// on these counts and on the order of the rows.
    /// </summary>
    [Fact]
    public void Maps_are_saved_loaded_and_deleted()
    {
        MapDIYGameMode mode = Home.Open();
        Menu(View.FileLoadButton);
        Assert.True(Game.IsSeen(View.LoadEmpty));
        Game.Click(View.LoadCloseButton);

        // Without spawn points, the map is incomplete.
        SaveAs("Hill 112");
        Assert.Equal("The map still needs: First side's spawn point, Second side's spawn point, Patrol point", Dialog.MessageLabel.Text);
        Game.Click(Dialog.ConfirmButton);
        Assert.Empty(Store.GetDIYUserDefines());
        Home.BuildField();
        SaveAs("   ");
        Assert.True(Game.IsSeen(View.SaveDialog));
        // The blanks around the name must be dropped: the row compared further down reads "Hill
        // 112 Items: 4".
        View.SaveNameField.Value = " Hill 112 ";
        Game.Click(View.SaveConfirmButton);
        Assert.False(Game.IsSeen(View.SaveDialog));
        Assert.Contains("Hill 112", View.TitleLabel.Text);
        Home.Place("Crates", new Vector3(10, 0, 10));
        Menu(View.FileSaveButton);
        // Typed without a click into the field, so the dialog must have focused it, and the text
        // must become the whole name.
        Game.Type("Crates");
        Game.Press(Key.Enter);

        // Moving the camera is no unsaved change.
        mode.FreeCamSystem!.CameraController!.MoveTo(new Vector3(50, 9, 50));
        Menu(View.FileLoadButton);
        Assert.Equal(["Hill 112 Items: 4", "Crates Items: 5"], Rows().Select(static row => $"{row.Part<TextBlock>("map-name").Text} {row.Part<TextBlock>("date").Text}"));
        Game.Click(Rows()[0].Part<Button>("load-btn"));
        // No dialog is answered here. The open map counts as saved, so the other one must load
        // straight away.
        Game.RunUntil(() => mode.CurrentMapName.Get() == "Hill 112", atMostSeconds: 30);
        Assert.Equal(4, mode.RegisteredItems.Count);

        // The game asks only if changes would be lost.
        mode.SceneInfo.oceanHeight = 3;
        Menu(View.FileLoadButton);
        Game.Click(Rows()[1].Part<Button>("load-btn"));
        Assert.True(GameDialog.IsAsking);
        Game.Click(Dialog.CancelButton);
        Assert.Equal("Hill 112", mode.CurrentMapName.Get());

        Menu(View.FileLoadButton);
        Game.Click(Rows()[0].Part<Button>("delete-btn"));
        // Escape must close only the question, not the list behind it: the next click on a row
        // comes without opening the menu again.
        Game.Press(Key.Escape);
        Assert.Equal(2, Store.GetDIYUserDefines().Count);
        Game.Click(Rows()[0].Part<Button>("delete-btn"));
        Game.Click(View.DeleteConfirmButton);
        Assert.Equal("Crates", Assert.Single(Store.GetDIYUserDefines()).definedName);
        // The deleted map was the one that is open, so the title goes back to the text for a map
        // without a name.
        Assert.Equal(LocalizationManager.Get("MW_MapEditor"), View.TitleLabel.Text);
        Assert.Single(Rows());

        // Holds only rows that have a control at the moment, so it is called again after each
        // change to the list.
        Control[] Rows() => [.. View.LoadMapList.GetRealizedContainers().Select(static row => (Control)((ListBoxItem)row).Content!)];
    }

    [Fact]
    public void The_thickness_of_fog_is_shown_and_dragged_in_thousandths()
    {
        Home.Open();
        DIYMapItemComponent fog = Home.Place("Fog");
        Choose(fog);
        TextBlock label = View.PropertyContainer.GetLogicalDescendants().OfType<TextBlock>().First(static text => text.Name == "row-label" && text.Text == LocalizationManager.Get("DIY_Intensity"));
        // The row is found two levels above its label. Another container between them would break
        // this lookup.
        Assert.Equal("0.00125", ((Control)label.GetLogicalParent()!.GetLogicalParent()!).Part<TextField>("row-field").Value);
        Game.Drag(Game.MiddleOf(label), Game.MiddleOf(label) + new Vector2(60, 0));
        // Sixty pixels may add at most 0.00125 to the starting 0.00125. A step of 0.01 per pixel
        // would end near 0.6.
        Assert.InRange(((DIYMapFogItemComponentJson)fog.GetJson()).fogDensity, 0.0013f, 0.0025f);
    }

    /// <summary>
    /// The click on the barn takes the focus from a field that still holds unconfirmed text. That
    /// text must go to the fog, although the panel is about to show the barn.
    /// </summary>
    [Fact]
    public void What_is_typed_shows_although_the_next_thing_is_clicked_at_once()
    {
        Home.Open();
        DIYMapItemComponent barn = Home.Place("Barn"), fog = Home.Place("Fog");
        Selection.Select(fog);
        Game.Run(0.1f);
        TextField field = View.PropertyContainer.GetLogicalDescendants().OfType<TextField>().First(static field => field.Name == "row-field" && field.Value == "0.00125");
        Game.Click(field);
        // Sets the text without confirming it, as if the player were still typing.
        field.Text = "0.02";
        Game.Click(View.Hierarchy.GetVisualDescendants().OfType<TextBlock>().First(name => name.Text == barn.GetDisplayName()));
        Game.Run(0.1f);
        Assert.Equal([barn], Selection.SelectedItems);
        // Read from the scene, because the panel no longer shows the fog.
        Assert.Equal(0.02f, SceneAtmosphere.Find()!.FogDensity, 1e-5f);
    }

    [Fact]
    public void The_sea_shows_at_once_and_stays_only_if_applied()
    {
        MapDIYGameMode mode = Home.Open();
        Menu(View.FileSceneSettingsButton);
        Game.Click(View.SceneOceanToggle);
        Assert.True(OceanManager.Instance.IsOceanEnabled);
        Game.Press(Key.Escape);
        Assert.False(OceanManager.Instance.IsOceanEnabled);

        mode.SceneInfo.sceneCameraRot = new SerializeVector4(Turn.Euler(-10, 0, 0));
        Menu(View.FileSceneSettingsButton);
        // Angles are shown without a sign: -10 + 360 = 350.
        Assert.Equal(350, View.SceneCamRotX.Value, 0.001f);
        Game.Click(View.SceneOceanToggle);
        View.SceneOceanHeight.Value = 5;
        View.SceneSeasonDropdown.Value = (int)MapData.Season.Winter;
        Game.Click(View.SceneVehicleGround);
        Game.Click(View.SceneVehicleShip);
        Game.Click(View.SceneCamSetCurrentButton);
        Game.Click(View.SceneSettingsApplyButton);
        Assert.True(OceanManager.Instance.IsOceanEnabled);
        Assert.Equal((true, 5, MapData.Season.Winter), (mode.SceneInfo.isOceanEnabled, mode.SceneInfo.oceanHeight, mode.Season));
        // The clicks have switched Ground off and Ship on and left Aero alone. The comparison also
        // fixes the order, with Ship first.
        Assert.Equal([EMapSupportVehicleType.Ship, EMapSupportVehicleType.Aero], mode.SceneInfo.mapSupportVehicleTypes);
        Assert.Equal(mode.FreeCamSystem!.CameraController!.CameraTransform.Position, mode.SceneInfo.sceneCameraPos.ToVector3());
    }

    [Fact]
    public void Maps_are_shared_once_somebody_answers()
    {
        var shares = new Shares();
        var published = new List<string>();
        AccountManager.Instance.MapShareSource = shares;
        NetworkDelegateUtil.UploadMapUserDefineDelegate = design => published.Add(design.definedName);
        MapDIYGameMode mode = Home.Open();
        Home.BuildField();
        Menu(View.FileShareExportButton);
        Assert.Equal(["Untitled"], published);
        Game.Click(View.FileButton);
        // OpenUgcDelegate is not set in this test, so its entry must stay hidden although the
        // other ways of sharing are offered.
        Assert.False(Game.IsSeen(View.FileShareBrowseUgcButton));
        Game.Click(View.FileShareBrowseButton);
        // The service has 45 maps and a page holds 20, so the pages have 20, 20 and 5 rows.
        Assert.Equal((20, "1/3"), Page());
        // Going back from page 1 and forward from page 3 must do nothing, so one step back and
        // three forward end on page 3.
        Game.Click(View.ShareBrowsePrevButton);
        Game.Click(View.ShareBrowseNextButton);
        Game.Click(View.ShareBrowseNextButton);
        Game.Click(View.ShareBrowseNextButton);
        Assert.Equal((5, "3/3"), Page());
        View.ShareBrowseSearchField.Value = "nothing";
        Game.Click(View.ShareBrowseSearchButton);
        Assert.Equal((0, "1/1"), Page());
        Game.Click(View.ShareBrowseCloseButton);

        Import("missing");
        Assert.Equal($"{LocalizationManager.Get("MismatchContent")}\nA windmill\nA barn", Dialog.MessageLabel.Text);
        Game.Click(Dialog.ConfirmButton);
        Import("unknown");
        Assert.Equal("No such code", View.ToastText.Text);
        Assert.Equal(4, mode.RegisteredItems.Count);

        // While a request is running, no other one is sent.
        var answer = new TaskCompletionSource();
        // ImportMapShareCode awaits this task, so the import hangs until SetResult is called.
        shares.Wait = answer.Task;
        Import("empty");
        Assert.False(View.FileShareImportButton.IsEnabled);
        answer.SetResult();
        Game.RunUntil(() => View.FileShareImportButton.IsEnabled, atMostSeconds: 10);
        // The four items on the map were never saved, so the import asks before it replaces them.
        Game.Click(Dialog.ConfirmButton);
        Game.Run(0.1f);
        Assert.Equal(("Shared", 0), (mode.CurrentMapName.Get(), mode.RegisteredItems.Count));

        // The player's own map of that name is not overwritten.
        Home.BuildField();
        // Differs from the imported name only in its case, and must still count as taken. Saving
        // also means that the next import has nothing to ask.
        SaveAs("shared");
        Import("empty");
        Assert.Equal(("Shared 2", 0), (mode.CurrentMapName.Get(), mode.RegisteredItems.Count));

        (int, string?) Page() => (View.ShareBrowseList.ItemCount, View.ShareBrowsePageLabel.Text);

        void Import(string code)
        {
            Menu(View.FileShareImportButton);
            View.ShareImportCodeField.Value = code;
            Game.Click(View.ShareImportConfirmButton);
            Game.Run(0.1f);
        }
    }

    [Fact]
    public void Nothing_is_offered_that_nobody_answers()
    {
        Home.Open();
        Game.Click(View.FileButton);
        // Shows that the menu is really open; otherwise the entries below would be missing for the
        // wrong reason.
        Assert.True(Game.IsSeen(View.FileExitButton));
        Assert.DoesNotContain([View.FileShareExportButton, View.FileShareImportButton, View.FileShareBrowseButton, View.FileShareBrowseUgcButton], Game.IsSeen);
    }

    private void Menu(Button entry)
    {
        Game.Click(View.FileButton);
        Game.Click(entry);
        Game.Run(0.1f);
    }

    /// <summary>
    /// Does not check that the map was saved, because tests also use it for names and maps that are
    /// refused.
    /// </summary>
    private void SaveAs(string name)
    {
        Menu(View.FileSaveButton);
        View.SaveNameField.Value = name;
        Game.Click(View.SaveConfirmButton);
        Game.Run(0.1f);
    }

    /// <summary>
    /// Announces a selection to the panels by event, without going through the selection component.
    /// Tests that need the item to be really selected call Selection.Select or click.
    /// </summary>
    private void Choose(DIYMapItemComponent item)
    {
        VtrEventManager.DispatchEvent(new MapWorkshopSelectionChangedEvent { selected = item, selectedItems = [item] });
        Game.Run(0.1f);
    }

    /// <summary>Imitates the sharing service.</summary>
    private sealed class Shares : IMapShareSource
    {
        public Task Wait { get; set; } = Task.CompletedTask;

        public Task<List<MapShareBrowseItem>?> GetNewestMapDefines() =>
            Task.FromResult<List<MapShareBrowseItem>?>([.. Enumerable.Range(0, 45).Select(static i => new MapShareBrowseItem { DefineName = $"Map {i}", ShareCode = $"code {i}" })]);

        /// <summary>
        /// Answers null instead of an empty list, which the browser must show as one page without
        /// rows.
        /// </summary>
        public Task<List<MapShareBrowseItem>?> SearchMapDefinesByName(string definedName) => Task.FromResult<List<MapShareBrowseItem>?>(null);

        public async Task<ImportMapUserDefineCallback> ImportMapShareCode(string shareId, bool isCheckItems)
        {
            // Awaited before the code is looked at, so a test can hold back any of the answers.
            // The default is a completed task, which does not delay them.
            await Wait;
            return shareId switch
            {
                "missing" => new(null, [new BridgeSharedContent { Comment = "A windmill" }, new BridgeSharedContent { Comment = "A barn" }], ""),
                "empty" => new(new DIYMapUserDefined { definedName = "Shared" }, null, ""),
                _ => new(null, null, "No such code")
            };
        }
    }
}
