using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>A player who waits for a match, and which of the other players' vehicles and maps their client has.</summary>
internal sealed class MatchPlayer(LobbyPeer peer, List<VehicleMiscInfo> vehicles, MapMiscInfo map, int band, TimeSpan since)
{
    private readonly HashSet<Content> _has = [.. vehicles.Select(Content.Of), Content.Of(map)];
    private readonly HashSet<Content> _asked = [];
    private readonly Dictionary<int, (Content Content, TimeSpan Since)> _open = [];

    public LobbyPeer Peer => peer;

    /// <summary>The player's vehicles, reduced to those that all players have when the match begins.</summary>
    public List<VehicleMiscInfo> Vehicles { get; set; } = vehicles;
    public MapMiscInfo Map => map;
    public int Band => band;
    public TimeSpan Since => since;

    /// <summary>Whether the game still has a question to answer.</summary>
    public bool IsAsked => _open.Count > 0;

    public bool Has(VehicleMiscInfo vehicle) => _has.Contains(Content.Of(vehicle));
    public bool Has(MapMiscInfo map) => _has.Contains(Content.Of(map));

    /// <summary>Whether a question from before this time is unanswered.</summary>
    public bool IsSilentSince(TimeSpan time) => _open.Values.Any(question => question.Since <= time);

    /// <summary>
    /// Asks the game about the next vehicle or map that it may lack. Asks one question per call, since the rate of answers on a connection is
    /// limited.
    /// </summary>
    public void Ask(int number, IEnumerable<VehicleMiscInfo> vehicles, IEnumerable<MapMiscInfo> maps, TimeSpan now)
    {
        // Games that lack both the map and a vehicle do not answer. So a question about a vehicle contains the player's own map, and one about a
        // map no vehicles.
        var question = new RspCanMatch { PeerId = number, PickMap = Map };
        Content asked;
        if (vehicles.FirstOrDefault(vehicle => !Has(vehicle) && _asked.Add(Content.Of(vehicle))) is { } vehicle)
        {
            question.PickVehicles.Add(vehicle);
            asked = Content.Of(vehicle);
        }
        else if (maps.FirstOrDefault(map => !Has(map) && _asked.Add(Content.Of(map))) is { } map)
        {
            question.PickMap = map;
            asked = Content.Of(map);
        }
        else
        {
            return;
        }

        _open.Add(number, (asked, now));
        Peer.Send(question);
    }

    public void Answer(CmdConfirmCanMatch answer)
    {
        if (_open.Remove(answer.PeerId, out (Content Content, TimeSpan Since) question) && answer is { VehicleCanMatch: true, MapCanMatch: true })
            _has.Add(question.Content);
    }

    /// <summary>Another version counts as other content.</summary>
    private readonly record struct Content(bool IsMap, string Guid, uint Version)
    {
        public static Content Of(VehicleMiscInfo vehicle) => new(false, vehicle.Guid, vehicle.Version);
        public static Content Of(MapMiscInfo map) => new(true, map.Guid, map.Version);
    }
}
