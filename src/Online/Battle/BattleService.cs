using GServerSharedLibs.Interface;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// The player's session on a battle server, while the connection is open. Before it begins, the lobby's handler stores the room here; the
/// answer to the join starts the battle.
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

    /// <summary>All vehicles of the room, including designs of other players.</summary>
    public static List<VehicleInfo> RoomVehicleList { get; set; } = [];

    /// <summary>0 outside a battle.</summary>
    public static uint RoomUid { get; set; }
    public static OneRoom? OneRoom { get; set; }

    /// <summary>Signed by the lobby, and the only proof that the battle server accepts.</summary>
    public static byte[]? JoinTicket { get; set; }

    /// <summary>True if the ticket was issued to a guest. Remains true if the player signs in during the battle.</summary>
    public static bool IsGuest { get; set; }

    /// <summary>The running online battle, or null.</summary>
    public static AbstractNetBattleGameMode? G => Registered?.GameMode;

    public AbstractNetBattleGameMode? GameMode { get; private set; }

    /// <summary>Starts the battle in the room's mode. Throws for an unknown mode.</summary>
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
        // If the battle never began, leave the map: the player would otherwise stay on an empty one.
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

    /// <summary>
    /// Ends the session after the connection was closed. Leaves a battle that is still running; a result is shown until the player leaves.
    /// </summary>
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
