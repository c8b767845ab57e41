/*
 * Spawns the tracked vehicles of the roster in one row, drives them all through the same course
 * and destroys them in the way the test case names. Doom starts the loss tank by tank, and the
 * test then waits until all are destroyed, removes them and compares the global counts with those
 * from before the spawn. Break serves the cases that are decided by damaged modules and returns
 * the cause the tank reports. The firing range supplies the shooter, the shells and the game.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle;

/// <summary>Every tank drives a course, and is then destroyed in one of several ways.</summary>
public sealed class VehicleFateTests : IDisposable
{
    private const float Spacing = 35;

    private readonly FiringRange _range = new("t34_85", "is3");

    public enum Fate { Shells, Ammunition, Crew, Fire, Water }

    private HeadlessGame Game => _range.Field.Game;

    public void Dispose() => _range.Dispose();

    [Theory]
    [InlineData(Fate.Shells)]
    [InlineData(Fate.Ammunition)]
    [InlineData(Fate.Crew)]
    [InlineData(Fate.Fire)]
    [InlineData(Fate.Water)]
    public void Every_vehicle_drives_is_lost_and_leaves_nothing_behind(Fate fate)
    {
        (int, int, int) before = Count();
        // The places alternate to either side: x = 35, -35, 70, -70 and so on, with x = 0 left
        // free. Amphibians are left out of the water case, in which all the tanks must be lost.
        VehicleInitSystem[] tanks = [.. Roster.Tracked.Where(info => fate != Fate.Water || !Roster.Amphibians.Contains(info.GetLoadGUID()))
            .Select((info, i) => _range.Field.Spawn(info.GetLoadGUID(), new Vector3((i / 2 + 1) * (i % 2 == 0 ? Spacing : -Spacing), 0, 0)))];
        // The collider ids are noted while the tanks still exist, to check at the end that none of
        // them leads to an armour plate any more.
        int[] armour = [.. tanks.SelectMany(static tank => tank.vehicleComponents.HitBoxes.Select(static plate => plate.Object.Get<Collider>()!.Id))];
        DriveCourse(tanks);

        if (fate == Fate.Water)
        {
            // The shooter is raised and held in the air without physics, so that the water does
            // not take it as well.
            _range.Shooter.GetRigidbody()!.IsKinematic = true;
            _range.Shooter.GetRigidbody()!.Position += Vector3.UnitY * FiringRange.Height;
            OceanManager.Instance.AsyncInitialize(new Vector3(0, 4, 0), Quaternion.Identity, reuseSceneObject: true);
        }

        foreach (VehicleInitSystem tank in tanks)
            Doom(tank, fate);
        Game.RunUntil(() => tanks.All(static tank => tank.IsDestroyed), atMostSeconds: 15);

        foreach (VehicleInitSystem tank in tanks)
            tank.ManualDestroy();
        // Leaves time for shells and other remains to go before the counts are compared.
        Game.Run(15);
        Assert.Equal(before, Count());
        Assert.All(armour, static id => Assert.Null(BaseArmorMono.GetFromCollider(id)));
        Assert.Empty(Game.Errors);

        static (int, int, int) Count() => (Identity.GlobalTeamList.Count, VehicleDetectionComponent.Components.Count, BulletManager.Instance.GetBulletComponents().Count);
    }

    /// <summary>The tanks drive ahead, halt, turn to the right on the spot, and drive astern.</summary>
    private void DriveCourse(VehicleInitSystem[] tanks)
    {
        Drive(throttle: 1, steer: 0, seconds: 5);
        Drive(throttle: 0, steer: 0, seconds: 3);
        Assert.All(tanks, static tank => Assert.InRange(tank.GetPosition().Z, 15, 70));
        Drive(throttle: 0, steer: 1, seconds: 3);
        Drive(throttle: 0, steer: 0, seconds: 1);
        // The turn from +Z to the right is about 90 degrees, which leaves the tanks facing roughly
        // along +X. Driving astern must therefore lower X, and the difference checked below is
        // positive.
        Assert.All(tanks, static tank => Assert.InRange(Turn.Angles(tank.GetRotation()).Y, 50, 140));

        float[] turnedAt = [.. tanks.Select(static tank => tank.GetPosition().X)];
        Drive(throttle: -1, steer: 0, seconds: 3);
        Drive(throttle: 0, steer: 0, seconds: 2);
        Assert.All(tanks, (tank, i) => Assert.InRange(turnedAt[i] - tank.GetPosition().X, 4, 25));

        void Drive(float throttle, float steer, float seconds)
        {
            // All tanks get the same input before time runs on, so one run of the course serves
            // the whole row.
            foreach (VehicleInput input in tanks.Select(static tank => tank.vehicleComponents.vehicleController!.vehicleInput!))
                (input.accelG, input.steerG) = (throttle, steer);
            Game.Run(seconds);
        }
    }

    private void Doom(VehicleInitSystem tank, Fate fate)
    {
        InternalModule[] modules = [.. tank.referenceManager!.InternalModules];
        // Water has no case here, as the ocean placed earlier does the work.
        switch (fate)
        {
            case Fate.Shells:
                // The shells go to one module after another, at most three rounds of them. With 12
                // modules that is up to 36 shots, 0.3 s apart.
                for (int shot = 0; shot < 3 * modules.Length && !tank.IsDestroyed; shot++)
                {
                    _range.Launch(_range.Shell<PenetrateBullet>(), modules[shot % modules.Length].GetCenterPosition(), Vector3.Normalize(new Vector3(0.1f, -1, 0)), distance: 20);
                    Game.Run(0.3f);
                }

                break;
            case Fate.Ammunition:
                Assert.Equal(ModuleKnockdownType.ammo_shell, Break(tank, modules.Where(static module => module._isAmmoShell)));
                break;
            case Fate.Crew:
                Assert.Equal(ModuleKnockdownType.crew_number, Break(tank, modules.Where(static module => module.IsCrew)));
                break;
            case Fate.Fire:
                // A fire only reaches modules near the fuel, so all others are broken or nearly broken first.
                Break(tank, modules.Where(static module => module.moduleType is EInternalModuleType.Breech or EInternalModuleType.Traversing));
                foreach (InternalModuleComponent part in modules.Where(static module => module.moduleType != EInternalModuleType.OilTank).Select(static module => module.Component!))
                    part.DoDamage(null, Math.Max(0, part.CurrentHitPoint - 1));
                // Broken fuel tanks must not count as a loss in themselves. The tank has to burn
                // out during the wait in the test.
                Assert.Equal(ModuleKnockdownType.none, Break(tank, modules.Where(static module => module.moduleType == EInternalModuleType.OilTank)));
                break;
        }
    }

    private ModuleKnockdownType Break(VehicleInitSystem tank, IEnumerable<InternalModule> modules)
    {
        foreach (InternalModule module in modules)
            module.Component!.DoDamage(_range.Gun, 1000);
        // The damage alone gives no verdict. The tank writes the cause into this report while
        // handling it, and that is what is returned.
        var report = new InternalModuleDamageInfo { fireOwner = _range.Gun, hitOwner = tank };
        tank.HandleInternalModuleDamageInfo(report);
        return report.knockdownType;
    }
}
