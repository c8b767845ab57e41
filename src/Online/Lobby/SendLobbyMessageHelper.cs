/*
 * Builds the game's requests to the lobby and passes them to LobbyKcpClientManager. Plain messages
 * go through SendLobbyMessage, while heartbeats and chat messages come from the
 * RecycleMessageManager pool and go through SendRecycleLobbyMessage, which ends the caller's use
 * of them. Requests that can lead into a battle take the path through AskForBattle, which refuses
 * a tampered game and sets LobbyService.IsBattleWanted before sending. Chat links share SendLink,
 * which packs a record into the chat message.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message;

/// <summary>Sends messages to the lobby. <see cref="LobbyMessageHandler"/> handles the answers.</summary>
public static class SendLobbyMessageHelper
{
    /// <summary>Sends a message. False if the lobby is not connected: then the message is dropped.</summary>
    public static bool SendLobbyMessage<T>(T message, KcpChannel channel = KcpChannel.Reliable) where T : WireRecord
    {
        LobbyKcpClientManager.Instance.SendMessage(message, channel);
        // Tells whether the lobby is connected just after the send. True is no proof that the
        // message arrived.
        return LobbyKcpClientManager.Instance.IsConnected;
    }

    /// <summary>Sends a pooled message, which the caller must not use afterwards.</summary>
    public static void SendRecycleLobbyMessage<T>(T message, KcpChannel channel = KcpChannel.Reliable) where T : WireRecord, IRecyclableMessage =>
        LobbyKcpClientManager.Instance.SendRecycleMessage(message, channel);

    public static void CmdHeartBeat(double clientTime)
    {
        CmdHeartBeat message = RecycleMessageManager.Get<CmdHeartBeat>();
        message.ClientTime = clientTime;
        SendRecycleLobbyMessage(message);
    }

    /// <param name="ticket">Identifies the account to the lobby; empty for a guest.</param>
    public static bool CmdLogin(string ticket) => SendLobbyMessage(new CmdLogIn
    {
        AppVerInfo = ClientCommonExtension.GetAppVersion(),
        Region = ClientCommonExtension.GetRegion(SceneHost.Current.Service<DisplayService>().Display.Locale.Language),
        LoginLogInAccount = ClientCommonExtension.GetLogInAccount(ticket),
        IsOverseaClient = !GameDataManager.isSupervisedVersion,
        AvatarInfo = ClientCommonExtension.GetAvatarInfo(),
        IsReturning = LobbyKcpClientManager.Instance.IsReconnecting
    });

    /// <summary>Asks the lobby for a room. False if the game has been changed and must stay offline; the player has been told.</summary>
    public static bool CmdCreateRoom(OneRoom room, string password) =>
        AskForBattle(new CmdCreateRoom { OneRoom = room, Password = password, MostPlayers = (uint)CommonDataManager.Instance.GetGameModeSetting().maxMultiPlayerCount });

    /// <param name="password">As the player has typed it. It is normalized to NFC, so that letters with accents match the host's.</param>
    public static void CmdJoinRoom(uint roomUid, string password) => AskForBattle(new CmdJoinRoom { RoomUid = roomUid, Password = Diacritics.Compose(password) });

    public static void CmdListRoom() => SendLobbyMessage(new CmdListRoom());

    /// <summary>
    /// Asks for a match with the given vehicles and map. ToLobby gets isDiy: false for the map and
    /// each vehicle, and the request carries no design data.
    /// </summary>
    public static void CmdJoinMatch(IEnumerable<VehicleInfo> vehicles, MapData map)
    {
        var request = new CmdJoinMatch { PickMap = map.ToLobby(isDiy: false) };
        request.PickVehicles.AddRange(vehicles.Select(static vehicle => vehicle.ToLobby(isDiy: false)));
        AskForBattle(request);
    }

    public static void CmdCancelMatch() => SendLobbyMessage(new CmdCancelMatch());

    public static void CmdListBeReportedUser() => SendLobbyMessage(new CmdListBeReportedUser());

    /// <summary>
    /// Goes through AskForBattle because watching also takes the player into a battle, which the
    /// lobby may do only while IsBattleWanted is set.
    /// </summary>
    public static void CmdWatchBeReportedUser(uint beReportedId) => AskForBattle(new CmdWatchBeReportedUser { BeReportedId = beReportedId });

    /// <summary>
    /// Sends the verdict directly: it opens no battle, so IsBattleWanted stays as it is.
    /// </summary>
    public static void CmdOperateBeReportedUser(uint beReportedId, EReportOp verdict) =>
        SendLobbyMessage(new CmdOperateBeReportedUser { BeReportedId = beReportedId, ReportOp = verdict });

    /// <summary>
    /// The hash is sent as given and not computed here, so the caller must pass the one that
    /// belongs to this chunk.
    /// </summary>
    public static void CmdUploadBinary(uint hash, byte[] chunk) => SendLobbyMessage(new CmdUploadBinary { Hash = hash, Buffer = chunk });

    public static void CmdQueryBinary(uint hash) => SendLobbyMessage(new CmdQueryBinary { Hash = hash });

    public static void CmdOperateGlobalChat(EChatOperateType operation)
    {
        CmdOperateGlobalChat message = RecycleMessageManager.Get<CmdOperateGlobalChat>();
        message.OperateType = operation;
        // Set for every operation. If the newest kept message has Uid 120, the lobby gets 120;
        // with an empty list it gets 0.
        message.LastRecUid = NetworkChatManager.Instance.GetLastReceivedUid();
        SendRecycleLobbyMessage(message);
    }

    /// <summary>
    /// Only sends the text. The line is not added to NetworkChatManager here, so the sender's own
    /// list does not change through this call.
    /// </summary>
    public static void CmdGlobalChatText(string text)
    {
        CmdGlobalChat message = RecycleMessageManager.Get<CmdGlobalChat>();
        message.ChatType = EGlobalChatType.EGlobalChatTypeText;
        message.Text = text;
        SendRecycleLobbyMessage(message);
    }

    /// <summary>Invites all players in the global chat to a room.</summary>
    public static void CmdGlobalChatRoom(uint roomUid, RoomMiscInfo room) =>
        SendLink(EMagicLinkType.EMagicLinkTypeRoom, new RoomMagicLinkContent { RoomUid = roomUid, RoomMiscInfo = room });

    public static void CmdGlobalChatShareCode(string shareCode) =>
        SendLink(EMagicLinkType.EMagicLinkTypeShareCode, new ShareCodeMagicLinkContent { ShareCode = shareCode });

    /// <summary>
    /// Reads the avatar anew at each call, from the same source as CmdLogin, so a change after the
    /// login can reach the lobby.
    /// </summary>
    public static void CmdRefreshAvatar() => SendLobbyMessage(new CmdRefreshAvatar { AvatarInfo = ClientCommonExtension.GetAvatarInfo() });

    /// <summary>
    /// Returns false only for a tampered game, before anything is flagged or sent. True means that
    /// the request was handed over, not that the lobby is connected or has agreed.
    /// </summary>
    private static bool AskForBattle<T>(T message) where T : WireRecord
    {
        if (GameDataManager.IsTampered)
        {
            GameDialog.Tell(LocalizationManager.Get("AlteredStaysOffline"));
            return false;
        }

        // Set before the send, so that the lobby's answer cannot find the flag still false.
        LobbyService.IsBattleWanted = true;
        SendLobbyMessage(message);
        return true;
    }

    /// <summary>
    /// The type must match the record in content: the record travels as bare bytes, and
    /// MagicLinkType is what tells the receiver how to read them.
    /// </summary>
    private static void SendLink<T>(EMagicLinkType type, T content) where T : WireRecord
    {
        CmdGlobalChat message = RecycleMessageManager.Get<CmdGlobalChat>();
        message.ChatType = EGlobalChatType.EGlobalChatTypeMagicLink;
        message.MagicLinkType = type;
        message.MagicLinkContent = Wire.Write(content);
        SendRecycleLobbyMessage(message);
    }
}
