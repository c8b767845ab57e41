/*
 * Tests guns that do not simply fire a shell when asked: energy weapons, artillery aimed from
 * above, guns bound to a pose or to standing still, and a load that explodes with its vehicle. The
 * helpers first change the settings kept for the tank type through Arm or Refit and only then
 * create the vehicle, because it is built from those settings. EnergyGun and Restricted hand back
 * a gun that has finished loading, and Empty fires one until its charge is used up. The fixture
 * belongs to one test case and is disposed of after it.
 */
using System.Numerics;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.Infantry;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>Flame throwers and lasers, artillery, and guns that can only fire or load in a certain pose.</summary>
public sealed class SpecialGunTests : IDisposable
{
    private const string Tank = "t34_85";

    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// The flame reaches 30 m/s * 1.5 s = 45 m. The target stands sideways, and at 46 m its near
    /// side is still within reach although its centre is not; at 62 m the whole vehicle is too far
    /// away.
    /// </summary>
    [Theory]
    [InlineData(9, true)]
    [InlineData(46, true)]
    [InlineData(62, false)]
    public void Flame_kills_a_crew_from_close_by_to_its_full_reach(float distance, bool kills)
    {
        var flame = new FireBallBullet { Name = "flame", velocity = 30, isOverrideLifeTime = true, overrideLifetime = 1.5f, maxFlyDistance = 45 };
        (flame.fireBallModuleData.fuelMassPerShot, flame.fireBallModuleData.maxDamagePerShell) = (9000, 25);
        TankFire gun = EnergyGun(flame, ShellEffects.Flame(), shots: 40);
        VehicleInitSystem target = _field.Bot("panther_g", new Vector3(0, 0, distance), heading: 90);

        Empty(gun);
        // Longer than the lifetime of 1.5 s, so the last flame has also ended when the remaining
        // bullets are counted.
        _field.Game.Run(2);
        Assert.Equal(kills, target.IsDestroyed);
        Assert.Empty(BulletManager.Instance.GetBulletComponents());
    }

    [Fact]
    public void A_laser_stops_at_a_wall_runs_empty_and_fires_every_charge_that_it_has()
    {
        var laser = new LaserBullet { Name = "laser", penetration = 300, caliber = 30, moduleData = { explosiveMassEqualTNT = 30 } };
        TankFire gun = EnergyGun(laser, ShellEffects.Beam(), shots: 5);
        VehicleInitSystem target = _field.Bot("panther_g", new Vector3(0, 0, 100));
        SceneObject wall = BotField.AddBlock(new Vector3(0, 0, 50), new Vector3(20, 20, 2));
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(gun.vehicleInitSystem!);
        // Leaves the gun enough for one more load. The first five charges go into the wall, the
        // next five hit the target, and after that the gun must stay unloaded.
        gun.bulletCountList[0] = 1;

        Empty(gun);
        Assert.Empty(hits);
        Assert.True(gun.FirePlugin!.IsEffectActive);
        // The wall is 2 m thick around Z = 50, so its near face is at 49.
        Assert.Equal(49, gun.FirePlugin.BeamEnd.Z, 0.01f);

        wall.Destroy();
        Empty(gun);
        Assert.Equal(5, hits.Count(hit => hit.hitPlayerID == target.GetIndex()));
        _field.Game.Run(5);
        Assert.False(gun.IsReloaded() || gun.FirePlugin.IsEffectActive);
    }

    /// <summary>
    /// The target is 600 m away. For a high trajectory that is too near for a fast shell, and even more for a howitzer that faces downhill.
    /// </summary>
    [Theory]
    [InlineData(EParabolaType.Low, 130, false, 0, 590, 680)]
    [InlineData(EParabolaType.High, 95, false, 0, 590, 680)]
    [InlineData(EParabolaType.High, 200, false, 0, 700, 1100)]
    [InlineData(EParabolaType.High, 200, false, 8, 700, 1700)]
    [InlineData(EParabolaType.Low, 130, true, 0, 290, 300)]
    public void From_above_the_shell_lands_on_the_marker_and_a_house_in_the_arc_is_told(
        EParabolaType arc, float speed, bool hasHouse, float slope, float nearest, float farthest)
    {
        DrillGround.Block(default, new Vector3(12, 2, 12), slope);
        // The lifetime of 60 s outlasts a high arc. At 200 m/s and without drag, 600 m would need
        // about 86 degrees, which is beyond the 80 allowed below, so in those cases the marker
        // lies farther away than the point aimed at.
        _field.Arm(Tank, new ExplosionBullet { Name = "charge", velocity = speed, parabolaType = arc, fireRecoil = 0, isOverrideLifeTime = true, overrideLifetime = 60 });
        _field.Refit(Tank, static numbers =>
        {
            numbers.PSParameter.vehicleType = VehicleType.SPG;
            (numbers.MTParameter.actionData, numbers.MTParameter.UpMaxDegree, numbers.MTParameter.gunDegreesPerSecond) = (new SPGTurretAction { maxDistance = 900 }, 80, 30);
        });
        VehicleInitSystem howitzer = _field.Player(Tank, Vector3.UnitY);
        // The block stands halfway to the target. The low arc at 130 m/s peaks at about 27 m,
        // which clears the small block but not the tall one; the marker then moves to its near
        // face at Z = 295.
        BotField.AddBlock(new Vector3(0, 0, 300), new Vector3(60, hasHouse ? 120 : 30, 10));
        SPGAimComponent aim = howitzer.Entity!.Get<SPGAimComponent>()!;
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(howitzer);

        _field.AimFromAbove(howitzer, 600);
        // Raising the gun by as much as 80 degrees at 30 degrees per second takes under 3 s.
        _field.Game.Run(5);
        Assert.Equal(hasHouse, aim.hasObstacles);

        // Read before the shot, so that the hit is measured against what the player was shown when
        // firing.
        Vector3 marker = aim.Arc.Impact;
        howitzer.vehicleComponents.mainTankFire!.Fire();
        _field.Game.RunUntil(() => hits.Count > 0, atMostSeconds: 50);
        Assert.InRange(Vector3.Distance(hits[0].hitPoint, marker), 0, 5);
        Assert.InRange(marker.Z, nearest, farthest);
    }

    [Fact]
    public void A_hull_that_tilts_reaches_a_target_that_its_gun_alone_cannot()
    {
        _field.Refit(Tank, static numbers => (numbers.MTParameter.UpMaxDegree, numbers.MTParameter.DownMaxDegree, numbers.MTParameter.actionData) =
            (3, 3, new StrvTurretAction { attackingSuspension = 0.45f, wheelElevateClamp = 0.4f }));
        VehicleInitSystem tank = _field.Player(Tank);
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        float reload = gun.GetReloadTime();
        // A height of 105 m at 1000 m asks for about 6 degrees. The gun alone can rise by 3, which
        // leaves the miss of about 3 degrees checked below.
        _field.LookAt(tank, new Vector3(0, 105, 1000));
        _field.Game.Run(3);
        Assert.InRange(Miss(), 2, 5);

        tank.SuspensionModeAction!.SetSuspensionModeActive(true);
        _field.Game.Run(12);
        Assert.InRange(Miss(), 0, 0.5f);
        // The suspension mode also cuts the reload time to three quarters. Switching it off has to
        // restore the old value at once, without the game running on.
        Assert.Equal(0.75f * reload, gun.GetReloadTime(), 0.01f);

        tank.SuspensionModeAction.SetSuspensionModeActive(false);
        Assert.Equal(reload, gun.GetReloadTime());

        // The angle in degrees between the barrel and the line from the muzzle to the turret's
        // target.
        float Miss() => Turn.Between(gun.GetFFPoint()!.Forward, gun.GetTurretController()!.GetTargetPos() - gun.GetFFPoint()!.Position);
    }

    [Fact]
    public void A_gun_that_fires_only_standing_is_blocked_until_it_has_stood_for_a_while()
    {
        TankFire gun = Restricted(new TankFireStationaryRestrictionBuff { requiredStationaryTime = 1 });
        RigidBody body = gun.baseInitSystem!.GetRigidbody()!;
        // Sets the speed again at each check, since the vehicle would otherwise slow down before
        // the gun notices that it moves.
        _field.Game.RunUntil(() =>
        {
            body.Velocity = Vector3.UnitZ * 5;
            return gun.GetFireBlockedType() == EFireBlockedType.FireStationaryBlocked;
        }, atMostSeconds: 1);

        _field.Game.RunUntil(() => body.Velocity.Length() < 2, atMostSeconds: 10);
        // After 0.6 s of the required second the gun is still blocked; after 1.3 s in all it is
        // free.
        _field.Game.Run(0.6f);
        Assert.Equal(EFireBlockedType.FireStationaryBlocked, gun.GetFireBlockedType());
        _field.Game.Run(0.7f);
        Assert.Equal(EFireBlockedType.None, gun.GetFireBlockedType());
    }

    [Fact]
    public void A_gun_that_fires_only_where_its_player_looks_is_free_for_anybody_else()
    {
        VehicleInitSystem tank = _field.Player(Tank), other = _field.Bot(Tank, new Vector3(20, 0, 0));
        // Both tanks are told to aim behind them. After 0.2 s the turrets have not come round, so
        // the player's gun does not yet point where he looks and is blocked, while the same rule
        // leaves the bot's gun alone.
        tank.vehicleComponents.playerCamera!.SetCameraDirection(new Vector3(0, 0, -1000));
        other.vehicleComponents.mainTurretController!.SetTargetPosition(new Vector3(0, 0, -1000));
        _field.Game.Run(0.2f);
        Assert.Equal((EFireBlockedType.NotInRangeBlocked, EFireBlockedType.None), (Verdict(tank), Verdict(other)));

        static EFireBlockedType Verdict(VehicleInitSystem tank)
        {
            TankFire gun = tank.vehicleComponents.mainTankFire!;
            gun.tankFireParam!.isInRangeFire = true;
            return gun.GetFireBlockedType();
        }
    }

    [Fact]
    public void A_gun_goes_to_its_loading_angle_after_the_shot_and_fires_again_when_it_is_back()
    {
        TankFire gun = Restricted(new TankFireSpecificAngleReloadBuff { hasDelay = true, delay = 1, hasSpecificElevationAngle = true, specificElevationAngle = 8 });
        TurretController turret = gun.GetTurretController()!;
        gun.FireActionToClient(createBullet: true);
        // Just short of the delay of 1 s, so the gun must not have started towards its loading
        // angle.
        _field.Game.Run(0.9f);
        Assert.InRange(turret.elevationAngle, -1, 1);

        _field.Game.RunUntil(() => turret.elevationAngle > 7.7f, atMostSeconds: 4);
        Assert.NotNull(gun.baseInitSystem!.VehicleBuffContainer!.GetBuff<TankFireSpecificAngleReloadStatusBuff>());
        float? next = null;
        // Keeps the angle of the first shot only. The loop below tries to fire at each check, so
        // this is the earliest moment at which the gun is allowed to, and by then it has to be
        // level again.
        gun.OnFired.AddListener((_, _) => next ??= turret.elevationAngle);
        _field.Game.RunUntil(() =>
        {
            gun.FireActionToClient(createBullet: true);
            return next is not null;
        }, atMostSeconds: 8);
        Assert.InRange(next!.Value, -1, 1);
    }

    [Fact]
    public void A_launcher_turns_to_its_fixed_pose_while_it_loads()
    {
        // Despite its name, specificReloadElevation ends up as the traverse: while loading, the
        // turret turns to 20 degrees and the barrel goes down to 0. Before the shot it is the
        // other way round, with an elevation of 10 and no traverse.
        TankFire gun = Restricted(new TankFireSpecificAngleFireBuff { fireElevationAngle = 10, isSpecificReloadElevation = true, specificReloadElevation = 20 });
        TurretController turret = gun.GetTurretController()!;
        _field.Game.RunUntil(() => turret is { elevationAngle: > 9.5f, turretTraverseAngle: < 1 }, atMostSeconds: 5);
        gun.FireActionToClient(createBullet: true);
        _field.Game.RunUntil(() => turret is { elevationAngle: < 0.5f, turretTraverseAngle: > 19.5f }, atMostSeconds: 5);
    }

    [Fact]
    public void A_load_that_blows_up_hurts_an_enemy_once_and_its_owner_gets_the_credit()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        VehicleInitSystem truck = _field.Bot(Tank, Vector3.Zero, TeamManager.Team.red), enemy = _field.Bot("pt76", new Vector3(5, 0, 0));
        var load = new SelfExplodeBullet { damage = 300, penetration = 100, ExplosionRange = 12 };
        VehicleSelfExplosionFireSystem blast = truck.Entity!.Add<VehicleSelfExplosionFireSystem, VehicleSelfExplosionConfig>(new()
        {
            initSystem = truck,
            fireIndex = 9,
            explosionParam = new VehicleSelfExplosionParameter { explosionData = load, canTriggerOnExplode = true },
            explosionPoint = truck.GetBotPoint()
        });
        var harm = new List<OnDamagedCallback>();
        enemy.basePawn!.OnDamaged.AddListener(harm.Add);

        // The death of the truck sets off its load. The explicit call to Explode below must then
        // return false, and the enemy, 5 m away in a blast of 12 m, is hurt just once.
        truck.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(0.5f);
        Assert.False(blast.Explode());
        Assert.Same(truck, Assert.Single(harm).fireOwner!.baseInitSystem);
    }

    /// <summary>
    /// Gives a red tank at the origin an energy weapon with one unit of energy per shot, so shots
    /// is also the number of charges in a full load. It returns once the gun is loaded and its
    /// effects have been prewarmed.
    /// </summary>
    private TankFire EnergyGun(BulletData shell, TankFireEnergyVFX look, int shots)
    {
        _field.Arm(Tank, shell, gun => (gun.fireState, gun.energyVFX, gun.energyFire) =
            (FireState.Energy, look, new() { totalEnergy = shots, perShotEnergy = 1, perShotInterval = 0.1f, vfxDuration = 0.2f }));
        TankFire gun = _field.Bot(Tank, Vector3.Zero, TeamManager.Team.red).vehicleComponents.mainTankFire!;
        _field.Game.RunUntil(() => gun.IsReloaded() && PoolManager.ResidentPackCount > 0 && !PoolManager.IsPrewarmPending, atMostSeconds: 60);
        return gun;
    }

    private void Empty(TankFire gun)
    {
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 2);
        // Tries to fire at each check until no charge is left. With 0.1 s between shots, 40
        // charges take about 4 s, well within the limit.
        _field.Game.RunUntil(() =>
        {
            gun.FireActionToClient(createBullet: true);
            return !gun.IsSpecificAngleReloaded();
        }, atMostSeconds: 10);
    }

    /// <summary>
    /// Builds a tank whose main gun obeys the given rule and waits until it is loaded. The reload
    /// time of 5 s leaves the gun time to move to a loading pose and back.
    /// </summary>
    private TankFire Restricted(AbstractTankFireBuffCaster rule)
    {
        var reference = new AbstractTankFireBuffCasterSafeRef();
        reference.SetValue(rule);
        _field.Refit(Tank, numbers => (numbers.TFParameter.buffRefs, numbers.TFParameter.ReloadTime) = ([reference], 5));
        TankFire gun = _field.Bot(Tank, Vector3.Zero).vehicleComponents.mainTankFire!;
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 10);
        return gun;
    }
}
