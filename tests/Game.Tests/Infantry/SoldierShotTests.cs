/*
 * Fires real weapons on a drill ground and checks who is hurt, how often a hit is reported and
 * what stops a bullet. Most tests follow one pattern: place targets, let DrillGround aim and
 * shoot, run the game long enough for the bullet to land, then compare hit points and ammunition.
 * The tank test creates its bullets directly instead, so the aim of the turret plays no part.
 * Tests that take Modes run once for each damage mode.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Xunit;
using static Vantrel.Core.EInternalModuleType;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierShotTests
{
    public static TheoryData<EDamageMode> Modes => [.. Enum.GetValues<EDamageMode>()];

    [Theory]
    [MemberData(nameof(Modes))]
    public void What_is_under_the_crosshair_is_hit_and_reported_once(EDamageMode mode)
    {
        using var ground = new DrillGround(mode);
        ArmyInitSystem player = ground.Player(weapons: "svt40");
        var hits = new List<WeaponDamageCallBackInfo.DamageType>();
        float struck = 0;
        // The two events are recorded apart: one gives the kinds of report, the other the height
        // at which the bullet struck.
        player.Weapon.OnDamagedArmy += hit => hits.Add(hit.damageType);
        player.Weapon.OnBulletApplyDamage.AddListener(hit => struck = hit.hitPoint.Y);
        // Near, middle and far shots at a standing target, then one at a target that comes closer
        // at 6.5 m/s, then one at 150 m to see the bullet drop.
        foreach ((float range, EInternalModuleType type, float speed) in new[] { (3f, Head, 0f), (3, Leg, 0), (10, Head, 0), (10, Leg, 0), (50, Head, 0), (50, Leg, 0), (14, Head, 6.5f), (150, Heart, 0) })
        {
            ArmyInitSystem target = ground.Target(Vector3.UnitZ * range);
            InternalModule part = target.Part(type);
            hits.Clear();
            player.Weapon.SupplyAmmunition();
            // The last callback moves the target towards the shooter by speed times one frame, so
            // a speed of 0 leaves it standing.
            ground.Aim(player, () => part.Transform.Position, () => target.Parts.Transform.Position -= Vector3.UnitZ * speed * DrillGround.Frame);
            float aimed = part.Transform.Position.Y;
            ground.Shoot(player);
            ground.Game.Run(0.5f);
            // At 150 m the bullet must land 3 to 40 cm below the point aimed at: some drop, but
            // not too much.
            if (range > 100)
                Assert.InRange(aimed - struck, 0.03f, 0.4f);

            string shot = $"{type} at {range} m";
            // A kill is reported in addition to the hit, so a deadly shot gives one Hit and one
            // Kill, and a wound gives one Hit alone.
            Assert.True(hits.Count(static hit => hit == WeaponDamageCallBackInfo.DamageType.Hit) == 1, $"{shot}: {string.Join(' ', hits)}");
            Assert.Equal(target.IsDestroyed ? 1 : 0, hits.Count(static hit => hit == WeaponDamageCallBackInfo.DamageType.Kill));
            // Parts are not checked under health-based damage, nor at long range, where the drop
            // can carry the bullet past the part. A shot in the head must kill under module-based
            // damage.
            if (mode != EDamageMode.HealthBased && range < 100)
                Assert.True(part.Component!.CurrentHitPoint < part.Component.MaxHitPoint && (type != Head || mode != EDamageMode.ModuleBased || target.IsDestroyed), shot);
            // The targets stand on one line, so one left standing would catch the next bullet.
            target.ManualDestroy();
        }

        Assert.Empty(ground.Game.Errors);
    }

    [Theory]
    [MemberData(nameof(Modes))]
    public void Walls_stop_a_shot_and_friends_take_no_harm(EDamageMode mode)
    {
        using var ground = new DrillGround(mode);
        ArmyInitSystem player = ground.Player(weapons: "svt40"), friend = ground.Target(new Vector3(5, 0, 10), isFriend: true), enemy = ground.Target(new Vector3(0, 0, 10));
        // Has to come before the wall: the line to the friend crosses the wall's depth about 0.3 m
        // off the middle, and the wall reaches 2 m to each side.
        ShootAt(friend);

        // The wall is so near that the barrel sticks through it.
        DrillGround.Block(new Vector3(0, 1.5f, 0.55f), new Vector3(4, 3, 0.1f));
        ShootAt(enemy);

        void ShootAt(ArmyInitSystem target)
        {
            int rounds = player.Weapon.GetClipCurBulletCount();
            ground.Aim(player, () => target.Part(Heart).Transform.Position);
            ground.Shoot(player);
            ground.Game.Run(0.5f);
            // One round less proves that the shot was fired, so an unharmed target can't be the
            // result of a trigger that did nothing.
            Assert.Equal(rounds - 1, player.Weapon.GetClipCurBulletCount());
            Assert.True(target.IsUnharmed);
        }
    }

    [Fact]
    public void It_takes_two_rounds_from_a_pistol()
    {
        using var ground = new DrillGround();
        ArmyInitSystem player = ground.Player(weapons: "p38"), target = ground.Target(Vector3.UnitZ * 10);
        // The first shot in the head must leave him alive and the second must kill him.
        foreach (bool kills in new[] { false, true })
        {
            ground.Aim(player, () => target.Part(Head).Transform.Position);
            ground.Shoot(player);
            ground.Game.Run(0.5f);
            Assert.Equal(kills, target.IsDestroyed);
        }
    }

    [Fact]
    public void A_rifle_does_nothing_to_a_Tiger_and_the_launcher_kills_it_from_the_side()
    {
        using var ground = new DrillGround();
        VehicleInitSystem tiger = ground.Field.Spawn("tiger_e", new Vector3(25, 0, 0), TeamAPI.GetEnemyTeam());
        ArmyInitSystem player = ground.Player(default, "mosin", "panzerschreck");
        Fire(along: 0);
        Assert.Equal(0, player.basePawn!.totalDamage.Get());

        player.Player!.SelectWeapon(1);
        // The shots are spread along the hull at -0.5, 0.2, 0.9 and 1.6 m, so they don't all
        // strike the same place.
        for (int shot = 0; shot < 4 && !tiger.IsDestroyed; shot++)
            Fire(along: shot * 0.7f - 0.5f);
        Assert.True(tiger.IsDestroyed);
        Assert.Equal(1, player.basePawn.totalDestroyed.Get());

        // Reads the current weapon on each call, so it fires the launcher once slot 1 is selected.
        // The six seconds before aiming leave time for the change or the reload.
        void Fire(float along)
        {
            player.Weapon.SupplyAmmunition();
            ground.Game.Run(6);
            ground.Aim(player, () => tiger.GetPosition() + new Vector3(0, 1.5f, along));
            ground.Shoot(player);
            ground.Game.Run(1);
        }
    }

    [Theory]
    [MemberData(nameof(Modes))]
    public void A_tanks_machine_gun_and_its_high_explosive_shell_kill_soldiers(EDamageMode mode)
    {
        using var ground = new DrillGround(mode);
        VehicleInitSystem tank = ground.Field.Spawn("tiger_e", team: GameDataManager.PlayerTeam);
        // The gun with the smallest calibre in the list is taken as the machine gun.
        TankFire cannon = tank.vehicleComponents.mainTankFire!, machineGun = tank.vehicleComponents.tankfireList.MinBy(static gun => gun.GetCaliber())!;
        ArmyInitSystem shot = ground.Target(new Vector3(-10, 0, 40)), blasted = ground.Target(new Vector3(10, 0, 40));
        int fired = 0;

        // Wait until the hull no longer rocks.
        ground.Game.Run(3);
        for (int round = 0; round < 6 && !shot.IsDestroyed; round++)
            Fire(machineGun, 0, shot.Part(Heart).Transform.Position);
        Assert.True(shot.IsDestroyed);

        // Aimed one metre beside him, so the blast has to kill him and not a direct hit.
        Fire(cannon, cannon.bulletDataList.FindIndex(static shell => shell is ExplosionBullet), blasted.GetPosition() + Vector3.UnitX);
        Assert.True(blasted.IsDestroyed, string.Join(' ', blasted.Parts.referenceManager.armyModules.Select(static part => part.Component?.CurrentHitPoint)));
        Assert.Empty(ground.Game.Errors);

        // The bullet starts 5 m above and 15 m in front of its goal and flies straight, as gravity
        // is off. The running number gives each bullet its own id.
        void Fire(TankFire gun, int kind, Vector3 at)
        {
            Vector3 from = at + new Vector3(0, 5, -15);
            gun.CreateBullet(BulletUIDUtil.EncodeUID(tank.GetIndex(), gun.GetIndex(), fired++, kind), from, Turn.Look(at - from), Vector3.Zero, gravity: false, isFakeBullet: false);
            ground.Game.Run(0.3f);
        }
    }
}
