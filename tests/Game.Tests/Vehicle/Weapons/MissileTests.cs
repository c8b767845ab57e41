/*
 * Flies guided missiles at sights and targets and checks where they go, what they hit and when
 * guidance is lost. A test spawns vehicles through the WeaponFixture, launches a missile built by
 * one of the two factory methods, and runs the game or awaits the missile's end, often moving the
 * target or camera meanwhile. Hits are collected in a list that must be requested before the
 * missile arrives. The last test needs no game and calls the guidance calculation directly.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;
using Vantrel.Core.Data;

namespace Vantrel.Tests.Vehicle.Weapons;

public sealed class MissileTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// Returns a new object on each call, so a test may change its missile without touching others.
    /// The fuel lasts 1.7, well within the 3 seconds after which the first test expects the missile
    /// to coast.
    /// </summary>
    private static ATGMBullet WireGuided() => new()
    {
        Name = "wire",
        caliber = 152,
        penetration = 600,
        velocity = 300,
        gravityDamper = 0,
        fireRecoil = 0,
        fuelDuration = 1.7f,
        acceleration = 190,
        deceleration = 11,
        maxRotateDegree = 40,
        disturbRange = 0.03f
    };

    /// <summary>
    /// The proximity range of 6 and the blast of 10 fit the radar test, which accepts a splash less
    /// than 12 from the target.
    /// </summary>
    private static VTATGMBullet RadarGuided() => new()
    {
        Name = "radar",
        caliber = 200,
        velocity = 300,
        gravityDamper = 0,
        guidanceType = EMissileGuidanceType.SARH,
        vtRange = 6,
        ExplosionRange = 10,
        acceleration = 300,
        maxRotateDegree = 40,
        disturbRange = 0.03f
    };

    /// <summary>
    /// Checks that steering goes on after the motor has stopped, and that a trip to the free camera
    /// in between does not break it.
    /// </summary>
    [Fact]
    public void A_missile_follows_the_sight_across_the_sky_and_coasts_to_its_range()
    {
        VehicleInitSystem player = _field.Player();
        _field.LookAt(player, new Vector3(0, 300, 4000));
        var missile = (RocketBulletComponent)_field.Launch(player, WireGuided(), new Vector3(0, 3, 4), Vector3.UnitZ);
        _field.Game.Run(3);
        Assert.Equal(EMissilePhase.Coast, missile.Phase);

        // The player switches to a free camera and back while the missile coasts.
        var look = new FreeLookSession(cameraPlayerUid: -500);
        look.Enter(null);
        // Entering takes effect only as the game runs, so the test waits for the active state
        // before it leaves again.
        _field.Game.RunUntil(look.IsActive.Get, atMostSeconds: 1);
        Assert.True(look.Exit());

        // The sight jumps aside while the missile coasts, so the last check fails if it no longer
        // steers.
        _field.LookAt(player, new Vector3(400, 500, 4000));
        _field.Game.RunUntil(() => missile.Position.Length() >= 3750, atMostSeconds: 25);
        Assert.InRange(missile.T, 17, 23);
        // Compares the line from the eye to the missile with the line of sight. This judges where
        // the missile is, not which way it points.
        Assert.InRange(Turn.Between(player.eyeTransform.forward, missile.Position - player.eyeTransform.position), 0, 0.2f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    [InlineData(15)]
    public void A_missile_hits_the_tank_that_the_player_keeps_in_his_sight(float speed)
    {
        // The start lies two seconds of travel to the left: at a speed of 15 the tank begins at x
        // = -30 and heads for x = 0.
        VehicleInitSystem player = _field.Player(), target = _field.Bot("m60a1", new Vector3(-speed * 2, 0, 600), heading: 90);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(player);
        // Forces the sideways speed, keeps the vertical one so that gravity still acts, and turns
        // the camera onto the tank. It must run again and again while the missile flies.
        void Follow()
        {
            RigidBody body = target.GetRigidbody()!;
            body.Velocity = new Vector3(speed, body.Velocity.Y, 0);
            player.vehicleComponents.playerCamera!.SetCameraDirection(target.GetBotPoint()!.Position);
        }

        Follow();
        _field.Game.Run(0.5f);
        _field.Await(_field.Launch(player, WireGuided(), new Vector3(0, 3, 4), Vector3.UnitZ), meanwhile: Follow);
        // Exactly one direct hit is demanded; splash entries in the list are ignored.
        Assert.Equal(target.GetIndex(), Assert.Single(hits, static hit => hit.damageType == BulletApplyDamageType.DirectHit).hitPlayerID);
    }

    /// <summary>
    /// The sight is 45 degrees off the launch direction, so a missile that still obeyed it would
    /// turn far from +Z within the two seconds. The player dies before the game takes a step.
    /// </summary>
    [Fact]
    public void Nobody_steers_the_missile_of_a_dead_player()
    {
        VehicleInitSystem player = _field.Player();
        _field.LookAt(player, new Vector3(2000, 300, 2000));
        var missile = (RocketBulletComponent)_field.Launch(player, WireGuided(), new Vector3(0, 3, 4), Vector3.UnitZ);
        player.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(2);
        Assert.InRange(Turn.Between(Vector3.UnitZ, missile.Forward), 0, 1);
    }

    /// <summary>
    /// With infinity the comparison below is never true and the bot stays in charge; with 1.5 a
    /// player takes over in mid-flight.
    /// </summary>
    [Theory]
    [InlineData(float.PositiveInfinity)]
    [InlineData(1.5f)]
    public void A_bot_s_homing_missile_leads_a_crossing_target_whoever_drives_meanwhile(float takeover)
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red), target = _field.Bot("is3", new Vector3(0, 0, 1500), heading: 90);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(shooter);
        ATGMBullet homing = WireGuided();
        homing.isAutoGuided = true;

        float start = GameTime.Now;
        _field.Await(_field.Launch(shooter, homing, new Vector3(0, 12, 4), Vector3.UnitZ),
            meanwhile: () =>
            {
                // The target's place is computed from the time since launch, so it crosses evenly
                // whatever its own driver does: after 2 seconds it is at x = 16.6.
                WeaponFixture.Hold(target, new Vector3(8.3f * (GameTime.Now - start), 0, 1500));
                if (GameTime.Now - start > takeover)
                    shooter.vehicleComponents.battleVehiclePawn!.ToPlayer();
            });
        Assert.Equal(target.GetIndex(), Assert.Single(hits, static hit => hit.damageType == BulletApplyDamageType.DirectHit).hitPlayerID);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(3, true)]
    [InlineData(5.2f, false)]
    public void A_radar_missile_bursts_beside_what_is_locked_unless_the_radar_is_silent_too_long(float silence, bool bursts)
    {
        // Done before the player is spawned, so that his vehicle is built with a radar.
        _field.Refit("t34_85", static numbers => numbers.groundAARadarData.hasRadar = true);
        VehicleInitSystem player = _field.Player(), target = _field.Bot("pt76", new Vector3(0, 0, 2800));
        WeaponFixture.Hold(target, new Vector3(300, 400, 2800));
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(player);
        BaseRadarSystem radar = player.GetRadarSystem()!;
        // There must be a contact before LockTarget has anything to lock.
        _field.Game.RunUntil(() => radar.Contacts.Count > 0, atMostSeconds: 4);
        radar.LockTarget();

        var missile = (RocketBulletComponent)_field.Launch(player, RadarGuided(), new Vector3(0, 5, 4), new Vector3(0.08f, 0.15f, 1));
        _field.Game.Run(0.5f);
        radar.SetWorkModeOff();
        // The heading is read 0.2 seconds after the radar goes off, so the whole silence is 0.2
        // longer than the parameter: 3.2 seconds are survived, 5.4 are not.
        _field.Game.Run(0.2f);
        Vector3 heading = missile.Forward;
        _field.Game.Run(silence);
        // Without the radar the missile must fly straight on.
        Assert.InRange(Turn.Between(heading, missile.Forward), 0, 0.1f);

        Assert.True(radar.TryLockTarget(target));
        _field.Await(missile);
        // A burst counts if a splash lies near the target or the missile hits directly; for the
        // long silence, neither may occur.
        Assert.Equal(bursts, hits.Any(hit => hit.damageType == BulletApplyDamageType.SplashDamage && Vector3.Distance(hit.hitPoint, target.GetPosition()) < 12) ||
            hits.Any(static hit => hit.damageType == BulletApplyDamageType.DirectHit));
    }

    /// <summary>
    /// With a factor of 4, a swing of 0.5 gives a turn of 2. A swing of 3 would give 12, but the
    /// limit is 40 * 0.16 = 6.4. A swing of 50 gives no turn at all.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 2)]
    [InlineData(3, 6.4f)]
    [InlineData(50, 0)]
    public void A_missile_turns_four_times_as_fast_as_its_line_of_sight_within_its_limit(float swing, float turn)
    {
        Vector3 sight = Vector3.UnitZ, target = Vector3.Transform(Vector3.UnitZ * 1000, Turn.Euler(0, swing, 0));
        Quaternion turned = MissileGuidanceUtil.ComputeProNav(ref sight, Vector3.Zero, Quaternion.Identity, target, 40, 0.16f, 4);
        Assert.Equal(turn, Turn.Delta(0, Turn.Angles(turned).Y), 0.02f);
    }
}
