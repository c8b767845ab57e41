namespace Vantrel.Core;

/// <summary>
/// Base class of battles between two sides with tanks and aircraft, both filled up with bots.
/// It provides the settings for sides, numbers and tiers; each mode adds its goal.
/// </summary>
public abstract partial class SkirmishBaseGameMode : BaseGameMode
{
    protected readonly List<AbstractBattlePlayer> _friendTankBotPlayers = [], _enemyTankBotPlayers = [];
    protected readonly List<AbstractBattlePlayer> _friendFlightBotPlayers = [], _enemyFlightBotPlayers = [];

    /// <summary>Vehicles available to the player and to the bots.</summary>
    protected List<VehicleInfo> _mainPlayerList = [], _friendTankVehicleList = [], _enemyTankVehicleList = [];
    protected List<VehicleInfo> _friendFlightVehicleList = [], _enemyFlightVehicleList = [];

    protected OfflineMainBattlePlayer? _mainBattlePlayer;

    /// <summary>True while the fight goes on. Nobody respawns afterwards.</summary>
    protected bool _isGameLogic;

    private int _index;

    public override bool IsOfflineMode() => true;
    public override bool IsObEnabled() => true;

    public override void OnStartNode()
    {
        base.OnStartNode();
        _isGameLogic = false;
        _index = 0;
        _friendTankBotPlayers.Clear();
        _enemyTankBotPlayers.Clear();
        _friendFlightBotPlayers.Clear();
        _enemyFlightBotPlayers.Clear();
        _mainBattlePlayer = null;
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        AddSpawnZonePlugin();
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        _isGameLogic = false;
    }

    /// <summary>Lets the player choose on the map where to appear.</summary>
    protected virtual void AddSpawnZonePlugin() => AddPlugin(new SpawnZoneSelectionPlugin());

    /// <summary>Decides for which side the player fights.</summary>
    protected void SetupTeam() => TeamChoice.Apply(_team);

    /// <summary>Chooses the vehicles of this battle, once its map is known.</summary>
    protected void PrepareVehicles()
    {
        if (_strategyType == VehicleStrategyType.Queue)
        {
            PrepareQueueVehicles();
            return;
        }

        _mainPlayerList = VehicleInfoManager.Instance.GetFilteredVehicles(_friendMinRank, _friendMaxRank);
        _friendTankVehicleList = GetBotVehicleList(_friendMinRank, _friendMaxRank, VehicleInfo.Type.Ground, _maxGroundVehicleTypes);
        _enemyTankVehicleList = GetBotVehicleList(_enemyMinRank, _enemyMaxRank, VehicleInfo.Type.Ground, _maxGroundVehicleTypes);
        _friendFlightVehicleList = GetBotVehicleList(_friendMinRank, _friendMaxRank, VehicleInfo.Type.Aviation, _maxAviationVehicleTypes);
        _enemyFlightVehicleList = GetBotVehicleList(_enemyMinRank, _enemyMaxRank, VehicleInfo.Type.Aviation, _maxAviationVehicleTypes);
    }

    protected OfflineMainBattlePlayer CreateMainPlayer()
    {
        _mainBattlePlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        GameModeManager.Instance.AddBattlePlayer(_mainBattlePlayer);
        return _mainBattlePlayer;
    }

    protected List<OfflineBotBattlePlayer> CreateBotPlayerList(int num, TeamManager.Team team)
    {
        var bots = new List<OfflineBotBattlePlayer>(num);
        for (int i = 0; i < num; i++)
        {
            OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_index++, BattlePlayerManager.GetRandomBotName(), null);
            bot.BotTeam = team;
            GameModeManager.Instance.AddBattlePlayer(bot);
            bots.Add(bot);
        }

        return bots;
    }

    /// <summary>Adds the bots of both sides, and sends them into the battle.</summary>
    protected void SetupBots()
    {
        _friendTankBotPlayers.AddRange(CreateBotPlayerList(_friendTankNum, GameDataManager.PlayerTeam));
        _enemyTankBotPlayers.AddRange(CreateBotPlayerList(_enemyTankNum, TeamManager.GetEnemyTeam()));
        _friendFlightBotPlayers.AddRange(CreateBotPlayerList(_friendFlightNum, GameDataManager.PlayerTeam));
        _enemyFlightBotPlayers.AddRange(CreateBotPlayerList(_enemyFlightNum, TeamManager.GetEnemyTeam()));
        InitBotPlayerVehicle(_friendTankBotPlayers, _friendTankVehicleList);
        InitBotPlayerVehicle(_enemyTankBotPlayers, _enemyTankVehicleList);
        InitBotPlayerVehicle(_friendFlightBotPlayers, _friendFlightVehicleList);
        InitBotPlayerVehicle(_enemyFlightBotPlayers, _enemyFlightVehicleList);
    }

    /// <summary>Spawns the bots, and lets them respawn during the fight. Without vehicles, they only appear in the team list.</summary>
    protected virtual void InitBotPlayerVehicle(List<AbstractBattlePlayer> bots, List<VehicleInfo> vehicles)
    {
        if (vehicles.Count == 0)
            return;

        foreach (AbstractBattlePlayer bot in bots)
        {
            RandomSpawnBotVehicle(bot, vehicles);
            bot.OnVehicleDestroyed.AddListener(() => OnBattlePlayerDestroyed(bot));
            bot.OnSceneNodeDestroyed.AddListener(() =>
            {
                if (_isGameLogic)
                    RandomSpawnBotVehicle(bot, vehicles);
            });
        }
    }

    protected virtual void RandomSpawnBotVehicle(AbstractBattlePlayer bot, List<VehicleInfo> vehicles)
    {
        if (BotVehiclePicker.Pick(vehicles, bot.VehicleInfo) is { } vehicle)
            SpawnBotWithVehicle(bot, vehicle);
    }

    /// <summary>Spawns the bot at a start point of its side, as soon as one is free.</summary>
    protected static void SpawnBotWithVehicle(AbstractBattlePlayer bot, VehicleInfo vehicle) => PointManager.Instance.AsyncSpawn(
        vehicle.GetPreferSpawnPointType(), bot.GetTeam(), point => bot.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, point), point.Rotation), bot);

    /// <summary>Ends the battle. Respawning ends first, since showing the result removes all units.</summary>
    protected void EndBattle(bool isVictory)
    {
        _isGameLogic = false;
        GameModeManager.Instance.ShowVictoryOrDefault(isVictory);
    }

    protected abstract void OnBattlePlayerDestroyed(AbstractBattlePlayer player);

    private List<VehicleInfo> GetBotVehicleList(int minRank, int maxRank, VehicleInfo.Type kind, int mostTypes)
    {
        const int sides = 2;
        return VehicleInfoManager.RandomPickVehicleFromList(FindBots(minRank, maxRank, kind), BotVehiclePicker.ClampTypeBudget(mostTypes, sides));
    }

    /// <summary>
    /// Vehicles of one type for bots, in this range of tiers. Few tiers have
    /// aircraft, so aircraft may come from the nearest tier that has any.
    /// </summary>
    private List<VehicleInfo> FindBots(int minRank, int maxRank, VehicleInfo.Type kind, MapData? map = null) => kind == VehicleInfo.Type.Aviation
        ? BotVehiclePicker.OfNearestTiers(VehicleInfoManager.Instance.GetFilteredBotVehicles(int.MinValue, int.MaxValue, _isArtillery, kind, map), minRank, maxRank)
        : VehicleInfoManager.Instance.GetFilteredBotVehicles(minRank, maxRank, _isArtillery, kind, map);
}
