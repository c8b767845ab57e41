using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

// Rooms, from their creation to the ticket for their battle.
public sealed partial class Lobby
{
    /// <summary>Bytes of a row in a list, beside its content, such as the row's length.</summary>
    private const int RowOverhead = 24;

    /// <summary>Bytes of a message beside its content, with a long address and a join ticket.</summary>
    private const int MessageOverhead = 2048;

    /// <summary>Rows with more bytes than this are chosen after all shorter ones: otherwise a single room could fill the list.</summary>
    private const int LongRow = 8 << 10;

    private readonly Dictionary<uint, LobbyRoom> _rooms = [];

    private LobbyRoom? FindOpenRoom(uint uid) => _rooms.GetValueOrDefault(uid) is { IsListed: true } room ? room : null;

    /// <summary>Sends the list of rooms. If not all fit, the subnets take turns, so that nobody can fill the list.</summary>
    private void ListRooms(LobbyPeer peer)
    {
        var list = new RspListRoom { ErrorCode = ErrorCode.ErrorCodeSuccess };
        int left = LinkPeer.MaxReliableLength - MessageOverhead;
        var fitting = new List<LobbyRoom>();
        IEnumerable<(int Place, LobbyRoom Room)> rooms = _rooms.Values.Where(static room => room.IsListed).GroupBy(static room => room.Subnet)
            .SelectMany(static own => own.OrderBy(static room => room.RowLength > LongRow).ThenByDescending(static room => room.PlayerNumber).Index());
        foreach ((_, LobbyRoom room) in rooms.OrderBy(static entry => entry.Room.RowLength > LongRow)
            .ThenBy(static entry => entry.Place).ThenByDescending(static entry => entry.Room.PlayerNumber))
        {
            if (room.RowLength + RowOverhead > left)
                continue;

            left -= room.RowLength + RowOverhead;
            fitting.Add(room);
        }

        list.Rooms.AddRange(fitting.OrderByDescending(static room => room.PlayerNumber).Select(room => room.ToRow(MostPlayersIn(room))));
        peer.Send(list);
    }

    private async Task CreateRoomAsync(LobbyPeer peer, LobbyUser user, CmdCreateRoom request)
    {
        ErrorCode error = CheckNewRoom(user, request);
        LobbyRoom? room = null;
        if (error == ErrorCode.ErrorCodeSuccess)
            (error, room) = await OpenRoomAsync(request.OneRoom!, request.Password, user);
        peer.Send(new RspCreateRoom { ErrorCode = error });
        if (room is null)
        {
            _chunks.Forget(user);
            return;
        }

        room.MostPlayers = request.MostPlayers;
        SendToBattle(peer, room);
    }

    private uint MostPlayersIn(LobbyRoom room) => room.MostPlayers == 0 ? (uint)Settings.MostPlayersInRoom : Math.Min(room.MostPlayers, (uint)Settings.MostPlayersInRoom);

    private bool HasAllRooms(LobbyUser user) =>
        _rooms.Values.Count(room => room.Creator?.Key == user.Key && !room.IsOthersNow) >= Settings.RoomsPerPlayer || HasAllRooms(user.Subnet);

    private bool HasAllRooms(ulong subnet)
    {
        if (_rooms.Values.Count(room => room.Subnet == subnet) < Settings.RoomsPerAddress)
            return false;
        LimitReached(subnet, "Lobby:RoomsPerAddress");
        return true;
    }

    private ErrorCode CheckNewRoom(LobbyUser user, CmdCreateRoom request)
    {
        // Check this limit before anything that takes long.
        if (HasAllRooms(user))
            return ErrorCode.ErrorCodeLimitRoomCreation;
        if (!MessageBounds.ValidateAndClamp(request.OneRoom, out string reason) || !MessageBounds.IsWithin(request.Password, MessageBounds.PASSWORD))
        {
            _log.LogDebug("Refused a room of {Player}: {Reason}.", user.Key, reason);
            return ErrorCode.ErrorCodeInvalidParam;
        }

        OneRoom room = request.OneRoom!;
        BattleModeSetting mode = room.BattleModeSetting!;
        bool isComplete = mode.BattleMode switch
        {
            EBattleMode.EBattleModeTotalWar => mode.OptTotalWarSetting is not null,
            EBattleMode.EBattleModeCaptureZone => mode.OptCaptureZoneGameBattleSetting is { ZoneConfig: not null, VehicleCoolDownTime: >= 0 and < float.PositiveInfinity },
            EBattleMode.EBattleModeParty => mode.OptPartyGameBattleSetting is not null,
            _ => false
        };
        if (!isComplete || mode.BaseGameBattleSetting is null || !IsKnown(room.GameModeInfo) || !room.VehicleInfos.TrueForAll(ModeRules.IsKnown)
            || !room.VehicleInfos.Exists(ModeRules.CanFight) || !MessageValidator.IsValid(room))
            return ErrorCode.ErrorCodeInvalidParam;

        room.RoomInfo ??= new RoomMiscInfo();
        if (user.Role == UserRole.Guest)
            room.RoomInfo = new RoomMiscInfo { RoomName = user.NickName };
        if (_censor.HasCensorWord(room.RoomInfo.RoomName) || _censor.HasCensorWord(room.RoomInfo.RoomDescription))
            return ErrorCode.ErrorCodeCensorWord;
        if (Wire.Write(room).Length > LinkPeer.MaxReliableLength - MessageOverhead)
            return ErrorCode.ErrorCodeInvalidData;
        return ErrorCode.ErrorCodeSuccess;
    }

    /// <summary>Whether games know these rules. If not, nobody could join the room.</summary>
    private static bool IsKnown(GameModeInfo? rules) =>
        rules is not null && Enum.IsDefined(rules.DamageMode) && Enum.IsDefined(rules.ShellStrength) && Enum.IsDefined(rules.RangeFinder) && Enum.IsDefined(rules.ZoomRatio);

    /// <summary>Censors the names of the map and the vehicles, which are shown to players who do not have them.</summary>
    private void MaskNames(OneRoom room)
    {
        if (room.MapInfo is { } map)
            map.DefaultDisplayName = _censor.CensorWord(map.DefaultDisplayName);
        foreach (VehicleMiscInfo vehicle in room.VehicleInfos)
            vehicle.DefaultDisplayName = _censor.CensorWord(vehicle.DefaultDisplayName);
    }

    /// <param name="creator">Owner of the room; null for one of the lobby's own.</param>
    /// <param name="queues">Vehicles that each player brings to a match.</param>
    /// <param name="subnet">Subnet of the first player, for a room without a creator.</param>
    /// <param name="container">The battle server that the room needs; null for any.</param>
    private async Task<(ErrorCode Error, LobbyRoom? Room)> OpenRoomAsync(
        OneRoom content, string password, LobbyUser? creator, IEnumerable<UserVehicleQueue>? queues = null,
        string? container = null, IEnumerable<byte[]>? pieces = null, ulong subnet = 0)
    {
        uint uid;
        try
        {
            uid = await _reports.NextRoomUidAsync();
        }
        catch (Exception e)
        {
            // Answer with an error: without an answer, the player would wait for ever.
            _log.LogError(e, "The database has no number for a new room.");
            return (ErrorCode.ErrorCodeUnknown, null);
        }

        if (creator is not null && HasAllRooms(creator))
            return (ErrorCode.ErrorCodeLimitRoomCreation, null);

        if (FindNode(container) is not { } node)
            return (ErrorCode.ErrorCodeBattleDown, null);

        MaskNames(content);
        var room = new LobbyRoom(uid, content, password, creator, node, _time, Settings.WaitingMinutesPerAddress) { Subnet = creator?.Subnet ?? subnet };
        if (pieces is not null && !_chunks.TryRestore(uid, creator, [.. pieces]))
            return (ErrorCode.ErrorCodeRateLimitExceeded, null);
        if (pieces is null && !_chunks.AssignToRoom(uid, creator, content.OptUserDefinedData))
            return (ErrorCode.ErrorCodeInvalidData, null);

        var order = new CmdCreateBattleServerRoom { RoomUid = uid, OneRoom = content };
        if (queues is not null)
            (order.OptStandardWarRoomSetting = new StandardWarRoomSetting()).UserVehicleQueues.AddRange(queues);
        ErrorCode error = await OpenAsync(room, order);
        while (error == ErrorCode.ErrorCodeBattleDown && _rooms.GetValueOrDefault(uid) == room
            && FindNode(container) is { } next && next != room.Node && next.BackoffUntil <= _time.MonotonicNow())
        {
            room = room with { Node = next };
            error = await OpenAsync(room, order);
        }

        if (error != ErrorCode.ErrorCodeSuccess)
        {
            CloseRoom(room);
            return (error, null);
        }

        room.IsListed = content.BattleModeSetting!.BattleMode != EBattleMode.EBattleModeReplay;
        return (ErrorCode.ErrorCodeSuccess, room);
    }

    private Task<ErrorCode> OpenAsync(LobbyRoom room, CmdCreateBattleServerRoom order)
    {
        // Store the room before it is open, so that nobody exceeds the limit of rooms while the first ones are still being opened.
        _rooms[room.Uid] = room;
        return room.Node.OpenRoomAsync(order, _time.MonotonicNow() + TimeSpan.FromSeconds(Settings.RoomPatience));
    }

    /// <summary>Finds the battle server with the fewest players. Servers that do not respond come last.</summary>
    private BattleNode? FindNode(string? container)
    {
        return _nodes.Where(node => container is null || node.ContainerGuid == container).MinBy(LoadOf);

        (bool IsLate, uint Players, int Rooms) LoadOf(BattleNode candidate)
        {
            IEnumerable<LobbyRoom> there = _rooms.Values.Where(other => other.Node == candidate);
            return (candidate.BackoffUntil > _time.MonotonicNow(), (uint)there.Sum(static other => other.PlayerNumber), there.Count());
        }
    }

    private void CloseRoom(LobbyRoom room)
    {
        if (_rooms.Remove(room.Uid))
            _chunks.DropRoom(room.Uid, room.Creator);
    }

    private void JoinRoom(LobbyPeer peer, LobbyUser user, CmdJoinRoom request)
    {
        // A repeated request needs no second slot.
        peer.Room?.ReleaseSlot(user);
        LobbyRoom? room = FindOpenRoom(request.RoomUid);
        ErrorCode refusal = room is null ? ErrorCode.ErrorCodeRoomNotFound
            : room.CheckPassword(request.Password, peer.Link.Subnet) is not ErrorCode.ErrorCodeSuccess and var wrong ? wrong
            : room.PlayerNumber >= (room.Creator?.Key == user.Key ? Settings.MostPlayersInRoom : MostPlayersIn(room)) ? ErrorCode.ErrorCodeRoomFull
            : ErrorCode.ErrorCodeSuccess;
        if (refusal == ErrorCode.ErrorCodeSuccess)
            SendToBattle(peer, room!);
        else
            peer.Send(new RspConnectBattleServer { ErrorCode = refusal, RoomUid = request.RoomUid });
    }

    private void SendToBattle(LobbyPeer peer, LobbyRoom room)
    {
        if (peer.User is not { } user)
            return;

        peer.Room?.ReleaseSlot(user);
        peer.Room = room;
        if (!room.ReserveSlot(user))
            LimitReached(user.Subnet, "Lobby:WaitingMinutesPerAddress");
        if (_match.Leave(peer))
            peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeSuccess, MatchResponse = EMatchResponse.EMatchResponseCancel });
        peer.Send(new RspConnectBattleServer
        {
            ErrorCode = ErrorCode.ErrorCodeSuccess,
            RoomUid = room.Uid,
            OneRoom = room.Content,
            BattleServer = room.Node.Address,
            JoinTicket = JoinTicketUtil.Sign(new JoinTicketPayload
            {
                RoomUid = room.Uid,
                ExpireAtUnixSeconds = _time.GetUtcNow().ToUnixTimeSeconds() + JoinTicketUtil.DEFAULT_LIFETIME_SECONDS,
                UserRole = (byte)user.Role,
                UserToken = user.Key,
                NickName = user.NickName,
                ContainerGuid = room.Node.ContainerGuid
            }, _keys.TicketKey)
        });
    }
}
