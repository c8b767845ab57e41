using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>One who waits for a match.</summary>
internal sealed class MatchPlayer(LobbyPeer peer, List<VehicleMiscInfo> vehicles, MapMiscInfo map, int band, DateTimeOffset since)
{
    public LobbyPeer Peer => peer;
    public List<VehicleMiscInfo> Vehicles => vehicles;
    public MapMiscInfo Map => map;
    public int Band => band;
    public DateTimeOffset Since => since;

    /// <summary>How many matches went on without them, for want of a map or vehicle.</summary>
    public int Missed { get; set; }

    /// <summary>The match that they are being asked about.</summary>
    public MatchProposal? Proposal { get; set; }
    public bool? CanJoin { get; set; }
}

internal sealed record MatchProposal(int Id, MapMiscInfo Map, DateTimeOffset Deadline);

/// <summary>
/// Brings together players with vehicles of like rank. The one who has waited longest names the map; whoever lacks something of the match
/// goes on waiting, for one of their own.
/// </summary>
internal sealed class MatchQueue(Func<LobbySettings> settings, TimeProvider time, Action<IReadOnlyList<MatchPlayer>, MapMiscInfo> start)
{
    /// <summary>The highest ranks of the bands in which players meet.</summary>
    private static readonly int[] BandTops = [3, 6, 9, 12, 16, int.MaxValue];

    private readonly List<MatchPlayer> _waiting = [];

    /// <summary>Their match is found, and its room is being opened. Until they are in it, they may still leave.</summary>
    private readonly HashSet<LobbyPeer> _called = [];
    private DateTimeOffset _nextInfo;
    private int _lastProposal;

    public void Join(LobbyPeer peer, CmdJoinMatch request)
    {
        if (!MessageBounds.IsWithin(request.PickVehicles, MessageBounds.MAX_PICK_VEHICLES) || request.PickVehicles.Count == 0
            || !request.PickVehicles.TrueForAll(static vehicle => MessageBounds.IsValid(vehicle) && !vehicle.IsDiy)
            || request.PickMap is not { IsDiy: false } map || !MessageBounds.IsValid(map))
        {
            peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeInvalidParam });
            return;
        }

        Leave(peer);
        List<VehicleMiscInfo> vehicles = [.. request.PickVehicles.DistinctBy(static vehicle => vehicle.Guid).Take(settings().MatchVehicles)];
        int rank = vehicles.Max(static vehicle => vehicle.Rank);
        _waiting.Add(new MatchPlayer(peer, vehicles, map, Array.FindIndex(BandTops, top => rank <= top), time.GetUtcNow()));
        peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeSuccess, MatchResponse = EMatchResponse.EMatchResponseInQueue });
        SendInfo();
    }

    /// <returns>Whether they were waiting.</returns>
    public bool Leave(LobbyPeer peer) => _called.Remove(peer) || _waiting.RemoveAll(player => player.Peer == peer) > 0;

    public void Answer(LobbyPeer peer, CmdConfirmCanMatch answer)
    {
        if (_waiting.Find(player => player.Peer == peer) is { Proposal: { } proposal } player && proposal.Id == answer.PeerId)
            player.CanJoin = answer is { VehicleCanMatch: true, MapCanMatch: true };
    }

    public void Tick()
    {
        DateTimeOffset now = time.GetUtcNow();
        foreach (IGrouping<MatchProposal, MatchPlayer> asked in _waiting.Where(static player => player.Proposal is not null).GroupBy(static player => player.Proposal!).ToArray())
        {
            if (now >= asked.Key.Deadline || asked.All(static player => player.CanJoin is not null))
                Conclude(asked.Key, [.. asked]);
        }

        for (int band = 0; band < BandTops.Length; band++)
        {
            MatchPlayer[] free = [.. _waiting.Where(player => player.Band == band && player.Proposal is null).OrderBy(static player => player.Since).Take(settings().MatchPlayers)];
            if (free.Length == settings().MatchPlayers || free.Length > 0 && now - free[0].Since >= TimeSpan.FromSeconds(settings().MatchPatience))
                Propose(free, now);
        }

        if (_waiting.Count > 0 && now >= _nextInfo)
            SendInfo();
    }

    private void Propose(MatchPlayer[] group, DateTimeOffset now)
    {
        // Two who lack each other's vehicles would be asked for ever.
        if (group.Length == 1 || group[0].Missed > 1)
        {
            Start([group[0]], group[0].Map);
            return;
        }

        var proposal = new MatchProposal(++_lastProposal, group[0].Map, now.AddSeconds(settings().MatchAnswerPatience));
        foreach (MatchPlayer player in group)
        {
            player.Proposal = proposal;
            player.CanJoin = null;
            var question = new RspCanMatch { PeerId = proposal.Id, PickMap = proposal.Map };
            question.PickVehicles.AddRange(group.Where(other => other != player).SelectMany(static other => other.Vehicles).DistinctBy(static vehicle => vehicle.Guid));
            player.Peer.Send(question);
        }
    }

    private void Conclude(MatchProposal proposal, MatchPlayer[] asked)
    {
        foreach (MatchPlayer player in asked)
        {
            player.Proposal = null;
            if (player.CanJoin != true)
                player.Missed++;
        }

        MatchPlayer[] group = Array.FindAll(asked, static player => player.CanJoin == true);
        if (group.Length > 0)
            Start(group, proposal.Map);
    }

    private void Start(MatchPlayer[] group, MapMiscInfo map)
    {
        _waiting.RemoveAll(group.Contains);
        _called.UnionWith(group.Select(static player => player.Peer));
        start(group, map);
    }

    private void SendInfo()
    {
        _nextInfo = time.GetUtcNow().AddSeconds(settings().CountInterval);
        int[] counts = [.. Enumerable.Range(0, BandTops.Length).Select(band => _waiting.Count(player => player.Band == band))];
        var info = new Parcel(new RspLobbyMatchInfo
        {
            MatchInfo = new MatchInfo
            {
                Rank13Player = counts[0],
                Rank46Player = counts[1],
                Rank79Player = counts[2],
                Rank1012Player = counts[3],
                Rank1316Player = counts[4],
                Rank1720Player = counts[5]
            }
        });
        foreach (MatchPlayer player in _waiting)
            player.Peer.Send(info);
    }
}
