namespace Vantrel.Core.GameMode;

/// <summary>
/// Base class of battles with a time limit. The countdown begins when the player picks the first vehicle. Nobody respawns after the result.
/// </summary>
public abstract class TimedBattleGameMode : BaseGameMode
{
    protected BattleClock Clock { get; } = new();
    protected OfflineMainBattlePlayer? MainBattlePlayer { get; private set; }
    protected bool IsBattleActive { get; private set; }

    /// <summary>Vehicles that the player may choose from.</summary>
    protected internal List<VehicleInfo> PlayerVehiclePool { get; protected set; } = [];

    public override bool IsOfflineMode() => true;

    /// <summary>Seconds that are left.</summary>
    public override float GetPassTime() => Clock.SecondsLeft;

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        Clock.Tick();
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        IsBattleActive = false;
        MainBattlePlayer = null;
    }

    /// <summary>
    /// Vehicles for the player's later lives: aircraft, soldiers, and either boats or tanks. The bots follow that choice, since boats and
    /// tanks can hardly reach each other.
    /// </summary>
    protected static List<VehicleInfo> FindPlayerVehicles(int minRank, int maxRank, bool isAtSea) => VehicleInfoManager.Instance.GetFilteredVehicles(minRank, maxRank)
        .FindAll(vehicle => vehicle.type != VehicleInfo.Type.Ground || BotVehiclePicker.IsBoat(vehicle) == isAtSea);

    /// <summary>Starts the battle with the player's first vehicle.</summary>
    protected abstract void EnterBattle(OfflineMainBattlePlayer player, VehicleInfo vehicle);

    protected abstract void RequestSpawn(VehicleInfo vehicle, AbstractBattlePlayer player);

    /// <summary>Whether bots have vehicles for a fight at sea, or on land.</summary>
    /// <param name="map">Null for the loaded one.</param>
    protected virtual bool HasBots(bool isAtSea, MapData? map = null) => BotVehiclePicker.HasBots(isAtSea, map);

    /// <summary>Vehicles for the player's first life.</summary>
    /// <param name="map">Null for the loaded one.</param>
    protected List<VehicleInfo> FindFirstVehicles(MapData? map = null)
    {
        // Offer boats only if bots have boats too, and everything else only if bots have tanks.
        bool isOnLand = HasBots(isAtSea: false, map), isAtSea = HasBots(isAtSea: true, map);
        return VehicleInfoManager.Instance.GetFilteredVehicles(int.MinValue, int.MaxValue, map).FindAll(vehicle => BotVehiclePicker.IsBoat(vehicle) ? isAtSea : isOnLand);
    }

    /// <summary>Called when the map and the battle HUD are loaded.</summary>
    protected void BeginBattle(float seconds)
    {
        BeginBattleRecording();
        IsBattleActive = true;
        Clock.Duration = seconds;
        PlayerVehiclePool = FindFirstVehicles();
        GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, PlayerVehiclePool);
    }

    /// <summary>Ends the battle. Respawning ends first, since showing the result removes all units.</summary>
    protected void EndBattle(bool isVictory)
    {
        IsBattleActive = false;
        GameModeManager.Instance.ShowVictoryOrDefault(isVictory);
    }

    protected override void OnVehiclePicked(VehicleInfo vehicle)
    {
        if (!IsBattleActive)
            return;

        if (MainBattlePlayer is { } player)
        {
            RequestSpawn(vehicle, player);
            return;
        }

        MainBattlePlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        EnterBattle(MainBattlePlayer, vehicle);
    }
}
