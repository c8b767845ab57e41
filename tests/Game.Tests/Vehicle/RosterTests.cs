/*
 * Puts the whole roster through driving, firing, destruction and clean-up in one world that is
 * half quay and half sea. The constructor builds that world, and StartOf gives each vehicle a lane
 * on the side that suits it. Vehicles are judged by what they do together, so a failed check has
 * to tell which one is at fault. The shot counter is shared by the tests' helpers to keep the
 * numbers of launched shells apart.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Vehicle;

/// <summary>Tests that apply to all ground vehicles and boats, whatever their drive and weapons.</summary>
public sealed class RosterTests : IDisposable
{
    /// <summary>
    /// The quay stands two metres above the water, and the lanes lie 25 metres apart.
    /// </summary>
    private const float Quay = 10, SeaLevel = 8, Spacing = 25;

    private readonly TestField _field = new();
    private long _shots;

    public RosterTests()
    {
        // The block covers x from 0 to 1000 with its top at the height of the quay. Everything at
        // negative x is open water, which StartOf relies on.
        BotField.AddBlock(new Vector3(500, Quay / 2, 0), new Vector3(1000, Quay, 2000));
        OceanManager.Instance.AsyncInitialize(new Vector3(0, SeaLevel, 0), Quaternion.Identity, reuseSceneObject: true);
    }

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void Every_vehicle_drives_fires_all_it_has_and_is_shot_to_pieces(EDamageMode rules)
    {
        GameDataManager.DamageMode = rules;
        VehicleInitSystem[] all = [.. Roster.All.Select((info, lane) => _field.Spawn(info.GetLoadGUID(), StartOf(info, lane)))];
        Drive(throttle: 1);
        // All start at z = -900, so each must have gone between 3 and 50 metres in the four
        // seconds.
        Assert.All(all, static vehicle => Assert.InRange(vehicle.GetPosition().Z, -897, -850));
        Drive(throttle: 0);

        // Offline, bots carry no smoke shells.
        List<(TankFire Gun, int Shell)> left = [.. all.SelectMany(static vehicle => vehicle.vehicleComponents.tankfireList)
            .SelectMany(static gun => gun.bulletDataList.Select((_, shell) => (gun, shell))).Where(static shot => shot.gun.bulletDataList[shot.shell] is not SmokeBullet)];
        // A pair of gun and shell leaves the list when the gun reports that it has fired that
        // shell, not when it is told to.
        foreach ((TankFire gun, _) in left.DistinctBy(static shot => shot.Gun))
            gun.OnFired.AddListener((_, _) => left.Remove((gun, gun.currentBulletId)));
        for (int second = 0; second < 120 && left.Count > 0; second++)
        {
            // DistinctBy picks the first shell that each gun still owes. The array is needed
            // because a shot removes its pair from the list during the loop. A gun that is not
            // ready keeps its pair and is asked again a second later.
            foreach ((TankFire gun, int shell) in left.DistinctBy(static shot => shot.Gun).ToArray())
            {
                if (gun.currentBulletId != shell)
                    gun.SelectBullet(shell);
                gun.DispatchFire(createBullet: true);
            }

            Game.Run(1);
        }

        // The pairs become text so that a failure names the vehicle and the shell that was never
        // fired.
        Assert.Empty(left.Select(static shot => $"{shot.Gun.vehicleInitSystem!.VehicleName}: {shot.Gun.bulletDataList[shot.Shell].Name}"));
        Assert.All(all, static vehicle => Assert.True(vehicle.IsAlive));
        ShootToPieces(all);
        Assert.Empty(Game.Errors);

        void Drive(float throttle)
        {
            foreach (VehicleInitSystem vehicle in all)
                vehicle.vehicleComponents.vehicleController!.vehicleInput!.accelG = throttle;
            Game.Run(4);
        }
    }

    [Fact]
    public void The_player_can_drive_every_vehicle_and_leaves_nothing_behind()
    {
        Assert.All(Roster.All, info =>
        {
            Vector3 start = StartOf(info, lane: 0);
            VehicleInitSystem vehicle = _field.Spawn(info.GetLoadGUID(), start, isPlayer: true);
            Game.Hold(Key.W);
            Game.Run(3);
            Game.LetGo(Key.W);
            float way = vehicle.GetPosition().Z - start.Z;
            vehicle.Object.Destroy();
            // The vehicle is destroyed and given a moment to go before the distance is checked.
            // Assert.All carries on after a failure, so the next vehicle must find the lane empty.
            Game.Run(0.1f);
            Assert.InRange(way, 1, 40);
        });
        Assert.Empty(Scene.Collect<RigidBody>());
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Twenty_mixed_skirmishes_leave_no_shell_no_collider_and_no_effect()
    {
        // The pools have to be ready before the first count, which reads their catalog.
        Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        Game.RunUntil(static () => PoolManager.Instance is not null, atMostSeconds: 10);
        VehicleInfo[] roster = Roster.All;
        (int, int, int) before = Count();
        for (int skirmish = 0; skirmish < 20; skirmish++)
        {
            // Every seventh vehicle takes part: skirmish 0 takes numbers 0, 7, 14 and so on,
            // skirmish 1 takes 1, 8, 15. Twenty skirmishes go through the roster almost three
            // times.
            VehicleInitSystem[] all = [.. roster.Where((_, i) => i % 7 == skirmish % 7).Select((info, lane) => _field.Spawn(info.GetLoadGUID(), StartOf(info, lane)))];
            for (int second = 0; second < 3; second++)
            {
                foreach (TankFire gun in all.SelectMany(static vehicle => vehicle.vehicleComponents.tankfireList))
                    gun.CreateBullet(BulletUIDUtil.EncodeUID(gun.baseInitSystem!.GetIndex(), gun.GetIndex(), ++_shots, 0), gun.GetFFPoint()!.Position, Quaternion.Identity, default, true, false);
                Game.Run(1);
            }

            foreach (VehicleInitSystem vehicle in all)
                vehicle.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
            Game.Run(1);
            foreach (VehicleInitSystem vehicle in all)
                vehicle.ManualDestroy();
        }

        // Without this check the test would also pass if the pools had hardly been used.
        Assert.True(PoolManager.Catalog!.Pools.Count(static pool => pool.IdleCount + pool.ActiveCount > 0) > 15);
        // Shells and effects need time to end and return, so the three counts are awaited and not
        // compared at once.
        Game.RunUntil(() => Count() == before, atMostSeconds: 400);
        Assert.Empty(Game.Errors);

        static (int, int, int) Count() =>
            (Scene.Collect<Collider>().Count, BulletManager.Instance.GetBulletComponents().Count, PoolManager.Catalog!.Pools.Sum(static pool => pool.ActiveCount));
    }

    /// <summary>
    /// Lane 0 is x = -25 and y = 7 for boats, x = 25 and y = 10 for the rest. Adding one keeps the
    /// first lane off the edge of the quay.
    /// </summary>
    private static Vector3 StartOf(VehicleInfo info, int lane) =>
        info.preferSpawnPoint == ESpawnPointType.OnWater ? new Vector3(-(lane + 1) * Spacing, SeaLevel - 1, -900) : new Vector3((lane + 1) * Spacing, Quay, -900);

    private void ShootToPieces(VehicleInitSystem[] targets)
    {
        TankFire gun = _field.Spawn("is3", new Vector3(950, Quay, -950), TeamManager.Team.red).vehicleComponents.mainTankFire!;
        BulletData shell = gun.bulletDataList[0];
        for (int round = 0; round < 60; round++)
        {
            // The filter runs again in each round, so wrecks are no longer shot at.
            foreach (VehicleInitSystem target in targets.Where(static target => !target.IsDestroyed))
            {
                // Each round aims at the next internal module and starts over after the last: with
                // eight modules, round 9 hits the second. A vehicle without modules is shot at its
                // BotPoint.
                Vector3[] marks = [.. target.referenceManager!.InternalModules.Select(static module => module.GetCenterPosition())
                    .DefaultIfEmpty(target.InstanceMesh!.Transform.Find("BotPoint")!.Position)];
                FiringRange.Launch(gun, shell, marks[round % marks.Length], Vector3.Normalize(new Vector3(0.1f, -1, 0)), distance: 20, ++_shots);
            }

            Game.Run(0.2f);
        }

        Assert.All(targets, static target => Assert.True(target.IsDestroyed));
    }
}
