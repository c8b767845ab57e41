namespace Vantrel.Core.GameMode;

/// <summary>A battle against the clock. It begins with the first vehicle that the player picks, and nobody returns once there is a result.</summary>
public abstract class TimedBattleGameMode : BaseGameMode
{
    protected BattleClock Clock { get; } = new();
    protected OfflineMainBattlePlayer? MainBattlePlayer { get; private set; }
    protected bool IsBattleActive { get; private set; }

    /// <summary>What the player may return with.</summary>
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

    /// <summary>What the player may return with. Bots go by sea only if the player did first, and boats and tanks can hardly get at each other.</summary>
    protected static List<VehicleInfo> FindPlayerVehicles(int minRank, int maxRank, bool isAtSea) => VehicleInfoManager.Instance.GetFilteredVehicles(minRank, maxRank)
        .FindAll(vehicle => vehicle.type != VehicleInfo.Type.Ground || BotVehiclePicker.IsBoat(vehicle) == isAtSea);

    /// <summary>The player's first vehicle decides which ones the bots get.</summary>
    protected abstract void EnterBattle(OfflineMainBattlePlayer player, VehicleInfo vehicle);

    protected abstract void RequestSpawn(VehicleInfo vehicle, AbstractBattlePlayer player);

    /// <summary>Whether the bots have anything for a fight on land or at sea.</summary>
    /// <param name="map">Null for the loaded one.</param>
    protected virtual bool HasBots(bool isAtSea, MapData? map = null) => BotVehiclePicker.HasBots(isAtSea, map);

    /// <summary>What the player may begin with.</summary>
    /// <param name="map">Null for the loaded one.</param>
    protected List<VehicleInfo> FindFirstVehicles(MapData? map = null)
    {
        // Without its like among the bots, a boat would be alone.
        bool isOnLand = HasBots(isAtSea: false, map), isAtSea = HasBots(isAtSea: true, map);
        return VehicleInfoManager.Instance.GetFilteredVehicles(int.MinValue, int.MaxValue, map).FindAll(vehicle => BotVehiclePicker.IsBoat(vehicle) ? isAtSea : isOnLand);
    }

    /// <summary>The map and the displays of the battle are there.</summary>
    protected void BeginBattle(float seconds)
    {
        BeginBattleRecording();
        IsBattleActive = true;
        Clock.Duration = seconds;
        PlayerVehiclePool = FindFirstVehicles();
        GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, PlayerVehiclePool);
    }

    /// <summary>The result removes all units. By then nobody may return any more.</summary>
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
