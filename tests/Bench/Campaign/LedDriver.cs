/*
 * Plays the part of the player in a campaign run by giving orders to the bot controller of the
 * player's tank. Each call of Act makes one decision: take over a friend's tank if there is none
 * alive, otherwise drive to the goal or stop for a fight. It must be created when the player
 * already has a vehicle, and Act must be called again and again while the game runs.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Tests.GameMode;

namespace Vantrel.Bench.Campaign;

/// <summary>
/// A bot in the player's seat that follows the campaign's objectives. It interrupts its drive for a fight, and takes a friend's tank when it has lost
/// its own.
/// </summary>
internal sealed class LedDriver(HistoricalGameMode mode)
{
    private const float FightWithin = 300;

    /// <summary>
    /// Serves two ends: the kill listener is added once per tank, and the count of tanks appears in
    /// the summary.
    /// </summary>
    private readonly HashSet<VehicleInitSystem> _driven = [];
    private VehicleInitSystem? _tank = (VehicleInitSystem?)BattleSteps.Player.Vehicle;
    private int _kills;

    public void Act()
    {
        // Also true when there is no tank at all. A tank taken over here gets its first order at
        // the next call.
        if (_tank is not { IsAlive: true })
        {
            if (mode.CanTakeOverVehicle())
                TakeOver();
            return;
        }

        // Adds differences, because each tank has its own counter: a change from 2 to 3 adds one
        // kill to the common sum.
        if (_driven.Add(_tank))
            _tank.basePawn!.totalDestroyed.OnValueChanged += (before, now) => _kills += now - before;
        _tank.vehicleComponents.battleVehiclePawn!.SpawnDefaultController();
        if (GetGoal(_tank) is not { } goal)
            return;

        // No controller, no target or a target at 300 or farther all mean no fight, and the drive
        // goes on.
        bool isFighting = (_tank.basePawn!.Controller as VehicleBotController)?.GetCurrentTarget() is { } enemy && Vector3.Distance(enemy.GetPosition(), _tank.GetPosition()) < FightWithin;
        _tank.SetCommanderTask(isFighting ? ECommanderTaskType.None : ECommanderTaskType.Move, goal, null);
    }

    public override string ToString() => $"{_kills} kills in {_driven.Count} tanks";

    /// <summary>The position of the stage's objective, or of the nearest enemy if it has none.</summary>
    private Vector3? GetGoal(VehicleInitSystem tank)
    {
        if (mode.ActiveStage is not { } stage)
            return null;

        // The index counts enabled objects only: if the first of three is disabled, index 1 means
        // the third.
        if (stage.Objective.ObjectiveType is CampaignObjectiveType.ReachArea or CampaignObjectiveType.CapturePoint)
            return mode.CurCampaign.Get().sceneObjects.Where(static place => place.data.enabled).ElementAt(stage.Objective.TargetIndex).data.position.ToVector3();

        // The cast to a nullable type matters: without enemies the result is null, not the zero
        // vector, which would be a place to drive to.
        return BattleSteps.Players.Where(player => player.IsAlive && player.GetTeam() != tank.OwnerTeam).Select(static player => player.Vehicle!.GetPosition())
            .OrderBy(place => Vector3.Distance(place, tank.GetPosition())).Cast<Vector3?>().FirstOrDefault();
    }

    private void TakeOver()
    {
        VehicleInitSystem? friend = BattleSteps.Players.Where(player => player.IsAlive && player.GetTeam() == mode.CurTeam.Get()).Select(static player => player.Vehicle).OfType<VehicleInitSystem>()
            .MaxBy(static vehicle => vehicle.VehicleInfo!.rank);
        mode.TakeOverVehicle(friend);
        // Kept only if the player really controls it now. Otherwise the field becomes null and the
        // next call of Act tries again.
        _tank = friend is { basePawn.IsPlayerControlled: true } ? friend : null;
    }
}
