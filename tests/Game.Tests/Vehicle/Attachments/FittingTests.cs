/*
 * Tests fittings that react to what their vehicle does: missiles, rocket tubes, a turbine's sound,
 * a cartridge port, a wave shield with jet covers, and a ship's bell. Tests that fire start from
 * Loaded, which spawns a vehicle and waits for its main gun. They then drive the game by fixed
 * times or until a condition holds, and measure the fitting's transform, activity or sound. Hinged
 * parts are judged by the angle between two up vectors, as in Opening.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Attachments;

public sealed class FittingTests : IDisposable
{
    private readonly TestField _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_missile_leaves_its_rail_with_its_own_shot_only()
    {
        VehicleInitSystem launcher = Loaded("osa");
        Transform[] missiles = [.. All<VehicleAmmoVisualAttachment>(launcher).Select(visual => visual.visualModel!.Transform)];
        launcher.vehicleComponents.mainTankFire!.DispatchFire(createBullet: true);
        Game.Run(0.2f);
        // Exactly one missile may be more than 2 units from its rail; the others have to stay
        // behind.
        Assert.Single(missiles, missile => missile.LocalPosition.Length() > 2);
        // The exact comparison with zero works because a reloaded missile is put back at its
        // rail's origin instead of drifting there.
        Game.RunUntil(() => missiles.All(missile => missile.LocalPosition == Vector3.Zero), atMostSeconds: 60);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Rockets_show_in_their_tubes_only_while_the_launcher_is_loaded()
    {
        VehicleInitSystem launcher = Loaded("bm21");
        TankFire gun = launcher.vehicleComponents.mainTankFire!;
        SceneObject rounds = All<VehicleAmmoVisualAttachment>(launcher).Single().visualModel!;
        Game.Run(0.3f);
        Assert.True(rounds.Active);
        // The condition itself pulls the trigger at each check, so the launcher keeps firing until
        // its tubes show empty.
        Game.RunUntil(() =>
        {
            gun.Fire();
            return !rounds.Active;
        }, atMostSeconds: 60);
        Assert.False(gun.IsReloaded());
        Game.RunUntil(() => rounds.Active, atMostSeconds: 120);

        // Without ammunition, the tubes are empty.
        Array.Clear(gun.bulletCountList);
        Game.Run(0.3f);
        Assert.False(rounds.Active);
    }

    [Fact]
    public void A_turbine_is_heard_beside_the_engine_until_the_vehicle_is_lost()
    {
        // The run-time content has to be loaded before the vehicle spawns, or its sound might not
        // be there to play.
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        VehicleInitSystem tank = _field.Spawn("gepard", isPlayer: true);
        Game.RunUntil(IsWhining, atMostSeconds: 10);
        tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.RunUntil(() => !IsWhining(), atMostSeconds: 5);
        Assert.Empty(Game.Errors);

        // Event names with "start" are left out, so the start-up sound alone does not count as the
        // running turbine.
        bool IsWhining() => Game.Host.Service<AudioService>().PlayingEvents.Any(name => name.Contains("turbine") && !name.Contains("start"));
    }

    [Fact]
    public void What_sits_on_a_gun_learns_which_gun_that_is()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        // The round begins with a wrong identifier. Registering the gun that lists its place must
        // overwrite it, after which the lookup by that identifier finds the gun.
        var round = new VehicleAmmoVisualAttachment { connectGunGuid = "another" };
        VehicleAttachmentMonoComponent place = Scene.Create("Round").Add<VehicleAttachmentMonoComponent>(marker => marker.slot.attachment = round);
        TankFire gun = tank.Entity!.Add<TankFire, TankFireConfig>(
            tank.vehicleComponents.mainTankFire!.Config with { fireIndex = 9, isExtraTurret = true, attachments = [place] });
        tank.RegisterTankFire(gun, "late", isInitialStage: false);
        Assert.Same(gun, tank.GetVehicleModuleByGuid(round.connectGunGuid));
    }

    [Fact]
    public void The_port_for_spent_cases_opens_after_a_shot_and_shuts_again()
    {
        VehicleInitSystem tank = Loaded("t72b");
        VehicleAnimationAttachment port = All<VehicleAnimationAttachment>(tank).Single();
        tank.vehicleComponents.mainTankFire!.DispatchFire(createBullet: true);
        Game.Run(0.9f);
        // The flap is about 85 degrees open 0.9 seconds after the shot and has to be shut again at
        // 1.9 seconds, each within 1 degree.
        Assert.Equal(85, Opening(port), 1f);
        Game.Run(1);
        Assert.Equal(0, Opening(port), 1f);
    }

    [Fact]
    public void An_amphibian_raises_its_shield_and_opens_its_jets_in_the_water_only()
    {
        VehicleInitSystem tank = _field.Spawn("pt76");
        VehicleWaveShieldAttachment shield = All<VehicleWaveShieldAttachment>(tank).Single();
        ShipTests.Flood(4);
        Game.Run(8);
        // The raised shield is compared with the marker for its active pose, not with a fixed
        // angle.
        Assert.InRange(Turn.Between(shield.waveShieldTransform!.Up, shield.activateTrans!.Up), 0, 0.5f);
        Assert.Equal([85, 85], All<VehicleAnimationAttachment>(tank).Select(cover => MathF.Round(Opening(cover))));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_bell_swings_and_stays_on_board()
    {
        ShipTests.Flood(12);
        VehicleInitSystem boat = _field.Spawn("elco80", new Vector3(0, 11, 0));
        Transform bell = All<VehicleJointAttachment>(boat).Single().joint!.Transform;
        boat.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
        float widest = 0;
        // A swing passes through its rest position, so a single reading could miss it. The loop
        // takes 100 samples over 10 seconds and keeps the widest angle.
        for (int moment = 0; moment < 100; moment++)
        {
            Game.Run(0.1f);
            widest = MathF.Max(widest, Turn.Between(bell.Up, bell.Parent!.Up));
        }

        // The lower limit proves that the bell moves at all, the upper one that it does not turn
        // over. The next check proves that the joint holds it in place.
        Assert.InRange(widest, 3, 65);
        Assert.InRange(bell.LocalPosition.Length(), 0, 0.05f);
        Assert.Empty(Game.Errors);
    }

    private static IEnumerable<T> All<T>(VehicleInitSystem vehicle) where T : AbstractVehicleAttachment => vehicle.vehicleComponents.GetAttachments<T>();

    /// <summary>
    /// Gives the angle in degrees between the animation's root and its child "Moving", which is 0
    /// when shut. The model must have a child of that name.
    /// </summary>
    private static float Opening(VehicleAnimationAttachment flap) => Turn.Between(flap.animation!.Transform.Up, flap.animation.Transform.Find("Moving")!.Up);

    /// <summary>
    /// Waits for the main gun because a shot dispatched from an unloaded vehicle would not show the
    /// normal cycle.
    /// </summary>
    private VehicleInitSystem Loaded(string guid)
    {
        VehicleInitSystem vehicle = _field.Spawn(guid);
        Game.RunUntil(() => vehicle.vehicleComponents.mainTankFire!.IsReloaded(), atMostSeconds: 60);
        return vehicle;
    }
}
