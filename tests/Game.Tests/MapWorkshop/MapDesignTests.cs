/*
 * Guards what a map design must not lose: its content when saved and loaded, its edits when undone
 * and redone, and its emptiness when an item arrives late. The tests drive the editor's mode
 * directly, without its screen. Saved files are compared as text, and designs in memory through
 * Describe. Random edits come from Edit, which hands changes of the ground on to Stroke.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.MapDIY;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

public sealed class MapDesignTests
{
    /// <summary>Items that are left out: the sky with weather brings its own light and fog, and ground and points are there already.</summary>
    private static readonly string[] Apart = ["Light", "Fog", "Meadow", "Desert", "Snowfield", "RedStart", "BlueStart", "Patrol"];

    [Fact]
    public void Saving_and_loading_changes_nothing()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        // Item names start with "map-item-", which is cut off before the comparison:
        // "map-item-Fog" becomes "Fog". A shorter name would throw here.
        DIYMapBaseData[] items = [.. DIYMapDataManager.Instance.GetAllDataList().Where(static item => !Apart.Contains(item.Name["map-item-".Length..]))];
        // Items stand in rows of nine, 45 apart, from -180 to 180. Item 10 goes to column 1 and
        // row 1, at (-135, 0, -135), turned by 170 degrees.
        foreach ((int i, DIYMapBaseData item) in items.Index())
            MustWork(home.Ask(mode.PlaceAsync(item.itemGUID, new Vector3(i % 9 * 45 - 180, 0, i / 9 * 45 - 180), new Vector3(0, i * 17, 0), Vector3.One)));
        // The other four items come from BuildField.
        Assert.Equal(items.Length + 4, mode.RegisteredItems.Count);

        // Waves, so that spawn points and houses stand on slopes.
        DIYMapTerrainItemComponent ground = mode.RegisteredItems.OfType<DIYMapTerrainItemComponent>().First();
        // The sine runs along rows of 251 vertices, rises and falls by 3 and repeats about every
        // 31 vertices. It starts anew in each row, so the waves form parallel ridges.
        ground.ApplyVertexHeights([.. ground.CaptureVertexHeights().Select(static (_, i) => 3 * MathF.Sin(i % 251 / 5f))]);
        ground.UpdateMesh(isColliderUpdate: true);
        foreach (DIYMapPropItemComponentJson house in mode.RegisteredItems.Select(static item => item.GetJson()).OfType<DIYMapPropItemComponentJson>())
            house.isSnapTerrain = house.isSnapNormal = true;

        // The first load moves items onto the ground.
        MustWork(mode.SaveMapChecked("Everything", overwrite: false));
        home.Ask(mode.LoadMapByNameAsync("Everything"));
        string[] names = Names();
        // Saved again after the items have settled, this text is the yardstick for the rounds
        // below.
        MustWork(mode.SaveMapChecked("Everything", overwrite: true));
        string first = File.ReadAllText(Path.Combine(GamePaths.Saves, "maps", "Everything.yaml"));
        // Each round is held against the first text and not against the one before, so that a
        // small drift, such as from rounding, cannot creep in unseen.
        for (int round = 0; round < 4; round++)
        {
            home.Ask(mode.LoadMapByNameAsync("Everything"));
            Assert.Equal(names, Names());
            MustWork(mode.SaveMapChecked("Everything", overwrite: true));
            Assert.Equal(first, File.ReadAllText(Path.Combine(GamePaths.Saves, "maps", "Everything.yaml")));
        }

        Assert.Empty(home.Game.Errors);

        // Left unsorted on purpose of the check: the order of the items has to survive as well.
        string[] Names() => [.. mode.RegisteredItems.Select(static item => item.ruleGuid)];
    }

    [Fact]
    public void What_is_still_loading_does_not_come_into_the_next_map()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        Task<DIYMapItemComponent?> church = mode.PlaceItemAsync(MapHome.Item("Church"), Vector3.Zero, Vector3.Zero, Vector3.One);
        // If the church were there at once, the test would prove nothing, so it makes sure that
        // loading is still under way.
        Assert.False(church.IsCompleted);
        home.Ask(mode.StartNewMapAsync());
        Assert.Null(home.Ask(church));
        Assert.Empty(mode.RegisteredItems);
    }

    /// <summary>
    /// A fixed seed gives the same edits on each run, so a failure can be repeated.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void All_edits_can_be_undone_and_made_again(int seed)
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        // The history is emptied after the field is built, so that undoing all steps leads back to
        // the field and not to an empty map.
        mode.GetCommands().Clear();
        string first = Describe(mode.SerializeMap());
        var random = new Random(seed);
        for (int edit = 0; edit < 60; edit++)
            Edit(home, mode, random);

        string last = Describe(mode.SerializeMap());
        // The number is read from the history and not taken to be 60, as an edit need not be
        // exactly one command.
        int steps = mode.GetCommands().ExecutedCommands.Count;
        Assert.NotEqual(first, last);
        for (int i = 0; i < steps; i++)
            mode.RollCommand();
        home.Game.Run(0.1f);
        Assert.Equal(first, Describe(mode.SerializeMap()));
        for (int i = 0; i < steps; i++)
            mode.ReDoCommand();
        home.Game.Run(0.1f);
        Assert.Equal(last, Describe(mode.SerializeMap()));
        Assert.Empty(home.Game.Errors);
    }

    /// <summary>
    /// Makes one random edit. Just props are candidates, so the ground is not deleted or copied,
    /// and Stroke can count on exactly one. When no prop is left, case 0 places a new one.
    /// Otherwise placing has two chances in six and the other edits one each.
    /// </summary>
    private static void Edit(MapHome home, MapDIYGameMode mode, Random random)
    {
        DIYMapItemComponent[] items = [.. mode.RegisteredItems.Where(static item => item is DIYMapPropItemComponent)];
        DIYMapItemComponent? any = items.Length > 0 ? items[random.Next(items.Length)] : null;
        var place = new Vector3(random.Next(-100, 100), 0, random.Next(-100, 100));
        switch (any is null ? 0 : random.Next(6))
        {
            case 0:
            case 1:
                home.Place(random.Next(2) == 0 ? "Crates" : "Oak", place);
                break;
            case 2:
                mode.DeleteItems([any!]);
                break;
            case 3:
                mode.SetItemTransform(any!, place, new Vector3(0, random.Next(360), 0), null);
                break;
            case 4:
                home.Ask(mode.DuplicateByGuidsAsync(any!.ruleGuid));
                break;
            default:
                Stroke(mode, random);
                break;
        }
    }

    /// <summary>
    /// Changes a patch of two by two heights as one command. The command gets the old heights when
    /// it is made, so that must come before SetHeights, and CaptureAfterState must follow it;
    /// otherwise undo or redo would restore the wrong ground. The patch starts at 199 at most,
    /// which keeps it inside the 251 vertices of a row.
    /// </summary>
    private static void Stroke(MapDIYGameMode mode, Random random)
    {
        DIYMapTerrainItemComponent ground = mode.RegisteredItems.OfType<DIYMapTerrainItemComponent>().Single();
        var command = new MapDIYTerrainBrushCommand(ground, ground.CaptureVertexHeights());
        ground.SetHeights(random.Next(200), random.Next(200), new float[,] { { random.Next(5), 1 }, { 2, 3 } });
        ground.UpdateMesh(isColliderUpdate: true);
        command.CaptureAfterState();
        mode.ExecuteCommand(command);
    }

    private static void MustWork(WorkshopOpResult answer) => Assert.True(answer.Ok, answer.Message);

    /// <summary>Items sorted by GUID, so that the order of creation does not matter.</summary>
    private static string Describe(DIYMapUserDefined design) =>
        string.Join('\n', design.rules.OrderBy(static rule => rule.ruleGuid, StringComparer.Ordinal).Select(static rule => $"{rule.ruleGuid} {rule.itemGuid} {rule.itemJson}"));
}
