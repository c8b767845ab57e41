/*
 * Runs a battle for zones from the settings form to the final score. While _isGameLogic is set, an
 * update adds points for held zones, looks for domination and brings destroyed bots back.
 * Destroyed vehicles arrive through OnBattlePlayerDestroyed, which adds points for the loss and
 * queues the player for the respawn check. Both paths share _score, and UpdateScore ends the
 * battle once a side reaches _scoreToEnd.
 */
using Vantrel.Data;

namespace Vantrel.Core.GameMode;

/// <summary>
/// Capture zones: each zone gives its side a point a second and costs the enemy one. Each destroyed vehicle gives its
/// tier in points. A side wins by reaching the target score, or by holding all zones that are not neutral.
/// </summary>
public sealed partial class CaptureZoneGameMode : SkirmishBaseGameMode, ICaptureZoneCoolDown
{
    private const string StorageGroup = "capturezone", QueueStorageGroup = "capturezone_queue", PresetGroup = "capturezone_presets";
    private const int DefaultScoreToEnd = 200;

    /// <summary>Seconds until a bot respawns, and until the player may take the lost vehicle again.</summary>
    private const float BotCoolDownTime = 15, MainPlayerCoolDownTime = 15;

    /// <summary>
    /// Holds bots only, so a lookup here also tells bots from the player.
    /// </summary>
    private readonly Dictionary<AbstractBattlePlayer, List<VehicleInfo>> _botPlayerVehicleListMap = [];
    private readonly List<SpawnQueueEntry> _playerSpawnQueue = [];

    /// <summary>Game time at which the player lost each vehicle, by load GUID.</summary>
    private readonly Dictionary<string, float> _vehicleKillTimeMap = [];

    private CaptureZonePlugin _captureZonePlugin = null!;
    private int _scoreToEnd = DefaultScoreToEnd;
    private ZoneScore _score;

    /// <summary>The configuration of zones on this battle's map.</summary>
    public CaptureZoneModeConfig? CurConfig { get; private set; }

    public override string GetModeName() => "CaptureZone";
    public override string GetModeDescription() => "CaptureZoneFullDes";

    public override void OnStartNode()
    {
        base.OnStartNode();
        // The helper must exist before the form opens, because the callbacks that read and write
        // settings dereference it.
        _presetHelper = new BattlePresetHelper(PresetGroup, "Default",
            [.. GetCommonConfigKeys(StorageGroup, QueueStorageGroup), BattlePresetHelper.ConfigKey.Num(StorageGroup, "ScoreToEnd", DefaultScoreToEnd)], GetModeName());
        _presetHelper.Load();
        OpenForm(GetModeName(), GetCommonConfigStorage, SetCommonConfigStorage, FillForm, Confirm);
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _captureZonePlugin = AddPlugin(new CaptureZonePlugin(ZoneRules.CaptureSpeed, requireConnected: true));
    }

    /// <summary>Adds no plugin for spawn areas, since players choose a zone in the pick bar.</summary>
    protected override void AddSpawnZonePlugin() { }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CaptureZoneSpawnRequestEvent>(OnSpawnRequested);
    }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        if (_isGameLogic)
            ScoreZones(deltaTime);
        // Tested again before each step, because the step above may have called EndBattle.
        if (_isGameLogic)
            CheckDomination();
        if (_isGameLogic)
            ReturnDestroyedBots();
        if (_isGameLogic && _isPickBarVisible && !ViewSessionService.IsActive(EViewSessionKind.Observer))
            CurConfig!.backgroundCameraTransformInfo.ApplyToBackground();
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.CAPTURE_ZONE_PANEL);
    }

    /// <summary>
    /// A loss at 100 s gives 9 at 106 s and 0 from 115 s on. A vehicle that is null or was never
    /// lost gives 0. OnSpawnRequested refuses a vehicle while this is above 0.
    /// </summary>
    public float GetVehicleCoolDownRemaining(VehicleInfo? vehicle) =>
        vehicle is not null && _vehicleKillTimeMap.TryGetValue(vehicle.GetLoadGUID(), out float lostAt)
            ? MathF.Max(lostAt + MainPlayerCoolDownTime - GetGameTime(), 0)
            : 0;

    protected override void OnBattlePlayerDestroyed(AbstractBattlePlayer player)
    {
        if (!_isGameLogic)
            return;

        if (player.IsLocalPlayer() && player.VehicleInfo is { } lost)
            _vehicleKillTimeMap[lost.GetLoadGUID()] = GetGameTime();
        _playerSpawnQueue.Add(new SpawnQueueEntry(player, GetGameTime()));

        // A player without vehicle data counts as rank 1.
        _score.AddLoss(player.GetTeam() == GameDataManager.PlayerTeam, player.VehicleInfo?.GetRank() ?? 1);
        UpdateScore();
    }

    private void ScoreZones(float seconds)
    {
        (int ours, int theirs) = CountZones();
        _score.AddZones(ours, theirs, seconds);
        UpdateScore();
    }

    private void UpdateScore()
    {
        // The casts cut off fractions for display only: at 199.9 of 200 the display gets 199 and
        // the battle goes on. If both sides have reached the target at this check, the player's
        // side wins.
        GameModeManager.UpdateScore((int)_score.Ours, (int)_score.Theirs, _scoreToEnd, _scoreToEnd);
        if (_score.Ours >= _scoreToEnd || _score.Theirs >= _scoreToEnd)
            EndBattle(isVictory: _score.Ours >= _scoreToEnd);
    }

    private void CheckDomination()
    {
        (int ours, int theirs) = CountZones();
        if (ZoneScore.IsDomination(ours, theirs))
            EndBattle(isVictory: theirs == 0);
    }

    /// <summary>
    /// Neutral zones count for neither side: of five zones, two ours, one the enemy's and two
    /// neutral, held is 3 and the result (2, 1). Each zone held by the player's side must also be
    /// complete, or the enemy's count would come out too low.
    /// </summary>
    private static (int Ours, int Theirs) CountZones()
    {
        int ours = 0, held = 0;
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
        {
            held += zone.IsComplete() ? 1 : 0;
            ours += zone.IsHeldBy(GameDataManager.PlayerTeam) ? 1 : 0;
        }

        return (ours, held - ours);
    }

    private void ReturnDestroyedBots()
    {
        // Runs backwards, so that RemoveAt shifts only entries already visited.
        for (int i = _playerSpawnQueue.Count - 1; i >= 0; i--)
        {
            SpawnQueueEntry waiting = _playerSpawnQueue[i];
            if (GetGameTime() <= waiting.KillTime + BotCoolDownTime)
                continue;

            _playerSpawnQueue.RemoveAt(i);
            // The player's own entry has no list here and is just dropped; he returns through the
            // pick bar.
            if (_botPlayerVehicleListMap.TryGetValue(waiting.Player, out List<VehicleInfo>? vehicles))
                RandomSpawnBotVehicle(waiting.Player, vehicles);
        }
    }

    private readonly record struct SpawnQueueEntry(AbstractBattlePlayer Player, float KillTime);
}
