namespace Vantrel.Core.GameMode;

/// <summary>
/// Free for all: every player fights alone. The first to reach the target number of
/// kills wins. When time runs out, the player wins unless a bot has more kills.
/// </summary>
public sealed partial class FreeForAllGameMode : TimedBattleGameMode
{
    private const int BotRespawnSeconds = 5;

    private readonly Dictionary<ESpawnPointType, Transform[]> _spawnPointsBySpawnType = [];
    private List<VehicleInfo> _botVehiclePool = [];

    private FreeForAllSpawnPlugin _spawnPlugin = null!;
    private TeamManager.Team _teamBefore;

    public override void ShowTeam() => GameModeTeamXmlComponent.Current?.Show(new FreeForAllInfoProvider());

    public override string GetModeName() => "FreeForAll";
    public override string GetModeDescription() => "FreeForAllFullDes";

    /// <summary>Start points for units of this kind, in an order shuffled for this battle.</summary>
    public Transform[] GetSpawnPoints(ESpawnPointType type) => _spawnPointsBySpawnType.GetValueOrDefault(type, []);

    public override void OnStartNode()
    {
        base.OnStartNode();
        _teamBefore = GameDataManager.PlayerTeam;
        LoadPresets();
        OpenForm("FreeToAll", ReadSettings, SaveSettings, FillForm, Confirm);
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _spawnPlugin = AddPlugin(new FreeForAllSpawnPlugin(this));
        AddPlugin(new AssistTrackerPlugin()).OnKill += (_, killer, _) => OnKill(killer);
    }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        if (IsBattleActive && Clock.HasRunOut)
            EndBattle(isVictory: PlayerKills >= BestOfOthers());
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        GameDataManager.PlayerTeam = _teamBefore;
    }

    protected override void OnPlayerDeathHoldElapsed()
    {
        if (IsBattleActive)
            GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, PlayerVehiclePool);
    }

    private int PlayerKills => MainBattlePlayer?.GetTotalDestroyed() ?? 0;

    private int BestOfOthers() =>
        GameModeManager.Instance.GetBattlePlayerList().Where(player => player != MainBattlePlayer).Select(static player => player.GetTotalDestroyed()).DefaultIfEmpty().Max();

    /// <summary>Called when the map and the battle HUD are loaded.</summary>
    private void BeginBattle()
    {
        const float shortest = 300, longest = 900;
        GameDataManager.PlayerTeam = TeamManager.GetMultiTeam(0);
        FindSpawnPoints();
        if (_botStrategyType == VehicleStrategyType.Queue)
            _botVehiclePool = VehicleQueueUtil.VehiclesOf(_botQueue);
        BeginBattle(shortest + (longest - shortest) * (_killTarget - MinKills) / (MaxKills - MinKills));
    }

    private void FindSpawnPoints()
    {
        PointManager points = PointManager.Instance;
        foreach (ESpawnPointType type in Enum.GetValues<ESpawnPointType>())
        {
            IEnumerable<SceneObject> starts = points.PlacesFor(type, points.GetTeamAPoints().Concat(points.GetTeamBPoints()));
            _spawnPointsBySpawnType[type] =
                [.. starts.Union(points.GetPatrolPoints(WayPointAttributeComponent.SpaceOf(type))).Select(static point => point.Transform).OrderBy(static _ => Rand.Game.Value())];
        }
    }

    protected override void RequestSpawn(VehicleInfo vehicle, AbstractBattlePlayer player) => _spawnPlugin.RequestSpawn(vehicle, player);

    protected override void EnterBattle(OfflineMainBattlePlayer player, VehicleInfo vehicle)
    {
        GameModeManager.Instance.AddBattlePlayer(player);
        Clock.HoldUntilStart(player);
        player.OnVehicleDestroyed.AddListener(SchedulePlayerDeathFlow);
        _spawnPlugin.RequestSpawn(vehicle, player);

        ChooseVehicles(vehicle);
        for (int i = 1; i <= _botCount; i++)
            AddBot(i);
        Clock.CountDown("FreeForAll", "DestroyAllEnemyVehicles");
    }

    private void AddBot(int number)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(number - 1, BattlePlayerManager.GetRandomBotName(), null);
        bot.BotTeam = TeamManager.GetMultiTeam(number);
        GameModeManager.Instance.AddBattlePlayer(bot);
        Clock.HoldUntilStart(bot);
        bot.OnSceneNodeDestroyed.AddListener(() => ReturnLater(bot).Forget("A bot's return"));
        SpawnBot(bot);
    }

    private void SpawnBot(AbstractBattlePlayer bot)
    {
        if (BotVehiclePicker.Pick(_botVehiclePool, bot.VehicleInfo) is { } vehicle)
            _spawnPlugin.RequestSpawn(vehicle, bot);
    }

    private async Task ReturnLater(AbstractBattlePlayer bot)
    {
        await Frame.Delay(BotRespawnSeconds);
        if (IsBattleActive)
            SpawnBot(bot);
    }

    private void OnKill(BaseInitSystem killer)
    {
        if (!IsBattleActive || killer.OwnerBattlePlayer is not { } player)
            return;

        GameModeManager.UpdateScore(PlayerKills, BestOfOthers(), _killTarget, _killTarget);
        if (player.GetTotalDestroyed() >= _killTarget)
            EndBattle(isVictory: player == MainBattlePlayer);
    }
}
