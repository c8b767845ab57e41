using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>
/// Greedy matchmaking in rank bands: groups players who have a map and vehicles in common, for which their games are asked while they
/// wait. The player who has waited longest chooses the map, if all have it.
/// </summary>
internal sealed class MatchQueue(Func<LobbySettings> settings, TimeProvider time, Action<IReadOnlyList<MatchPlayer>, MapMiscInfo> start)
{
    /// <summary>The highest rank of each band.</summary>
    private static readonly int[] BandTops = [3, 6, 9, 12, 16, int.MaxValue];

    /// <summary>Maximum bytes for the description of a vehicle: the order for a match contains many, and has to fit into one message.</summary>
    private const int MaxVehicleBytes = 1000;

    private readonly List<MatchPlayer> _waiting = [];

    /// <summary>Players whose match is found, while its room is being opened. Until they are in it, they may still leave.</summary>
    private readonly HashSet<LobbyPeer> _matched = [];
    private TimeSpan _nextInfo;
    private int _lastQuestion;

    /// <summary>Map of the last match with several players. Two players who each choose a map that only they have may meet there.</summary>
    private MapMiscInfo? _lastMap;

    public void Join(LobbyPeer peer, CmdJoinMatch request)
    {
        if (!MessageBounds.IsWithin(request.PickVehicles, MessageBounds.MAX_PICK_VEHICLES)
            || !request.PickVehicles.TrueForAll(static vehicle =>
                MessageBounds.IsValid(vehicle) && ModeRules.IsKnown(vehicle) && !vehicle.IsDiy && Wire.Write(vehicle).Length <= MaxVehicleBytes)
            || !request.PickVehicles.Exists(ModeRules.CanFight)
            || request.PickMap is not { IsDiy: false } map || !MessageBounds.IsValid(map))
        {
            peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeInvalidParam });
            return;
        }

        Leave(peer);
        List<VehicleMiscInfo> vehicles = [.. request.PickVehicles.Where(ModeRules.CanFight).DistinctBy(static vehicle => vehicle.Guid).Take(settings().MatchVehicles)];
        int rank = vehicles.Max(static vehicle => vehicle.Rank);
        _waiting.Add(new MatchPlayer(peer, vehicles, map, Array.FindIndex(BandTops, top => rank <= top), time.MonotonicNow()));
        peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeSuccess, MatchResponse = EMatchResponse.EMatchResponseInQueue });

        // The other players get the new numbers a little later: a player who comes and goes all the time must not flood them.
        peer.Send(CountWaiting());
    }

    /// <returns>Whether the player was waiting for a match.</returns>
    public bool Leave(LobbyPeer peer) => _matched.Remove(peer) || _waiting.RemoveAll(player => player.Peer == peer) > 0;

    public void Answer(LobbyPeer peer, CmdConfirmCanMatch answer) => _waiting.Find(player => player.Peer == peer)?.Answer(answer);

    public void Tick()
    {
        TimeSpan now = time.MonotonicNow();
        for (int band = 0; band < BandTops.Length; band++)
        {
            // Take twice as many players as a match needs, as some may lack too much of what the others bring.
            MatchPlayer[] waiting = [.. _waiting.Where(player => player.Band == band).Take(2 * settings().MatchPlayers)];
            if (waiting.Length > 0)
                Match(waiting, now);
        }

        if (_waiting.Count == 0 || now < _nextInfo)
            return;

        _nextInfo = now + TimeSpan.FromSeconds(settings().CountInterval);
        PackedMessage counts = CountWaiting();
        foreach (MatchPlayer player in _waiting)
            player.Peer.Send(counts);
    }

    private void Match(MatchPlayer[] waiting, TimeSpan now)
    {
        MapMiscInfo[] maps = [.. waiting.Select(static player => player.Map).Append(_lastMap).OfType<MapMiscInfo>()];
        foreach (MatchPlayer player in waiting)
            player.Ask(++_lastQuestion, waiting.SelectMany(static other => other.Vehicles), maps, now);

        // Wait longer while games are still answering.
        TimeSpan answerPatience = TimeSpan.FromSeconds(settings().MatchAnswerPatience), patience = TimeSpan.FromSeconds(settings().MatchPatience);
        MatchPlayer[] awake = Array.FindAll(waiting, player => !player.IsSilentSince(now - answerPatience));
        if (Array.Exists(awake, static player => player.IsAsked))
            patience += answerPatience;
        bool isTime = now - waiting[0].Since >= patience;
        if (!isTime && waiting.Length < settings().MatchPlayers)
            return;

        // Try a group around each player in turn: few may be able to play with the one who came first.
        MatchGroup[] groups = Array.ConvertAll(waiting, first => GroupAround(first, awake, maps));
        MatchGroup largest = groups.MaxBy(static group => group.Count)!;
        if (largest.Count >= settings().MatchPlayers)
            Start(largest);
        else if (isTime)
            Start(groups.Where(group => group.Has(waiting[0])).MaxBy(static group => group.Count)!);
    }

    private MatchGroup GroupAround(MatchPlayer first, MatchPlayer[] awake, MapMiscInfo[] maps)
    {
        var group = new MatchGroup(first, maps);
        foreach (MatchPlayer player in awake.Contains(first) ? awake : [])
        {
            if (player != first && group.Count < settings().MatchPlayers)
                group.AddIfPossible(player);
        }

        return group;
    }

    private void Start(MatchGroup group)
    {
        foreach ((MatchPlayer player, List<VehicleMiscInfo> vehicles) in group.Members)
        {
            player.Vehicles = vehicles;
            _waiting.Remove(player);
            _matched.Add(player.Peer);
        }

        if (group.Count > 1)
            _lastMap = group.Map;
        start([.. group.Members.Select(static member => member.Player)], group.Map);
    }

    private PackedMessage CountWaiting()
    {
        int[] counts = [.. Enumerable.Range(0, BandTops.Length).Select(band => _waiting.Count(player => player.Band == band))];
        return new RspLobbyMatchInfo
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
        };
    }
}
