using Network.Lobby;

namespace Vantrel.Server;

/// <summary>Players who can play together: all have the map, and each brings at least one vehicle that all have.</summary>
internal sealed class MatchGroup
{
    private List<(MatchPlayer Player, List<VehicleMiscInfo> Vehicles)> _members;
    private List<MapMiscInfo> _maps;

    /// <param name="maps">Candidates for the map, the best first.</param>
    public MatchGroup(MatchPlayer first, IEnumerable<MapMiscInfo> maps)
    {
        _members = [(first, first.Vehicles)];
        _maps = [.. maps.Where(first.Has)];
    }

    public int Count => _members.Count;
    public MapMiscInfo Map => _maps[0];

    /// <summary>The members, each with those of their vehicles that all members have.</summary>
    public IReadOnlyList<(MatchPlayer Player, List<VehicleMiscInfo> Vehicles)> Members => _members;

    public bool Has(MatchPlayer player) => _members.Exists(member => member.Player == player);

    /// <summary>Adds a player, unless the group would have no common map, or one of the players no vehicle that all have.</summary>
    public void AddIfPossible(MatchPlayer player)
    {
        List<MapMiscInfo> maps = _maps.FindAll(player.Has);
        List<(MatchPlayer Player, List<VehicleMiscInfo> Vehicles)> members = _members.ConvertAll(member => (member.Player, member.Vehicles.FindAll(player.Has)));
        members.Add((player, player.Vehicles.FindAll(vehicle => _members.TrueForAll(member => member.Player.Has(vehicle)))));
        if (maps.Count > 0 && members.TrueForAll(static member => member.Vehicles.Count > 0))
            (_maps, _members) = (maps, members);
    }
}
