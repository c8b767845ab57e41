using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>The chat channel of the lobby. Its last lines are kept for players who come later.</summary>
internal sealed class GlobalChat(Func<LobbySettings> settings, CensorService censor, TimeProvider time)
{
    /// <summary>
    /// Average pause between two shared links from one address, in chat intervals of a player; a line of text needs half of it. The players of a
    /// class can all chat, but nobody can flood the channel.
    /// </summary>
    private const int PauseAtAddress = 2;

    private readonly List<(string UserKey, ulong Subnet, RspGlobalChat Line)> _lines = [];
    private readonly KeyedRateLimiter<ulong> _subnetLimiter = new(time, burst: 20, pause: default);

    /// <summary>
    /// Number of the last line. It begins with the time in seconds, so that a player who has lines from before a restart gets all that came
    /// since.
    /// </summary>
    private int _lastUid = (int)(time.GetUtcNow().ToUnixTimeSeconds() % int.MaxValue);

    public void Operate(LobbyPeer peer, CmdOperateGlobalChat operation)
    {
        peer.IsInChat = operation.OperateType == EChatOperateType.EChatOperateTypeJoin;
        peer.Send(new RspOperateGlobalChat { ErrorCode = ErrorCode.ErrorCodeSuccess, OperateType = operation.OperateType });
        if (!peer.IsInChat)
            return;

        // Send all lines if the player's number is too high for this lobby: it comes from another one.
        int known = operation.LastRecUid > _lastUid ? 0 : operation.LastRecUid;
        foreach ((_, _, RspGlobalChat line) in _lines.Where(kept => kept.Line.Uid > known))
            peer.Send(line);
    }

    public void Say(LobbyPeer peer, LobbyUser user, CmdGlobalChat said, IEnumerable<LobbyPeer> players, Func<uint, LobbyRoom?> findRoom)
    {
        var line = new RspGlobalChat
        {
            SenderNickName = user.NickName,
            ChatType = said.ChatType,
            SenderAvatar = user.Avatar.Avatar,
            SenderAvatarSkinIndex = user.Avatar.AvatarSkinIndex,
            NationFlag = user.Avatar.NationFlag
        };
        TimeSpan now = time.MonotonicNow();
        TimeSpan interval = TimeSpan.FromSeconds(settings().ChatInterval);
        _subnetLimiter.Interval = PauseAtAddress * interval;
        double amount = said.ChatType == EGlobalChatType.EGlobalChatTypeText ? 0.5 : 1;
        line.ErrorCode = Fill(line, user, said, findRoom);
        if (line.ErrorCode == ErrorCode.ErrorCodeSuccess && (now < peer.NextChatAt || !_subnetLimiter.CanConsume(user.Subnet, amount)))
            line.ErrorCode = ErrorCode.ErrorCodeFrequentRequest;
        if (line.ErrorCode != ErrorCode.ErrorCodeSuccess)
        {
            peer.Send(new RspGlobalChat { ErrorCode = line.ErrorCode });
            return;
        }

        peer.NextChatAt = now + interval;
        _subnetLimiter.Consume(user.Subnet, amount);
        line.Uid = ++_lastUid;
        _lines.Add((user.Key, user.Subnet, line));
        if (_lines.Count > settings().ChatLines)
            _lines.RemoveAt(FindOldest());

        var packed = new PackedMessage(line);
        foreach (LobbyPeer listener in players.Where(static player => player.IsInChat))
            listener.Send(packed);
    }

    /// <summary>Removes a player's lines.</summary>
    public void Forget(string userKey) => _lines.RemoveAll(kept => kept.UserKey == userKey);

    /// <summary>The line to drop: the oldest one of an address that has more than half of all lines, if there is one, or else the oldest of all.</summary>
    private int FindOldest()
    {
        ulong? loudest = _lines.GroupBy(static kept => kept.Subnet).FirstOrDefault(lines => lines.Count() > _lines.Count / 2)?.Key;
        return loudest is null ? 0 : _lines.FindIndex(kept => kept.Subnet == loudest);
    }

    private ErrorCode Fill(RspGlobalChat line, LobbyUser user, CmdGlobalChat said, Func<uint, LobbyRoom?> findRoom)
    {
        bool isRoom = said is { ChatType: EGlobalChatType.EGlobalChatTypeMagicLink, MagicLinkType: EMagicLinkType.EMagicLinkTypeRoom };
        if (user.Role == UserRole.Guest && !isRoom)
            return ErrorCode.ErrorCodeInvalidUser;

        if (said.ChatType == EGlobalChatType.EGlobalChatTypeText)
        {
            line.Text = censor.CensorWord(MessageBounds.ClampName(said.Text, MessageBounds.CHAT_TEXT));
            return line.Text.Length > 0 ? ErrorCode.ErrorCodeSuccess : ErrorCode.ErrorCodeInvalidParam;
        }

        if (said.ChatType != EGlobalChatType.EGlobalChatTypeMagicLink || said.MagicLinkContent is not { Length: <= MessageBounds.MAX_MAGIC_LINK_BYTES } content)
            return ErrorCode.ErrorCodeInvalidParam;

        line.MagicLinkType = said.MagicLinkType;
        try
        {
            // Write the link's content anew: the sender's record could contain anything.
            if (isRoom)
            {
                if (findRoom(Wire.Read<RoomMagicLinkContent>(content).RoomUid) is not { } room)
                    return ErrorCode.ErrorCodeRoomNotFound;
                line.MagicLinkContent = Wire.Write(new RoomMagicLinkContent { RoomUid = room.Uid, RoomMiscInfo = room.Content.RoomInfo });
                return ErrorCode.ErrorCodeSuccess;
            }

            string code = Wire.Read<ShareCodeMagicLinkContent>(content).ShareCode;
            line.MagicLinkContent = Wire.Write(new ShareCodeMagicLinkContent { ShareCode = code });
            return said.MagicLinkType == EMagicLinkType.EMagicLinkTypeShareCode && code.Length is > 0 and <= MessageBounds.SHARE_CODE && code.All(char.IsLetterOrDigit)
                ? ErrorCode.ErrorCodeSuccess
                : ErrorCode.ErrorCodeInvalidParam;
        }
        catch (BadDataException)
        {
            return ErrorCode.ErrorCodeInvalidParam;
        }
    }
}
