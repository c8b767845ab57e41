using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

// People come and go.
internal sealed partial class BattleRoom
{
    /// <summary>Leaves room for what the envelope adds.</summary>
    private const int LongestSnapshot = LinkPeer.LongestReliable - 64;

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
        if (_people.Find(person => person.UserKey == ticket.UserToken) is { } before)
        {
            Leave(before);
            before.Link.CloseGracefully();
        }

        if (_people.Count >= _settings.MostPlayersInRoom)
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

        var person = new HumanPlayer(++_lastPlayerId, ticket.NickName, standIn?.Team ?? _mode.TeamForPerson(earlier?.Team), link, ticket.UserToken, (UserRole)ticket.UserRole, avatar, ++_order) { LastHeartbeatAt = Now };
        if (_everybody.Count == 0)
        {
            // The first one finds the bots in the snapshot, which is not recorded.
            foreach (Combatant bot in _bots)
                _recorder?.Write(Now, new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = bot.ToState() });
        }

        if (earlier is not null)
        {
            (person.Kills, person.Damage) = (earlier.Kills, earlier.Damage);
            (person.LostAt, person.AircraftLostAt) = (earlier.LostAt, earlier.AircraftLostAt);
        }

        person.Queue.AddRange(earlier?.Queue ?? QueueOf(person.UserKey, link.Subnet));
        _people.Add(person);
        _reliableLimiter.Add(person.Id);
        _unreliableLimiter.Add(person.Id);
        _everybody.Add(person.Id, ToAccount(person));
        Broadcast(new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = person.ToState() }, except: person);
        ChooseHost(except: person);
        SendSnapshot(person);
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
        foreach (UserVehicleQueue missing in _queues.Where(queue => !_arrived.Contains(queue.UserToken) && !_people.Exists(person => person.UserKey == queue.UserToken)))
        {
            AddBots(1);
            _standIns[missing.UserToken] = _bots[^1];
        }
    }

    public void Leave(IPeer link)
    {
        if (FindPerson(link) is { } person)
            Leave(person);
    }

    /// <summary>Of a side. While a match gathers, those who have dropped out and may return count, too: their side would fill up with others.</summary>
    public int CountPeople(ETeam team) => _people.Count(person => person.Team == team) + (IsGathering ? _left.Values.Count(person => person.Team == team) : 0);

    private HumanPlayer? FindPerson(IPeer link) => _people.Find(person => person.Link == link);

    private void Leave(HumanPlayer person)
    {
        if (IsOver)
        {
            _people.Remove(person);
            return;
        }

        RemoveVehicleOf(person);
        _people.Remove(person);
        _reliableLimiter.Remove(person.Id);
        _unreliableLimiter.Remove(person.Id);
        _left[person.UserKey] = new Leaver(person.Link.Subnet, person.Team, person.Kills, person.Damage, person.LostAt, person.AircraftLostAt, person.Queue);
        Broadcast(new RspBroadcastRemovePlayerFromBattleRoom { PlayerId = person.Id });
        if (_people.Count == 0)
            _emptySince = Now;
        ChooseHost();
        BalanceBots();
        RequestSpawnPoints();
    }

    /// <summary>Before the news that somebody has gone: that alone would leave the tank standing.</summary>
    private void RemoveVehicleOf(Combatant combatant)
    {
        _waiting.RemoveAll(request => request.Fighter == combatant);
        if (combatant.Vehicle is not { } vehicle)
            return;

        Destroy(vehicle);
        RemoveWreck(vehicle);
    }

    private void SendSnapshot(HumanPlayer person)
    {
        var snapshot = new BattleSnapshot
        {
            NetworkTime = Now,
            LogicHostPlayerId = _host?.Id ?? BattleSnapshot.NoLogicHost,
            MainPlayerState = new MainPlayerState { SelfPlayerId = person.Id, SelfUserToken = person.UserKey, VehicleQueue = new UserVehicleQueue { UserToken = person.UserKey } },
            GameModeState = new GameModeState { BaseGameModeState = new BaseGameModeState { Score = _mode.Score } }
        };
        snapshot.MainPlayerState.VehicleQueue.Vehicles.AddRange(person.Queue);
        snapshot.BattlePlayerStates.AddRange(Fighters.Select(static combatant => combatant.ToState()));
        snapshot.SmokeAreaStates.AddRange(_smoke.Select(cloud => new SmokeAreaState { SmokeArea = cloud.Area, AliveTime = (float)(Now - cloud.BeganAt) }));
        snapshot.ChaffCloudStates.AddRange(_chaff);
        _mode.Describe(snapshot.GameModeState);

        // A full battle may be too long for one message. The rest enters like new vehicles, right behind.
        var answer = new RspJoinBattleRoom { ErrorCode = ErrorCode.ErrorCodeSuccess, BattleSnapshot = snapshot };
        int left = LongestSnapshot - Wire.Write(answer).Length;
        var rest = new List<PackedMessage>();
        foreach (BattleVehicle vehicle in LiveVehicles)
        {
            RspBroadcastPlayerJoinVehicle entry = vehicle.ToJoin();
            var parcel = new PackedMessage(entry);
            left -= parcel.Bytes.Length;
            if (left < 0)
                rest.Add(parcel);
            else if (entry.TankVehicleState is { } tank)
                snapshot.TankVehicleStates.Add(tank);
            else
                snapshot.FlightVehicleStates.Add(entry.FlightVehicleState!);
        }

        person.Link.Send(answer);
        foreach (PackedMessage vehicle in rest)
            person.Link.Send(vehicle);
    }

    /// <summary>
    /// What they chose for the match. Whoever comes later shares what somebody from the same home has left there, as it may be the same player
    /// under another name, or gets the first vehicles of the room. Nobody is two players: of a whole school, one shares it.
    /// </summary>
    private IEnumerable<VehicleQueue> QueueOf(string userKey, ulong subnet) => _queues.Find(queue => queue.UserToken == userKey)?.Vehicles
        .Select(static entry => new VehicleQueue { VehicleInfo = entry.VehicleInfo, UseNumber = entry.UseNumber })
        ?? _left.Values.Where(person => person.Home == subnet && !_people.Exists(heir => heir.Queue.Exists(person.Queue.Contains))).MinBy(static person => person.Queue.Sum(static entry => entry.UseNumber))?.Queue
        ?? _content.VehicleInfos.Take(_settings.LatecomerVehicles).Select(static vehicle => new VehicleQueue { VehicleInfo = vehicle, UseNumber = 1 });

    /// <summary>Figures alone: the person would keep all that has been said to them and was never read.</summary>
    private sealed record Leaver(ulong Home, ETeam Team, int Kills, int Damage, double LostAt, double AircraftLostAt, List<VehicleQueue> Queue);
}
