using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Numbered places where the vehicles of both sides enter the battle.</summary>
public sealed class MinimapSpawnPointPlugin : MinimapPlugin
{
    private readonly List<Control> _markers = [];
    private int _lastBatchIndex = -1;

    /// <summary>Another picture shows another part of the world.</summary>
    public override void Tick(float deltaTime)
    {
        if (Host.BatchIndex == _lastBatchIndex)
            return;

        _lastBatchIndex = Host.BatchIndex;
        Stop();
        TeamManager.Team own = GameDataManager.PlayerTeam;
        Build(own, "mm-spawnpoint-friend");
        if (!TeamManager.IsMultiTeam(own))
            Build(TeamManager.GetOpposite(own), "mm-spawnpoint-enemy");
    }

    public override void Stop()
    {
        foreach (Control marker in _markers)
            Host.Overlay.Children.Remove(marker);
        _markers.Clear();
    }

    private void Build(TeamManager.Team team, string sideClass)
    {
        SpawnZone[] zones = PointManager.Instance.GetSpawnZones(team, ESpawnPointType.OnGround);
        for (int i = 0; i < zones.Length; i++)
        {
            var marker = new Border { Classes = { "mm-spawnpoint", sideClass }, Child = new TextBlock { Text = StringManager.Instance.GetString(i + 1) } };
            Host.Place(marker, zones[i].Center);

            // Beneath everything that moves.
            Host.Overlay.Children.Insert(0, marker);
            _markers.Add(marker);
        }
    }
}
