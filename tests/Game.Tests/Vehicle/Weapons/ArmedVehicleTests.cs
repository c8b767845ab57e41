/*
 * Tries out weapons that differ from an ordinary tank gun: guided missiles, howitzers, flame and
 * laser, twin and belt-fed guns, rocket trucks and hull-aimed guns. The scenes use one
 * WeaponFixture to spawn the vehicles, aim the view and follow shells, and most look at the hits
 * or the damage reported afterwards. Weapons need game time to turn and load, so shots are usually
 * asked for again in each step of RunUntil until something happens. Fire does this for the main
 * gun and hands back the bullet. Some tests switch the global damage mode before they spawn
 * anything.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>The special weapons of the game's own vehicles serve their purpose.</summary>
public sealed class ArmedVehicleTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>Guns beside the sight, and those of a boat's other turrets, must also hit the point under the crosshair.</summary>
    [Theory]
    [InlineData("vt1")]
    [InlineData("bastion")]
    [InlineData("s100")]
    public void Through_the_sight_all_turning_guns_bear_on_what_the_cross_lies_on(string guid)
    {
        const int range = 300;
        VehicleInitSystem player = _field.Player(guid);
        // The wall is 2 m thick and centred one metre behind the range, so its front face is
        // exactly at z = 300.
        BotField.AddBlock(new Vector3(0, 0, range + 1), new Vector3(400, 200, 2));
        _field.LookAt(player, new Vector3(10, 8, range));
        _field.Game.Press(Key.E);
        // Gives the slower turrets time to come round before their direction is measured.
        _field.Game.Run(6);
        Transform eye = player.vehicleComponents.playerCamera!.CameraTransform;
        Assert.True(player.vehicleComponents.playerCamera.IsInSight);
        Assert.True(Physics.Raycast(eye.Position, eye.Forward, out RayHit cross, 2 * range, SceneLayers.NonWaterEnvironmentMasks));

        // Guns that cannot turn and those loaded with torpedoes do not follow the sight, so they
        // are left out. At least two must remain for the comparison to mean anything.
        TankFire[] guns = [.. player.vehicleComponents.tankfireList.Where(static gun => gun.GetTurretController()!.turretParams.turretDegreesPerSecond > 0 && gun.currentBullet is not ITorpedoType)];
        Assert.True(guns.Length > 1);
        Assert.All(guns, gun =>
        {
            Transform muzzle = gun.GetFFPoint()!;
            // Extends the barrel's straight line to the depth of the crosshair's point, without
            // any drop of the shell. With the muzzle at z = 5 and a forward Z of 0.98, a depth of
            // 300 is reached after 295 / 0.98 = 301 m.
            Vector3 hit = muzzle.Position + muzzle.Forward * ((cross.Point.Z - muzzle.Position.Z) / muzzle.Forward.Z);
            Assert.InRange(Vector3.Distance(hit, cross.Point), 0, 1);
        });
    }

    [Theory]
    [InlineData("hummel")]
    [InlineData("m109")]
    public void A_howitzer_hits_its_marker_behind_a_hill(string guid)
    {
        VehicleInitSystem howitzer = _field.Player(guid);
        // The block stands halfway to the marker, so a flat shot would end there and only a high
        // arc gets over it.
        BotField.AddBlock(new Vector3(0, 0, 300), new Vector3(60, 24, 10));
        SPGAimComponent aim = howitzer.Entity!.Get<SPGAimComponent>()!;
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(howitzer);

        // The range that is set in the sight must not affect the top-down view.
        howitzer.vehicleComponents.mainTurretController!.fireAngle = 10;
        _field.AimFromAbove(howitzer, 600);
        _field.Game.Run(25);
        Assert.False(aim.hasObstacles);

        Fire(howitzer);
        // The shell is measured against the predicted point of impact, not against the 600 m asked
        // for, because the marker itself may lie some way beyond that.
        Vector3 marker = aim.Arc.Impact;
        _field.Game.RunUntil(() => hits.Count > 0, atMostSeconds: 40);
        Assert.InRange(marker.Z, 590, 680);
        Assert.InRange(Vector3.Distance(hits[0].hitPoint, marker), 0, 5);
    }

    [Fact]
    public void The_M901_hits_a_crossing_tank_and_reaches_its_range_in_time()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        // With a million health points the target survives all ten missiles, so each shot has
        // something to hit.
        _field.Refit("is3", static numbers => numbers.PSParameter.Health = 1_000_000);
        VehicleInitSystem player = _field.Player("m901"), target = _field.Bot("is3", new Vector3(0, 0, 1500), heading: 90);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(player);
        for (int shot = 0; shot < 10; shot++)
        {
            _field.LookAt(player, new Vector3(0, 1.2f, 1500));
            BulletComponent missile = Fire(player);
            // The target's place is worked out from the time since the shot. 30 km/h is 8.33 m/s,
            // so after 6 s it is 50 m along, and with each new shot it starts again from x = 0.
            float start = GameTime.Now;
            _field.Await(missile, meanwhile: () =>
            {
                // The player aims at the target's nose, since the missile is not steered in its last two moves, and the target drives on.
                WeaponFixture.Hold(target, new Vector3(30 / 3.6f * (GameTime.Now - start), 0, 1500));
                player.vehicleComponents.playerCamera!.SetCameraDirection(target.GetPosition() + new Vector3(2.8f, 1.2f, 0));
            });
        }

        Assert.InRange(hits.Count(static hit => hit.damageType == BulletApplyDamageType.DirectHit), 9, 10);

        // The ten shots have used up ammunition, so the stock is filled up for the long shot.
        player.vehicleComponents.mainTankFire!.RestoreAmmunition();
        // The aim is well above the ground, so that nothing stops the missile on its way out.
        _field.LookAt(player, new Vector3(0, 300, 4000));
        BulletComponent far = Fire(player);
        // 3750 m in at most 25 s asks for an average of 150 m/s or more.
        _field.Game.RunUntil(() => far.Position.Length() >= 3750, atMostSeconds: 25);
        Assert.InRange(far.T, 17, 23);
    }

    [Fact]
    public void The_player_may_look_around_while_a_missile_is_on_its_way()
    {
        VehicleInitSystem player = _field.Player("m901"), target = _field.Bot("is3", new Vector3(0, 0, 1500), heading: 90);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(player);
        _field.LookAt(player, new Vector3(0, 1.5f, 1500));
        BulletComponent missile = Fire(player);
        VehicleCameraPlugin view = player.vehicleComponents.playerCamera!;
        // The view is locked only after the shot. From here on the camera turns freely, while the
        // missile must keep to the point aimed at before.
        view.LockView();
        _field.Game.Run(1);
        // The camera is turned to about 73 degrees from the line of fire, which the range of 50 to
        // 90 checks afterwards. The single hit must still be on the target.
        _field.Await(missile, meanwhile: () => view.SetCameraDirection(new Vector3(1000, 0, 300)));
        Assert.InRange(Turn.Between(view.CameraTransform.Forward, Vector3.UnitZ), 50, 90);
        Assert.Equal(target.GetIndex(), Assert.Single(hits).hitPlayerID);
    }

    [Fact]
    public void The_9K33_locks_a_flying_mech_and_its_missile_bursts_beside_it()
    {
        VehicleInitSystem player = _field.Player("osa"), mech = _field.Bot("kestrel", new Vector3(0, 0, 1500));
        BaseRadarSystem radar = player.GetRadarSystem()!;
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(player);
        // Puts the mech back at its place in the air. It has to be called in each step, during the
        // wait and during the flight, or physics would move the mech away.
        void Hover() => mech.GetRigidbody()!.Transform.Position = new Vector3(100, 150, 1500);

        _field.LookAt(player, new Vector3(100, 150, 1500));
        _field.Game.RunUntil(() =>
        {
            Hover();
            return radar.Contacts.Count > 0 && player.vehicleComponents.mainTankFire!.IsReloaded();
        }, atMostSeconds: 30);
        // The lock comes after the radar has a contact and the launcher is loaded, and before the
        // shot.
        radar.LockTarget();
        _field.Await(Fire(player), meanwhile: Hover);
        Assert.InRange(Vector3.Distance(hits[0].hitPoint, new Vector3(100, 152, 1500)), 0, 12);
    }

    [Theory]
    [InlineData("m4_flame", 9)]
    [InlineData("m4_flame", 42)]
    [InlineData("bastion", 100)]
    public void Flame_and_laser_kill_crew(string guid, float distance)
    {
        VehicleInitSystem player = _field.Player(guid), target = _field.Bot("pt76", new Vector3(0, 0, distance), heading: 90);
        // The weapon is picked by its way of reloading, since it need not be the vehicle's main
        // gun.
        TankFire gun = player.vehicleComponents.tankfireList.First(static weapon => weapon.ReloadPlugin is EnergyReloadPlugin);
        // The crew member nearest to the player is chosen, as the one with the least in front of
        // him.
        InternalModule man = target.ModuleManager!.InternalModules.Where(static module => module.IsCrew).MinBy(static crew => crew.GetCenterPosition().Z)!;
        _field.LookAt(player, man.GetCenterPosition());
        _field.Game.RunUntil(() =>
        {
            gun.Fire();
            return man.Component!.IsModuleDestroyed() || target.IsDestroyed;
        }, atMostSeconds: 15);
    }

    [Fact]
    public void The_VT_1_pitches_to_a_target_above_its_guns()
    {
        VehicleInitSystem tank = _field.Player("vt1");
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        // The target is placed 3 degrees above what the guns can reach by themselves: with a limit
        // of 10 degrees it would be at 13.
        float beyond = tank.vehicleTextData!.MTParameter.UpMaxDegree + 3;
        _field.LookAt(tank, Vector3.Transform(Vector3.UnitZ * 1000, Turn.Euler(-beyond, 0, 0)));
        _field.Game.Run(4);
        // The guns stop at their limit, so about those 3 degrees are missing. With the suspension
        // mode on, the hull has to make them up, down to half a degree.
        Assert.InRange(Miss(), 2, 5);

        tank.SuspensionModeAction!.SetSuspensionModeActive(true);
        _field.Game.Run(12);
        Assert.InRange(Miss(), 0, 0.5f);

        float Miss() => Turn.Between(gun.GetFFPoint()!.Forward, gun.GetTurretController()!.GetTargetPos() - gun.GetFFPoint()!.Position);
    }

    [Fact]
    public void The_guns_of_the_VT_1_fire_in_turn_and_one_that_is_out_of_order_does_not_hold_up_the_other()
    {
        VehicleInitSystem tank = _field.Player("vt1");
        VehiclePlayerBehavior player = tank.Entity!.Get<VehiclePlayerBehavior>()!;
        TankFire left = tank.vehicleComponents.tankfireList[0], right = tank.vehicleComponents.tankfireList[1];
        var shots = new List<TankFire>();
        left.OnBulletFired.AddListener(_ => shots.Add(left));
        right.OnBulletFired.AddListener(_ => shots.Add(right));
        // The left gun is passed in each time; it only names the group, and the group decides
        // whose turn it is.
        FireUntil(count: 4, () => player.TryFireInGroup(left));
        left.canControl = false;
        FireUntil(count: 5, () => player.TryFireInGroup(left));

        // Like a bot, the test only fires loaded guns.
        FireUntil(count: 6, () => tank.vehicleComponents.tankfireList.Where(static gun => gun.IsReloaded()).ToList().ForEach(static gun => gun.Fire()));
        // The first four shots alternate. The fifth would be the left gun's, but it is disabled,
        // so the right one fires. The sixth is also from the right, as the left does not answer a
        // direct call either.
        Assert.Equal([left, right, left, right, right, right], shots);

        // The count is the total so far, not the number of shots per call. Two shots in the same
        // step would jump past it, and the wait would run to its limit.
        void FireUntil(int count, Action pull) => _field.Game.RunUntil(() =>
        {
            pull();
            return shots.Count == count;
        }, atMostSeconds: 60);
    }

    [Theory]
    [InlineData("m901")]
    [InlineData("m109")]
    public void The_crew_measures_the_range_with_any_weapon_and_tells_nothing_of_the_sky(string guid)
    {
        VehicleInitSystem vehicle = _field.Player(guid);
        var ranges = new List<(float Metres, float Angle)>();
        // Kept in a variable, so that the very same delegate can be removed again.
        EventDispatcherDelegate<TankCrewSightSkillEvent> see = measured => ranges.Add((measured.FireDistance, measured.FireAngle));
        VtrEventManager.AddListener(see);
        BotField.AddBlock(new Vector3(0, 0, 800), new Vector3(60, 60, 10));
        // The first aim meets the block, whose front face is at z = 795. The second passes far
        // above it into the sky and must not raise an event, so just one measurement is expected.
        foreach (float height in (float[])[20, 2000])
        {
            _field.LookAt(vehicle, new Vector3(0, height, 795));
            vehicle.Entity!.Get<VehiclePlayerBehavior>()!.AutoChangeFireAngle();
            _field.Game.Run(6);
        }

        VtrEventManager.RemoveListener(see);
        (float metres, float angle) = Assert.Single(ranges);
        Assert.InRange(metres, 780, 800);
        Assert.InRange(angle, 0, 30);
    }

    [Theory]
    [InlineData(20)]
    [InlineData(60)]
    public void A_belt_fed_gun_fires_at_its_rate_however_few_frames_there_are(int framesPerSecond)
    {
        TankFire gun = _field.Player("gepard").vehicleComponents.mainTankFire!;
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 60);
        int shots = 0;
        gun.OnFired.AddListener((_, _) => shots++);
        // The loop always covers one second, as 20 steps of 0.05 s or 60 of a sixtieth. If the gun
        // needed 0.04 s per shot, 25 would be due, more than there are frames in the slower case,
        // so a frame may have to fire more than once.
        for (int frame = 0; frame < framesPerSecond; frame++)
        {
            gun.Fire();
            _field.Game.Host.StepFrame(1f / framesPerSecond);
        }

        Assert.Equal(1 / gun.tankFireParam!.advanceFireClass.SmallReloadTime, shots, 1f);
    }

    [Fact]
    public void Who_asks_for_a_new_magazine_while_it_is_being_changed_does_not_wait_longer()
    {
        var magazine = (MagazineReloadPlugin)_field.Player("bm21").vehicleComponents.mainTankFire!.ReloadPlugin!;
        _field.Game.Run(5);
        float left = magazine.GetReloadLeftTime();
        // Asks again five seconds into the change of magazine. The time left must not start over.
        magazine.ReloadMag();
        Assert.Equal(left, magazine.GetReloadLeftTime());
    }

    [Fact]
    public void The_BM_21_takes_an_enemy_with_it()
    {
        VehicleInitSystem truck = _field.Bot("bm21", Vector3.Zero, TeamManager.Team.red), enemy = _field.Bot("pt76", new Vector3(4.5f, 0, 0));
        var harm = new List<OnDamagedCallback>();
        enemy.basePawn!.OnDamaged.AddListener(harm.Add);

        truck.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(0.5f);
        // The neighbour must be harmed exactly once, with the truck itself named as the source
        // although it is already dead.
        Assert.Same(truck, Assert.Single(harm).fireOwner!.baseInitSystem);
    }

    [Fact]
    public void A_chain_of_loads_that_blow_up_gives_each_kill_to_the_truck_before()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        // The sides alternate, so each truck has an enemy beside it, 4 m and 4.5 m away.
        VehicleInitSystem first = _field.Bot("bm21", Vector3.Zero, TeamManager.Team.red), second = _field.Bot("bm21", new Vector3(4, 0, 0)),
            third = _field.Bot("pt76", new Vector3(8.5f, 0, 0), TeamManager.Team.red);
        var kills = new List<(BaseInitSystem Killer, BaseInitSystem Victim)>();
        foreach (VehicleInitSystem truck in (VehicleInitSystem[])[first, second])
            Assert.Single(truck.vehicleComponents.selfExplosionList).OnDestroyed.AddListener(victim => kills.Add((truck, victim)));
        // With one health point left, any harm from the neighbour's blast is enough to kill.
        second.basePawn!.hp.Set(1);
        third.basePawn!.hp.Set(1);

        first.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(0.5f);
        // The first truck sets off the chain but gets only the second as its kill. If its own
        // blast reached the third, another pair would show up here.
        Assert.Equal([(first, second), (second, third)], kills);
    }

    [Theory]
    [InlineData("m4_flame")]
    [InlineData("bastion")]
    public void Flame_and_laser_run_empty_and_recharge_for_one_unit_of_their_stock(string guid)
    {
        TankFire gun = _field.Player(guid).vehicleComponents.tankfireList.First(static weapon => weapon.ReloadPlugin is EnergyReloadPlugin);
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 30);
        int stock = gun.bulletCountList.Sum();
        _field.Game.RunUntil(() =>
        {
            gun.Fire();
            // The trigger is held until the energy runs out, and the clock for the recharge starts
            // at that moment.
            return !gun.IsSpecificAngleReloaded();
        }, atMostSeconds: 30);

        float emptied = GameTime.Now;
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 30);
        Assert.Equal(gun.GetReloadTime(), GameTime.Now - emptied, 0.2f);
        // The stock falls by one for the whole recharge, however many times Fire was called while
        // emptying it.
        Assert.Equal(stock - 1, gun.bulletCountList.Sum());
    }

    [Fact]
    public void Only_a_bot_s_M901_hits_softer()
    {
        Assert.Equal([1, 0.7f], ((VehicleInitSystem[])[_field.Player("m901"), _field.Bot("m901", new Vector3(20, 0, 0))])
            .Select(static carrier => carrier.vehicleComponents.mainTankFire!.DamageBuffedCoff.GetBuffValue(1)));
    }

    [Theory]
    [InlineData("m901", 300)]
    [InlineData("osa", 300)]
    [InlineData("gepard", 200)]
    [InlineData("m4_flame", 100)]
    [InlineData("bastion", 200)]
    [InlineData("kestrel", 300)]
    [InlineData("hummel", 300)]
    [InlineData("m109", 300)]
    [InlineData("bm21", 300)]
    [InlineData("vt1", 200)]
    public void A_bot_knows_how_to_use_it(string guid, float distance)
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        // The bot drives itself here and needs the mesh to find its way, so it is baked before the
        // vehicles appear.
        _field.BakeNavMesh();
        VehicleInitSystem target = _field.Bot("pt76", new Vector3(30, 0, distance / 2), heading: 90);
        // The two stand the given distance apart along z, with the target 30 m to the side: at 100
        // m that makes about 104 m.
        VehicleInitSystem bot = _field.Bot(guid, new Vector3(0, 0, -distance / 2), TeamManager.Team.red, isIdle: false);
        var harm = new List<OnDamagedCallback>();
        target.basePawn!.OnDamaged.AddListener(harm.Add);
        // Only harm done by the bot's main gun ends the wait; damage from its other weapons is
        // passed over.
        _field.Game.RunUntil(() => harm.Exists(hit => hit.fireOwner == bot.vehicleComponents.mainTankFire), atMostSeconds: 75);
    }

    /// <summary>
    /// Keeps pulling the trigger until a bullet exists, which also covers loading. No other bullet
    /// may be in the air when it is called, since the first one in the manager's list ends the wait
    /// and is returned.
    /// </summary>
    private BulletComponent Fire(VehicleInitSystem vehicle)
    {
        TankFire gun = vehicle.vehicleComponents.mainTankFire!;
        _field.Game.RunUntil(() =>
        {
            gun.Fire();
            return BulletManager.Instance.GetBulletComponents().Count > 0;
        }, atMostSeconds: 90);
        return BulletManager.Instance.GetBulletComponents()[0];
    }
}
