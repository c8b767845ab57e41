/*
 * Lets the player's tank fight enlisted soldiers with its flame-thrower and its machine gun, and
 * checks the target marking and the aim assist on them. Enlist brings a soldier in and waits until
 * he can be hurt, and Burst fires a weapon until he is destroyed or the time is up. The weapons
 * and the soldiers share the game of the fixture, so aiming, reloading and dying all advance as
 * Game runs.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

/// <summary>The player sits in a tank, and aims its weapons at soldiers.</summary>
public sealed class SoldierAgainstTankTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(EDamageMode.ModuleBased, 12)]
    [InlineData(EDamageMode.ModuleBased, 35)]
    [InlineData(EDamageMode.HealthBased, 12)]
    [InlineData(EDamageMode.HybridHealthModuleBased, 35)]
    public void A_flame_kills_him_within_moments_and_spares_a_friend_beside_him(EDamageMode mode, float distance)
    {
        GameDataManager.DamageMode = mode;
        VehicleInitSystem tank = _field.Player("m4_flame");
        ArmyInitSystem enemy = Enlist(new Vector3(0, 0, distance), TeamManager.Team.blue), friend = Enlist(new Vector3(1, 0, distance), TeamManager.Team.red);
        // The flame-thrower is recognised by its way of reloading, not by its place in the list.
        TankFire thrower = tank.vehicleComponents.tankfireList.First(static weapon => weapon.ReloadPlugin is EnergyReloadPlugin);
        _field.LookAt(tank, enemy.GetPlayerPosition());
        Game.RunUntil(thrower.IsReloaded, atMostSeconds: 30);
        Burst(thrower, enemy, seconds: 4);
        Assert.Equal(1, tank.basePawn!.totalDestroyed.Get());
        Assert.True(friend.IsUnharmed);
    }

    [Fact]
    public void The_aim_assist_follows_him_and_his_death_by_the_machine_gun_ends_the_lock()
    {
        GameDataManager.IsAllowAutoAim = true;
        VehicleInitSystem tank = _field.Player();
        ArmyInitSystem enemy = Enlist(new Vector3(10, 0, 50), TeamManager.Team.blue);
        FireLockComponent marking = tank.Entity!.Get<FireLockComponent>()!;
        FireAssistComponent assist = tank.Entity.Get<FireAssistComponent>()!;
        VehicleCameraPlugin camera = tank.vehicleComponents.playerCamera!;
        marking.LockTarget();
        assist.LockTarget();
        // Moves him 20 m to the side after the lock, so the camera can be on him only if the
        // assist has followed.
        enemy.PutAt(new Vector3(-10, 0.1f, 50));
        Game.Run(4);
        Assert.Same(enemy, marking.lockTarget);
        Assert.InRange(Turn.Between(camera.CameraTransform.Forward, enemy.GetPlayerPosition() - camera.CameraTransform.Position), 0, 0.5f);

        // The machine gun lies beside the cannon, by more than half a man's width.
        TankFire machineGun = tank.vehicleComponents.tankfireList.MinBy(static gun => gun.GetCaliber())!;
        Transform cannon = tank.vehicleComponents.mainTankFire!.GetFFPoint()!;
        // The assist turns the camera towards him and would work against the shifted aim below.
        // The marking stays locked, because its end is what is tested.
        assist.UnlockTarget();
        // The aim is shifted against the sideways distance between the two barrels: if the machine
        // gun lies 0.5 m to the right, the cannon is pointed 0.5 m to the left of the heart.
        _field.LookAt(tank, enemy.Part(EInternalModuleType.Heart).Transform.Position - cannon.Right * Vector3.Dot(machineGun.GetFFPoint()!.Position - cannon.Position, cannon.Right));
        Burst(machineGun, enemy, seconds: 10);
        Assert.Null(marking.lockTarget);
    }

    /// <summary>
    /// The trigger is pulled in the condition itself, so the gun fires again each time the
    /// condition is evaluated.
    /// </summary>
    private void Burst(TankFire gun, ArmyInitSystem target, float seconds) => Game.RunUntil(() =>
    {
        gun.Fire();
        return target.IsDestroyed;
    }, seconds);

    /// <summary>
    /// The id comes from the team, so a test can enlist one soldier for each team; a second one
    /// would get the same id.
    /// </summary>
    private ArmyInitSystem Enlist(Vector3 at, TeamManager.Team team)
    {
        OfflineBotBattlePlayer bot = Troops.Enlist(10 + (int)team, team, () => at + Vector3.UnitY * 0.1f, isIdle: true);
        // Waits out the protection after the spawn, as hits before that would not count. IsAlive
        // is asked first because Vehicle may still be null.
        Game.RunUntil(() => bot.IsAlive && bot.Vehicle!.basePawn!.GodModeBuffCounter == 0, atMostSeconds: 20);
        var soldier = (ArmyInitSystem)bot.Vehicle!;
        soldier.Parts.playerData.CanControl = false;
        return soldier;
    }
}
