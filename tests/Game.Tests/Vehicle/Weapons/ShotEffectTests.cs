/*
 * Checks what can be seen of a shot: the muzzle flash, the projectile in flight, the mark where it
 * hits, and the end of shells that keep bouncing. Effects are spawned by name from PoolManager, so
 * a test first registers or warms the names it needs and then finds the spawned objects by name or
 * counts the active ones in a pool.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>The visible effects of a shot.</summary>
public sealed class ShotEffectTests
{
    [Fact]
    public void The_muzzle_flashes_the_shell_is_seen_in_flight_and_where_it_hits()
    {
        using var range = new FiringRange("t34_85", "is3");
        HeadlessGame game = range.Field.Game;
        TankFire gun = range.Gun;
        BulletVFX look = gun.currentBullet!.bulletVFX!;
        // The same strings serve as pool keys and as names of the scene objects, which is how Seen
        // can find a spawned effect.
        string flash = gun.tankFireParam!.muzzleFire.ToString();
        PoolManager effects = Scene.Create("Effects").Add<PoolManager>();
        effects.defaultPoolResources.Add(new PoolResource
        {
            spawnReses = [.. new[] { flash, look.weaponProjectileEffect, look.hitGround }.Select(static name => new SpawnRes { spawnName = name, spawnObject = Scene.Create(name) })]
        });
        effects.Init();

        game.RunUntil(gun.IsReloaded, atMostSeconds: 30);
        Vector3 muzzle = gun.GetFireEffectPoint()!.Position, hit = default;
        gun.OnBulletApplyDamage.AddListener(info => hit = info.hitPoint);
        gun.FireActionToClient(createBullet: true);
        // Checked before the game runs on, so the flash has to appear in the same step as the
        // shot.
        Assert.InRange(Vector3.Distance(Seen(flash).Position, muzzle), 0, 0.1f);
        game.Run(0.1f);
        float near = Vector3.Distance(Seen(look.weaponProjectileEffect).Position, muzzle);
        game.Run(0.2f);
        // At least 40 m more within 0.2 s means that the visible projectile travels at 200 m/s or
        // faster.
        Assert.InRange(Vector3.Distance(Seen(look.weaponProjectileEffect).Position, muzzle), near + 40, 1000);

        game.RunUntil(() => hit != default, atMostSeconds: 10);
        Assert.InRange(Vector3.Distance(Seen(look.hitGround).Position, hit), 0, 0.1f);
        Assert.Null(Scene.Find(look.weaponProjectileEffect));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void The_sight_hides_only_the_flash_of_the_gun_whose_barrel_it_looks_along()
    {
        using var field = new WeaponFixture();
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        VehicleInitSystem tank = field.Player();
        TankFire main = tank.vehicleComponents.mainTankFire!, second = tank.vehicleComponents.tankfireList.First(gun => gun != main);
        PoolManager.Warm([NameOf(main), NameOf(second)]);
        field.Game.Run(1);
        // Warming goes on while the game runs; until it is done, a missing flash could just mean
        // that its effect is not loaded.
        field.Game.RunUntil(static () => PoolManager.ResidentPackCount > 0 && !PoolManager.IsPrewarmPending, atMostSeconds: 10);
        Assert.Equal((true, true), (Flashes(main), Flashes(second)));

        // In the sight, the flash of the main gun would hide the target.
        tank.vehicleComponents.playerCamera!.ToggleZoomState();
        field.Game.Run(1);
        Assert.Equal((false, true), (Flashes(main), Flashes(second)));

        static string NameOf(TankFire gun) => gun.tankFireParam!.muzzleFire.ToString();

        // Fires the presentation alone and reports whether it took another object from the gun's
        // pool. The count is read directly before, so flashes still burning from earlier calls do
        // not matter.
        static bool Flashes(TankFire gun)
        {
            SpawnPool pool = PoolManager.Catalog!.Pools.Single(pool => pool.Key == NameOf(gun));
            int before = pool.ActiveCount;
            gun.PlayFirePresentation();
            return pool.ActiveCount > before;
        }
    }

    /// <summary>
    /// The ceiling's underside is 1 m above the floor (centre 2, height 2). At a slope of 0.05 a
    /// shell that keeps its angle needs 20 m from one surface to the other, so four bounces fit
    /// easily under its 1800 m.
    /// </summary>
    [Fact]
    public void A_shell_that_skips_between_floor_and_ceiling_ends_at_its_fourth_bounce()
    {
        const int shells = 200;
        using var range = new FiringRange("t34_85");
        SceneObject ceiling = Scene.Create("Ceiling");
        ceiling.Layer = SceneLayers.TerrainLayer;
        ceiling.Transform.Position = new Vector3(100, 2, 0);
        ceiling.Add<BoxCollider>(static box => box.Size = new Vector3(20, 2, 1800));

        int launched = 0, bounces = 0;
        // Kept in a variable because the same delegate is needed again to remove the listener.
        EventDispatcherDelegate<BulletSpawnedEvent> count = _ => launched++;
        VtrEventManager.AddListener(count);
        for (int i = 0; i < shells; i++)
            range.Launch(range.Shell<PenetrateBullet>(), new Vector3(100, 0, -800), Vector3.Normalize(new Vector3(0, -0.05f, 1)), distance: 10);
        VtrEventManager.RemoveListener(count);

        IReadOnlyList<BulletComponent> flying = BulletManager.Instance.GetBulletComponents();
        range.Field.Game.RunUntil(() =>
        {
            // Appending the highest count so far keeps it after shells have gone, and spares Max
            // an empty sequence, on which it would throw.
            bounces = flying.Select(static bullet => bullet.RicochetTimer).Append(bounces).Max();
            return flying.Count == 0;
        }, atMostSeconds: 3);
        // The highest count ever seen is 3, so the fourth contact ends a shell instead of being
        // counted.
        Assert.Equal((shells, 3), (launched, bounces));
        Assert.Empty(range.Field.Game.Errors);
    }

    private static Transform Seen(string name) => (Scene.Find(name) ?? throw new InvalidOperationException($"{name} is not to be seen.")).Transform;
}
