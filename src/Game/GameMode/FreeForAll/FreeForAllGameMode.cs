namespace Vantrel.Core.GameMode;

/// <summary>
/// Everybody fights everybody. The first to destroy so many vehicles wins; when time runs out, the player wins unless a bot has
/// destroyed more.
/// </summary>
public sealed partial class FreeForAllGameMode : BaseGameMode
{
    private const int BotRespawnSeconds = 5;

    private readonly BattleClock _clock = new();
    private readonly Dictionary<ESpawnPointType, Transform[]> _spawnPointsBySpawnType = [];
    private List<VehicleInfo> _botVehiclePool = [], _playerVehiclePool = [];

    private FreeForAllSpawnPlugin _spawnPlugin = null!;
    private OfflineMainBattlePlayer? _mainBattlePlayer;
    private bool _isBattleActive;
    private TeamManager.Team _teamBefore;

    public override void ShowTeam() => GameModeTeamXmlComponent.Current?.Show(new FreeForAllInfoProvider());

    public override bool IsOfflineMode() => true;
    public override string GetModeName() => "FreeForAll";
    public override string GetModeDescription() => "FreeForAllFullDes";

    /// <summary>Seconds that are left.</summary>
    public override float GetPassTime() => _clock.SecondsLeft;

    /// <summary>The places where such units may appear, in an order drawn for this battle.</summary>
    public Transform[] GetSpawnPoints(ESpawnPointType type) => _spawnPointsBySpawnType.GetValueOrDefault(type, []);

    public override void OnStartNode()
    {
        base.OnStartNode();
        _teamBefore = GameDataManager.PlayerTeam;
        LoadPresets();
        OpenForm("FreeToAll", ReadSettings, FillForm, Confirm);
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _spawnPlugin = AddPlugin(new FreeForAllSpawnPlugin(this));
        AddPlugin(new AssistTrackerPlugin()).OnKill += (_, killer, _) => OnKill(killer);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        ModeAPI.RegisterPickVehicleCallBack(OnVehiclePicked);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        ModeAPI.UnRegisterPickVehicleCallBack(OnVehiclePicked);
    }

    public override void OnFixedUpdated() { }
    public override void OnFrameUpdated() { }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        if (_isBattleActive && _clock.HasRunOut)
            EndBattle(isVictory: PlayerKills >= BestOfOthers());
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        GameDataManager.PlayerTeam = _teamBefore;
        _isBattleActive = false;
        _mainBattlePlayer = null;
    }

    protected override void OnPlayerDeathHoldElapsed()
    {
        if (_isBattleActive)
            ModeAPI.ShowPickVehicleUIWithList(isForcePick: true, _playerVehiclePool);
    }

    private int PlayerKills => _mainBattlePlayer?.GetTotalDestroyed() ?? 0;

    private int BestOfOthers() =>
        GameModeManager.Instance.GetBattlePlayerList().Where(player => player != _mainBattlePlayer).Select(static player => player.GetTotalDestroyed()).DefaultIfEmpty().Max();

    /// <summary>The map and the displays of the battle are there.</summary>
    private void BeginBattle()
    {
        const float shortest = 300, longest = 900;
        GameDataManager.PlayerTeam = TeamManager.GetMultiTeam(0);
        BeginBattleRecording();
        _isBattleActive = true;
        _clock.Duration = shortest + (longest - shortest) * (_killTarget - FewestKills) / (MostKills - FewestKills);
        FindSpawnPoints();
        ModeAPI.ShowPickVehicleUI(isForcePick: true);
    }

    private void FindSpawnPoints()
    {
        PointManager points = PointManager.Instance;
        foreach (ESpawnPointType type in Enum.GetValues<ESpawnPointType>())
        {
            IEnumerable<SceneObject> starts = points.GetTeamAPoints().Concat(points.GetTeamBPoints()).Where(point => points.GetSpawnPointTypes(point).Contains(type));
            _spawnPointsBySpawnType[type] =
                [.. starts.Union(points.GetPatrolPoints(WayPointAttributeComponent.SpaceOf(type))).Select(static point => point.Transform).OrderBy(static _ => Rand.Game.Value())];
        }
    }

    private void OnVehiclePicked(VehiclePickEvent pick)
    {
        if (pick.VehicleInfo is not { } vehicle || !_isBattleActive)
            return;

        if (_mainBattlePlayer is null)
            EnterBattle(vehicle);
        else
            _spawnPlugin.RequestSpawn(vehicle, _mainBattlePlayer);
    }

    /// <summary>The player's first vehicle decides which ones the bots get.</summary>
    private void EnterBattle(VehicleInfo vehicle)
    {
        _mainBattlePlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        ModeAPI.AddBattlePlayer(_mainBattlePlayer);
        _clock.HoldUntilStart(_mainBattlePlayer);
        _mainBattlePlayer.OnVehicleDestroyed.AddListener(SchedulePlayerDeathFlow);
        _spawnPlugin.RequestSpawn(vehicle, _mainBattlePlayer);

        ChooseVehicles(vehicle.GetRank());
        for (int i = 1; i <= _botCount; i++)
            AddBot(i);
        _clock.CountDown("FreeForAll", "DestroyAllEnemyVehicles");
    }

    private void AddBot(int number)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(number - 1, BattlePlayerManager.GetRandomBotName(), null);
        bot.BotTeam = TeamManager.GetMultiTeam(number);
        ModeAPI.AddBattlePlayer(bot);
        _clock.HoldUntilStart(bot);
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
        if (_isBattleActive)
            SpawnBot(bot);
    }

    private void OnKill(BaseInitSystem killer)
    {
        if (!_isBattleActive || killer.OwnerBattlePlayer is not { } player)
            return;

        ModeAPI.UpdateScore(PlayerKills, BestOfOthers(), _killTarget, _killTarget);
        if (player.GetTotalDestroyed() >= _killTarget)
            EndBattle(isVictory: player == _mainBattlePlayer);
    }

    /// <summary>The result removes all units. By then nobody may return any more.</summary>
    private void EndBattle(bool isVictory)
    {
        _isBattleActive = false;
        ModeAPI.ShowVictoryOrDefeat(isVictory);
    }
}
