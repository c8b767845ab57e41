namespace Vantrel.Core.GameMode;

// The bots of both sides, and their vehicles.
public sealed partial class NvsNGameMode
{
    private const int BotRespawnSeconds = 5;

    /// <summary>Remaining vehicles of each bot, without the present one.</summary>
    private readonly Dictionary<AbstractBattlePlayer, int> _botRemainingSorties = [];

    /// <summary>Vehicles with which the bots of each side respawn.</summary>
    private readonly Dictionary<TeamManager.Team, List<VehicleInfo>> _vehiclePool = [];
    private int _index;

    /// <summary>Fills both sides with bots of random tiers. One enemy has the player's own tier if possible, as a counterpart.</summary>
    private void AddBots(int playerRank, bool isAtSea)
    {
        int[] friends = DrawRanks(_friendTankNum - 1), enemies = [.. DrawRanks(_enemyTankNum - 1), playerRank];
        AddBots(GameDataManager.PlayerTeam, friends, isAtSea);
        AddBots(TeamManager.GetEnemyTeam(), enemies, isAtSea);

        int[] DrawRanks(int count) => [.. Enumerable.Range(0, Math.Max(count, 0)).Select(_ => Rand.Game.Range(_battleMinRank, _battleMaxRank + 1))];
    }

    private void AddBots(TeamManager.Team team, int[] ranks, bool isAtSea)
    {
        List<VehicleInfo> pool = _vehiclePool[team] = [];
        foreach ((int rank, int count) in ranks.CountBy(static rank => rank))
        {
            List<VehicleInfo> candidates = BotVehiclePicker.FindBots(rank, rank, isAtSea);
            pool.AddRange(candidates);
            for (int i = 0; i < count; i++)
                AddBot(team, candidates);
        }
    }

    private void AddBot(TeamManager.Team team, List<VehicleInfo> candidates)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_index++, BattlePlayerManager.GetRandomBotName(), null);
        bot.BotTeam = team;
        bot.IsKeepWreckage = true;
        Join(bot);
        bot.OnVehicleDestroyed.AddListener(() => ReturnLater(bot).Forget("A bot's return"));
        _botRemainingSorties[bot] = _sorties - 1;
        SpawnBot(bot, candidates);
    }

    private static void SpawnBot(AbstractBattlePlayer bot, List<VehicleInfo> candidates)
    {
        if (BotVehiclePicker.Pick(candidates, bot.VehicleInfo) is { } vehicle)
        {
            PointManager.Instance.AsyncSpawn(
                vehicle.GetPreferSpawnPointType(), bot.GetTeam(), point => bot.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, point), point.Rotation), bot);
        }
    }

    private async Task ReturnLater(AbstractBattlePlayer bot)
    {
        if (_botRemainingSorties[bot] < 1)
            return;

        _botRemainingSorties[bot]--;
        await Frame.Delay(BotRespawnSeconds);
        if (IsBattleActive)
            SpawnBot(bot, _vehiclePool[bot.GetTeam()]);
    }
}
