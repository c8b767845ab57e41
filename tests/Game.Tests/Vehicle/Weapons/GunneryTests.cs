/*
 * Plays out gunnery in a running game, from turning the turret to the hit. The tests spawn
 * vehicles in _field, point the turret with Aim and trigger the gun, then let game time pass,
 * since turning, loading and flight happen only while the game runs. Results come back through
 * listeners on the gun or from the state of the vehicles. Listeners must therefore be added before
 * the shot they are to observe.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

public sealed class GunneryTests : IDisposable
{
    private readonly TestField _field = new();

    /// <summary>
    /// xUnit creates a new instance of the class for each test, so a field serves one test and is
    /// closed here.
    /// </summary>
    public void Dispose() => _field.EndWithoutErrors(_field.Game);

    [Fact]
    public void A_tank_turns_its_gun_on_an_enemy_who_nobody_has_looked_at_and_destroys_it()
    {
        VehicleInitSystem target = _field.Spawn("t34_85", new Vector3(300, 0, 0), TeamManager.Team.blue);
        VehicleInitSystem tank = _field.Spawn("is3", Vector3.Zero, TeamManager.Team.red);
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        BaseInitSystem? killed = null;
        gun.OnDestroyed.AddListener(victim => killed = victim);
        Aim(tank, target.GetBotPoint()!.Position);

        // The turret looks ahead at first, and the enemy stands to the right.
        TurretController turret = tank.vehicleComponents.mainTurretController!;
        _field.Game.Run(1);
        // After one second the turret must be under way but not there yet, which shows that it
        // turns at a limited speed instead of jumping to 90.
        Assert.InRange(turret.turretTraverseAngle, 5, 60);
        _field.Game.RunUntil(() => MathF.Abs(turret.turretTraverseAngle - 90) < 1, atMostSeconds: 10);

        // Fire returns true, so the condition pulls the trigger at each check and then looks at
        // the target. Calls during loading have no effect.
        _field.Game.RunUntil(() => Fire(gun) && target.IsDestroyed, atMostSeconds: 120);
        Assert.Same(target, killed);
        Assert.False(tank.IsDestroyed);
    }

    [Fact]
    public void Friends_and_the_own_vehicle_are_not_harmed()
    {
        VehicleInitSystem friend = _field.Spawn("t34_85", new Vector3(0, 0, 60), TeamManager.Team.red);
        VehicleInitSystem tank = _field.Spawn("is3", Vector3.Zero, TeamManager.Team.red);
        Aim(tank, friend.GetBotPoint()!.Position);
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        int hits = 0;
        gun.OnBulletApplyDamage.AddListener(_ => hits++);
        // Waits for three reported hits, so that undamaged modules cannot be explained by shells
        // that missed. The event also comes for hits on a friend.
        _field.Game.RunUntil(() => Fire(gun) && hits >= 3, atMostSeconds: 120);
        _field.Game.Run(1);
        Assert.All(friend.referenceManager!.InternalModules.Concat(tank.referenceManager!.InternalModules),
            module => Assert.Equal(module.Component!.MaxHitPoint, module.Component.CurrentHitPoint));
    }

    [Fact]
    public void A_gun_loads_fires_kicks_and_runs_dry_kind_by_kind()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        int shots = 0;
        gun.OnFired.AddListener((_, _) => shots++);
        int stock = gun.bulletCountList.Sum();
        Assert.True(stock > 20, $"only {stock} shells");

        // The gun starts unloaded, so this trigger pull must neither fire nor use up a shell.
        gun.FireActionToClient(createBullet: true);
        Assert.Equal(0, shots);
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 20);
        gun.FireActionToClient(createBullet: true);
        Assert.Equal((1, stock - 1, false), (shots, gun.bulletCountList.Sum(), gun.IsReloaded()));
        _field.Game.Run(0.06f);
        // Velocity along the forward axis is negative when the tank is pushed backwards.
        Assert.True(Vector3.Dot(tank.GetRigidbody()!.Velocity, tank.GetRigidbody()!.Transform.Forward) < -0.02f, "no recoil");

        // Counted from the shot, the first check comes 0.06 + reload time - 0.5, so 0.44 s too
        // early, and the second 0.16 s after loading should be done.
        _field.Game.Run(gun.GetReloadTime() - 0.5f);
        Assert.False(gun.IsReloaded());
        _field.Game.Run(0.6f);
        Assert.True(gun.IsReloaded());

        // No kind of shell is selected here, so the gun has to go on to the next kind by itself
        // for the whole stock to reach zero.
        _field.Game.RunUntil(() => Fire(gun) && gun.bulletCountList.Sum() == 0, atMostSeconds: 1200);
        Assert.Equal(stock, shots);
        _field.Game.Run(10);
        gun.FireActionToClient(createBullet: true);
        Assert.Equal(stock, shots);
    }

    [Fact]
    public void Shells_fall_and_a_gun_raised_for_the_range_hits()
    {
        VehicleInitSystem tank = _field.Spawn("panther_g", isPlayer: true);
        TankFire gun = tank.vehicleComponents.mainTankFire!;

        // Use an explosive shell, since a solid shot might ricochet off the ground.
        gun.SelectBullet(gun.bulletDataList.FindIndex(static kind => kind is ExplosionBullet));
        // Takes the scatter out of the gun, so that the measured distances depend on the fall of
        // the shell alone.
        var steadyHand = new VehicleModuleBuff("", gun.BreechDispersionBuffedCoff);
        steadyHand.RefreshBuffValues(isZeroBuff: true, 0);
        gun.BreechDispersionBuffedCoff.AddBuff(steadyHand);
        BulletData shell = gun.currentBullet!;
        Vector3 muzzle = gun.GetFFPoint()!.Position;

        // Without gravity, a level shell would never land; with it, a shell from 2 m above the ground lands long before 1000 m.
        float ground = FlightDistance(gun, new Vector3(0, muzzle.Y, 2000));
        Assert.InRange(ground, 300, 700);

        float angle = BallisticSolver.DropAngle(800, shell.velocity, shell.GetGravityDamper(), shell.GetDrag());
        // Raises the gun above the line to the aim point. Aim does not touch this value, so it
        // still holds inside FlightDistance.
        tank.vehicleComponents.mainTurretController!.fireAngle = angle;
        float raised = FlightDistance(gun, new Vector3(0, 0.5f, 800));
        // The aim point is half a metre above the ground, so the shell flies on a little past 800;
        // the upper bound leaves more room for that.
        Assert.InRange(raised, 790, 860);
    }

    [Fact]
    public void The_turret_of_a_tank_destroyer_stays_in_its_arc()
    {
        VehicleInitSystem tank = _field.Spawn("su100");
        TurretController turret = tank.vehicleComponents.mainTurretController!;
        Aim(tank, new Vector3(-500, 2, 0));
        _field.Game.Run(10);
        Assert.False(turret.isTargetWithinRange);
        // The target lies square to the left, outside the arc. The turret must stop at its limit
        // on that side and report the target as out of range.
        Assert.Equal(turret.turretParams.GetMaxTurretNegativeAngle(), turret.turretTraverseAngle, 0.01f);
        Assert.InRange(turret.turretTraverseAngle, -30, -2);
        // 500 up and 100 ahead is a climb of about 79 degrees, which tests the upper stop while
        // the direction stays within the arc.
        Aim(tank, tank.GetPosition() + new Vector3(0, 500, 100));
        _field.Game.Run(10);
        Assert.Equal(turret.maxElevation, turret.elevationAngle, 0.01f);
    }

    private static void Aim(VehicleInitSystem tank, Vector3 at)
    {
        TurretController turret = tank.vehicleComponents.mainTurretController!;
        // Adds a provider just once per turret; later calls merely move its target. Without the
        // check, another provider and scene object would pile up with each call.
        if (turret.GetTargetProvider<TurretTransformTargetProvider>() is null)
            turret.AddTargetProvider(new TurretTransformTargetProvider(Scene.Create("Aim").Transform, 1));
        turret.SetTargetPosition(at);
    }

    /// <summary>
    /// Returns true so that it can stand before &amp;&amp; in a RunUntil condition, firing at each
    /// check.
    /// </summary>
    private static bool Fire(TankFire gun)
    {
        gun.FireActionToClient(createBullet: true);
        return true;
    }

    /// <summary>Distance between the muzzle and the point where the next shell hits the ground.</summary>
    private float FlightDistance(TankFire gun, Vector3 aim)
    {
        Aim(gun.vehicleInitSystem!, aim);
        // Gives the turret time to settle on the new aim, as the shell leaves in whatever
        // direction the gun has at that moment.
        _field.Game.Run(5);
        _field.Game.RunUntil(gun.IsReloaded, atMostSeconds: 20);
        float? distance = null;
        // Listeners of earlier calls stay on the gun, but they write to the variable of their own
        // call and cannot disturb this one.
        gun.OnBulletApplyDamage.AddListener(hit => distance = hit.distance);
        gun.FireActionToClient(createBullet: true);
        _field.Game.RunUntil(() => distance is not null, atMostSeconds: 10);
        return distance!.Value;
    }
}
