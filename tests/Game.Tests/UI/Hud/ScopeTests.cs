/*
 * Checks the two movable overlays of a tank, the plot of its active protection and the scope of
 * its radar, against positions that the tests set up in the world. A test first adds the equipment
 * to the spawned tank and then calls Reopen, which takes the HUD away and brings it back so that
 * the overlays open for that equipment. Plot and Scope give the controls on the screen, and Part
 * gives the component behind them. The restart test replaces the whole field and expects place and
 * fold to return.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Vehicle.Attachments;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The movable displays of radar and active protection.</summary>
public sealed class ScopeTests : IDisposable
{
    /// <summary>
    /// Created before the field and disposed after it, so it spans both fields of the restart test.
    /// </summary>
    private readonly OwnHome _home = new();
    private HudField _field = new();
    private VehicleInitSystem _tank;

    public ScopeTests() => _tank = _field.SpawnPlayer();

    private HeadlessGame Game => _field.Game;
    private ApsOverlay_ViewBinding Plot => Game.View<ApsOverlay_ViewBinding>();
    private GroundAARadar_ViewBinding Scope => Game.View<GroundAARadar_ViewBinding>();

    public void Dispose()
    {
        _field.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void Plot_dots_and_voice_tell_what_the_launcher_does()
    {
        _tank.AddProtection(new APSProfile { interceptProbability = 1 });
        // The hull is moved off the origin and turned by 90, so a plot that measured from the
        // origin or from the world's axes would show wrong values.
        RigidBody hull = _tank.GetRigidbody()!;
        (hull.Position, hull.Rotation) = (hull.Position + new Vector3(-80, 0, 60), Turn.About(Vector3.UnitY, 90));
        TankFire enemy = _field.Spawn("is3", new Vector3(300, 0, 0), TeamManager.GetEnemyTeam()).vehicleComponents.mainTankFire!;
        Reopen();
        Assert.Equal(("RDY 4/4", 4), (Plot.ApsStripLabel.Text, FullDots()));

        var said = new List<CrewVoiceManager.QueuedVoice>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(said.Add);
        Game.Run(3);
        // The hull faces 90 and the shot comes from 150, so the plot, which counts from the hull's
        // nose, must show 60. The flash marks the interception at about 40 and not the launch at
        // 150.
        enemy.LaunchAt(_tank, bearing: 90 + 60, distance: 150, number: 1);
        ApsDisplayComponent plot = Part<ApsDisplayComponent>();
        Game.RunUntil(() => plot.Flashes.Count > 0, atMostSeconds: 1);
        Assert.Equal(60, plot.Flashes[0].Bearing, tolerance: 1);
        Assert.Equal(40, plot.Flashes[0].Distance, tolerance: 1);
        Assert.True(Assert.Single(plot.Threats).IsPriority);

        Game.Run(0.7f);
        // Flashes and threats are added up, so a sum of 0 means that both lists have emptied.
        Assert.Equal(("LOAD 3/4", 3, 0), (Plot.ApsStripLabel.Text, FullDots(), plot.Flashes.Count + plot.Threats.Count));
        Game.Run(1.2f);
        Assert.Equal("RDY 3/4", Plot.ApsStripLabel.Text);
        Assert.Equal(2, Assert.Single(said, static line => line.Type == CrewVoiceManager.CrewVoiceType.Aps).ParamValue);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_scope_shows_a_target_at_its_true_bearing_and_its_buttons_lock_it()
    {
        GroundAARadarSystem radar = _tank.AddRadar();
        VehicleInitSystem target = _field.Spawn("is3", new Vector3(100, 0, 387), TeamManager.GetEnemyTeam());
        Reopen();
        Assert.True(radar.TryLockTarget(target));
        // The target can be locked, but the lock is dropped again so that the button further down
        // has something to do.
        radar.DropLock();
        Game.Run(0.1f);
        Point place = Part<GroundAARadarDisplayComponent>().ToScope(radar.Contacts[0]) - Scope.RadarContactCanvas.Centre;
        // The target is about 400 away (100 aside, 387 ahead), which has to lie at half of the
        // usable radius. With a diameter of 204, half is (102 - 2) / 2 = 50 and the dot belongs at
        // about (12.5, -48.4). Y is negative because screen coordinates grow downward.
        double half = (Scope.RadarContactCanvas.Diameter / 2 - 2) / 2;
        Assert.Equal(100 / 400.0 * half, place.X, tolerance: 1);
        Assert.Equal(-387 / 400.0 * half, place.Y, tolerance: 1);

        Game.Click(Scope.RadarLockButton);
        Game.Run(0.3f);
        Assert.StartsWith("TRK · ", Scope.RadarStripLabel.Text, StringComparison.Ordinal);
        Control box = ((Panel)Scope.root).Children[0];
        // The box is expected around a point 2 above the target's position, within 2 pixels on the
        // screen.
        Vector3 seen = CamManager.Instance.GetGameCamera()!.WorldToScreen(target.GetPosition() + Vector3.UnitY * 2);
        Assert.True(Game.IsSeen(box) && Game.IsSeen(Scope.TRKOverlay));
        Assert.InRange(Vector2.Distance(Game.MiddleOf(box), new Vector2(seen.X, seen.Y)), 0, 2);

        Game.Click(Scope.RadarToggleButton);
        Game.Run(0.1f);
        Assert.False(radar.IsActive || Game.IsSeen(box) || Game.IsSeen(Scope.Root));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Each_frame_keeps_its_own_place_and_fold_over_a_restart()
    {
        _tank.AddProtection(new APSProfile());
        _tank.AddRadar();
        Reopen();
        // One frame is moved and the other folded, so a mix-up of their stored values would be
        // noticed.
        Game.Drag(Game.MiddleOf(Plot.ApsStripLabel), Game.MiddleOf(Plot.ApsStripLabel) + new Vector2(120, -60));
        Game.Click(Scope.CollapseButton);
        (Rect plot, Rect scope) = (Plot.Wrapper.Bounds, Scope.Wrapper.Bounds);

        // Ends the first game completely. Place and fold can reach the next field only by having
        // been stored.
        _field.Dispose();
        _field = new HudField();
        _tank = _field.SpawnPlayer();
        _tank.AddProtection(new APSProfile());
        _tank.AddRadar();
        Reopen();
        Assert.Equal((plot, scope, "–", "+"), (Plot.Wrapper.Bounds, Scope.Wrapper.Bounds, Plot.CollapseButton.Content, Scope.CollapseButton.Content));
        Assert.False(Game.IsSeen(Scope.Body));
        Assert.Equal(plot.X, CommonDataManager.Instance.GetPropertyValue("ApsOverlay", "DragLeft", 0f), tolerance: 1);
    }

    private static T Part<T>() => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<T>().Single();

    private int FullDots() => Plot.StatusContainer.GetLogicalDescendants().OfType<Control>().Count(static dot => dot.Classes.Contains("aps-ammo-dot--full"));

    /// <summary>Recreates the HUD, as a respawn does.</summary>
    private void Reopen()
    {
        _tank.vehicleComponents.battleVehiclePawn!.SpawnDefaultController();
        Game.Run(0.1f);
        // Both overlays must be gone here, or the checks after ToPlayer might look at the old
        // ones.
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.APS_OVERLAY) || UDocUIManager.Instance.IsUIShown(UDocUIEnum.GROUND_AA_RADAR_OVERLAY));
        _tank.vehicleComponents.battleVehiclePawn.ToPlayer();
        Game.Run(0.5f);
    }
}
