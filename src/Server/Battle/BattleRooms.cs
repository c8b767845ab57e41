using System.Text;
using GServerSharedLibs.Lib;
using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

/// <summary>All rooms of this battle server. The lobby opens them, and players join with its tickets only. Ticks them in turn (round robin).</summary>
public sealed class BattleRooms : ILinkHandler, IDisposable
{
    /// <summary>Vehicle data in a report: enough for more than a hundred vehicles with usual names.</summary>
    private const int MaxVehicleBytes = 24 << 10;

    /// <summary>
    /// Time slice of a tick, after which the link reads its messages. The next tick goes on with the next battle, so that a slow one cannot starve
    /// the others.
    /// </summary>
    private static readonly TimeSpan MaxTickTime = TimeSpan.FromMilliseconds(25);

    private readonly BattleSettings _settings;
    private readonly BattleKeys _keys;
    private readonly CensorService _censor;
    private readonly DiskSpace _disk;
    private readonly TimeProvider _time;
    private readonly ILogger<BattleRooms> _log;
    private readonly string _recordings;

    private readonly Dictionary<uint, IBattle> _battles = [];

    /// <summary>All battles, in the order of their ticks.</summary>
    private readonly Queue<IBattle> _tickQueue = new();
    private readonly Dictionary<IPeer, (IBattle? Battle, string UserKey)> _peers = [];

    /// <summary>User keys of banned players, with the expiry of the last ticket that each can have, in seconds since 1970.</summary>
    private readonly Dictionary<string, long> _banned = [];
    private readonly Dictionary<uint, (BattleRecorder Recorder, OneRoom Content)> _recorders = [];
    private readonly KeyedCounter<ulong> _recorded = new();

    /// <summary>
    /// Limits reports from one subnet: the players of a school may report many others, but nobody must be able to fill the disk or the
    /// reviewers' list.
    /// </summary>
    private readonly KeyedRateLimiter<ulong> _reportLimiter;

    /// <summary>Limits the log to one entry an hour for each subnet and kind of refusal.</summary>
    private readonly KeyedRateLimiter<(ulong Subnet, JoinTicketResult Ticket, ErrorCode Reason)> _refusalLogLimiter;
    private TimeSpan _nextSweep;

    /// <param name="folder">Folder for recordings and for the ID of this server.</param>
    public BattleRooms(BattleSettings settings, BattleKeys keys, CensorService censor, DiskSpace disk, TimeProvider time, ILogger<BattleRooms> log, string folder)
    {
        _settings = settings;
        _keys = keys;
        _censor = censor;
        _disk = disk;
        _time = time;
        _reportLimiter = new KeyedRateLimiter<ulong>(time, burst: 30, TimeSpan.FromMinutes(10));
        _refusalLogLimiter = new KeyedRateLimiter<(ulong, JoinTicketResult, ErrorCode)>(time, burst: 1, TimeSpan.FromHours(1));
        _log = log;
        _recordings = Directory.CreateDirectory(Path.Combine(folder, "recordings")).FullName;
        ContainerGuid = LoadOrCreateServerId(Path.Combine(_recordings, "server-name"));
    }

    /// <summary>ID of this server, which survives a restart: the lobby finds recordings by it.</summary>
    public string ContainerGuid { get; }

    public Action<WireRecord> SendToLobby { get; set; } = static _ => { };

    /// <summary>Called with a subnet (<see cref="ClientSubnet"/>) that has reached a limit, and the name of the setting.</summary>
    public Action<ulong, string> LimitReached { get; set; } = static (_, _) => { };

    public int RoomCount => _battles.Count;

    /// <summary>The recordings on the disk. Also recreates their folder, which the operator may have deleted to free space.</summary>
    private FileInfo[] Recordings => Directory.CreateDirectory(_recordings).GetFiles("*.battle");

    public void Connect(IPeer link) => _peers.Add(link, (null, ""));

    public void Disconnect(IPeer link)
    {
        if (_peers.Remove(link, out (IBattle? Battle, string UserKey) guest) && guest.Battle is { } battle)
        {
            battle.Leave(link);
            SendPlayerCount(battle);
        }
    }

    /// <summary>Disconnects a player, and rejects the tickets that they still have.</summary>
    public void Ban(string userKey)
    {
        _banned[userKey] = _time.GetUtcNow().ToUnixTimeSeconds() + JoinTicketUtil.DEFAULT_LIFETIME_SECONDS;
        foreach (IPeer link in _peers.Where(peer => peer.Value.UserKey == userKey).Select(static peer => peer.Key).ToArray())
        {
            Disconnect(link);
            link.CloseGracefully();
        }
    }

    public void Receive(IPeer link, WireRecord message, int length = 0)
    {
        if (!_peers.TryGetValue(link, out (IBattle? Battle, string UserKey) guest))
            return;

        if (guest.Battle is { } battle)
            battle.Receive(link, message, length);
        else if (message is CmdJoinBattleRoom join)
            Join(link, join);
    }

    public void ReceiveFromLobby(WireRecord message)
    {
        switch (message)
        {
            case CmdCreateBattleServerRoom order:
                SendToLobby(new RspCreateBattleServerRoom { ErrorCode = Open(order), RoomUid = order.RoomUid });
                break;
            case CmdForceBattleRoomEnd end:
                _battles.GetValueOrDefault(end.RoomUid)?.Close();
                break;
        }
    }

    public void Tick()
    {
        long start = _time.GetTimestamp();
        for (int left = _tickQueue.Count; left > 0 && _time.GetElapsedTime(start) < MaxTickTime; left--)
        {
            IBattle battle = _tickQueue.Dequeue();
            try
            {
                battle.Tick();
            }
            catch (Exception e)
            {
                // A fault in one battle must not end the others.
                _log.LogError(e, "Room {Room} failed and is closed.", battle.Uid);
                battle.Close();
            }

            if (battle.IsOver)
                Finish(battle);
            else
                _tickQueue.Enqueue(battle);
        }

        if (_time.MonotonicNow() >= _nextSweep)
            DeleteOldRecordings();
    }

    /// <summary>Ends all battles, and sends the reports from them at once.</summary>
    public void Close()
    {
        foreach (IBattle battle in _battles.Values)
            battle.Close();
        while (_tickQueue.Count > 0)
            Tick();
    }

    public void Dispose()
    {
        foreach ((BattleRecorder recorder, _) in _recorders.Values)
            recorder.Dispose();
        _recorders.Clear();
    }

    private void Join(IPeer link, CmdJoinBattleRoom join)
    {
        JoinTicketResult ticket = JoinTicketUtil.Verify(join.JoinTicket, _keys.TicketKey, join.RoomUid,
            ContainerGuid, _time.GetUtcNow().ToUnixTimeSeconds(), out JoinTicketPayload payload);
        IBattle? battle = _battles.GetValueOrDefault(join.RoomUid);
        ErrorCode refusal = join.AppVerInfo is not { BattleLibVersion: >= LibVersion.BattleMinVersion } ? ErrorCode.ErrorCodeInvalidVersion
            : ticket != JoinTicketResult.Valid ? ErrorCode.ErrorCodeInvalidAuthTicket
            : payload.ExpireAtUnixSeconds <= _banned.GetValueOrDefault(payload.UserToken) ? ErrorCode.ErrorCodeBanUser
            : battle is null or { IsOver: true } ? ErrorCode.ErrorCodeRoomNotFound
            : ErrorCode.ErrorCodeSuccess;
        if (refusal != ErrorCode.ErrorCodeSuccess)
        {
            bool isNew = _refusalLogLimiter.TryConsume((link.Subnet, ticket, refusal));
            if (isNew && ticket == JoinTicketResult.Expired)
                _log.LogWarning(
                    "Refused {Address} at room {Room}: the ticket is too old. If that happens to everybody, the clocks of this machine and of the lobby's differ.",
                    link.Address, join.RoomUid);
            else if (isNew)
                _log.LogInformation("Refused {Address} at room {Room}: {Reason}, ticket {Ticket}.", link.Address, join.RoomUid, refusal, ticket);
            link.Send(new RspJoinBattleRoom { ErrorCode = refusal });
            link.CloseGracefully();
            return;
        }

        AvatarInfo avatar = join.AvatarInfo ?? new AvatarInfo();
        MessageBounds.ClampAvatarInfo(avatar);
        avatar.Motto = _censor.CensorWord(avatar.Motto);
        if (_recorders.TryGetValue(join.RoomUid, out (BattleRecorder Recorder, OneRoom Content) recording))
            recording.Recorder.Subnet ??= link.Subnet;
        if (!battle!.Join(link, payload, avatar))
        {
            link.CloseGracefully();
            return;
        }

        _peers[link] = (battle, payload.UserToken);
        link.IsAuthenticated = true;
        SendPlayerCount(battle);
    }

    private ErrorCode Open(CmdCreateBattleServerRoom order)
    {
        if (order.OneRoom is not { BattleModeSetting: { } mode } content || order.RoomUid == 0)
            return ErrorCode.ErrorCodeInvalidParam;
        if (_battles.ContainsKey(order.RoomUid))
            return ErrorCode.ErrorCodeDuplicateBattleRoom;

        if (mode.BattleMode == EBattleMode.EBattleModeReplay)
        {
            ReplayFileIdentifier? file = mode.OptReplayGameBattleSetting?.ReplayFile;
            string path = Path.Combine(_recordings, file?.FileName ?? "");
            if (file is not { FileName.Length: > 0, BattleVersion: LibVersion.BattleVersion } || Path.GetFileName(file.FileName) != file.FileName || !File.Exists(path))
                return ErrorCode.ErrorCodeInvalidReplay;

            Add(new ReviewRoom(order.RoomUid, path, _settings, _time));
            return ErrorCode.ErrorCodeSuccess;
        }

        BattleRecorder? recorder = null;
        try
        {
            recorder = new BattleRecorder(Path.Combine(_recordings, BattleRecorder.NewName(order.RoomUid)), _settings.MostRecordingMegabytes << 20, _recorded,
                Math.Max(_settings.MostRecordingMegabytes, _settings.RecordingMegabytes / 8) << 20, () => _disk.Find(_recordings, 0, _settings.RoomToLeave) >= 0);
            _recorders.Add(order.RoomUid, (recorder, content));
        }
        catch (IOException e)
        {
            _log.LogWarning("The battle in room {Room} is not recorded: {Problem}", order.RoomUid, e.Message);
        }

        Add(new BattleRoom(order, _settings, _censor, _time, Random.Shared, recorder) { LimitReached = LimitReached });
        return ErrorCode.ErrorCodeSuccess;
    }

    private void Add(IBattle battle)
    {
        _battles.Add(battle.Uid, battle);
        _tickQueue.Enqueue(battle);
    }

    private void Finish(IBattle battle)
    {
        _battles.Remove(battle.Uid);
        try
        {
            if (_recorders.Remove(battle.Uid, out (BattleRecorder Recorder, OneRoom Content) recording))
                FinishRecording((BattleRoom)battle, recording.Recorder, recording.Content);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            _log.LogWarning("The recording of room {Room} could not be saved: {Problem}", battle.Uid, e.Message);
        }

        // Always send this message, or the lobby would keep the room in its list. Send it after the reports, which need the room's
        // designs: when it arrives, the lobby drops them from memory.
        SendToLobby(new CmdNotifyBattleServerRoomDestroyed { RoomUid = battle.Uid });
    }

    /// <summary>Sends the reports, closes the recording, and deletes recordings beyond the disk quota.</summary>
    private void FinishRecording(BattleRoom room, BattleRecorder recorder, OneRoom content)
    {
        // Reviews have rules of their own and need only the vehicles that were used. With all vehicles of a room, a report could exceed a message.
        int left = MaxVehicleBytes;
        content.VehicleInfos.RemoveAll(vehicle => !room.UsedVehicles.Contains(vehicle.Guid) || (left -= Wire.Write(vehicle).Length) < 0);
        content.BattleModeSetting = null;
        var share = new ReplayFileShare
        {
            OneRoom = content,
            FileIdentifier = new ReplayFileIdentifier { ContainerGuid = ContainerGuid, FileName = recorder.FileName, BattleVersion = LibVersion.BattleVersion }
        };

        // Send the report with the most reporters first: with it, the lobby stores the designs for all others.
        foreach ((AccountInfo reported, Dictionary<ulong, Reporter> reporters) in room.Reports.OrderByDescending(static report => report.Reporters.Count))
        {
            var report = new CmdReportGameReplay { BeReported = reported, GameReplayShare = Convert.ToBase64String(Wire.Write(share)) };
            report.Reporters.AddRange(reporters.Where(reporter => _reportLimiter.TryConsume(reporter.Key)).Select(static reporter => reporter.Value));
            if (report.Reporters.Count == 0)
                continue;

            recorder.Keep();
            SendToLobby(report);
        }

        recorder.Dispose();
        long space = _settings.RecordingMegabytes << 20;
        HashSet<string> running = [.. _recorders.Values.Select(static other => other.Recorder.FileName)];
        DateTimeOffset now = _time.GetUtcNow();
        Delete(Recordings.Where(file => !running.Contains(file.Name))
            .OrderBy(file => file.Length * (1 + (now - file.LastWriteTimeUtc).TotalDays)).SkipWhile(file => (space -= file.Length) >= 0));
    }

    private void SendPlayerCount(IBattle battle) => SendToLobby(new CmdNotifyBattleServerRoomPlayerNumber { RoomUid = battle.Uid, PlayerNumber = (uint)battle.PeopleCount });

    private void DeleteOldRecordings()
    {
        _nextSweep = _time.MonotonicNow() + TimeSpan.FromHours(1);
        DateTimeOffset now = _time.GetUtcNow();
        Delete(Recordings.Where(file => now - file.LastWriteTimeUtc > TimeSpan.FromDays(_settings.RecordingDays)));
    }

    private static void Delete(IEnumerable<FileInfo> recordings)
    {
        foreach (FileInfo file in recordings)
        {
            try
            {
                file.Delete();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Somebody may be watching the recording. It is deleted later, since no battle may wait for that.
            }
        }
    }

    private static string LoadOrCreateServerId(string path)
    {
        // Treat an empty file as missing: it is left over from a power failure, and the lobby refuses servers without an ID.
        if (File.Exists(path) && File.ReadAllText(path).Trim() is { Length: > 0 } known)
            return known;

        string name = Guid.NewGuid().ToString("N");
        PrivateFile.Write(path, Encoding.UTF8.GetBytes(name));
        return name;
    }
}
