/*
 * Launches single projectiles of different kinds through a WeaponFixture and checks where they end
 * and whom they hurt. A test places vehicles, subscribes to hits or damage, launches, and waits
 * for the projectile to end before it asserts; the subscription has to come first or the event
 * would be missed. xUnit creates a new instance of the class for each test case, so each has its
 * own fixture, which Dispose takes down. Some tests also set the static GameDataManager.DamageMode
 * before they place a vehicle.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Hud;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>Proximity fuses, torpedoes, bombs and blasts.</summary>
public sealed class ProjectileKindTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// The fuse reaches 4 m. A shell that passes 4 m above an enemy's position bursts, one at 12 m
    /// does not, and neither does one above a vehicle of the shooter's own team.
    /// </summary>
    [Theory]
    [InlineData(TeamManager.Team.blue, 4, 0, true)]
    [InlineData(TeamManager.Team.blue, 4, 0.5f, true)]
    [InlineData(TeamManager.Team.blue, 12, 0, false)]
    [InlineData(TeamManager.Team.red, 4, 0, false)]
    public void Only_an_enemy_near_its_way_sets_off_a_proximity_fuse_even_just_before_the_ground(TeamManager.Team team, float height, float fall, bool bursts)
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red);
        _field.Bot("pt76", new Vector3(0, 0, 300), team);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(shooter);

        // The start is worked back from the point above the target. A level shell starts 280 m
        // before it, at Z = 20. With a fall of 0.5 it starts 20 steps back, at (0, 14, 280),
        // passes (0, 4, 300) and would meet the ground only 8 m farther on, so the fuse has to act
        // before the impact does.
        Vector3 way = new(0, -fall, 1), start = new Vector3(0, height, 300) - way * (fall > 0 ? 20 : 280);
        _field.Await(_field.Launch(shooter, new VTExplosionBullet { vtRange = 4, gravityDamper = 0, ExplosionRange = 5 }, start, Vector3.Normalize(way)));
        Assert.Equal(bursts ? 1 : 0, hits.Count);
        // Passes for an empty list, so it adds nothing to the cases without a burst.
        Assert.All(hits, hit => Assert.InRange(Vector3.Distance(hit.hitPoint, new Vector3(0, height, 300)), 0, 6));
    }

    [Fact]
    public void A_proximity_fuse_does_not_mind_what_the_shell_leaves_behind()
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", new Vector3(0, 0, -30), TeamManager.Team.red);
        _field.Bot("pt76", Vector3.Zero, TeamManager.Team.blue);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(shooter);

        // The shell starts 5 m in front of the enemy and flies away from it, so the enemy is
        // behind it from the first step.
        _field.Await(_field.Launch(shooter, new VTExplosionBullet { vtRange = 4, gravityDamper = 0, ExplosionRange = 5 }, new Vector3(0, 3, 5), Vector3.UnitZ));
        Assert.Empty(hits);
    }

    [Fact]
    public void A_torpedo_drops_into_the_sea_and_runs_below_it_until_it_meets_a_hull()
    {
        // The boat is turned by 90 degrees and so shows its side to the torpedo, which comes along
        // Z at the same X of 50.
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red), boat = _field.Bot("pt76", new Vector3(50, 0, 800), heading: 90);
        WeaponFixture.Hold(shooter, new Vector3(0, 30, 0));
        WeaponFixture.Hold(boat, new Vector3(50, 19.3f, 800));
        // The sea lies at a height of 20. The torpedo is dropped from 23, and the shooter is held
        // at 30, away from its path.
        OceanManager.Instance.AsyncInitialize(new Vector3(0, 20, 0), Quaternion.Identity, reuseSceneObject: true);
        _field.Game.Run(0.5f);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(shooter);

        var torpedo = (TorpedoBulletComponent)_field.Launch(shooter, new TorpedoBullet { velocity = 22, caliber = 533, waterLevel = -0.2f, ExplosionRange = 8 }, new Vector3(50, 23, 0), Vector3.UnitZ);
        _field.Game.RunUntil(() => torpedo.IsInWater, atMostSeconds: 2);
        _field.Await(torpedo);
        Assert.Equal(boat.GetIndex(), Assert.Single(hits).hitPlayerID);
        // The running depth is the sea level plus waterLevel: 20 - 0.2 = 19.8.
        Assert.Equal(19.8f, hits[0].hitPoint.Y, 0.3f);
    }

    [Fact]
    public void A_bomb_keeps_the_speed_of_its_carrier()
    {
        VehicleInitSystem carrier = _field.Bot("t34_85", Vector3.Zero);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(carrier);
        // Has to be set before the launch, since the bomb takes over the speed that its carrier
        // has at that moment.
        carrier.GetRigidbody()!.Velocity = new Vector3(10, 0, 0);

        _field.Await(_field.Launch(carrier, new Bomb(), new Vector3(0, 490, 100), Vector3.UnitZ));
        // A fall from 490 m takes about sqrt(2 * 490 / 9.8) = 10 s, in which 10 m/s carry the bomb
        // 100 m along X. Z stays at 100, so the launch direction itself adds no speed.
        Assert.InRange(Vector3.Distance(Assert.Single(hits).hitPoint, new Vector3(100, 0, 100)), 0, 1);
    }

    [Fact]
    public void A_shell_that_is_shot_down_twice_ends_once_and_harms_nobody()
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero);
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(shooter);
        BulletComponent shell = _field.Launch(shooter, new ExplosionBullet { velocity = 100 }, new Vector3(0, 50, 0), Vector3.UnitZ);
        _field.Game.Run(1);

        var near = new List<BulletComponent>();
        // Both queries add to the same list. The first looks far behind the shell and must find
        // nothing, or the single entry expected below would not be single.
        BulletManager.Instance.QueryDestructibleBulletsInRadius(new Vector3(0, 0, -200), 30, near);
        BulletManager.Instance.QueryDestructibleBulletsInRadius(shell.Position, 30, near);
        Assert.Single(near).ForceExplodeAt(shell.Position);
        // The second end, after ForceExplodeAt has already finished the shell.
        shell.Explode();

        // Two requests in a row have to give two different components. Had the double end made one
        // component available twice, both could get the same one.
        Assert.NotSame(BulletManager.Instance.GetBullet(new PenetrateBullet()), BulletManager.Instance.GetBullet(new PenetrateBullet()));
        Assert.Empty(hits);
    }

    [Fact]
    public void Where_hit_points_count_a_blast_between_two_enemies_hurts_both()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red);
        // The shell comes straight down at X = 0, between vehicles centred 2.2 m and 5 m away.
        // Both are within its explosion range of 9 m.
        VehicleInitSystem[] victims = [_field.Bot("pt76", new Vector3(-2.2f, 0, 100)), _field.Bot("pt76", new Vector3(5, 0, 100))];

        _field.Await(_field.Launch(shooter, new ExplosionBullet { damage = 600, penetration = 60, caliber = 150, ExplosionRange = 9 }, new Vector3(0, 50, 100), -Vector3.UnitY));
        Assert.All(victims, static victim => Assert.True(victim.basePawn!.hp.Get() < victim.basePawn.defaultHP));
    }

    /// <summary>
    /// The shell falls midway between two friends 7 m apart. The burst must neither raise the
    /// shooter's event for a shot that did not pierce nor be credited to either vehicle as blocked
    /// damage.
    /// </summary>
    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void A_burst_between_friends_is_no_shot_that_their_armour_has_stopped(EDamageMode mode)
    {
        GameDataManager.DamageMode = mode;
        VehicleInitSystem[] friends = [_field.Player("t34_85"), _field.Bot("is3", new Vector3(7, 0, 0), TeamManager.Team.red)];
        int stopped = 0;
        friends[0].vehicleComponents.mainTankFire!.OnNotPierced.AddListener((_, _) => stopped++);

        _field.Await(_field.Launch(friends[0], new ExplosionBullet { damage = 60, penetration = 20, caliber = 85, ExplosionRange = 6 }, new Vector3(3.5f, 30, 0), -Vector3.UnitY));
        _field.Game.Run(0.2f);
        Assert.Equal([0, 0, 0], [stopped, .. friends.Select(static friend => friend.basePawn!.totalBlockDamage.Get())]);
    }

    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HybridHealthModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void A_piercing_shot_is_felt_once(EDamageMode mode)
    {
        GameDataManager.DamageMode = mode;
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red), target = _field.Bot("pt76", new Vector3(0, 0, 60));
        var felt = new List<OnDamagedCallback>();
        target.basePawn!.OnDamaged.AddListener(felt.Add);

        BulletData shell = shooter.vehicleComponents.mainTankFire!.bulletDataList.OfType<PenetrateBullet>().First();
        // Aims at the engine so that a module lies in the path. A vehicle without a module of this
        // type is aimed at by its bot point instead.
        InternalModule? engine = target.referenceManager!.InternalModules.FirstOrDefault(static module => module.moduleType == EInternalModuleType.Engine);
        _field.Await(_field.Launch(shooter, shell, (engine?.GetCenterPosition() ?? target.GetBotPoint()!.Position) + 20 * Vector3.UnitX, -Vector3.UnitX));
        // Leaves time for a second damage event that might come after the shell has ended.
        _field.Game.Run(0.2f);
        Assert.Single(felt);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_shell_that_passes_below_a_barrel_goes_on_to_what_stands_behind_and_no_farther(bool isWalled)
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", new Vector3(-60, 0, 0), TeamManager.Team.red), passed = _field.Bot("is3", Vector3.Zero);
        // Half a metre short of the foremost point of the hit boxes. The shell crosses here at a
        // height of 1 m.
        float bow = passed.hitboxBounds.Max.Z - 0.5f;
        _field.Player("t34_85", new Vector3(25, 0, bow));
        if (isWalled)
            HudField.Block(SceneLayers.BuildingLayer, new Vector3(12, 2, bow), new Vector3(1, 4, 6));
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(shooter);

        _field.Await(_field.Launch(shooter, new PenetrateBullet { damage = 100, penetration = 100, caliber = 85 }, new Vector3(-20, 1, bow), Vector3.UnitX));
        // The wall is 1 m thick around X = 12, so its near face is at 11.5. Without it the shell
        // flies on to the tank centred at X = 25 and meets its near side. One hit in all means
        // that the passed vehicle was not struck and that nothing behind the first obstacle was.
        Assert.InRange(Assert.Single(hits).hitPoint.X, isWalled ? 11 : 20, isWalled ? 12 : 25);
    }

    [Fact]
    public void Where_hit_points_count_a_ram_hurts_the_rammed()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        VehicleInitSystem rammer = _field.Bot("is3", Vector3.Zero, TeamManager.Team.red), rammed = _field.Bot("pt76", new Vector3(0, 0, 7), heading: 90);
        _field.Game.Run(1);
        // The condition also drives the ram: it sets the speed to 30 km/h (8.3 m/s) anew whenever
        // it is checked, so that friction cannot stop the rammer before it has crossed the gap.
        _field.Game.RunUntil(() =>
        {
            rammer.GetRigidbody()!.Velocity = new Vector3(0, 0, 30 / 3.6f);
            return rammed.basePawn!.hp.Get() < rammed.basePawn.defaultHP;
        }, atMostSeconds: 2);
    }
}
