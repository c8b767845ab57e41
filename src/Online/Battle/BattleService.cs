using GServerSharedLibs.Interface;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// The player's stay on a battle server: from the moment the line stands until it is closed. The lobby stores here which room it
/// is before; the answer to the join begins the battle.
/// </summary>
public sealed class BattleService : IService<BattleService>, IDisposable
{
    private bool _isBattleModeStarted;

    public BattleService()
    {
        GameModeManager.Instance.SetupBattleEnv();
        GameLog.Info(LogModule.Network, $"Try join battle {RoomUid} ...");
        SendBattleMessageHelper.CmdJoinBattleRoom(RoomUid);
    }

    /// <summary>All that can be driven in the room, also what others have built.</summary>
    public static List<VehicleInfo> RoomVehicleList { get; set; } = [];

    /// <summary>0 outside a battle.</summary>
    public static uint RoomUid { get; set; }
    public static OneRoom? OneRoom { get; set; }

    /// <summary>What the battle server believes. Only the lobby can make one.</summary>
    public static byte[]? JoinTicket { get; set; }

    /// <summary>The ticket is a guest's, and stays so if he signs in during the battle.</summary>
    public static bool IsGuest { get; set; }

    /// <summary>The online battle that runs, or null.</summary>
    public static AbstractNetBattleGameMode? G => Registered?.GameMode;

    public AbstractNetBattleGameMode? GameMode { get; private set; }

    /// <summary>Throws for a mode that this game does not have.</summary>
    public void StartBattleMode(BattleModeSetting setting)
    {
        GameMode = setting.BattleMode switch
        {
            EBattleMode.EBattleModeTotalWar => new TotalWarNetGameMode(setting.OptTotalWarSetting ?? new TotalWarGameBattleSetting()),
            EBattleMode.EBattleModeStandardWar => new StandardWarNetGameMode(setting.OptStandardWarGameBattleSetting ?? new StandardWarGameBattleSetting()),
            EBattleMode.EBattleModeCaptureZone => new CaptureZoneNetGameMode(setting.OptCaptureZoneGameBattleSetting!),
            EBattleMode.EBattleModeParty => new PartyNetGameMode(setting.OptPartyGameBattleSetting ?? new PartyGameBattleSetting()),
            EBattleMode.EBattleModeReplay => new ReplayNetGameMode(setting.OptReplayGameBattleSetting!),
            _ => throw new NotImplementedException($"There is no battle mode {(int)setting.BattleMode}")
        };
        _isBattleModeStarted = true;
        GameModeManager.Instance.StartGameMode(GameMode);
    }

    public void Dispose()
    {
        // Nobody else takes the player away from the empty map.
        if (!_isBattleModeStarted)
        {
            GameModeManager.Instance.ExitGameMode();
            GarageManager.Instance.AsyncEnterGarage().Forget("Entering the garage");
        }

        GameMode = null;
        RoomUid = 0;
        JoinTicket = null;
        IsGuest = false;
    }

    /// <summary>The line is closed. A result stays on the screen until the player leaves.</summary>
    public static void Shutdown()
    {
        if (Registered is not { } service)
            return;

        if (!GameModeManager.Instance.IsBattleResulted)
            GameModeManager.Instance.ExitGameMode();
        service.Dispose();
        Instance = null!;
    }
}
