using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>The capture zones, with their rings.</summary>
public sealed class MinimapCaptureZonePlugin : MinimapPlugin
{
    private readonly List<(CaptureZoneInfo Zone, Control Root, RadialProgress Radial)> _entries = [];

    public override void Start()
    {
        VtrEventManager.AddListener<RefreshCaptureFlagEvent>(OnZoneListChanged);
        BuildZoneIcons();
    }

    public override void Stop()
    {
        VtrEventManager.RemoveListener<RefreshCaptureFlagEvent>(OnZoneListChanged);
        ClearZoneIcons();
    }

    public override void Tick(float deltaTime)
    {
        foreach ((CaptureZoneInfo zone, Control root, RadialProgress radial) in _entries)
        {
            Host.Place(root, zone.point);
            CaptureZoneMarkerLayer.PaintZoneRadial(radial, zone, GameDataManager.PlayerTeam, HudColors.Neutral);
        }
    }

    private void OnZoneListChanged(RefreshCaptureFlagEvent change)
    {
        ClearZoneIcons();
        BuildZoneIcons();
    }

    private void BuildZoneIcons()
    {
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
        {
            Control item = Host.GetTemplate("tpl-zone-item")!.CloneInto(Host.Overlay);
            CaptureZoneMarkerLayer.NameZone(item, zone);
            _entries.Add((zone, item, item.GetLogicalDescendants().OfType<RadialProgress>().First()));
        }

        Tick(0);
    }

    private void ClearZoneIcons()
    {
        foreach ((_, Control root, _) in _entries)
            Host.Overlay.Children.Remove(root);
        _entries.Clear();
    }
}
