using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

// Joining and leaving.
internal sealed partial class BattleRoom
{
    /// <summary>Maximum bytes of a snapshot, which needs an envelope around it.</summary>
    private const int MaxSnapshotLength = LinkPeer.MaxReliableLength - 64;

    private readonly List<UserVehicleQueue> _queues;

    /// <summary>User keys of the players who have had a vehicle.</summary>
    private readonly HashSet<string> _arrived = [];

    /// <summary>Bots in place of missing players, by the player's user key.</summary>
    private readonly Dictionary<string, Combatant> _standIns = [];

    /// <summary>Players who have left, with their used vehicles and cool-downs: coming back renews neither.</summary>
    private readonly Dictionary<string, Leaver> _left = [];

    /// <summary>Whether the match still waits for players to enter.</summary>
    public bool IsGathering => Now < _settings.StandardWarGathering && _queues.Exists(queue => !_arrived.Contains(queue.UserToken));

    public bool Join(IPeer link, JoinTicketPayload ticket, AvatarInfo avatar)
    {
        if (!_joinLimiter.TryConsume(link.Subnet))
        {
            link.Send(new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeFrequentRequest });
            return false;
        }

        // Drop the player's old connection first: it may be dead without the server having noticed.
        if (_players.Find(player => player.UserKey == ticket.UserToken) is { } before)
        {
            Leave(before);
            before.Link.CloseGracefully();
        }

        if (_players.Count >= _settings.MostPlayersInRoom)
        {
            link.Send(new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeRoomFull });
            return false;
        }

        _left.Remove(ticket.UserToken, out Leaver? earlier);
        if (_standIns.Remove(ticket.UserToken, out Combatant? standIn))
        {
            RemoveVehicleOf(standIn);
            _bots.Remove(standIn);
            Broadcast(new RspBroadcastRemovePlayerFromBattleRoom { PlayerId = standIn.Id });
        }

        var player = new HumanPlayer(++_lastPlayerId, ticket.NickName, standIn?.Team ?? _mode.TeamForPerson(earlier?.Team),
            link, ticket.UserToken, (UserRole)ticket.UserRole, avatar, ++_order)
        {
            LastHeartbeatAt = Now
        };
        if (_everybody.Count == 0)
        {
            // Record the bots here: the first player gets them in the snapshot, which is not recorded.
            foreach (Combatant bot in _bots)
                _recorder?.Write(Now, new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = bot.ToState() });
        }

        if (earlier is not null)
        {
            (player.Kills, player.Damage) = (earlier.Kills, earlier.Damage);
            (player.LostAt, player.AircraftLostAt) = (earlier.LostAt, earlier.AircraftLostAt);
        }

        player.Queue.AddRange(earlier?.Queue ?? QueueOf(player.UserKey, link.Subnet));
        _players.Add(player);
        _reliableLimiter.Add(player.Id);
        _unreliableLimiter.Add(player.Id);
        _everybody.Add(player.Id, ToAccount(player));
        Broadcast(new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = player.ToState() }, except: player);
        ChooseHost(except: player);
        SendSnapshot(player);
        BalanceBots();
        RequestSpawnPoints();
        return true;
    }

    /// <summary>
    /// Puts bots in the place of missing players, whose games may have failed while loading: otherwise their side would be one short. A
    /// player who only took long gets the place back.
    /// </summary>
    public void ReplaceMissing()
    {
        foreach (UserVehicleQueue missing in _queues.Where(queue => !_arrived.Contains(queue.UserToken) && !_players.Exists(player => player.UserKey == queue.UserToken)))
        {
            AddBots(1);
            _standIns[missing.UserToken] = _bots[^1];
        }
    }

    public void Leave(IPeer link)
    {
        if (FindPlayer(link) is { } player)
            Leave(player);
    }

    /// <summary>
    /// Counts the players of a side. While a match gathers, this includes those who dropped out and may return, or others would take their
    /// places.
    /// </summary>
    public int CountPeople(ETeam team) => _players.Count(player => player.Team == team) + (IsGathering ? _left.Values.Count(person => person.Team == team) : 0);

    private HumanPlayer? FindPlayer(IPeer link) => _players.Find(player => player.Link == link);

    private void Leave(HumanPlayer player)
    {
        if (IsOver)
        {
            _players.Remove(player);
            return;
        }

        RemoveVehicleOf(player);
        _players.Remove(player);
        _reliableLimiter.Remove(player.Id);
        _unreliableLimiter.Remove(player.Id);
        _left[player.UserKey] = new Leaver(player.Link.Subnet, player.Team, player.Kills, player.Damage, player.LostAt, player.AircraftLostAt, player.Queue);
        Broadcast(new RspBroadcastRemovePlayerFromBattleRoom { PlayerId = player.Id });
        if (_players.Count == 0)
            _emptySince = Now;
        ChooseHost();
        BalanceBots();
        RequestSpawnPoints();
    }

    /// <summary>
    /// Removes a participant's vehicle. Must precede the message that the player has left, which alone would leave the vehicle standing.
    /// </summary>
    private void RemoveVehicleOf(Combatant combatant)
    {
        _waiting.RemoveAll(request => request.Combatant == combatant);
        if (combatant.Vehicle is not { } vehicle)
            return;

        Destroy(vehicle);
        RemoveWreck(vehicle);
    }

    private void SendSnapshot(HumanPlayer player)
    {
        var snapshot = new BattleSnapshot
        {
            NetworkTime = Now,
            LogicHostPlayerId = _host?.Id ?? BattleSnapshot.NoLogicHost,
            MainPlayerState = new MainPlayerState { SelfPlayerId = player.Id, SelfUserToken = player.UserKey, VehicleQueue = new UserVehicleQueue { UserToken = player.UserKey } },
            GameModeState = new GameModeState { BaseGameModeState = new BaseGameModeState { Score = _mode.Score } }
        };
        snapshot.MainPlayerState.VehicleQueue.Vehicles.AddRange(player.Queue);
        snapshot.BattlePlayerStates.AddRange(Combatants.Select(static combatant => combatant.ToState()));
        snapshot.SmokeAreaStates.AddRange(_smoke.Select(cloud => new SmokeAreaState { SmokeArea = cloud.Area, AliveTime = (float)(Now - cloud.BeganAt) }));
        snapshot.ChaffCloudStates.AddRange(_chaff);
        _mode.Describe(snapshot.GameModeState);

        // A full battle may be too long for one message. The remaining vehicles follow as if they had just entered.
        var answer = new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeSuccess, BattleSnapshot = snapshot };
        int left = MaxSnapshotLength - Wire.Write(answer).Length;
        var rest = new List<PackedMessage>();
        foreach (BattleVehicle vehicle in LiveVehicles)
        {
            RspBroadcastPlayerJoinVehicle entry = vehicle.ToJoin();
            var packed = new PackedMessage(entry);
            left -= packed.Bytes.Length;
            if (left < 0)
                rest.Add(packed);
            else if (entry.TankVehicleState is { } tank)
                snapshot.TankVehicleStates.Add(tank);
            else
                snapshot.FlightVehicleStates.Add(entry.FlightVehicleState!);
        }

        player.Link.Send(answer);
        foreach (PackedMessage vehicle in rest)
            player.Link.Send(vehicle);
    }

    /// <summary>
    /// The vehicles that a player chose for the match. Any other player gets the queue of one from the same subnet who has left, since it may be
    /// the same person; otherwise the first vehicles of the room. A queue that another player uses is left out, as a whole school may share the
    /// subnet.
    /// </summary>
    private IEnumerable<VehicleQueue> QueueOf(string userKey, ulong subnet) => _queues.Find(queue => queue.UserToken == userKey)?.Vehicles
        .Select(static entry => new VehicleQueue { VehicleInfo = entry.VehicleInfo, UseNumber = entry.UseNumber })
        ?? _left.Values.Where(person => person.Subnet == subnet && !_players.Exists(heir => heir.Queue.Exists(person.Queue.Contains)))
            .MinBy(static person => person.Queue.Sum(static entry => entry.UseNumber))?.Queue
        ?? _content.VehicleInfos.Take(_settings.LatecomerVehicles).Select(static vehicle => new VehicleQueue { VehicleInfo = vehicle, UseNumber = 1 });

    /// <summary>Data of a player who has left. A reference to the player object would keep all unread messages in memory.</summary>
    private sealed record Leaver(ulong Subnet, ETeam Team, int Kills, int Damage, double LostAt, double AircraftLostAt, List<VehicleQueue> Queue);
}
