using GServerSharedLibs.Message;
using Microsoft.Extensions.Options;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

/// <summary>
/// The lobby, where players log in, meet and are sent to their battles. It has no sockets or threads: its owner passes in one message after
/// another within a <see cref="LoopSynchronizationContext"/>, and calls <see cref="Tick"/> several times a second.
/// </summary>
public sealed partial class Lobby : ILinkHandler
{
    /// <summary>
    /// A player with more unread datagrams gets no answers, except to heartbeats and logins. A game requests eight pieces of a design at once, some
    /// 700 datagrams.
    /// </summary>
    private const int MaxUnread = 1000;

    private readonly BattleKeys _keys;
    private readonly IAccounts _accounts;
    private readonly ReportStore _reports;
    private readonly CensorService _censor;
    private readonly DiskSpace _disk;
    private readonly string _data;
    private readonly TimeProvider _time;
    private readonly ILogger<Lobby> _log;

    private readonly Dictionary<IPeer, LobbyPeer> _peers = [];
    private readonly ChunkStore _chunks;
    private readonly MatchQueue _match;
    private readonly GlobalChat _chat;

    /// <summary>Limits the log to one refused battle server an hour for each subnet and reason.</summary>
    private readonly KeyedRateLimiter<(ulong Subnet, ErrorCode Reason)> _falseNodeLogLimiter;
    private volatile int _peerCount;
    private TimeSpan _nextCounts;

    public Lobby(LobbySettings settings, IOptions<ServerSettings> server, BattleKeys keys, IAccounts accounts,
        ReportStore reports, CensorService censor, DiskSpace disk, TimeProvider time, ILogger<Lobby> log)
    {
        Settings = settings;
        _keys = keys;
        _accounts = accounts;
        _reports = reports;
        _censor = censor;
        _disk = disk;
        _data = server.Value.Data;
        _time = time;
        _log = log;
        _chunks = new ChunkStore(() => Settings, (subnet, setting) => LimitReached(subnet, setting),
            new ChunkBackup(Path.Combine(server.Value.Data, "room-designs"), () => (long)Settings.DesignMegabytes << 20, disk, time));
        _match = new MatchQueue(() => Settings, time, (group, map) => Run(StartMatchAsync(group, map)));
        _chat = new GlobalChat(() => Settings, censor, time);
        _falseNodeLogLimiter = new KeyedRateLimiter<(ulong, ErrorCode)>(time, burst: 1, TimeSpan.FromHours(1));
    }

    /// <summary>May change while the lobby runs.</summary>
    public LobbySettings Settings { get; set; }

    /// <summary>Called with the key of a banned player, to remove them from this server's battles too. Further battle servers are not told.</summary>
    public Action<string> Banned { get; set; } = static _ => { };

    /// <summary>Called when a limit is reached, with the subnet and the name of the setting, as for LimitLog.Warn.</summary>
    public Action<ulong, string> LimitReached { get; set; } = static (_, _) => { };

    /// <summary>Whether there are still connections or rooms to wait for when the server stops. Any thread can read it.</summary>
    public bool IsInUse => _peerCount > _nodes.Count || _rooms.Count > 0;

    /// <summary>Number of connections. Games that connect while the server stops only read why they cannot play, and do not count.</summary>
    private int CountPeers() => _isStopping ? _peers.Values.Count(static peer => !peer.IsLate) : _peers.Count;

    private IEnumerable<LobbyPeer> Players => _peers.Values.Where(static peer => peer.User is not null);

    public void Connect(IPeer link)
    {
        _peers.Add(link, new LobbyPeer(link) { IsLate = _isStopping });
        _peerCount = CountPeers();
    }

    public void Disconnect(IPeer link)
    {
        if (!_peers.Remove(link, out LobbyPeer? peer))
            return;

        _peerCount = CountPeers();
        peer.IsGone = true;
        LogOut(peer);
        if (peer.Node is { } node)
            LoseNode(node);
    }

    public void Receive(IPeer link, WireRecord message, int length = 0)
    {
        if (!_peers.TryGetValue(link, out LobbyPeer? peer))
            return;

        switch (message)
        {
            case CmdHeartBeat beat:
                peer.Send(new RspHeartBeat { ClientTime = beat.ClientTime, ServerTime = _time.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0 });
                break;
            case CmdLogIn login when peer.Node is null:
                Run(LogInAsync(peer, login));
                break;
            case CmdAddBattleServer offer when peer.User is null:
                AddNode(peer, offer);
                break;
            default:
                if (peer.User is { } user)
                    ReceiveFromPlayer(peer, user, message);
                else if (peer.Node is { } node)
                    ReceiveFromNode(node, message);
                break;
        }
    }

    public void Tick()
    {
        TimeSpan now = _time.MonotonicNow();
        foreach (BattleNode node in _nodes)
            node.Tick(now);
        _match.Tick();
        if (now >= _nextCounts)
        {
            _nextCounts = now + TimeSpan.FromSeconds(Settings.CountInterval);
            SendCounts();
        }

        CheckMaintenance(_time.GetUtcNow());
    }

    private void ReceiveFromPlayer(LobbyPeer peer, LobbyUser user, WireRecord message)
    {
        // A client that does not read its answers gets no more.
        if (peer.Link.SendBacklog > MaxUnread)
            return;

        switch (message)
        {
            case CmdRefreshAvatar { AvatarInfo: { } avatar }:
                MessageBounds.ClampAvatarInfo(avatar);
                user.Avatar = avatar;
                break;
            case CmdListRoom:
                ListRooms(peer);
                break;
            case CmdCreateRoom request:
                Run(CreateRoomAsync(peer, user, request));
                break;
            case CmdJoinRoom request:
                JoinRoom(peer, user, request);
                break;
            case CmdUploadBinary upload:
                peer.Send(new RspUploadBinary { ErrorCode = _chunks.Put(user, upload.Hash, upload.Buffer), Hash = upload.Hash });
                break;
            case CmdQueryBinary query:
                if (peer.Room?.RenewSlot(user) == false)
                    LimitReached(user.Subnet, "Lobby:WaitingMinutesPerAddress");
                byte[]? chunk = _chunks.Find(peer.Room?.Subnet ?? user.Subnet, query.Hash);
                peer.Send(new RspQueryBinary { ErrorCode = chunk is null ? ErrorCode.ErrorCodeInvalidData : ErrorCode.ErrorCodeSuccess, Hash = query.Hash, Buffer = chunk });
                break;
            case CmdJoinMatch request:
                if (HasAllRooms(user.Subnet))
                    peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeLimitRoomCreation });
                else
                    _match.Join(peer, request);
                break;
            case CmdCancelMatch:
                // Players also send this message if they were sent to a room and do not enter it: release the slot for others.
                peer.Room?.ReleaseSlot(user);
                _match.Leave(peer);
                peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeSuccess, MatchResponse = EMatchResponse.EMatchResponseCancel });
                break;
            case CmdConfirmCanMatch answer:
                _match.Answer(peer, answer);
                break;
            case CmdOperateGlobalChat operation:
                _chat.Operate(peer, operation);
                break;
            case CmdGlobalChat line:
                _chat.Say(peer, user, line, Players, FindOpenRoom);
                break;
            case CmdListBeReportedUser:
                Run(ListReportsAsync(peer, user));
                break;
            case CmdWatchBeReportedUser request:
                Run(WatchReportAsync(peer, user, request.BeReportedId));
                break;
            case CmdOperateBeReportedUser verdict:
                Run(JudgeReportAsync(peer, user, verdict));
                break;
        }
    }

    private void SendCounts()
    {
        var counts = new PackedMessage(new RspBroadcastPlayerNumber
        {
            LobbyPlayerNumber = (uint)Players.Count(),
            BattlePlayerNumber = (uint)_rooms.Values.Sum(static room => room.PlayerNumber),
            RoomNumber = (uint)_rooms.Values.Count(static room => room.IsListed)
        });
        foreach (LobbyPeer player in Players)
            player.Send(counts);
    }

    /// <summary>Runs a request in the background. An error fails that request only.</summary>
    private async void Run(Task request)
    {
        try
        {
            await request;
        }
        catch (Exception e)
        {
            _log.LogError(e, "A request to the lobby failed.");
        }
    }
}
