using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core.GameMode;

// The initial forces of the campaign, and the player among them.
public sealed partial class HistoricalGameMode
{
    private readonly OrderedDictionary<VehicleInfo, int> _redVehicleCounts = [], _blueVehicleCounts = [];

    /// <summary>The vehicle that the player has picked. Null before that, and again once it has spawned or has failed to.</summary>
    private VehicleInfo? _pickedVehicle;
    private OfflineMainBattlePlayer? _mainPlayer;
    private int _lastPlayerUid;

    /// <summary>Whether a requested vehicle may still spawn.</summary>
    public bool CanCompleteInitialSpawn() =>
        _session is { IsRunning: true } && CurStage.Get() == HistoricalGameModeStage.Play && !GameModeManager.Instance.IsBattleResulted;

    public int AllocateCampaignPlayerUid() => ++_lastPlayerUid;

    /// <summary>The initial vehicles of a side and their numbers, without the one that the player has picked. Null for other teams.</summary>
    public OrderedDictionary<VehicleInfo, int>? GetTeamVehicleInfoCountMap(TeamManager.Team team) => team switch
    {
        TeamManager.Team.red => _redVehicleCounts,
        TeamManager.Team.blue => _blueVehicleCounts,
        _ => null
    };

    public void EndInitialSpawn(BaseInitSystem? vehicle, TeamManager.Team ownerTeam) => _session?.EndInitialSpawn(vehicle, ownerTeam);

    /// <summary>A new bot that has no vehicle yet.</summary>
    public OfflineBotBattlePlayer AddBot(TeamManager.Team team)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(AllocateCampaignPlayerUid(), BattlePlayerManager.GetRandomBotName(), null);
        bot.BotTeam = team;
        bot.IsKeepWreckage = true;
        GameModeManager.Instance.AddBattlePlayer(bot);
        return bot;
    }

    /// <summary>Called when the battle HUD is loaded.</summary>
    private void OnConfirmInfo()
    {
        GameModeManager.ToggleScore(false);
        if (CurTeam.Get() == TeamManager.Team.blue)
            GameDataManager.PlayerTeam = TeamManager.Team.blue;
        else
            GameDataManager.PlayerTeam = TeamManager.Team.red;
        CountVehicles(TeamManager.Team.red);
        CountVehicles(TeamManager.Team.blue);
        GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, [.. GetTeamVehicleInfoCountMap(CurTeam.Get())!.Keys]);
    }

    /// <summary>
    /// The entry's vehicle. Null if it or one of its parts is not installed, if it has no start point, or if it could not be destroyed under the
    /// present rules, so that the campaign would not end.
    /// </summary>
    private static VehicleInfo? FindFighter(CommonData.HistoricalPreset.VehiclePreset entry) =>
        VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.vehicleGuid, checkKey: true) is { } vehicle && VehicleInfoManager.SuitsRules(vehicle) &&
            PointManager.Instance.HasSpawnPoint(vehicle.GetPreferSpawnPointType(), entry.ownerTeam) ? vehicle : null;

    private void CountVehicles(TeamManager.Team team)
    {
        OrderedDictionary<VehicleInfo, int> counts = GetTeamVehicleInfoCountMap(team)!;
        counts.Clear();
        foreach (CommonData.HistoricalPreset.VehiclePreset entry in CurPreset.Get().vehiclePresets)
        {
            if (entry.ownerTeam == team && entry.count > 0 && FindFighter(entry) is { } vehicle)
                counts[vehicle] = counts.GetValueOrDefault(vehicle) + CampaignDocumentUtility.ClampCount(entry.count);
        }
    }

    protected override void OnVehiclePicked(VehicleInfo vehicle)
    {
        if (CurStage.Get() is not (HistoricalGameModeStage.Pick or HistoricalGameModeStage.Play))
            return;

        _pickedVehicle = vehicle;
        OrderedDictionary<VehicleInfo, int> counts = GetTeamVehicleInfoCountMap(CurTeam.Get())!;
        if (counts.TryGetValue(vehicle, out int count))
            counts[vehicle] = count - 1;
        if (_mainPlayer is null)
            CurStage.Set(HistoricalGameModeStage.Play);
        else
            SpawnMainPlayerVehicle();
    }

    private void CreateMainPlayer()
    {
        _mainPlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(AllocateCampaignPlayerUid(), null);
        GameModeManager.Instance.AddBattlePlayer(_mainPlayer);
        SpawnMainPlayerVehicle();
    }

    private void SpawnMainPlayerVehicle()
    {
        FollowMainPlayerVehicle(null);
        _session!.BeginInitialSpawn();
        if (PointManager.Instance.HasSpawnPoint(_pickedVehicle!.GetPreferSpawnPointType(), _mainPlayer!.GetTeam()))
            _spawnZones.RequestSpawn(_pickedVehicle, _mainPlayer, OnMainPlayerSpawnPoint);
        else
            OnMainPlayerSpawnPoint(_pickedVehicle, null);
    }

    private void OnMainPlayerSpawnPoint(VehicleInfo vehicle, Transform? spawnPoint)
    {
        BaseInitSystem? unit = null;
        if (CanCompleteInitialSpawn())
        {
            if (spawnPoint is null)
                GameLog.Error(LogModule.GameMode, "HistoricalGameMode: no spawn point available for the player vehicle");
            else
                unit = _mainPlayer!.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, spawnPoint), spawnPoint.Rotation);

            // If the player's vehicle could not spawn, treat it as lost, so that he can take over a friend's vehicle.
            if (unit is null)
                SchedulePlayerDeathFlow();
            else
                FollowMainPlayerVehicle(unit);
        }

        _pickedVehicle = null;
        EndInitialSpawn(unit, CurTeam.Get());
    }

    private void CreateInitialBots(TeamManager.Team team)
    {
        foreach ((VehicleInfo vehicle, int count) in GetTeamVehicleInfoCountMap(team)!)
        {
            for (int i = 0; i < count; i++)
                RequestInitialBot(team, vehicle);
        }
    }

    private void RequestInitialBot(TeamManager.Team team, VehicleInfo vehicle)
    {
        OfflineBotBattlePlayer bot = AddBot(team);
        var request = new HistoricalBotSpawnRequest(this, team, bot, vehicle);
        _session!.BeginInitialSpawn();
        ESpawnPointType kind = vehicle.GetPreferSpawnPointType();
        if (PointManager.Instance.HasSpawnPoint(kind, team))
            PointManager.Instance.AsyncSpawn(kind, team, request.Spawn, bot);
        else
            request.Spawn(null);
    }
}
