/*
 * Turns the lobby's answers into state, events and calls to managers. The constructor registers
 * the handlers by message type, with separate groups for rooms, matches and reviews. CheckSuccess
 * filters out refused requests and passes their error on, so that the success events are raised
 * only after it. Login works together with LobbyKcpClientManager through static members of
 * LobbyService: TryLogIn sends the request and waits until LogIn here changes the stage. An answer
 * about a battle server starts AsyncConnectBattleServer, which goes on long after its handler has
 * returned.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Frontend.Runtime.Impl.GameImpl.UI;
using GServerCrossPlatformGameImplSharedLibs.Message;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Message.Lobby;

/// <summary>Handles the lobby's messages, and raises events for the screens.</summary>
public sealed partial class LobbyMessageHandler : MainThreadMessageImplGameHandler
{
    public LobbyMessageHandler()
    {
        OnPooled<RspHeartBeat>(static m => LobbyKcpClientManager.Instance.SetHeartBeat(m.ClientTime, m.ServerTime));
        On<RspLogIn>(LogIn);
        OnPooled<RspBroadcastPlayerNumber>(static m =>
            (LobbyService.LobbyPlayerNumber, LobbyService.BattlePlayerNumber, LobbyService.RoomNumber) = (m.LobbyPlayerNumber, m.BattlePlayerNumber, m.RoomNumber));
        On<RspBroadcastServerMaintain>(HandleMaintenance);
        AddRoomRoutes();
        AddMatchRoutes();
        AddReviewRoutes();
        OnPooled<RspOperateGlobalChat>(static m => CheckSuccess(m.ErrorCode));
        OnPooled<RspGlobalChat>(HandleChat);
    }

    private void AddRoomRoutes()
    {
        On<RspCreateRoom>(static m =>
        {
            // Runs for failures too, so that the helper learns of a refusal after CheckSuccess has
            // handled the error.
            NetworkCreateRoomUtil.HandleCreateResponse(CheckSuccess(m.ErrorCode));
            GameLog.Info(LogModule.Network, $"HandleRspCreateRoom: {m.ErrorCode}");
        });
        // The join reads this message again after the download and the loading of the map, so its
        // content must stay intact until then.
        On<RspConnectBattleServer>(m => AsyncConnectBattleServer(m).Forget("Entering a battle"));
        On<RspListRoom>(static m =>
        {
            // Limit the texts and values in place before the event, because listeners receive this
            // same list and may keep it.
            m.Rooms.ForEach(static room => MessageBounds.ClampRoomInfo(room.RoomInfo));
            VtrEventManager.DispatchEvent(new NetworkRoomListEvent { RoomList = m.Rooms });
        });
        On<RspUploadBinary>(static m => ChunkBinaryMessageManager.Instance.HandleUploadBinary(m.Hash, CheckSuccess(m.ErrorCode)));
        // A null buffer tells the manager that the query for this hash has failed.
        On<RspQueryBinary>(static m => ChunkBinaryMessageManager.Instance.HandleQueryBinary(m.Hash, CheckSuccess(m.ErrorCode) ? m.Buffer : null));
    }

    private void AddMatchRoutes()
    {
        On<RspMatch>(static m =>
        {
            if (!CheckSuccess(m.ErrorCode))
                return;

            // Any other response raises no event and is only logged.
            if (m.MatchResponse == EMatchResponse.EMatchResponseCancel)
                VtrEventManager.FastDispatchEvent<NetworkMatchCancelQueueEvent>();
            else if (m.MatchResponse == EMatchResponse.EMatchResponseInQueue)
                VtrEventManager.FastDispatchEvent<NetworkMatchInQueueEvent>();
            GameLog.Info(LogModule.Network, $"HandleRspMatch: {m.MatchResponse}");
        });
        On<RspCanMatch>(HandleCanMatch);
        OnPooled<RspLobbyMatchInfo>(static m =>
        {
            if (m.MatchInfo is { } counts)
            {
                VtrEventManager.DispatchEvent(new NetworkMatchLobbyInfoEvent
                {
                    Rank13Player = counts.Rank13Player,
                    Rank46Player = counts.Rank46Player,
                    Rank79Player = counts.Rank79Player,
                    Rank1012Player = counts.Rank1012Player,
                    Rank1316Player = counts.Rank1316Player,
                    Rank1720Player = counts.Rank1720Player
                });
            }
        });
    }

    private void AddReviewRoutes()
    {
        On<RspListBeReportedUser>(static m => VtrEventManager.DispatchEvent(new NetworkBeReportedListEvent { BeReporters = m.IndexBeReporters }));
        On<RspWatchBeReportedUser>(static m =>
        {
            if (CheckSuccess(m.ErrorCode))
                VtrEventManager.FastDispatchEvent<NetworkBeReportedCloseEvent>();
        });
        On<RspOperateBeReportedUser>(static m =>
        {
            if (CheckSuccess(m.ErrorCode))
                VtrEventManager.FastDispatchEvent<NetworkGameReportOpEvent>();
        });
    }

    /// <summary>Whether the request has succeeded. Handles any error.</summary>
    private static bool CheckSuccess(ErrorCode code)
    {
        if (code == ErrorCode.ErrorCodeSuccess)
            return true;

        GameErrorCodeHelper.Handle(code);
        return false;
    }

    private static void LogIn(RspLogIn answer)
    {
        // Set the code before the stage: TryLogIn reads it once the stage is no longer Logging.
        // During a reconnect, a maintenance code becomes NetworkError there, which keeps the
        // retries going, while a ban ends them.
        LobbyService.LastLogInErrorCode = answer.ErrorCode;
        if (answer.ErrorCode != ErrorCode.ErrorCodeSuccess)
        {
            LobbyService.LogInStage = ELogInStage.LogInFailed;
            // An automatic attempt fails silently here; TryLogIn still gets the failure from the
            // stage and the code.
            if (LobbyKcpClientManager.Instance.IsReconnecting)
                return;

            GameErrorCodeHelper.Handle(answer.ErrorCode);
            if (answer.ErrorCode == ErrorCode.ErrorCodeLoginAlready)
            {
                VtrEventManager.FastDispatchEvent<NetworkRepeatedLogInEvent>();
                CloseLinks();
            }

            return;
        }

        GameLog.Info(LogModule.Network, $"HandleRspLogIn: {answer.ErrorCode}");
        LobbyService.UserProfile = answer.UserProfile;
        GameDataManager.EnableLobbyFeatures = answer.EnableLobbyFeatures;
        // Changed after the profile and the features are stored, since this stage is what marks
        // the player as logged in for the rest of the game.
        LobbyService.LogInStage = ELogInStage.LogInSucceed;

        // Send the presence again: a restarted server does not know yet who is online.
        if (AccountManager.Instance.IsAuthenticated.Get())
            AccountManager.Instance.StartPresencePing();
        VtrEventManager.FastDispatchEvent<NetworkLoggedInEvent>();
    }

    private static void HandleMaintenance(RspBroadcastServerMaintain news)
    {
        VtrEventManager.DispatchEvent(new NetworkMaintainEvent
        {
            IsMaintain = news.IsMaintain,
            StartTime = news.MaintainStartTime,
            EndTime = news.MaintainEndTime,
            Content = MessageBounds.Clamp(news.MaintainContent, MessageBounds.MAINTAIN_TEXT)
        });
        CloseLinks();
        // Has to be requested here, as a normal disconnect does not reconnect by itself. The
        // attempts wait 2, 4, 8, 16, 32 and then 60 seconds each.
        LobbyKcpClientManager.Instance.ReconnectLater();
    }

    private static void CloseLinks()
    {
        LobbyKcpClientManager.Instance.DisConnect();
        BattleKcpClientManager.Instance.DisConnect();
    }

    /// <summary>
    /// Tells the lobby whether this client can use the given map and the given vehicles. Sends nothing if it can use neither.
    /// </summary>
    private static void HandleCanMatch(RspCanMatch question)
    {
        // False if no map was picked, if it is not installed, or if the player has chosen vehicles
        // of which none can fight on it.
        bool hasMap = question.PickMap?.FindInstalled() is { } map && LobbyKcpClientManager.CanMatchOn(map);
        // One missing vehicle makes this false, but an empty list gives true. With two installed
        // vehicles and a missing map, the reply says yes to the vehicles and no to the map.
        bool hasVehicles = question.PickVehicles.TrueForAll(static pick => pick.FindInstalled() is not null);
        GameLog.Info(LogModule.Network,
            $"Check ({hasMap || hasVehicles}) can match with peer: {question.PeerId} at map {question.PickMap?.Guid}({hasMap}) with vehicles {question.PickVehicles.Count}({hasVehicles})");
        if (hasMap || hasVehicles)
            LobbyKcpClientManager.Instance.SendMessage(new CmdConfirmCanMatch { PeerId = question.PeerId, VehicleCanMatch = hasVehicles, MapCanMatch = hasMap });
    }

    private static void HandleChat(RspGlobalChat line)
    {
        if (!CheckSuccess(line.ErrorCode))
            return;

        NetworkChatManager.Instance.AddContext(new NetworkChatContext(line.Uid, MessageBounds.Clamp(line.SenderNickName, MessageBounds.NICK_NAME),
            MessageBounds.Clamp(line.Text, MessageBounds.CHAT_TEXT), line.ChatType, line.MagicLinkType, line.MagicLinkContent, line.SenderAvatar, line.SenderAvatarSkinIndex, line.NationFlag));
        // The event carries no text, so the line must be in NetworkChatManager before listeners
        // look for it.
        VtrEventManager.FastDispatchEvent<NetworkReceiveGlobalChatEvent>();
    }
}
