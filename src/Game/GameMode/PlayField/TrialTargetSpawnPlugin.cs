/*
 * Replaces the targets whenever the local player's unit spawns. OnVehicleSpawned clears the old
 * set and picks vehicles, FindPlace finds ground around the player, and SpawnTarget registers an
 * idle enemy bot and builds its unit there. The uids in _targetUids let ClearTargets remove the
 * set, also when the plugin stops.
 */
namespace Vantrel.Core;

/// <summary>Surrounds the player with new targets at each spawn, of about the tier of the vehicle being tried.</summary>
public sealed class TrialTargetSpawnPlugin(VehicleInfo trialVehicle) : GameModePlugin
{
    private const int TargetCount = 5, RankSpread = 2, Tries = 6;

    /// <summary>In metres.</summary>
    private const float MinDistance = 80, MaxDistance = 250, SnapDistance = 30;

    private readonly List<int> _targetUids = [];
    private int _nextUid = 5001;

    protected override void OnStart() => Listen(GameEventManager.OnNewVehicleSpawned, OnVehicleSpawned);

    protected override void OnStop()
    {
        ClearTargets();
    }

    private void OnVehicleSpawned(BaseInitSystem unit)
    {
        // A target's own spawn must not bring more targets.
        if (!unit.IsLocalPlayer())
            return;

        ClearTargets();
        // A trial vehicle of rank 5 gives ranks 3 to 7. With no candidates the loop ends at once.
        List<VehicleInfo> candidates = BotVehiclePicker.FindBots(trialVehicle.GetRank() - RankSpread, trialVehicle.GetRank() + RankSpread, isAtSea: false);
        for (int i = 0; i < TargetCount && candidates.Count > 0; i++)
        {
            if (FindPlace(unit.GetPosition()) is { } place)
                SpawnTarget(Rand.Game.Pick(candidates), place);
        }
    }

    /// <summary>
    /// Null after six random points without navmesh within 30 m, and that target is then left out.
    /// Snapping can put a place between 50 and 280 m away.
    /// </summary>
    private static Vector3? FindPlace(Vector3 centre)
    {
        for (int i = 0; i < Tries; i++)
        {
            (float sin, float cos) = MathF.SinCos(Rand.Game.Range(0, MathF.Tau));
            if (NavMesh.SamplePosition(centre + new Vector3(cos, 0, sin) * Rand.Game.Range(MinDistance, MaxDistance), SnapDistance, 1 << NavArea.Walkable, out NavHit navHit))
                return navHit.Position;
        }

        return null;
    }

    private void SpawnTarget(VehicleInfo vehicle, Vector3 point)
    {
        int uid = _nextUid++;
        // Team and idleness must be set before CreateVehicle, which hands them to the new unit.
        OfflineBotBattlePlayer target = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, BattlePlayerManager.GetRandomBotName(), null);
        (target.BotTeam, target.IsIdle) = (TeamManager.GetEnemyTeam(), true);
        GameModeManager.Instance.AddBattlePlayer(target);
        _targetUids.Add(uid);
        target.OnVehicleDestroyed.AddListener(() => GameModeManager.Instance.RemoveBattlePlayer(uid));

        (Vector3 position, Quaternion lean) = SpawnPlacement.FindNear(vehicle, point, SnapDistance);
        target.CreateVehicle(vehicle, position, lean);
    }

    private void ClearTargets()
    {
        _targetUids.ForEach(GameModeManager.Instance.RemoveBattlePlayer);
        _targetUids.Clear();
    }
}
