using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The deploy bar, and the marks of capture zones.</summary>
public sealed class DeployTests : IDisposable
{
    private readonly HudField _field = new();
    private readonly List<(VehicleInfo? Vehicle, long Zone)> _requests = [];

    public DeployTests() => VtrEventManager.AddListener<CaptureZoneSpawnRequestEvent>(NoteRequest);

    private HeadlessGame Game => _field.Game;
    private CaptureZonePanel_ViewBinding View => Game.View<CaptureZonePanel_ViewBinding>();

    public void Dispose()
    {
        VtrEventManager.RemoveListener<CaptureZoneSpawnRequestEvent>(NoteRequest);
        _field.Dispose();
    }

    [Theory, InlineData(TeamManager.Team.red), InlineData(TeamManager.Team.blue)]
    public void The_bar_proposes_a_zone_that_the_player_holds(TeamManager.Team team)
    {
        GameDataManager.PlayerTeam = team;
        AddZone("A", TeamManager.GetEnemyTeam(), 1);
        AddZone("B", TeamManager.Team.none, 0);
        AddZone("C", team, 0.5f);
        long own = AddZone("D", team, 1);
        OpenDeployBar();

        Assert.Equal("D", View.PickPointNameLabel.Text);
        Game.Click(View.DeployButton);
        Assert.Equal((TestField.Info("t34_85"), own), Assert.Single(_requests));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Zones_are_chosen_with_a_click_while_the_bar_is_up()
    {
        long first = AddZone("A", GameDataManager.PlayerTeam, 1);
        long second = AddZone("B", TeamManager.Team.none, 0);
        OpenDeployBar();

        Game.Click(View.ZoneBar.Children[1]);
        Assert.Equal("B", View.PickPointNameLabel.Text);
        Assert.Contains("cz-pick-point-warning", View.PickPointSection.Classes);

        // A click on the mark over the zone itself.
        Game.Click(View.SceneZoneLayer.Children[0]);
        Assert.Equal("A", View.PickPointNameLabel.Text);
        Assert.DoesNotContain("cz-pick-point-warning", View.PickPointSection.Classes);

        ShowPickBar(false);
        Game.Click(View.ZoneBar.Children[1]);
        ShowPickBar(true);
        Game.Click(View.DeployButton);
        Assert.Equal(first, Assert.Single(_requests).Zone);
        Assert.NotEqual(first, second);
    }

    [Fact]
    public void Marks_leave_the_view_on_the_side_of_their_zone_and_never_cross_its_middle()
    {
        CaptureZoneAPI.AddCaptureZone("A", new Vector3(0, 0, 200), 30);
        OpenDeployBar();
        Transform eye = CamManager.Instance.GetGameCamera()!.Transform;
        Vector2 screen = UiHost.DesignSize;

        for (int degrees = -175; degrees < 180; degrees += 5)
        {
            // When the player is turned to the left, the zone is on his right.
            eye.SetPose(new Vector3(0, 3, 0), Quaternion.CreateFromAxisAngle(Vector3.UnitY, -degrees * Turn.ToRadians));
            Game.Run(0.04f);
            Vector2 mark = Game.MiddleOf(View.SceneZoneLayer.Children[0]) - screen / 2;
            Assert.True(degrees == 0 || MathF.Sign(mark.X) == MathF.Sign(degrees), $"The zone lies at {degrees}°, its mark at {mark}.");
            if (Math.Abs(degrees) > 90)
                Assert.True(MathF.Abs(mark.X) > screen.X / 2 - 120 || mark.Y < 120 - screen.Y / 2, $"The zone lies at {degrees}°, its mark at {mark}.");
        }
    }

    [Fact]
    public void In_the_fight_marks_keep_clear_of_the_displays_and_of_the_aim()
    {
        CaptureZoneAPI.AddCaptureZone("A", new Vector3(0, 0, 600), 30);
        _field.OpenDisplays();
        OpenDeployBar();
        ShowPickBar(false);
        Transform eye = CamManager.Instance.GetGameCamera()!.Transform;
        var mark = View.SceneZoneLayer.Children[0];
        Game.Run(0.04f);
        Assert.InRange(mark.Opacity, 0.1, 0.4);

        for (int degrees = 20; degrees <= 340; degrees += 5)
        {
            eye.SetPose(new Vector3(0, 3, 0), Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * Turn.ToRadians));
            Game.Run(0.04f);
            Vector2 place = Game.MiddleOf(mark);
            bool isOverCorner = MathF.Min(place.X, UiHost.DesignSize.X - place.X) < 320;
            Assert.True(place.Y > (isOverCorner ? 360 : 130) && mark.Opacity == 1, $"The zone lies at {degrees}°, its mark at {place}.");
        }
    }

    private static long AddZone(string name, TeamManager.Team owner, float progress)
    {
        int count = CaptureZoneManager.Instance.GetCaptureZoneInfos().Count;
        long id = CaptureZoneAPI.AddCaptureZone(name, new Vector3(-60 + 40 * count, 0, 200), 30);
        CaptureZoneAPI.SetCapturingZoneStatus(id, progress, owner, ECaptureStage.None);
        return id;
    }

    private void OpenDeployBar()
    {
        CamManager.Instance.GetGameCamera()!.Transform.SetPose(new Vector3(0, 3, 0), Quaternion.Identity);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CAPTURE_ZONE_PANEL);
        Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAPTURE_ZONE_PANEL), atMostSeconds: 5);

        VtrEventManager.DispatchEvent(new CaptureZoneSetVehicleListEvent { VehicleList = [TestField.Info("t34_85")] });
        ShowPickBar(true);
    }

    private static void ShowPickBar(bool isVisible) => VtrEventManager.DispatchEvent(new CaptureZonePickBarVisibilityEvent { IsVisible = isVisible });

    private void NoteRequest(CaptureZoneSpawnRequestEvent request) => _requests.Add((request.VehicleInfo, request.PointIndex));
}
