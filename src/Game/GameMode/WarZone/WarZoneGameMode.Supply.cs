using Vantrel.Core.OB;

namespace Vantrel.Core.GameMode;

// Supply points: how they are earned, and the vehicles that they buy. Each vehicle of a queue can be bought once.
public sealed partial class WarZoneGameMode
{
    /// <summary>In seconds.</summary>
    private const float BotRespawnDelay = 10;

    private const int MinBotQueueLength = 3, MaxBotQueueLength = 5;
    private const float AircraftChance = 0.25f;
    private const float NoticeMilliseconds = 4000;

    private readonly Dictionary<AbstractBattlePlayer, SupplyStock> _supplies = [];
    private readonly List<SpawnQueueEntry> _playerSpawnQueue = [];
    private bool _isPickBarVisible;

    private SupplyStock PlayerSupply => _supplies[_mainBattlePlayer!];

    /// <summary>Bots without a queue use boats only if the player has nothing else.</summary>
    private static bool IsAtSea(List<VehicleInfo> playerVehicles) => playerVehicles.Count > 0 && playerVehicles.TrueForAll(BotVehiclePicker.IsBoat);

    /// <summary>Random vehicles from the pool, with repetition, but at most one aircraft.</summary>
    public static List<VehicleInfo> GenerateBotQueue(List<VehicleInfo> pool, int count)
    {
        List<VehicleInfo> queue = [], aircraft = pool.FindAll(static vehicle => vehicle.type == VehicleInfo.Type.Aviation), ground = [.. pool.Where(vehicle => !aircraft.Contains(vehicle))];
        for (int i = 0; i < count; i++)
        {
            if (aircraft.Count > 0 && (ground.Count == 0 || Rand.Game.Chance(AircraftChance)))
            {
                queue.Add(Rand.Game.Pick(aircraft));
                aircraft.Clear();
            }
            else if (ground.Count > 0)
            {
                queue.Add(Rand.Game.Pick(ground));
            }
        }

        return queue;
    }

    public bool CanAffordVehicle(VehicleInfo vehicle) => CanAfford(PlayerSupply, vehicle);
    public override string GetPrice(VehicleInfo vehicle) => $"SP: {PriceOf(vehicle)}";

    private void SetupPlayers()
    {
        _mainPlayerList = VehicleQueueUtil.VehiclesOf(_playerQueue);
        if (_mainPlayerList.Count == 0)
        {
            // None of the queue's vehicles can fight here, so offer random ones.
            _mainPlayerList = VehicleInfoManager.RandomPickVehicleFromList(
                BotVehiclePicker.FindBots(VehicleInfoManager.DefaultMinRank, VehicleInfoManager.DefaultMaxRank, isAtSea: false), WarZoneConst.QueueMaxVehicles);
            GameDialog.ShowToast(LocalizationManager.Get("NoVehicleInQueue"), NoticeMilliseconds);
        }

        (int rankMin, int rankMax) = DecideRanks(_mainPlayerList);
        OfflineMainBattlePlayer player = CreateMainPlayer();
        _supplies.Add(player, Fill(_mainPlayerList));
        player.OnVehicleDestroyed.AddListener(() => OnBattlePlayerDestroyed(player));
        player.OnSceneNodeDestroyed.AddListener(OnMainPlayerSceneNodeDestroyed);

        InitWarZoneBotVehicles(CreateBotPlayerList(_friendNum, _friends.Team), ResolveBotPool(_friendQueue));
        InitWarZoneBotVehicles(CreateBotPlayerList(_enemyNum, _enemies.Team), ResolveBotPool(_sameQueueForBothTeams ? _friendQueue : _enemyQueue));

        List<VehicleInfo> ResolveBotPool(ClientUserVehicleQueue? queue) => _strategyType == VehicleStrategyType.Queue ? VehicleQueueUtil.VehiclesOf(queue) :
        [
            .. BotVehiclePicker.FindBots(rankMin, rankMax, IsAtSea(_mainPlayerList)),
            .. VehicleInfoManager.Instance.GetFilteredBotVehicles(rankMin, rankMax, allowArtillery: false, VehicleInfo.Type.Aviation)
        ];
    }

    /// <summary>The bots' range of tiers, derived from the player's vehicles. Prices depend on it, too.</summary>
    private (int Min, int Max) DecideRanks(List<VehicleInfo> vehicles)
    {
        (int lowest, int highest) = VehicleInfoManager.GetTiers(vehicles);
        int min = Math.Max(lowest + _botLowerOffset, VehicleInfoManager.MinRank);
        int max = Math.Max(Math.Min(highest + _botUpperOffset, VehicleInfoManager.MaxRank), min);
        BattleAvgRank = IntMath.Round((min + max) / 2f);
        return (min, max);
    }

    private void InitWarZoneBotVehicles(List<OfflineBotBattlePlayer> bots, List<VehicleInfo> pool)
    {
        foreach (OfflineBotBattlePlayer bot in bots)
        {
            _supplies.Add(bot, Fill(GenerateBotQueue(pool, Rand.Game.Range(MinBotQueueLength, MaxBotQueueLength + 1))));
            _captureZonePlugin.AddBot(bot);
            bot.OnVehicleDestroyed.AddListener(() => OnBattlePlayerDestroyed(bot));
            if (BuyNext(bot) is { } vehicle)
                SpawnBotWithVehicle(bot, vehicle);
        }
    }

    /// <summary>
    /// Whether a side still fights. A few remaining bot pilots hardly take zones, and would only delay the end. So they count only while they
    /// are at least half of their side, and one of them can still buy a ground vehicle or had only aircraft from the start. Players who wait
    /// for a start point always count.
    /// </summary>
    private bool IsFighting(TeamManager.Team team)
    {
        List<AbstractBattlePlayer> side = GameModeManager.Instance.GetBattlePlayerList().FindAll(player => player.GetTeam() == team), alive = side.FindAll(static player => player.IsAlive || player.IsArriving);
        List<AbstractBattlePlayer> pilots = alive.FindAll(static player => player.Vehicle is FlightInitSystem { IsDestroyed: false } && !player.IsLocalPlayer());
        return alive.Count > pilots.Count || pilots.Exists(CanFollow) && 2 * pilots.Count >= side.Count;

        bool CanFollow(AbstractBattlePlayer pilot) => _supplies[pilot] is var supply && (!supply.HadGround || supply.Queue.Exists(next => !IsAircraft(next) && CanAfford(supply, next)));
    }

    /// <summary>Buys the bot's next vehicle at once. A bot that cannot afford one is out of the battle.</summary>
    private void OnBotDestroyed(AbstractBattlePlayer bot)
    {
        if (BuyNext(bot) is { } vehicle)
            _playerSpawnQueue.Add(new SpawnQueueEntry(bot, vehicle, GetGameTime()));
    }

    private void ProcessSpawnQueue()
    {
        while (_playerSpawnQueue is [var first, ..] && GetGameTime() > first.KillTime + BotRespawnDelay)
        {
            _playerSpawnQueue.RemoveAt(0);
            SpawnBotWithVehicle(first.Player, first.VehicleInfo);
        }
    }

    private void OnWarZoneSpawnRequest(WarZoneSpawnRequestEvent request)
    {
        if (!_isGameLogic || !_isPickBarVisible || request.VehicleInfo is not { } vehicle || !CanAffordVehicle(vehicle))
            return;

        Buy(PlayerSupply, vehicle);
        UpdateSPUI();
        ShowPickBar(false);
        GetPlugin<SpawnZoneSelectionPlugin>()!.RequestSpawn(vehicle, _mainBattlePlayer!);
    }

    private void OnMainPlayerSceneNodeDestroyed()
    {
        if (!_isGameLogic)
            return;

        if (_mainPlayerList.Exists(CanAffordVehicle))
        {
            ShowPickBar(true);
            return;
        }

        EnterSpectatorMode();
    }

    /// <summary>Lets the player watch the rest of the battle. Called when the player can buy no more vehicles.</summary>
    private void EnterSpectatorMode()
    {
        if (OBService.Instance is not null)
            return;

        OBService.Toggle();
        if (OBService.Instance is not { } observer)
            return;

        // The player can only watch from now on, so the observer's exit button leaves the mode.
        observer.ExitAction = GameModeManager.Instance.TryExitGameMode;
        ShowPickBar(false);
        VtrEventManager.FastDispatchEvent<WarZoneShowReturnHintEvent>();
    }

    private void ShowPickBar(bool isVisible)
    {
        _isPickBarVisible = isVisible;
        if (isVisible)
            CurConfig!.backgroundCameraTransformInfo.ApplyToBackground();
        VtrEventManager.DispatchEvent(new WarZonePickBarEvent { IsVisible = isVisible, VehicleList = isVisible ? _mainPlayerList : null });
    }

    /// <summary>
    /// Creates a participant's supply from a queue. If all its vehicles cost more than the initial points, the participant begins with
    /// the price of the cheapest one.
    /// </summary>
    private SupplyStock Fill(List<VehicleInfo> queue) => new(queue, Math.Max(WarZoneConst.InitialSP, queue.Select(PriceOf).DefaultIfEmpty().Min()));

    private static bool IsAircraft(VehicleInfo vehicle) => vehicle.type == VehicleInfo.Type.Aviation;

    private int PriceOf(VehicleInfo vehicle) => WarZoneConst.CalcVehicleSPCost(vehicle, BattleAvgRank);

    private bool CanAfford(SupplyStock supply, VehicleInfo vehicle) => supply.SP >= PriceOf(vehicle);

    private void Buy(SupplyStock supply, VehicleInfo vehicle)
    {
        supply.SP -= PriceOf(vehicle);
        supply.Queue.Remove(vehicle);
    }

    /// <summary>Buys the first vehicle in the bot's queue that it can afford. Null if there is none.</summary>
    private VehicleInfo? BuyNext(AbstractBattlePlayer bot)
    {
        SupplyStock supply = _supplies[bot];
        VehicleInfo? vehicle = supply.Queue.Find(next => CanAfford(supply, next));
        if (vehicle is not null)
            Buy(supply, vehicle);
        return vehicle;
    }

    private void OnCaptureZoneCompleted(CaptureZoneInfo zone, TeamManager.Team team)
    {
        var captors = new List<BaseInitSystem>();
        _captureZonePlugin.GetVehiclesInZone(zone.GetIndex(), team, captors);
        foreach (BaseInitSystem captor in captors)
            Reward(GetRewardRecipient(captor), WarZoneConst.CaptureSP, "CampaignObjectiveCapturePoint");
    }

    private void OnKillWithAssist(BaseInitSystem victim, BaseInitSystem killer, List<AssistTrackerPlugin.AssistInfo> assists)
    {
        if (!_isGameLogic)
            return;

        int rank = victim.VehicleInfo?.GetRank() ?? BattleAvgRank;
        Reward(GetRewardRecipient(killer), WarZoneConst.CalcKillSP(rank, BattleAvgRank), "Kills");
        foreach (AssistTrackerPlugin.AssistInfo assist in assists)
            Reward(GetRewardRecipient(assist.Attacker), WarZoneConst.CalcAssistSP(rank, BattleAvgRank), "Assist");
    }

    /// <summary>The player who gets the reward. It may be the local player in a friend's vehicle.</summary>
    private AbstractBattlePlayer? GetRewardRecipient(BaseInitSystem unit) => unit.IsActingForPlayer ? _mainBattlePlayer : unit.OwnerBattlePlayer;

    private void Reward(AbstractBattlePlayer? player, int amount, string reasonKey)
    {
        if (player is null || !_supplies.TryGetValue(player, out SupplyStock? supply))
            return;

        supply.SP += amount;
        if (player != _mainBattlePlayer)
            return;

        UpdateSPUI();
        VtrEventManager.DispatchEvent(new WarZoneSPRewardEvent { Amount = amount, Reason = LocalizationManager.Get(reasonKey) });
    }

    private void UpdateSPUI() => VtrEventManager.DispatchEvent(new WarZoneUpdateSPEvent { SP = PlayerSupply.SP });

    /// <summary>A participant's supply points, and the vehicles left to buy.</summary>
    private sealed class SupplyStock(List<VehicleInfo> queue, int points)
    {
        public bool HadGround { get; } = !queue.TrueForAll(IsAircraft);
        public int SP { get; set; } = points;
        public List<VehicleInfo> Queue => queue;
    }

    private readonly record struct SpawnQueueEntry(AbstractBattlePlayer Player, VehicleInfo VehicleInfo, float KillTime);
}
