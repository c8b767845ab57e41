/*
 * Checks that values set on the parts of a design reach the spawned vehicle and take effect in a
 * battle. Each test changes properties through DesignBuilder.Set, registers the design, spawns it
 * and then measures behaviour, such as shots, angles, speed, damage or pierced armour. Values have
 * to be set before Register is called, as the spawned vehicle is made from what was registered.
 * Switch turns a property on and gives it its value in one step. The field and the t34_85 design
 * are made anew for each test, since xUnit creates an instance of the class per test.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>Values from the workshop apply in a battle.</summary>
public sealed class DesignValuesTests : IDisposable
{
    private readonly TestField _field = new();
    private readonly DesignBuilder _design = DesignBuilder.Tank("t34_85");

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Drive_turret_and_gun_do_as_they_are_told()
    {
        DesignBuilder.Set<DIYUserCustomizeHullProperty>(_design[DIYDataEnum.Hull], static hull => Switch(hull.maxSpeed, 20));
        DesignBuilder.Set<DIYUserCustomizeTurretProperty>(_design[DIYDataEnum.Turret], static turret =>
        {
            Switch(turret.maxTurretAngle, 30);
            Switch(turret.turretDegreesPerSecond, 60);
            Switch(turret.HP, 5000);
        });
        DesignBuilder.Set<DIYUserCustomizeGunProperty>(_design[DIYDataEnum.Gun], static gun =>
        {
            Switch(gun.ReloadTime, 3);
            Switch(gun.FirePowerMultiplier, 1e9f);
            Switch(gun.FireRecoilMultiplier, 0);
        });
        VehicleInitSystem tank = _field.Spawn(_design.Register());
        // The turret brings 5000 hit points, and the range leaves up to 2000 for the other parts.
        Assert.InRange(tank.CurPlayerStateParam.Health, 5000, 7000);

        TankFire gun = tank.vehicleComponents.mainTankFire!;
        // A multiplier of 1e9 exceeds what a short can hold, so damage must stop at 32767 and not
        // wrap around. A recoil multiplier of 0 must leave none.
        Assert.All(gun.bulletDataList, static shell => Assert.Equal((short.MaxValue, 0f), (shell.damage, shell.fireRecoil)));
        int shots = 0;
        gun.OnFired.AddListener((_, _) => shots++);
        TurretController turret = tank.vehicleComponents.mainTurretController!;
        tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
        // 65 steps of 0.2 seconds make 13 seconds. With 3 seconds to reload, shots fall at about
        // 0, 3, 6, 9 and 12 seconds, which is five, so four to six are accepted below.
        for (int i = 0; i < 13 * 5; i++)
        {
            // The target is straight to the right, at 90 degrees, so the turret must stop at its
            // limit of 30. It is set again on each step because the tank keeps moving.
            turret.SetTargetPosition(tank.GetPosition() + tank.InstanceMesh!.Transform.Right * 500);
            gun.DispatchFire(createBullet: true);
            _field.Game.Run(0.2f);
        }

        Assert.InRange(shots, 4, 6);
        Assert.Equal(30, turret.turretTraverseAngle, 0.5f);
        // The factor 3.6 turns metres per second into kilometres per hour: the limit of 20 is
        // about 5.6 metres per second.
        Assert.InRange(tank.GetRigidbody()!.Velocity.Length() * 3.6f, 16, 21);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void What_flies_from_a_mixed_belt_gets_stronger_too()
    {
        DesignBuilder design = DesignBuilder.Tank("gepard");
        // Read before the multiplier is set, and stored as an array so that it doesn't change
        // afterwards.
        int[] before = Damages();
        DesignBuilder.Set<DIYUserCustomizeGunProperty>(design[DIYDataEnum.Gun], static gun => Switch(gun.FirePowerMultiplier, 3));
        Assert.Equal(before.Select(static damage => damage * 3), Damages());

        // Registers and spawns the design afresh on each call, so the result reflects its values
        // at that moment. It looks inside the first chain of the belt, since the shells that fly
        // are the ones listed there.
        int[] Damages() => [.. _field.Spawn(design.Register()).vehicleComponents.mainTankFire!.bulletDataList.OfType<ChainBulletData>().First().chainBullets.Select(static shell => (int)shell.damage)];
    }

    [Fact]
    public void Hit_points_without_measure_are_as_many_as_a_part_can_have()
    {
        foreach (DIYUserDefined.Rule part in _design.Design.rules)
            DesignBuilder.Set<DIYUserCustomizeBaseProperty>(part, static values => Switch(values.HP, int.MaxValue));
        // Each part is capped on its own and the total is the sum, so three parts would give three
        // times IntToggleableProperty.MaxValue.
        Assert.Equal(_design.Design.rules.Count * IntToggleableProperty.MaxValue, _field.Spawn(_design.Register()).CurPlayerStateParam.Health);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Each_family_of_shells_is_fired_as_it_was_made()
    {
        BaseBulletProperty[] made =
        [
            new PenetrateBulletProperty(), new HEATBulletProperty(), new ATGMBulletProperty(), new ExplosionBulletProperty(),
            new ExplosionATGMBulletProperty(), new VTATGMBulletProperty(), new VTExplosionBulletProperty(), new SmokeBulletProperty()
        ];
        DesignBuilder.Set<DIYUserCustomizeGunProperty>(_design[DIYDataEnum.Gun], gun =>
        {
            // The number marks each shell: number 2 is called "shell 2" and does 102 damage, so a
            // shell that is swapped or lost shows up in the comparison.
            foreach ((int number, BaseBulletProperty shell) in made.Index())
            {
                shell.name.SetValue($"shell {number}");
                shell.damage.SetValue((short)(100 + number));
            }

            gun.bulletPropertyWrapper.value.AddRange(made);
            Switch(gun.ReloadTime, 0.5f);
        });
        VehicleInitSystem tank = _field.Spawn(_design.Register(), isPlayer: true);
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        // The class that is fired is named like its property without the suffix:
        // HEATBulletProperty must yield a HEATBullet. The order must be kept too, and no shell of
        // the original gun may remain.
        Assert.Equal(made.Select(static (shell, number) => (shell.GetType().Name.Replace("Property", ""), $"shell {number}", 100 + number, shell.GetWarHead())),
            gun.bulletDataList.Select(static shell => (shell.GetType().Name, shell.Name, (int)shell.damage, shell.GetWarHead())));
        Assert.All(gun.bulletDataList, static shell => Assert.NotNull(shell.bulletVFX));

        var fired = new HashSet<int>();
        gun.OnFired.AddListener((_, _) => fired.Add(gun.currentBulletId));
        // Allows up to 200 steps of 0.2 seconds, or 40 seconds, and ends as soon as every shell
        // has been fired.
        for (int i = 0; i < 200 && fired.Count < made.Length; i++)
        {
            // Finds the lowest number not fired yet. There is one, as the loop ends when all have
            // been fired.
            int next = Enumerable.Range(0, made.Length).First(shell => !fired.Contains(shell));
            // Selects only when the shell changes, so that loading isn't disturbed on every step.
            if (gun.currentBulletId != next)
                gun.SelectBullet(next);
            gun.DispatchFire(createBullet: true);
            _field.Game.Run(0.2f);
        }

        Assert.Equal(made.Length, fired.Count);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Guns_fall_silent_with_the_breech_that_they_were_tied_to()
    {
        // The gun has lost its own breech, so that of another gun on the deck has to serve.
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        DIYUserDefined.Rule spare = _design.Add("is3-gun", _design[DIYDataEnum.Hull], slot: 1);
        DesignBuilder.Set<DIYUserCustomizeGunProperty>(_design[DIYDataEnum.Gun], gun =>
        {
            gun.isInternalModuleEnabled.isEnabled = false;
            gun.connectedModules = [spare.ruleGuid];
        });
        // This gun depends on the same spare breech, so two guns hang on one module.
        DesignBuilder.Set<DIYUserCustomizeGunProperty>(_design.Add("item-autocannon", _design[DIYDataEnum.Hull], slot: 1), other => other.connectedModules = [spare.ruleGuid]);
        VehicleInitSystem tank = _field.Spawn(_design.Register());
        // The autocannon was added last, so it is at the end of the list.
        TankFire[] guns = [tank.vehicleComponents.mainTankFire!, tank.vehicleComponents.tankfireList[^1]];
        // Shows that both guns work at first, so the damage seen later comes from the breech.
        Assert.All(guns, static gun => Assert.False(gun.IsWeaponDamaged));
        // Single also proves that the spare breech is the only one, and thus that the main gun has
        // really lost its own.
        tank.referenceManager!.InternalModules.Single(static module => module.moduleType == EInternalModuleType.Breech).Component!.DoDamage(null, 1000);
        Assert.All(guns, static gun => Assert.True(gun.IsWeaponDamaged));
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// A mirror of -1 flips the turret along X and a size of 2 doubles it, and neither may change
    /// which plates stop the shell.
    /// </summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(-1, 1)]
    [InlineData(-1, 2)]
    public void Thick_plates_stop_what_thin_ones_let_through(float mirror, float size)
    {
        VehicleInitSystem shooter = _field.Spawn("t34_85", new Vector3(0, 0, -60), TeamManager.Team.red);
        BulletData shell = shooter.vehicleComponents.mainTankFire!.bulletDataList.First(static data => data is PenetrateBullet);
        Assert.True(IsPierced(armour: 20));
        Assert.False(IsPierced(armour: 900));

        // The armour value also serves as the Z position, so the two targets stand far apart, at
        // 20 and 900.
        bool IsPierced(int armour)
        {
            DesignBuilder design = DesignBuilder.Tank("m26");
            DIYUserDefined.Rule turret = design[DIYDataEnum.Turret];
            turret.scaleSize = new SerializeVector3(mirror * size, size, size);
            // Gives the same armour to 40 entries, so a turret with up to that many plates has one
            // for each.
            DesignBuilder.Set<DIYUserCustomizeTurretProperty>(turret, values => values.hitBoxProperties = [.. Enumerable.Range(0, 40).Select(_ => new HitBoxProperty
            {
                armor = new IntToggleableProperty(armour) { isEnabled = true }
            })]);
            VehicleInitSystem tank = _field.Spawn(design.Register(), new Vector3(0, 0, armour));
            _field.Game.Run(1);
            // Stays null until a hit is reported, and the first report counts. Listeners of an
            // earlier call stay on the gun, but they write to the variable of their own call.
            bool? isPierced = null;
            TankFire gun = shooter.vehicleComponents.mainTankFire!;
            gun.OnNotPierced.AddListener((_, _) => isPierced ??= false);
            gun.OnDamaged.AddListener((_, _) => isPierced ??= true);

            // Fires at the cheek of the turret, from the side.
            Transform target = tank.referenceManager!.TurretSceneNode!.Transform;
            // The aim point rises with the size of the turret: 0.35 above its origin at size 1 and
            // 0.7 at size 2.
            FiringRange.Launch(gun, shell, target.Position + Vector3.UnitY * (0.35f * size), -Vector3.UnitX, 20, armour);
            _field.Game.RunUntil(() => isPierced is not null, atMostSeconds: 2);
            tank.ManualDestroy();
            // Throws if the shell reported nothing within two seconds, so a miss fails the test
            // instead of counting as stopped.
            return isPierced!.Value;
        }
    }

    [Fact]
    public void A_charge_goes_off_with_its_vehicle()
    {
        _design.Add("item-charge", _design[DIYDataEnum.Hull], offset: new Vector3(0, 0.3f, 0));
        // The other tank stands 4.5 units to the side, near enough for the charge to reach it.
        VehicleInitSystem tank = _field.Spawn(_design.Register()), other = _field.Spawn("t34_85", new Vector3(4.5f, 0, 0), TeamManager.Team.red);
        _field.Game.Run(1);
        float health = other.basePawn!.hp.Get();
        // The tank is killed by hand and no shell is fired, so any health the other one loses
        // comes from this tank's end.
        tank.basePawn!.hp.Set(0);
        tank.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(1);
        Assert.True(other.basePawn.hp.Get() < health);
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// Sets the flag as well as the value, because a property has both and the tests need the value
    /// to be in force.
    /// </summary>
    private static void Switch<T>(ToggleableProperty<T> property, T value)
    {
        property.isEnabled = true;
        property.SetValue(value);
    }
}
