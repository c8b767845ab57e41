/*
 * Tests photo mode from the player's side: how it is entered, what stands still, what the camera
 * shows and what comes back afterwards. EnterByMenu takes the way through the battle menu, while
 * tests that need exact timing or another map call Enter on the plugin itself. Photo and Panel are
 * looked up at each use and need a running mode, so they come after FightOn. The last theory is
 * apart from this and only checks how hours are written.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

public sealed class PhotoModeTests : ModeTests
{
    private static PhotoModePlugin Photo => GameModeManager.Instance.GetGameMode()!.GetPlugin<PhotoModePlugin>()!;
    private PhotoModePanel_ViewBinding Panel => Game.View<PhotoModePanel_ViewBinding>();

    [Fact]
    public void The_battle_stands_still_for_photos_and_goes_on_as_it_was()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        var tank = (VehicleInitSystem)Player.Vehicle!;
        // The tank gets a logic object of its own so that the test can tell by reference whether
        // the same one is back after each visit.
        BotLogic logic = tank.thinkLogic = new TankBotTaskLogic();
        FreeCameraInitSystem? camera = null;
        for (int visit = 0; visit < 2; visit++)
        {
            EnterByMenu();
            // The first visit stores the camera and the second compares with it, so the camera has
            // to be reused and not created again.
            Assert.Same(camera ??= Photo.FreeCamSystem, BaseInitSystem.MainPlayer);
            // One player in the list means that the photo camera does not count as a participant.
            Assert.Equal((0, false, 1), (GameTime.Scale, MouseLockManager.Instance.GetIsLock(), Players.Count));
            Assert.Equal(20, Vector3.Distance(CameraAPI.GetCameraTransform()!.Position, tank.GetPosition()), 2f);

            Game.Click(Panel.PhotoCameraTuneButton);
            Game.Click(Part("postfx-tab"));
            Game.Slide((GameSlider)Part("exposure-slider"), 0.2f);
            Assert.True(RPNVolumeSystem.HasSessionOverrides);
            // One press leaves photo mode altogether, even with the tuning controls open, and
            // takes the exposure override with it.
            Game.Press(Key.Escape);
            Game.Run(0.5f);
            Assert.Equal((1, true, false), (GameTime.Scale, MouseLockManager.Instance.GetIsLock(), RPNVolumeSystem.HasSessionOverrides));
            Assert.Equal((tank, tank.basePawn, logic), (BaseInitSystem.MainPlayer, LocalPlayerController.Instance!.Pawn, tank.thinkLogic));
        }

        Vector3 start = tank.GetPosition();
        Game.Hold(Key.W);
        Game.RunUntil(() => Vector3.Distance(start, tank.GetPosition()) > 5, atMostSeconds: 8);
    }

    [Fact]
    public void An_aircraft_waits_in_the_air_for_photos_and_obeys_its_pilot_afterwards()
    {
        PlayerGameData.SelectedVehicleInfo = TestField.Info("bf109g");
        FightOn("proving-ground", new PlayFieldGameMode());
        var flight = new Aircraft.Flight((FlightInitSystem)Player.Vehicle!);

        EnterByMenu();
        Assert.InRange(Vector3.Distance(CameraAPI.GetCameraTransform()!.Position, flight.Unit.GetPosition()), 5, 40);
        Game.Press(Key.Escape);
        Game.Run(3);

        // The new aim is level and at a right angle to the body, so reaching it takes a real turn
        // and not just a flight straight on.
        Vector3 way = flight.Aim = flight.Body.Transform.Right with { Y = 0 };
        Game.RunUntil(() => Turn.Between(flight.Nose, way) < 5, atMostSeconds: 15);
    }

    [Fact]
    public void Tanks_that_were_out_of_view_appear_when_the_camera_turns_and_a_click_focuses_on_them()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        Transform hull = Player.Vehicle!.GetRigidbody()!.Transform;
        // The ray starts 100 above a point 45 behind the hull and finds the ground there, so the
        // other tank stands where the player's view does not reach.
        Physics.Raycast(hull.Position - hull.Forward * 45 + Vector3.UnitY * 100, -Vector3.UnitY, out RayHit ground, 200, SceneLayers.EnvironmentMasks);
        BaseInitSystem other = Field.Spawn(7, TeamManager.Team.red, ground.Point + Vector3.UnitY).Vehicle!;
        List<MeshRenderer> meshes = other.Object.Collect<MeshRenderer>();

        EnterByMenu();
        Photo.FreeCamSystem!.CameraController!.SetOrbit(Turn.Angles(hull.Rotation).Y + 180, 20);
        // One very short step has to be enough for the meshes to come back, although game time
        // stands still.
        Game.Run(0.02f);
        Assert.Contains(meshes, static mesh => mesh.IsWorking);

        Vector3 onScreen = CamManager.Instance.GetGameCamera()!.WorldToScreen(other.GetPosition() + Vector3.UnitY);
        Game.Click(new Vector2(onScreen.X, onScreen.Y));
        // Without blur there is nothing to focus, so this click sets no marker. The same click
        // counts after the slider has been moved.
        Assert.False(Panel.PhotoFocusMarker.IsVisible);
        Game.Click(Panel.PhotoCameraTuneButton);
        Game.Click(Part("postfx-tab"));
        Game.Slide((GameSlider)Part("dof-slider"), 0.5f);
        Game.Click(new Vector2(onScreen.X, onScreen.Y));
        Assert.True(Panel.PhotoFocusMarker.IsVisible);
        // The camera is about 20 ahead of the player's tank and the other stands 45 behind it,
        // which makes roughly 65. The pattern takes 50.0 to 69.9, as in "64.2m · 50%".
        Assert.Matches(@"^[56]\d\.\dm · \d\d%$", ((TextBlock)Part("dof-value")).Text);
    }

    [Fact]
    public void A_mode_that_goes_on_to_another_map_can_be_photographed_there_too()
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        EnterByMenu();
        Game.Press(Key.Escape);
        bool stands = false;
        // The mode object stays the same while the scene under it is replaced, so the plugin must
        // not hold on to the camera or vehicle of the first map.
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid("river-valley"), () => stands = true);
        Game.RunUntil(() => stands, atMostSeconds: 120);
        Player.CreateVehicle(TestField.Info("t34_85"), PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red) + Vector3.UnitY, Quaternion.Identity);
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 20);
        Game.Run(3);

        Photo.Enter();
        Game.RunUntil(() => IsShown(UDocUIEnum.PHOTO_MODE_PANEL), atMostSeconds: 2);
        Game.Run(1);
        Assert.Equal(20, Vector3.Distance(CamManager.Instance.GetGameCamera()!.Transform.Position, Player.Vehicle!.GetPosition()), 2f);
    }

    /// <summary>
    /// With 0 the vehicle dies while the camera is still loading, with 1 a second after entry was
    /// requested. Both must end the same way.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_vehicle_that_dies_ends_it_all_while_the_camera_loads_too_and_its_wreck_is_seen(float seconds)
    {
        FightOn("proving-ground", new PlayFieldGameMode());
        Game.Run(1);
        Vector3 place = Player.Vehicle!.GetPosition();
        Photo.Enter();
        Game.Run(seconds);
        // Entry is refused from the moment it has been requested, not only once the panel is up.
        Assert.False(Photo.CanEnter());
        Player.Kill();
        Game.Run(3);
        // At most 15 from the place of death rules out the photo camera, which keeps a distance of
        // about 20.
        Assert.InRange(Vector3.Distance(place, CamManager.Instance.GetGameCamera()!.Transform.Position), 2, 15);
        Game.RunUntil(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 4);
        Assert.False(IsShown(UDocUIEnum.PHOTO_MODE_PANEL) || ViewSessionService.HasAnySession);
    }

    /// <summary>
    /// Hours wrap round the day in both directions: 25.5 becomes 1.5 and -0.5 becomes 23.5. Minutes
    /// are cut off, not rounded: 0.999 of an hour is 59.94 minutes and gives 59, so the text never
    /// reaches 24:00.
    /// </summary>
    [Theory]
    [InlineData(25.5f, "01:30")]
    [InlineData(-0.5f, "23:30")]
    [InlineData(0.375f, "00:22")]
    [InlineData(23.999f, "23:59")]
    public void Hours_become_a_time_of_day(float hours, string time) => Assert.Equal(time, FreeCameraTuneControls.TimeText(hours));

    private Control Part(string name) => Panel.root.Part<Control>($"camtune-{name}");

    /// <summary>
    /// Expects a unit under control and no menu open, since Escape is what opens the menu. The last
    /// second gives the camera time to reach its place before a test measures distances.
    /// </summary>
    private void EnterByMenu()
    {
        Game.Run(0.5f);
        Game.Press(Key.Escape);
        Game.Run(0.3f);
        Game.Click(Game.View<GameModeMenu_ViewBinding>().PhotoModeButton);
        Game.RunUntil(() => IsShown(UDocUIEnum.PHOTO_MODE_PANEL), atMostSeconds: 2);
        Game.Run(1);
    }
}
