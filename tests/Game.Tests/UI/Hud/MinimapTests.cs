/*
 * Checks the battle's minimap in a headless game: the place, direction and visibility of vehicle
 * marks, the dragged and folded window, the bounds measured for a map without a picture, and the
 * icons of places in the scene. A test enters a mode, loads the battle UI, changes the scene and
 * lets the game run for a moment, because the marks follow as frames pass. Marks and Vehicles
 * search the current view on every call, so their results must be fetched again after a change.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The minimap in a corner of the battle.</summary>
public sealed class MinimapTests : IDisposable
{
    private readonly Battlefield _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void North_is_up_and_only_enemies_in_sight_are_on_the_map()
    {
        _field.Enter(new PlainMode());
        GameModeManager.Instance.LoadBattleUI(null);
        VehicleInitSystem friend = Spawn(new Vector3(0, 60, 0), GameDataManager.PlayerTeam);
        VehicleInitSystem enemy = Spawn(new Vector3(60, 60, 0), TeamManager.GetEnemyTeam());
        enemy.GetIdentity()!.Hide();
        Game.RunUntil(() => Vehicles("friend").Length == 1, atMostSeconds: 5);
        // This passes both when the enemy has no mark and when its mark exists but cannot be seen.
        Assert.DoesNotContain(Vehicles("enemy"), Game.IsSeen);
        Vector2 before = Game.MiddleOf(Vehicles("friend")[0]);

        // 100 metres to the north and 50 to the east.
        friend.GetRigidbody()!.Position += new Vector3(50, 40, 100);
        // Ten seconds of sight outlast the two short runs below, so the mark cannot vanish in
        // between.
        enemy.GetIdentity()!.Show(10);
        Game.Run(0.3f);
        Vector2 way = Game.MiddleOf(Vehicles("friend")[0]) - before;
        // Both parts must be positive, which proves that east is right and north is up. The limits
        // are low because the scale of the map is left open.
        Assert.True(way.X > 5 && way.Y > 10, $"it moved by {way}");
        Assert.Contains(Vehicles("enemy"), Game.IsSeen);

        // A vehicle that looks east points to the right on the map.
        enemy.GetRigidbody()!.Rotation = Turn.Look(Vector3.UnitX);
        Game.Run(0.3f);
        // The angle runs clockwise from north, so east is 90 degrees. The first child of the mark
        // is the part that turns.
        Assert.InRange(((Avalonia.Media.RotateTransform)Vehicles("enemy")[0].Children[0].RenderTransform!).Angle, 80, 100);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void An_enemy_behind_a_ridge_has_neither_mark_nor_plate_until_it_is_spotted()
    {
        _field.Enter(new PlainMode());
        GameModeManager.Instance.LoadBattleUI(null);
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();

        // A separate field, high above the map's own terrain.
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 199, 0), new Vector3(400, 2, 400));
        // The ground's surface is at 199 + 1 = 200. The ridge reaches from there up to 240 and
        // stands at z = 50, halfway between the two tanks at 0 and 100, so it blocks the line of
        // sight.
        BoxCollider ridge = HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 220, 50), new Vector3(200, 40, 4));
        VehicleInitSystem own = CreateVehicleUtility.CreateTankPlayer(TestField.Info("is3"), new Vector3(0, 200.3f, 0), Quaternion.Identity);
        VehicleInitSystem enemy = Spawn(new Vector3(0, 200.3f, 100), TeamManager.GetEnemyTeam());

        // A new unit counts as visible at first.
        Game.Run(10);
        Assert.Equal((false, false), Signs());

        ridge.Object.Destroy();
        Game.RunUntil(() => !enemy.GetIdentity()!.IsHidden(), atMostSeconds: 3);
        // IsHidden changes first. The mark and the plate need this moment to follow it.
        Game.Run(0.26f);
        Assert.Equal((true, true), Signs());

        // A jump of 3 km, which an aircraft covers quickly.
        own.GetRigidbody()!.Position += new Vector3(3000, 20, 0);
        Game.Run(0.3f);
        // The mark has to be in the last tenth of the map's width and not beyond its edge, however
        // far the vehicle has jumped. Single also demands that no second panel has this ZIndex.
        Assert.InRange(FractionPanel.GetX(Assert.Single(Marks<Panel>(), static mark => mark.ZIndex == 2)), 0.9, 1);

        (bool Mark, bool Plate) Signs() => (Vehicles("enemy").Any(Game.IsSeen),
            ((Panel)((Panel)Game.View<NameplatePanel_ViewBinding>().root).Children[0]).Children.Any(Game.IsSeen));
    }

    [Fact]
    public void The_map_stays_where_it_was_dragged_and_folded_as_far_as_a_smaller_window_allows()
    {
        OpenMap(out Control map, out Control handle);
        // The handle moves 100 pixels to the left and 400 up, as Y counts upwards.
        Game.Drag(Game.MiddleOf(handle), Game.MiddleOf(handle) + new Vector2(-100, 400));
        Game.Click(Game.View<GameModePanel_ViewBinding>().MinimapCollapseButton);
        // Taken after the drag and the fold, so the comparison in the next battle covers both.
        // Rect is a value and does not change when the map goes away.
        Avalonia.Rect left = map.Bounds;
        Assert.InRange(left.Height, 24, 30);

        GameModeManager.Instance.ExitGameMode();
        Game.GoOnToGarage();
        OpenMap(out map, out _);
        Assert.Equal(left, map.Bounds);

        // A position far to the right on a wide screen must still be visible on a narrow one.
        GameModeManager.Instance.ExitGameMode();
        Game.GoOnToGarage();
        // Written between two battles, so that the next HUD starts with it. With a window 1024
        // wide, 3000 would lie far outside.
        StorageAPI.SetNumberValue("Minimap", "DragLeft", 3000);
        ((HeadlessDisplay)Game.Host.Service<DisplayService>().Display).SetSize(new Int2(1024, 768));
        OpenMap(out map, out _);
        Assert.Equal(left.Top, map.Bounds.Top, 1.0);
        // The right edge may not pass the edge of the window, and may lie at most 40 pixels inside
        // it. The height of the map stays as it was stored.
        Assert.InRange(Game.Ui().Root.ClientSize.Width - map.Bounds.Right, 0, 40);
    }

    [Fact]
    public void A_map_without_a_picture_is_measured_once_for_each_load()
    {
        _field.Enter(new PlainMode());
        MapData map = MapDataManager.Instance.currentMap!;
        (float size, Vector3 corner) = (map.miniMapData!.batchSize, map.miniMapData.batchs[0].startPoint);
        // The size and corner above are read first, because they are the expected values for the
        // data that loading the UI has to make anew.
        MapDataManager.Instance.DetachMiniMap();
        GameModeManager.Instance.LoadBattleUI(null);
        Game.RunUntil(() => map.miniMapData is not null, atMostSeconds: 5);
        MiniMapData made = map.miniMapData!;
        Assert.Equal(size, made.batchSize, 2f);
        // Heights are set to zero on both sides, as only the horizontal corner matters on a map.
        Assert.InRange(Vector3.Distance(corner with { Y = 0 }, made.batchs[0].startPoint with { Y = 0 }), 0, 2);

        // Nothing is rendered in this test, so the image is never made.
        Game.Run(2);
        // The same instance after two more seconds means that the missing image did not cause
        // another measurement.
        Assert.Same(made, map.miniMapData);
        _field.Leave();
        // The measured data must go when the field is left, so that the next load measures again.
        Assert.Null(map.miniMapData);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Places_of_the_scene_have_icons_and_a_spawn_zone_can_be_chosen()
    {
        _field.Enter(new PlainMode());
        GameModeManager.Instance.LoadBattleUI(null);
        Game.Run(1);
        // The map has places of its own, so the test compares with this count instead of fixed
        // numbers.
        int ofTheMap = Marks<Icon>().Count();
        SceneObject depot = Scene.Create("Depot");
        depot.Add<PureSceneItemUI>(static item => item.icon = GameRoot.GlobalCoreConfig.builtInIconConfig.sceneSupplyIcon);
        Game.Run(1);
        Assert.Equal(ofTheMap + 1, Marks<Icon>().Count());

        // The map workshop hides deleted items, and shows them again after an undo.
        depot.Active = false;
        Game.Run(0.3f);
        Assert.Equal(ofTheMap, Marks<Icon>().Count());
        depot.Active = true;
        Game.Run(0.3f);
        Assert.Equal(ofTheMap + 1, Marks<Icon>().Count());
        depot.Destroy();
        Game.Run(0.3f);
        Assert.Equal(ofTheMap, Marks<Icon>().Count());

        // The gallery's map accepts clicks, which that of the battle does not.
        SceneObject page = UiGallery.OpenViews(GameRoot.GlobalCoreConfig.builtInUserSightDataConfig.GetUserSightList()[1], Scene.Create("Eye").Add<Camera>());
        var host = new MinimapPluginHost(page.Get<UiCanvas>()!.Root);
        host.AddPlugin(new MinimapImagePlugin(autoBatchSwitch: false, autoGenerate: false));
        host.AddPlugin(new MinimapSpawnZonePlugin(GameDataManager.PlayerTeam, allTeams: false));
        host.Start();
        host.GetPlugin<MinimapSpawnZonePlugin>()!.SetSpawnPointType(ESpawnPointType.OnGround);
        SpawnZone? chosen = null;
        // Kept in a variable because RemoveListener needs the same delegate. A second lambda with
        // the same body would not match.
        EventDispatcherDelegate<SpawnZoneSelectedEvent> note = choice => chosen = choice.Zone;
        VtrEventManager.AddListener(note);
        // The last child is drawn above its siblings, so none of them takes the click. The test
        // counts on the overlay having the zones in the order of GetSpawnZones, whose last zone is
        // expected below.
        Game.Click(host.Overlay.Children[^1]);
        VtrEventManager.RemoveListener(note);
        // Without an event chosen stays null, and the comparison fails.
        Assert.Equal(PointManager.Instance.GetSpawnZones(GameDataManager.PlayerTeam, ESpawnPointType.OnGround)[^1].Center, chosen?.Center);
        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// Starts a new battle, so a caller must leave the previous one first. The controls belong to
    /// this battle's HUD and must be fetched again for the next.
    /// </summary>
    private void OpenMap(out Control map, out Control handle)
    {
        GameModeManager.Instance.StartGameMode(new PlainMode());
        GameModeManager.Instance.LoadBattleUI(null);
        Game.Run(1);
        Control hud = Game.View<GameModePanel_ViewBinding>().root;
        (map, handle) = (hud.Part<Control>("minimap"), hud.Part<Control>("minimap-handle"));
    }

    /// <summary>
    /// Adds an idle bot that looks north and waits until it has loaded, so that callers can use its
    /// identity and rigidbody at once.
    /// </summary>
    private VehicleInitSystem Spawn(Vector3 at, TeamManager.Team team)
    {
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankBot(TestField.Info("t34_85"), at, Quaternion.Identity, team, isIdle: true);
        Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        return tank;
    }

    /// <summary>
    /// Direct children of the overlay that are of the given type or derive from it. Single throws
    /// when the HUD has no overlay or more than one.
    /// </summary>
    private T[] Marks<T>() where T : Control =>
        [.. Game.View<GameModePanel_ViewBinding>().root.GetLogicalDescendants().OfType<FractionPanel>().Single(static panel => panel.Classes.Contains("mm-overlay")).Children.OfType<T>()];

    /// <summary>
    /// Invisible marks are included, so callers that care about sight must also ask IsSeen.
    /// </summary>
    private Panel[] Vehicles(string side) => Array.FindAll(Marks<Panel>(), mark => mark.Classes.Contains($"mm-vehicle-{side}"));
}
