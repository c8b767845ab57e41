/*
 * Plays free-for-all battles with bots and checks the start, both ways to win and the sharing of
 * spawn points. A test picks its options, then starts through Begin for a normal battle or
 * BeginWithThreeStarts for one with too few places. The constructor subscribes Note, which
 * collects the results in _results as they are announced, and Dispose unsubscribes it before the
 * battlefield goes.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class FreeForAllTests : IDisposable
{
    private readonly Battlefield _field = new();
    /// <summary>
    /// One entry per announced result, true for a victory of the local player, so a result
    /// announced twice would show.
    /// </summary>
    private readonly List<bool> _results = [];
    private FreeForAllGameMode _mode = null!;

    /// <summary>
    /// Note is a named method, so Dispose can remove the same listener; a lambda written twice
    /// would not match.
    /// </summary>
    public FreeForAllTests() => VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);

    public void Dispose()
    {
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        _field.Dispose();
    }

    [Fact]
    public void The_first_to_destroy_enough_wins_and_nobody_moves_before_the_start()
    {
        AbstractBattlePlayer[] all = Begin(killTarget: 3);
        // Four different teams for the player and three bots, so nobody has an ally.
        Assert.Equal([1001, 1002, 1003, 1004], all.Select(player => (int)player.GetTeam()).Order());
        Assert.Equal(300, _mode.GetPassTime());
        Assert.All(all, player => Assert.False(((VehicleInitSystem)player.Vehicle!).vehicleComponents!.mainTankFire!.canControl));
        // The clock counts down from 300, and its first step marks the start. Guns must be locked
        // before it and free after it.
        _field.Game.RunUntil(() => _mode.GetPassTime() < 300, atMostSeconds: 15);
        Assert.All(all, player => Assert.True(((VehicleInitSystem)player.Vehicle!).vehicleComponents!.mainTankFire!.canControl));

        // First and last among the three bots, so they are two different ones, and the local
        // player is neither.
        AbstractBattlePlayer killer = all.First(player => !player.IsLocalPlayer()), victim = all.Last(player => !player.IsLocalPlayer());
        while (killer.GetTotalDestroyed() < 3)
        {
            // The victim has to be back in a living vehicle before it can be destroyed again, and
            // the killer may have been shot by others meanwhile.
            _field.Game.RunUntil(() => killer.IsAlive && victim.IsAlive, atMostSeconds: 60);
            Destroy(victim, killer);
        }

        // A bot has won, so the player is told of one defeat.
        Assert.Equal([false], _results);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void When_time_runs_out_a_tie_is_a_victory()
    {
        AbstractBattlePlayer[] all = Begin(killTarget: 3);
        _field.Game.RunUntil(() => _mode.GetPassTime() < 300, atMostSeconds: 15);
        // With the guns locked again nobody scores, which keeps everyone level until time runs
        // out.
        foreach (TankFire gun in all.SelectMany(static player => ((VehicleInitSystem)player.Vehicle!).vehicleComponents.tankfireList))
            gun.canControl = false;

        // At this speed the 300 seconds pass in 37.5, within the limit of 60 below.
        GameTime.Scale = 8;
        _field.Game.RunUntil(() => _results.Count > 0, atMostSeconds: 60);
        Assert.Equal([true], _results);
    }

    [Fact]
    public void With_three_starts_for_nine_nobody_appears_in_anybody()
    {
        // Eight bots and the player make nine.
        BattleSteps.Choose("ffa", ("BotCount", 8));
        BeginWithThreeStarts();

        var seen = new HashSet<BaseInitSystem>();
        _field.Game.RunUntil(() =>
        {
            BaseInitSystem[] units = [.. BattleSteps.Players.Select(static player => player.Vehicle).OfType<BaseInitSystem>().Where(static unit => unit.IsAlive)];
            // The set's Add returns true only for a new vehicle, so each one is checked once, when
            // first seen alive. Later the vehicles may drive close to each other.
            foreach (BaseInitSystem unit in units.Where(seen.Add))
                Assert.DoesNotContain(units, other => other != unit && Vector3.Distance(other.GetPosition(), unit.GetPosition()) < 5);
            // Owners are counted rather than vehicles, because somebody who dies and returns
            // brings a second vehicle.
            return seen.Select(static unit => unit.OwnerBattlePlayer).Distinct().Count() == 9;
        }, atMostSeconds: 120);
    }

    [Fact]
    public void Who_waits_for_a_start_is_told_so()
    {
        BattleSteps.Choose("ffa", ("BotCount", 3));
        BeginWithThreeStarts();
        // Four want to start but there are three places, so one has to stay out.
        _field.Game.RunUntil(static () => BattleSteps.Players.Count(static player => player.IsAlive) == 3, atMostSeconds: 20);
        BattleSteps.LockAllVehicles();
        BattleSteps.Player.Kill();

        // A bot that has waited for a spawn point takes the player's, so now the player has to wait.
        _field.Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && BattleSteps.Players.Count(static player => player.IsAlive) == 3, atMostSeconds: 60);
        // The three living ones now hold the places, so this request can't be met at once.
        _field.Game.Deploy();
        GameModePanel_ViewBinding view = _field.Game.View<GameModePanel_ViewBinding>();
        _field.Game.RunUntil(() => _field.Game.IsSeen(view.CenterInfoLabel) && view.CenterInfoLabel.Text == LocalizationManager.Get("WaitingForStart"), atMostSeconds: 5);
    }

    private void BeginWithThreeStarts()
    {
        _mode = new FreeForAllGameMode();
        _field.Game.OpenForm(_mode);
        _field.Game.Confirm();
        Transform[] starts = _mode.GetSpawnPoints(ESpawnPointType.OnGround);
        // Moves the surplus points onto the first three in turn: 3 goes to 0, 4 to 1, 5 to 2, 6 to
        // 0. It has to happen after the form is confirmed, when the mode has its points, and
        // before the player deploys.
        for (int i = 3; i < starts.Length; i++)
            starts[i].Position = starts[i % 3].Position;
        _field.Game.Deploy();
    }

    private AbstractBattlePlayer[] Begin(int killTarget)
    {
        BattleSteps.Choose("ffa", ("BotCount", 3), ("KillTarget", killTarget));
        _mode = _field.Game.Fight(new FreeForAllGameMode());
        return [.. BattleSteps.Players];
    }

    /// <summary>
    /// Stages a kill without a shot: the hit is reported with the killer's gun, the gun destroys
    /// the vehicle, then the death action runs. Both need a vehicle, so wait until both are alive.
    /// </summary>
    private static void Destroy(AbstractBattlePlayer victim, AbstractBattlePlayer killer)
    {
        IBaseFireSystem gun = ((VehicleInitSystem)killer.Vehicle!).vehicleComponents!.mainTankFire!;
        victim.Vehicle!.basePawn!.OnDamaged.Invoke(new OnDamagedCallback(gun, 0, 100, victim.Vehicle.GetPosition()));
        gun.DestroyVehicle(victim.Vehicle);
        victim.Vehicle.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
    }

    private void Note(ModeShowVictoryOrDefeatEvent result) => _results.Add(result.IsVictory);
}
