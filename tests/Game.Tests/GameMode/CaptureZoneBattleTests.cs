/*
 * Plays capture zone battles through the real form, panels and events, and checks who wins, where
 * bots and the player come back, and which way a new vehicle faces. Begin sets the score limit,
 * confirms the form and returns once the bots are alive, while the player is still without a
 * vehicle. Tests then change zones directly through CaptureZoneInfo or CaptureZoneAPI instead of
 * waiting for tanks to take them. Results arrive through Note, which stays subscribed from the
 * constructor to Dispose.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.OB;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode;

public sealed class CaptureZoneBattleTests : IDisposable
{
    private readonly Battlefield _field = new();
    private readonly List<(bool IsVictory, int Kills)> _results = [];

    public CaptureZoneBattleTests() => VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);

    public void Dispose()
    {
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        _field.Dispose();
    }

    [Fact]
    public void The_side_that_holds_more_zones_wins()
    {
        // A low limit lets the score decide within the 120 seconds allowed below; the other tests
        // use 2000 to keep the battle open.
        Begin(scoreToEnd: 60);
        AbstractBattlePlayer[] red = [.. GameModeManager.Instance.GetBattlePlayerList().Where(player => !player.IsLocalPlayer() && player.GetTeam() == Team.red)];
        Assert.Equal(5, red.Length);

        // No tank drives: red tanks stand in the open zones, all others at their base.
        foreach (VehicleInitSystem tank in GameModeManager.Instance.GetBattlePlayerList().Select(player => player.Vehicle).OfType<VehicleInitSystem>())
            tank.vehicleComponents.vehicleController!.vehicleInput!.canControl = false;
        // Copied into an array, because the filter would give other zones once some are taken.
        CaptureZoneInfo[] open = [.. CaptureZoneAPI.GetCaptureZoneInfos().Where(zone => !zone.IsComplete())];
        // Each open zone gets one red bot, so there may be no more than five of them. The extra
        // unit of height sets the tank above the zone's point.
        for (int i = 0; i < open.Length; i++)
            red[i].Vehicle!.Anchor.Position = open[i].point + Vector3.UnitY;

        _field.Game.RunUntil(() => _results.Count > 0, atMostSeconds: 120);
        // Exactly one victory, without a kill by the player, so the zones alone have decided it.
        Assert.Equal([(true, 0)], _results);
        Assert.True(CaptureZoneAPI.GetCaptureZoneInfos().Count(zone => zone.IsHeldBy(Team.red)) > CaptureZoneAPI.GetCaptureZoneInfos().Count(zone => zone.IsHeldBy(Team.blue)));

        // Nobody respawns after the result.
        _field.Game.Run(20);
        Assert.Empty(Identity.GlobalTeamList);
        Assert.Empty(_field.Game.Errors);
    }

    [Theory]
    [InlineData(Team.red)]
    [InlineData(Team.blue)]
    public void Bots_of_either_side_return_at_their_base(Team team)
    {
        Begin(scoreToEnd: 2000);
        // Has to be looked up before the loop below, as Single accepts just one zone held by the
        // team and the loop adds more.
        CaptureZoneInfo home = CaptureZoneAPI.GetCaptureZoneInfos().Single(zone => zone.IsHeldBy(team));
        // ToArray fixes the selection first, since capturing changes the very state that the
        // filter reads.
        foreach (CaptureZoneInfo zone in CaptureZoneAPI.GetCaptureZoneInfos().Where(zone => !zone.IsComplete()).ToArray())
            CaptureZoneAPI.CapturingZone(zone.GetIndex(), team, CaptureZoneInfo.maxCaptureProgress);

        AbstractBattlePlayer bot = GameModeManager.Instance.GetBattlePlayerList().First(player => player.IsAlive && player.GetTeam() == team);
        bot.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);

        // The next vehicle cannot be assembled, but the bot still returns.
        _field.Game.RunUntil(() => bot.Vehicle is { IsLoaded: false }, atMostSeconds: 40);
        bot.Vehicle!.ManualDestroy();
        _field.Game.RunUntil(() => bot.IsAlive, atMostSeconds: 40);
        // The team now holds the formerly open zones too, and still the bot must come back nearest
        // to its first one.
        Assert.Same(home, CaptureZoneAPI.GetCaptureZoneInfos().MinBy(zone => Vector3.Distance(zone.point, bot.Vehicle!.GetPosition())));
    }

    [Fact]
    public void The_player_deploys_dies_and_returns_to_a_zone_that_is_still_held()
    {
        Begin(scoreToEnd: 2000);
        CaptureZonePanel_ViewBinding panel = _field.Game.View<CaptureZonePanel_ViewBinding>();
        Assert.True(GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player));
        // The first zone is where the player starts by default; the second serves later as the
        // choice that falls through.
        CaptureZoneInfo home = CaptureZoneAPI.GetCaptureZoneInfos()[0], next = CaptureZoneAPI.GetCaptureZoneInfos()[1];
        _field.Game.Click(panel.DeployButton);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 20);
        Assert.True(Vector3.Distance(player.Vehicle!.GetPosition(), home.point) < 3 * home.radius);
        Assert.False(_field.Game.IsSeen(panel.DeployButton));

        VehicleInfo lost = player.VehicleInfo!;
        player.Vehicle.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        var mode = GameModeManager.Instance.GetGameMode<CaptureZoneGameMode>()!;
        // The lost vehicle is barred for 15 seconds, counted from its death.
        Assert.Equal(15, mode.GetVehicleCoolDownRemaining(lost), 0.1f);
        _field.Game.RunUntil(() => _field.Game.IsSeen(panel.DeployButton), atMostSeconds: 30);
        // The request below names this same vehicle, so its waiting time has to be over first.
        _field.Game.RunUntil(() => mode.GetVehicleCoolDownRemaining(lost) <= 0, atMostSeconds: 16);

        // Until his next deployment, the player watches the others.
        _field.Game.Click(panel.ChangeVehicleButton);
        _field.Game.Run(0.3f);
        _field.Game.Click(_field.Game.View<VehiclePickPanel_ViewBinding>().VPObserverButton);
        _field.Game.Run(0.3f);
        Assert.NotNull(OBService.Instance);

        // The zone that the player has chosen is lost before his request arrives, so he starts at home.
        next.SetZoneStatus(1, Team.blue, ECaptureStage.Own);
        VtrEventManager.DispatchEvent(new CaptureZoneSpawnRequestEvent { VehicleInfo = lost, PointIndex = next.GetIndex() });
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 20);
        Assert.True(Vector3.Distance(player.Vehicle!.GetPosition(), home.point) < 3 * home.radius);
        _field.Game.Run(0.3f);
        // Deploying must end the watching: the observer service is gone, the panel is closed, and
        // the camera follows the new vehicle.
        Assert.Equal((null, false), (OBService.Instance, BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL)));
        Assert.Equal(player.Vehicle, LocalPlayerController.Instance!.CameraManager.CurrentCameraSource?.ViewTarget);
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// One tank and one aircraft, because an aircraft may begin far above the zone and needs the
    /// height left out of the distance.
    /// </summary>
    [Theory]
    [InlineData("t34_85")]
    [InlineData("bf109g")]
    public void Whoever_deploys_between_the_bases_begins_there_and_looks_at_the_next_fight(string vehicle)
    {
        Begin(scoreToEnd: 2000);
        CaptureZoneInfo[] zones = [.. CaptureZoneAPI.GetCaptureZoneInfos()];
        CaptureZoneInfo own = zones.First(static zone => !zone.IsComplete());
        AbstractBattlePlayer player = BattleSteps.Player;
        // Makes an open zone the player's own, so that the request for it is granted.
        own.SetZoneStatus(1, player.GetTeam(), ECaptureStage.Own);
        VtrEventManager.DispatchEvent(new CaptureZoneSpawnRequestEvent { VehicleInfo = TestField.Info(vehicle), PointIndex = own.GetIndex() });
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 20);

        // Taking the zone's height leaves the horizontal distance; turning the Z axis by the
        // vehicle's rotation gives its forward direction.
        Vector3 place = player.Vehicle!.GetPosition() with { Y = own.point.Y }, ahead = Vector3.Transform(Vector3.UnitZ, player.Vehicle.GetRotation());
        // The next fight is the nearest zone that the player's team does not hold, whether open or
        // hostile.
        CaptureZoneInfo next = zones.Where(zone => !zone.IsHeldBy(player.GetTeam())).MinBy(zone => Vector3.Distance(zone.point, place))!;
        Assert.InRange(Vector3.Distance(place, own.point), 0, 5 * own.radius);
        // Both directions are flattened, so the climb or dive of an aircraft does not count
        // towards the 15 degrees.
        Assert.InRange(Turn.Between(VectorMath.Horizontal(ahead), VectorMath.Horizontal(next.point - place)), 0, 15);
    }

    /// <summary>Opens the form, confirms it as it is, and waits for the bots.</summary>
    private void Begin(int scoreToEnd)
    {
        BattleSteps.Choose("capturezone", ("ScoreToEnd", scoreToEnd));
        _field.Game.OpenForm(new CaptureZoneGameMode());
        _field.Game.Confirm();
        // The local player is left out because he has no vehicle until a test deploys him.
        _field.Game.RunUntil(() => BattleSteps.Players.All(player => player.IsAlive || player.IsLocalPlayer()), atMostSeconds: 60);
    }

    private void Note(ModeShowVictoryOrDefeatEvent result) => _results.Add((result.IsVictory, result.Kills));
}
