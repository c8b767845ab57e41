using Vantrel.Data;

namespace Vantrel.Core.GameMode;

/// <summary>
/// War zone: both sides begin with the same number of tickets. They lose tickets with every vehicle, and while they hold fewer
/// zones than the enemy. A side without tickets has lost. Vehicles cost supply points, which are earned by fighting.
/// </summary>
public sealed partial class WarZoneGameMode : SkirmishBaseGameMode
{
    /// <summary>Seconds until the side with more tickets wins.</summary>
    private const float TimeLimit = 1500;

    /// <summary>
    /// Tickets that a side loses each second: for each zone that it holds less than the enemy, and in addition if it holds none.
    /// </summary>
    private const float DrainPerZone = 0.3f, DrainWithoutZone = 1.5f;

    /// <summary>After this delay in seconds, a side that no longer fights loses this fraction of its initial tickets each second.</summary>
    private const float NoVehicleDrainDelay = 15, NoVehicleDrainShare = 0.1f;

    private readonly Side _friends = new(), _enemies = new();
    private CaptureZonePlugin _captureZonePlugin = null!;
    private (int Friends, int Enemies) _lastTicketUI;
    private float? _battleStartTime;

    /// <summary>The map's configuration for this mode.</summary>
    public WarZoneModeConfig? CurConfig { get; set; }

    /// <summary>Reference tier for prices and rewards.</summary>
    public int BattleAvgRank { get; private set; }

    public override bool IsObEnabled() => false;
    public override string GetModeName() => "WarZone";
    public override (int Min, int Max) GetArmyWeaponRankRange() => DefaultArmyWeaponRankRange;
    public override string GetModeDescription() => "WarZoneFullDes";

    /// <summary>Seconds since the battle began, without the time that the player spends on the setup form.</summary>
    public override float GetPassTime() => GameTime.Now - _battleStartTime ?? 0;

    public override void OnStartNode()
    {
        base.OnStartNode();
        LoadPresets();
        OpenForm(GetModeName(), GetCommonConfigStorage, SetCommonConfigStorage, FillForm, Confirm);
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _captureZonePlugin = AddPlugin(new CaptureZonePlugin(ZoneRules.CaptureSpeed, requireConnected: false, enableZoneSupply: true));
        _captureZonePlugin.OnZoneCaptured += OnCaptureZoneCompleted;
        AddPlugin(new AssistTrackerPlugin()).OnKill += OnKillWithAssist;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<WarZoneSpawnRequestEvent>(OnWarZoneSpawnRequest);
    }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        if (!_isGameLogic)
            return;

        DrainTickets(_friends, _enemies, deltaTime);
        DrainTickets(_enemies, _friends, deltaTime);
        UpdateTicketUI();
        ProcessSpawnQueue();
        if (_isPickBarVisible)
            CurConfig!.backgroundCameraTransformInfo.ApplyToBackground();
        CheckVictoryConditions();
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.WARZONE_PANEL);
    }

    protected override void OnBattlePlayerDestroyed(AbstractBattlePlayer player)
    {
        if (!_isGameLogic)
            return;

        (player.GetTeam() == _friends.Team ? _friends : _enemies).RemoveTickets(WarZoneConst.CalcKillTicketCost(player.VehicleInfo?.GetRank() ?? 0, BattleAvgRank));
        if (!player.IsLocalPlayer())
            OnBotDestroyed(player);
        UpdateTicketUI();
    }

    private void OnBattleSceneLoaded()
    {
        foreach (WarZoneCaptureZone zone in CurConfig!.captureZones)
            _captureZonePlugin.AddZone(zone.zoneCapturePoint);

        SetupTeam();
        (_friends.Team, _enemies.Team) = (GameDataManager.PlayerTeam, TeamManager.GetEnemyTeam());
        SetupPlayers();
        GameModeManager.Instance.LoadBattleUI(() => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.WARZONE_PANEL, _ => BeginBattle()));
    }

    private void BeginBattle()
    {
        _friends.Tickets = _enemies.Tickets = _initialTickets;
        _battleStartTime = GameTime.Now;
        _isGameLogic = true;
        BeginBattleRecording();
        UpdateTicketUI();
        UpdateSPUI();
        ShowPickBar(true);
    }

    private void DrainTickets(Side side, Side other, float seconds)
    {
        int held = side.CountZones(), lost = other.CountZones();
        if (lost > held)
            side.RemoveTickets(((lost - held) * DrainPerZone + (held == 0 ? DrainWithoutZone : 0)) * seconds);

        // Do not count the time in which the player chooses a vehicle, nor an enemy side for which the player has set no bots.
        bool isExcused = side == _friends ? _isPickBarVisible : _enemyNum == 0;
        side.SecondsWithoutVehicle = isExcused || IsFighting(side.Team) ? 0 : side.SecondsWithoutVehicle + seconds;
        if (side.SecondsWithoutVehicle >= NoVehicleDrainDelay)
            side.RemoveTickets(_initialTickets * NoVehicleDrainShare * seconds);
    }

    private void UpdateTicketUI()
    {
        (int Friends, int Enemies) tickets = ((int)_friends.Tickets, (int)_enemies.Tickets);
        if (tickets == _lastTicketUI)
            return;

        _lastTicketUI = tickets;
        GameModeManager.UpdateScore(tickets.Friends, tickets.Enemies, _initialTickets, _initialTickets);
    }

    private void CheckVictoryConditions()
    {
        if (_friends.Tickets <= 0 || _enemies.Tickets <= 0 || GetPassTime() >= TimeLimit)
            EndBattle(isVictory: _friends.Tickets > 0 && _friends.Tickets >= _enemies.Tickets);
    }

    private sealed class Side
    {
        public TeamManager.Team Team { get; set; }
        public float Tickets { get; set; }
        public float SecondsWithoutVehicle { get; set; }

        public void RemoveTickets(float tickets) => Tickets = MathF.Max(Tickets - tickets, 0);
        public int CountZones() => CaptureZoneManager.Instance.GetCaptureZoneInfos().Count(zone => zone.IsHeldBy(Team));
    }
}
