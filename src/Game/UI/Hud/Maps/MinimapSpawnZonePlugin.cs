using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Numbered spawn zones, from which the player chooses the one for the next vehicle.</summary>
/// <param name="team">Team whose zones are offered.</param>
/// <param name="allTeams">Offer the zones of both teams instead.</param>
public sealed class MinimapSpawnZonePlugin(TeamManager.Team team, bool allTeams) : MinimapPlugin
{
    private readonly List<(SpawnZone Zone, Control Root)> _entries = [];
    private ESpawnPointType _spawnPointType;

    /// <summary>Offers the zones for one kind of vehicle. The player's choice is kept until the kind changes.</summary>
    public void SetSpawnPointType(ESpawnPointType type)
    {
        if (type == _spawnPointType && _entries.Count > 0)
            return;

        _spawnPointType = type;
        Stop();
        Announce(null);
        foreach (SpawnZone zone in allTeams ? PointManager.Instance.GetAllSpawnZones(type) : PointManager.Instance.GetSpawnZones(team, type))
            AddMarker(zone, _entries.Count);
        Tick(0);
    }

    public void SelectZone(int index)
    {
        for (int i = 0; i < _entries.Count; i++)
            _entries[i].Root.Classes.Set("mm-spawn-selected", i == index);
        Announce(_entries[index].Zone);
    }

    public override void Tick(float deltaTime)
    {
        foreach ((SpawnZone zone, Control root) in _entries)
            Host.Place(root, zone.Center);
    }

    public override void Stop()
    {
        Host.Overlay.Children.RemoveAll(_entries.Select(static entry => entry.Root));
        _entries.Clear();
    }

    private static void Announce(SpawnZone? zone) => VtrEventManager.DispatchEvent(new SpawnZoneSelectedEvent { Zone = zone });

    private void AddMarker(SpawnZone zone, int index)
    {
        var marker = new Border { Classes = { "mm-spawn" }, Child = new TextBlock { Text = StringManager.Instance.GetString(index + 1) } };
        marker.PointerPressed += (_, press) =>
        {
            press.Handled = true;
            SelectZone(index);
        };
        Host.Overlay.Children.Add(marker);
        _entries.Add((zone, marker));
    }
}
