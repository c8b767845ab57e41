using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Numbered spawn points of both teams.</summary>
public sealed class MinimapSpawnPointPlugin : MinimapPlugin
{
    private const double MinSide = 16;

    private readonly List<(Control Element, SpawnZone Zone)> _markers = [];
    private int _lastBatchIndex = -1;
    private TeamManager.Team _lastTeam;

    public override void Start() => Tick(0);

    public override void Tick(float deltaTime)
    {
        // Rebuild the markers for another tile or team: many modes choose the player's team only after the HUD has opened.
        if (Host.BatchIndex != _lastBatchIndex || GameDataManager.PlayerTeam != _lastTeam)
            BuildMarkers();

        foreach ((Control marker, SpawnZone zone) in _markers)
            marker.Width = marker.Height = Math.Max(Host.Overlay.Bounds.Width * 2 * zone.Radius / Host.WorldBounds.Width, MinSide);
    }

    public override void Stop()
    {
        foreach ((Control marker, _) in _markers)
            Host.Overlay.Children.Remove(marker);
        _markers.Clear();
    }

    private void BuildMarkers()
    {
        _lastBatchIndex = Host.BatchIndex;
        Stop();
        TeamManager.Team own = _lastTeam = GameDataManager.PlayerTeam;

        // In free-for-all, no team has spawn points of its own.
        if (TeamManager.IsMultiTeam(own))
            return;

        Build(own, "mm-spawnpoint-friend");
        Build(TeamManager.GetOpposite(own), "mm-spawnpoint-enemy");
    }

    private void Build(TeamManager.Team team, string sideClass)
    {
        SpawnZone[] zones = PointManager.Instance.GetSpawnZones(team, ESpawnPointType.OnGround);
        for (int i = 0; i < zones.Length; i++)
        {
            var marker = new Border { Classes = { "mm-spawnpoint", sideClass }, Child = new TextBlock { Text = StringManager.Instance.GetString(i + 1) } };
            Host.Place(marker, zones[i].Center);

            // Insert the marker below all markers that move.
            Host.Overlay.Children.Insert(0, marker);
            _markers.Add((marker, zones[i]));
        }
    }
}
