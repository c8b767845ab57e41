/*
 * Connects the game's static hooks, a garage event and the console to the lobby and battle
 * services, so that callers need no reference to them. NetworkGameRoot calls Register in its first
 * frame and Unregister on removal, and the two must mirror each other. The handlers keep no state
 * of their own: each looks up the current service or connection when it is called.
 */
using Frontend.Runtime.Impl.GameImpl.AutoOB;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Text;
using Vantrel.Core.Delegate;

namespace Frontend.Runtime.Impl.GameImpl;

/// <summary>Sets the delegates through which the rest of the game calls the lobby and battles.</summary>
public static class DelegateHandler
{
    public static void Register()
    {
        // Room 0 means no room, which callers see as -1.
        NetworkDelegateUtil.GetCurrentRoomIdDelegate = static () => BattleService.RoomUid == 0 ? -1 : (int)BattleService.RoomUid;
        NetworkDelegateUtil.GetLobbyPlayerCountDelegate = GetLobbyPlayerCount;
        NetworkDelegateUtil.JoinRoomDelegate = JoinRoom;
        NetworkDelegateUtil.HostFlightDeathReplayDelegate = HandleHostFlightDeathReplay;
        NetworkDelegateUtil.NetworkNetworkLogInDelegate = HandleLogIn;
        NetworkDelegateUtil.ResetLobbySessionDelegate = ResetLobbySession;
        NetworkDelegateUtil.FilterCensorWordDelegate = HandleFilterCensorWord;
        VtrEventManager.AddListener<GarageProfileChangedEvent>(OnProfileChanged);
        // Unlike the assignments above, += accumulates: a second Register without Unregister would
        // run HandleGmCommand twice per command.
        ConsoleCommandManager.OnGmCommandExtension += HandleGmCommand;
    }

    /// <summary>Clears the delegates when the game ends, since another game may start in the same process.</summary>
    public static void Unregister()
    {
        NetworkDelegateUtil.GetCurrentRoomIdDelegate = null;
        NetworkDelegateUtil.GetLobbyPlayerCountDelegate = null;
        NetworkDelegateUtil.JoinRoomDelegate = null;
        NetworkDelegateUtil.HostFlightDeathReplayDelegate = null;
        NetworkDelegateUtil.NetworkNetworkLogInDelegate = null;
        NetworkDelegateUtil.ResetLobbySessionDelegate = null;
        NetworkDelegateUtil.FilterCensorWordDelegate = null;
        VtrEventManager.RemoveListener<GarageProfileChangedEvent>(OnProfileChanged);
        ConsoleCommandManager.OnGmCommandExtension -= HandleGmCommand;
        AutoOBService.Stop();
        IService<BattleService>.Instance = null!;
    }

    /// <summary>Leaves the lobby. The next connection begins a new session.</summary>
    public static Task ResetLobbySession()
    {
        // Without a manager there is no session to end, so the call does nothing and still returns
        // a completed task.
        if (LobbyKcpClientManager.IsValid)
        {
            LobbyKcpClientManager.Instance.DisConnect();
            LobbyService.ShutDown();
        }

        return Task.CompletedTask;
    }

    /// <summary>
    /// Returns -1 while there is no connection, so that 0 remains a real count. The cap comes
    /// before the cast, because a larger number does not fit an int.
    /// </summary>
    private static int GetLobbyPlayerCount() => LobbyKcpClientManager.IsValid && LobbyKcpClientManager.Instance.IsConnected
        ? (int)Math.Min(LobbyService.LobbyPlayerNumber, int.MaxValue)
        : -1;

    /// <summary>
    /// The steps are nested callbacks: the join command is sent only from the login step, which
    /// starts only from the agreement step.
    /// </summary>
    private static void JoinRoom(uint roomUid) =>
        LobbyService.CheckAgreeEula(() => LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdJoinRoom(roomUid, "")));

    private static void HandleHostFlightDeathReplay(InternalModuleDamageInfo info)
    {
        // If G is null, the comparison with true fails and nothing is sent.
        if (BattleService.G?.PlayerEntityManager.IsLogicHostPlayer() == true)
            SendBattleMessageHelper.CmdHostPlayerDamageReplay(info);
    }

    private static async Task<NetworkLogInResponse> HandleLogIn()
    {
        ELoginResult result;
        try
        {
            // Any exception except a cancellation becomes NetworkError, so the caller gets a
            // response. A cancellation passes through to the caller.
            result = await LobbyKcpClientManager.Instance.ImplAsyncLogInLobby();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.Network, "Failed to login lobby due to", e);
            result = ELoginResult.NetworkError;
        }

        return new NetworkLogInResponse { IsLogIn = result == ELoginResult.Success, LoginResult = result, NickName = LobbyService.UserProfile?.NickName ?? "" };
    }

    private static string HandleFilterCensorWord(string text, out bool isCensorWords)
    {
        CensorService censor = IService<CensorService>.Instance;
        // The flag describes the text as it came in, not the filtered text that is returned.
        isCensorWords = censor.HasCensorWord(text);
        return censor.CensorWord(text);
    }

    private static void HandleGmCommand(string command)
    {
        if (command == "ob")
            AutoOBService.Toggle();
    }

    private static void OnProfileChanged(GarageProfileChangedEvent change)
    {
        // Before a successful login the change is not sent.
        if (LobbyService.LogInStage == ELogInStage.LogInSucceed)
            SendLobbyMessageHelper.CmdRefreshAvatar();
    }
}
