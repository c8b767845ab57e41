/*
 * Operates the tactical map through clicks, keys, wheel and touches, and checks that the vehicles
 * and the view obey. Open starts a battle for capture zones without enemies and shows the map; the
 * tests then read the state from Map and the controls from Hud. OnScreen turns a place in the
 * world into the pixel to click, so orders take the same way as a player's. The last test does
 * without Open and enters a bare mode, to see whether zones are marked on the displays.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class TacticalMapTests : ModeTests
{
    private static GameModeTacticalMapXmlComponent Map => PlayerHands.Part<GameModeTacticalMapXmlComponent>();
    /// <summary>
    /// The array is built anew at each access and expects every friend to have a vehicle already.
    /// </summary>
    private static BaseInitSystem[] Friends => [.. Players.Where(static player => !player.IsLocalPlayer()).Select(static player => player.Vehicle!)];
    private GameModePanel_ViewBinding Hud => Game.View<GameModePanel_ViewBinding>();
    private Control Area => MinimapUtil.Find<Control>(Hud.TacticalMapContainer, "mm-grid-map-area")!;

    [Fact]
    public void A_friend_that_is_sent_to_high_ground_goes_there_and_its_line_vanishes()
    {
        Open(friends: 1);
        BaseInitSystem friend = Friends[0];
        // Looks at 36 points, one every 10 degrees, on a circle of 110 units around the friend.
        // Each is moved to walkable ground within 25 units, and the highest wins. A point without
        // such ground becomes the origin with height 0, so it loses to any ground above that.
        Vector3 hilltop = Enumerable.Range(0, 36).Select(i => friend.GetPosition() + Vector3.Transform(Vector3.UnitZ * 110, Turn.Euler(0, 10 * i, 0)))
            .Select(static place => NavMesh.SamplePosition(place, 25, 1, out NavHit way) ? way.Position : default).MaxBy(static place => place.Y);
        Map.PanZoom!.SetZoom(3);
        Game.Click(Hud.TacticalMapContainer.GetLogicalDescendants().OfType<Control>().Single(static icon => icon.Classes.Contains("tm-unit-friend")));
        Assert.True(Game.IsSeen(Hud.TacticalMapSelectedCard));

        // With a unit selected, a click on the map is an order: it stores the destination in
        // Commands and closes the card. The 3 units of tolerance allow for the rounding to a
        // pixel.
        Game.Click(OnScreen(hilltop));
        Assert.InRange(Vector3.Distance(hilltop, Map.Units!.Commands[friend]), 0, 3);
        Assert.False(Game.IsSeen(Hud.TacticalMapSelectedCard));
        // The command, and with it the line, goes when the friend has arrived. Arrival is meant
        // loosely, as a vehicle may stop up to 35 units from the point.
        Game.RunUntil(() => Map.Units.Commands.Count == 0, atMostSeconds: 90);
        Assert.InRange(Vector3.Distance(hilltop, friend.GetPosition()), 0, 35);

        Game.Press(Key.Escape);
        Assert.True(!Map.IsVisible && MouseLockManager.Instance.GetIsLock() && GameTime.Scale == 1);
    }

    [Fact]
    public void Friends_from_the_list_follow_as_a_squad_and_take_zones_again_when_released()
    {
        Open(friends: 3);

        // A unit that is called by radio drops the destination from the map.
        Map.Units!.SelectVehicle(Friends[0]);
        // Gives the first friend a destination 200 units away, so that there is a command which
        // the call by radio can drop.
        Game.Click(OnScreen(Friends[0].GetPosition() + new Vector3(0, 0, 200)));
        Game.Run(0.5f);
        Assert.Single(Map.Units.Commands);
        VtrEventManager.DispatchEvent(new ClientTacticActionClickEvent { ClientTacticAction = EClientTacticAction.FollowMe });
        Game.Run(0.5f);
        Assert.Empty(Map.Units.Commands);

        OrderAll(Hud.TacticalMapFollowButton);
        Assert.Equal(3, GroundSquadManager.Instance.MemberCount);
        Game.Run(20);
        // The handler is checked after 20 seconds to show that the friends keep following and do
        // not fall back to their own tasks.
        Assert.All(Friends, static friend => Assert.IsType<TankCommanderHandler>(HandlerOf(friend)));
        Game.RunUntil(() => Friends.All(static friend => Vector3.Distance(friend.GetPosition(), Player.Vehicle!.GetPosition()) < 70), atMostSeconds: 60);

        OrderAll(Hud.TacticalMapCancelButton);
        Assert.Equal(0, GroundSquadManager.Instance.MemberCount);
        Game.RunUntil(() => Friends.All(static friend => HandlerOf(friend) is TankCaptureZoneHandler), atMostSeconds: 12);

        // The casts hold for tanks driven by TankBotTaskLogic; another kind of vehicle would throw
        // here. The handler itself may be null while no task is running.
        static AbstractBotTaskHandler? HandlerOf(BaseInitSystem friend) => ((TankBotTaskLogic)((VehicleInitSystem)friend).thinkLogic!).GetContainer()!.GetCurrentHandler();

        void OrderAll(Button order)
        {
            // Hiding and showing the map gives each round of orders a freshly opened list, without
            // a selection left from the round before.
            Map.Hide();
            Map.Show();
            for (int row = 0; row < Friends.Length; row++)
            {
                // A short run before each click lets the list settle after the previous order;
                // ContainerFromIndex returns null for a row that has no container yet.
                Game.Run(0.1f);
                Game.Click(Hud.TacticalMapVehicleList.ContainerFromIndex(row)!);
                Game.Click(order);
            }
        }
    }

    [Fact]
    public void Wheel_and_fingers_zoom_about_their_place_and_a_drag_is_no_click()
    {
        Open(friends: 0);
        TacticalPanZoomPlugin view = Map.PanZoom!;
        int clicks = 0;
        view.OnMapClicked += _ => clicks++;
        // The point lies away from the middle on both axes. Zooming about the centre would shift
        // it and fail the check of the distance below.
        var pivot = new Point(Area.Bounds.Width * 0.3, Area.Bounds.Height * 0.6);
        (Vector3 place, Vector2 pixel) = (view.ScreenToWorld(pivot), Game.Ui().ToScreen(Area.TranslatePoint(pivot, Game.Ui().Root)!.Value));

        Send(new InputEvent(InputEventKind.MouseMove) { Position = pixel });
        Send(new InputEvent(InputEventKind.MouseWheel) { Position = pixel, Delta = new Vector2(0, 2) });
        Assert.Equal((1.9f, 1.9f), (MathF.Round(view.Zoom, 2), MathF.Round(Hud.TacticalMapZoomSlider.Value, 2)));

        // Each finger moves from 40 to 80 pixels away from the point. Their distance doubles, and
        // so does the zoom: 1.9 from the wheel becomes 3.8.
        Fingers(InputEventKind.TouchDown, apart: 40);
        for (int apart = 41; apart <= 80; apart++)
            Fingers(InputEventKind.TouchMove, apart);
        Fingers(InputEventKind.TouchUp, apart: 80);
        Assert.Equal(3.8f, view.Zoom, 0.01f);
        Assert.InRange(Vector3.Distance(place, view.ScreenToWorld(pivot)), 0, 2);

        // The drag is much longer than the map, so the view must stop with the left edge of the
        // world at the left edge of the area. The release at its end may not count as a click.
        Game.Drag(pixel, pixel + new Vector2(5000, 0));
        Assert.Equal((0, view.Host.WorldBounds.X), (clicks, view.ScreenToWorld(default).X));
        Game.Click(pixel);
        Assert.Equal(1, clicks);

        // The fingers lie at equal distances on both sides of the pixel, so their midpoint stays
        // put. Different device numbers keep them apart as two touches.
        void Fingers(InputEventKind kind, float apart)
        {
            Send(new InputEvent(kind) { Device = 1, Position = pixel - new Vector2(apart, 0) });
            Send(new InputEvent(kind) { Device = 2, Position = pixel + new Vector2(apart, 0) });
        }

        void Send(InputEvent what)
        {
            Game.Host.Service<InputDevices>().Queue(what);
            // Running a frame after each event has it handled before the next is queued, so a
            // gesture arrives as a series of steps.
            Game.Run(0.02f);
        }
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public void The_displays_mark_zones_for_a_mode_that_asks_for_it(bool asks, int marks)
    {
        Field.Enter(asks ? new MarkedMode() : new PlainMode(), "proving-ground");
        GameModeManager.Instance.LoadBattleUI(null);
        Game.RunUntil(() => IsShown(UDocUIEnum.GAME_MODE_PANEL), atMostSeconds: 5);
        // One zone is added, so a mode that asks for markers must show exactly one, and the other
        // none with the layer hidden.
        CaptureZoneAPI.AddCaptureZone("A", Vector3.Zero, 20);
        Game.Run(0.1f);
        Assert.Equal((marks, asks), (Hud.ZoneMarkerLayer.GetLogicalDescendants().OfType<RadialProgress>().Count(), Hud.ZoneMarkerLayer.IsVisible));

        // The photo context must hide the layer even for the mode that wants markers.
        GameModeManager.Instance.EnterHudContext(this, EBattleHudContext.Photo);
        Game.Run(0.1f);
        Assert.False(Hud.ZoneMarkerLayer.IsVisible);
    }

    private void Open(int friends)
    {
        // Without enemies nobody disturbs the friends on their way, and the high score keeps the
        // battle from ending during the long waits.
        Choose("capturezone", ("FriendTankNum", friends), ("EnemyTankNum", 0), ("ScoreToEnd", 3000));
        Game.Fight(new CaptureZoneGameMode());
        Game.Run(0.5f);
        Game.Press(Key.M);
        Game.Run(0.3f);
        Assert.True(Map.IsVisible && !MouseLockManager.Instance.GetIsLock());
    }

    private Vector2 OnScreen(Vector3 place)
    {
        (RectF world, Control layer) = (Map.Units!.Host.WorldBounds, Map.Units.Host.Overlay);
        // The position becomes a fraction of the world's bounds and then of the layer. World Z
        // grows upwards on the map but pixels grow downwards, hence the 1 minus: the lowest Z
        // gives the full height, the highest gives 0. TranslatePoint then adds whatever zoom and
        // shift the layer has at the moment, so the result is stale after either changes.
        var onLayer = new Point((place.X - world.X) / world.Width * layer.Bounds.Width, (1 - (place.Z - world.Y) / world.Height) * layer.Bounds.Height);
        return Game.Ui().ToScreen(layer.TranslatePoint(onLayer, Game.Ui().Root)!.Value);
    }

    /// <summary>
    /// Adds nothing but the interface to PlainMode, so the two cases of the test differ in that
    /// alone.
    /// </summary>
    private sealed class MarkedMode : PlainMode, ICaptureZoneMarkerMode;
}
