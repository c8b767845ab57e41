using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

// People come and go.
internal sealed partial class BattleRoom
{
    /// <summary>Leaves room for what the envelope adds.</summary>
    private const int MaxSnapshotLength = LinkPeer.MaxReliableLength - 64;

    private readonly List<UserVehicleQueue> _queues;

    /// <summary>Who has had a vehicle.</summary>
    private readonly HashSet<string> _arrived = [];

    /// <summary>Bots in the places of those who have not come, by whom they stand in for.</summary>
    private readonly Dictionary<string, Combatant> _standIns = [];

    /// <summary>Those who left, with what they had used up. Coming back gives nobody new vehicles, nor an end to their waiting.</summary>
    private readonly Dictionary<string, Leaver> _left = [];

    /// <summary>Some of those who were matched are still loading the map, or choose a vehicle.</summary>
    public bool IsGathering => Now < _settings.StandardWarGathering && _queues.Exists(queue => !_arrived.Contains(queue.UserToken));

    public bool Join(IPeer link, JoinTicketPayload ticket, AvatarInfo avatar)
    {
        if (!_joinLimiter.TryConsume(link.Subnet))
        {
            link.Send(new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeFrequentRequest });
            return false;
        }

        // The old connection may be one that has not noticed yet that it is dead.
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

        var player = new HumanPlayer(++_lastPlayerId, ticket.NickName, standIn?.Team ?? _mode.TeamForPerson(earlier?.Team), link, ticket.UserToken, (UserRole)ticket.UserRole, avatar, ++_order) { LastHeartbeatAt = Now };
        if (_everybody.Count == 0)
        {
            // The first one finds the bots in the snapshot, which is not recorded.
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
    /// A game may have failed while it loaded. Without somebody in its place, the others would fight with one less. If it only took long, its
    /// player gets the place back.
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

    /// <summary>Of a side. While a match gathers, those who have dropped out and may return count, too: their side would fill up with others.</summary>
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

    /// <summary>Before the news that somebody has gone: that alone would leave the tank standing.</summary>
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

        // A full battle may be too long for one message. The rest enters like new vehicles, right behind.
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
    /// What they chose for the match. Whoever comes later shares what somebody from the same home has left there, as it may be the same player
    /// under another name, or gets the first vehicles of the room. Nobody is two players: of a whole school, one shares it.
    /// </summary>
    private IEnumerable<VehicleQueue> QueueOf(string userKey, ulong subnet) => _queues.Find(queue => queue.UserToken == userKey)?.Vehicles
        .Select(static entry => new VehicleQueue { VehicleInfo = entry.VehicleInfo, UseNumber = entry.UseNumber })
        ?? _left.Values.Where(person => person.Subnet == subnet && !_players.Exists(heir => heir.Queue.Exists(person.Queue.Contains))).MinBy(static person => person.Queue.Sum(static entry => entry.UseNumber))?.Queue
        ?? _content.VehicleInfos.Take(_settings.LatecomerVehicles).Select(static vehicle => new VehicleQueue { VehicleInfo = vehicle, UseNumber = 1 });

    /// <summary>Figures alone: the person would keep all that has been said to them and was never read.</summary>
    private sealed record Leaver(ulong Subnet, ETeam Team, int Kills, int Damage, double LostAt, double AircraftLostAt, List<VehicleQueue> Queue);
}
