/*
 * Follows a battle's effects from shot to end in one test. A FiringRange supplies shooter and
 * target; the gun fires, a fuel tank is damaged, the target blows up and both vehicles are
 * destroyed. After each of the first three steps Seen must list the matching pools, and after the
 * last it must be empty.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Effects;

/// <summary>Effects appear in a battle, and none of them stays.</summary>
public sealed class BattleEffectTests
{
    [Fact]
    public void A_shot_a_fire_and_a_wreck_are_seen_and_leave_nothing_behind()
    {
        using var range = new FiringRange("t34_85", "is3");
        HeadlessGame game = range.Field.Game;
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        game.RunUntil(() => PoolManager.Instance is not null && range.Gun.IsReloaded(), atMostSeconds: 30);
        // An effect can't appear before its pack is loaded, so these two are fetched ahead of the
        // battle.
        PoolManager.Warm(["OilFire", "ArmorHit_Big"]);
        game.RunUntil(() => PoolManager.ResidentPackCount > 0 && !PoolManager.IsPrewarmPending, atMostSeconds: 10);

        range.Gun.FireActionToClient(createBullet: true);
        Assert.Contains("MuzzleFire_Large", Seen());
        Assert.Contains("WeaponProjectile", Seen());

        InternalModule fuel = range.Target.referenceManager!.InternalModules.First(static module => module.moduleType == EInternalModuleType.OilTank);
        fuel.Component!.DoDamage(range.Gun, 1000);
        game.Run(0.5f);
        Assert.Contains("OilFire", Seen());

        range.Target.basePawn!.OnDeadActionCalled(EDeadActionType.AmmoShellExploded);
        game.Run(0.5f);
        Assert.Contains("ShellExplodeDestroyEffect", Seen());

        range.Target.ManualDestroy();
        range.Shooter.ManualDestroy();
        // 25 s give the slowest effect time to end and return to its pool.
        game.Run(25);
        Assert.Empty(Seen());
        Assert.Empty(game.Errors);
    }

    private static string[] Seen() => [.. PoolManager.Catalog!.Pools.Where(static pool => pool.ActiveCount > 0).Select(static pool => pool.Key).Order()];
}
