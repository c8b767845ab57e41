namespace Vantrel.Core.GameMode;

/// <summary>A bot of the initial forces that waits for a start point.</summary>
public sealed class HistoricalBotSpawnRequest(HistoricalGameMode gameMode, TeamManager.Team team, OfflineBotBattlePlayer bot, VehicleInfo vehicle)
{
    /// <param name="spawnPoint">Null if the map has no start point for such a vehicle.</param>
    public void Spawn(Transform? spawnPoint)
    {
        BaseInitSystem? unit = null;
        try
        {
            if (!gameMode.CanCompleteInitialSpawn())
                return;

            if (spawnPoint is null)
                GameLog.Error(LogModule.GameMode, "HistoricalGameMode: no spawn point available for a campaign initial vehicle");
            else
                unit = bot.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, spawnPoint), spawnPoint.Rotation);
        }
        finally
        {
            // Report failed spawns too: no side counts as eliminated before all initial spawns have ended.
            gameMode.EndInitialSpawn(unit, team);
        }
    }
}
