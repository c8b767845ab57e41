namespace Vantrel.Core.GameMode;

/// <summary>Spawns the enemies of a wave, sends them after the player, and removes those that remain.</summary>
/// <param name="onEnemyKilled">Gets the tier that counts for the score, and whether the enemy was the boss.</param>
/// <param name="getChaseTarget">Returns what the enemies follow; null while the player has no vehicle.</param>
/// <param name="isAtSea">Whether the player has a boat. The enemies then have boats, too.</param>
public sealed class RoguelikeEnemySpawner(
    RoguelikeWaveConfig config, RoguelikeWaveSystem waveSystem, Action<int, bool> onEnemyKilled, Func<Transform?> getChaseTarget, bool isAtSea)
{
    /// <summary>Maximum number of different vehicles to choose from. Each one costs memory.</summary>
    private const int MaxVehicleTypes = 10;

    private static readonly (RoguelikeBuffType Type, float Share)[] BossBuffTemplates =
    [
        (RoguelikeBuffType.DamageResistance, -0.25f), (RoguelikeBuffType.EnginePower, 0.15f), (RoguelikeBuffType.MaxSpeed, 0.12f), (RoguelikeBuffType.ReloadTime, -0.2f),
        (RoguelikeBuffType.Damage, 0.15f), (RoguelikeBuffType.Penetration, 0.15f), (RoguelikeBuffType.TraverseSpeed, 0.2f)
    ];

    private readonly List<OfflineBotBattlePlayer> _currentWaveBots = [];
    private int _botUidCounter;

    public static int GetBossBuffCount(int wave) => wave >= 15 ? 4 : wave >= 10 ? 3 : 2;

    /// <summary>
    /// Vehicles of this tier and the next, or of the nearest tiers that have any. On land, lower tiers are added if most vehicles would
    /// be anti-aircraft ones.
    /// </summary>
    public List<VehicleInfo> FindBotVehiclesByRank(int rank) =>
        VehicleInfoManager.RandomPickVehicleFromList(BotVehiclePicker.FindBots(isAtSea ? rank : BotVehiclePicker.LowerMinRankForTanks(rank, rank + 1), rank + 1, isAtSea), MaxVehicleTypes);

    /// <summary>Adds a bot without a vehicle. Allies and enemies share one sequence of uids.</summary>
    public OfflineBotBattlePlayer AddBot(TeamManager.Team team)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_botUidCounter++, BattlePlayerManager.GetRandomBotName(), null);
        bot.BotTeam = team;
        GameModeManager.Instance.AddBattlePlayer(bot);
        return bot;
    }

    /// <summary>Spawns one phase of the wave.</summary>
    /// <param name="isBoss">Whether the first enemy is the boss.</param>
    public void SpawnWave(int enemyCount, int baseRank, bool isBoss)
    {
        List<VehicleInfo> vehicles = FindBotVehiclesByRank(baseRank);
        for (int i = 0; i < enemyCount && vehicles.Count > 0; i++)
        {
            if (isBoss && i == 0)
                SpawnEnemy(Rand.Game.Pick(FindBotVehiclesByRank(baseRank + config.BossExtraRank)), baseRank + config.BossExtraRank, isBoss: true);
            else
                SpawnEnemy(Rand.Game.Pick(vehicles), baseRank, isBoss: false);
        }
    }

    /// <summary>Makes the enemies follow the player's new vehicle.</summary>
    public void UpdateChaseTargets() => _currentWaveBots.ForEach(SetBotFollowPlayer);

    /// <summary>Removes living enemies, which does not count as kills. Wrecks remove themselves.</summary>
    public void CleanupWaveBots()
    {
        foreach (OfflineBotBattlePlayer bot in _currentWaveBots)
            GameModeManager.Instance.RemoveBattlePlayer(bot.Uid);
        _currentWaveBots.Clear();
    }

    private void SpawnEnemy(VehicleInfo vehicle, int rank, bool isBoss)
    {
        OfflineBotBattlePlayer bot = AddBot(TeamManager.GetEnemyTeam());
        _currentWaveBots.Add(bot);
        waveSystem.NotifyEnemyQueued();
        bot.OnVehicleDestroyed.AddListener(() =>
        {
            // An enemy that was never fully loaded gives no reward.
            if (bot.Vehicle!.IsLoaded)
                onEnemyKilled(rank, isBoss);
            waveSystem.NotifyEnemyDestroyed();
        });
        bot.OnVehicleLoaded.AddListener(() =>
        {
            SetBotFollowPlayer(bot);
            if (isBoss)
                ApplyBossBuffs(bot);
        });

        int wave = waveSystem.CurrentWave;
        PointManager.Instance.AsyncSpawn(vehicle.GetPreferSpawnPointType(), bot.GetTeam(), point =>
        {
            if (waveSystem.IsWaveActive && waveSystem.CurrentWave == wave)
                bot.CreateVehicle(vehicle, point.Position, point.Rotation);
        }, bot);
    }

    private void SetBotFollowPlayer(OfflineBotBattlePlayer bot)
    {
        if (!bot.IsAlive || bot.Vehicle is not VehicleInitSystem { thinkLogic: TankBotTaskLogic logic } || logic.GetContainer() is not { } tasks)
            return;

        if (!tasks.TryGetTask(out RoguelikeChaseTask? chase))
        {
            tasks.AddHandler<TankRoguelikeChaseHandler>();
            chase = tasks.AddTask<RoguelikeChaseTask>();
        }

        chase.TargetTransform = getChaseTarget();
    }

    private void ApplyBossBuffs(OfflineBotBattlePlayer boss)
    {
        int wave = waveSystem.CurrentWave;
        float scale = MathF.Min(1 + RoguelikeConst.BossBuffWaveScaleStep * (wave - 1), RoguelikeConst.BossBuffWaveScaleCap);
        foreach ((RoguelikeBuffType type, float fraction) in BossBuffTemplates.OrderBy(static _ => Rand.Game.Value()).Take(GetBossBuffCount(wave)))
            boss.Vehicle!.VehicleBuffContainer!.AddBuff(RoguelikeBuffDefinition.CreateBuffCaster(type, scale * fraction));
    }
}
