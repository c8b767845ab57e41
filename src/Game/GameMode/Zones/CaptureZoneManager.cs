namespace Vantrel.Core;

/// <summary>The capture zones of the battle.</summary>
public sealed class CaptureZoneManager : IManager<CaptureZoneManager>
{
    private readonly List<CaptureZoneInfo> _infos = [];
    private readonly List<CaptureZoneComponent> _components = [];
    private long _lastId;

    /// <summary>Puts a zone on the map.</summary>
    /// <returns>ID of the zone. The first zone of a battle has 1.</returns>
    public long AddCaptureZone(string flagName, Vector3 point, float radius)
    {
        long id = ++_lastId;
        SceneObject sceneObject = Scene.Create($"CaptureZone_{flagName}");
        sceneObject.Transform.Position = point;

        GameEntity entity = GameWorldRunner.World!.CreateEntity(sceneObject.Transform);
        CaptureZoneComponent component = entity.Add<CaptureZoneComponent, CaptureZoneComponentConfig>(
            new() { ZoneId = id, ZoneName = flagName, Position = point, Radius = radius });
        entity.Activate();

        _components.Add(component);
        _infos.Add(component.Info);
        VtrEventManager.FastDispatchEvent<RefreshCaptureFlagEvent>();
        return id;
    }

    /// <summary>Advances the capture of a zone by a side.</summary>
    public void CapturingZone(long id, TeamManager.Team team, float delta)
    {
        if (GetCaptureZone(id) is not { } zone)
            return;

        zone.Capturing(team, delta);
        RefreshCaptureFlagStatusEvent change = RecyclableVtrEvent.Get<RefreshCaptureFlagStatusEvent>();
        change.Index = id;
        VtrEventManager.DispatchEvent(change);
    }

    /// <summary>Sets the status of a zone directly.</summary>
    public void SetCapturingZoneStatus(long id, float progress, TeamManager.Team capturingTeam, ECaptureStage stage) =>
        GetCaptureZone(id)?.SetZoneStatus(progress, capturingTeam, stage);

    /// <summary>All zones in the order in which they were added. The list is not a copy and will change, so do not store it.</summary>
    public List<CaptureZoneInfo> GetCaptureZoneInfos() => _infos;
    public List<CaptureZoneComponent> GetZoneComponents() => _components;

    public CaptureZoneInfo? GetCaptureZone(long id)
    {
        foreach (CaptureZoneInfo zone in _infos)
        {
            if (zone.GetIndex() == id)
                return zone;
        }

        return null;
    }

    public CaptureZoneComponent? GetZoneComponent(long id) => _components.Find(zone => zone.Config.ZoneId == id);

    /// <summary>The first zone of this name, or null.</summary>
    public CaptureZoneInfo? GetCaptureZoneFromName(string zoneName) => _infos.Find(zone => zone.zoneName == zoneName);

    public void RemoveCaptureZone(long id)
    {
        if (GetZoneComponent(id) is not { } component)
            return;

        _infos.Remove(component.Info);
        _components.Remove(component);
        Destroy(component);
        VtrEventManager.FastDispatchEvent<RefreshCaptureFlagEvent>();
    }

    public void Clear()
    {
        foreach (CaptureZoneComponent component in _components)
            Destroy(component);
        _components.Clear();
        _infos.Clear();
        _lastId = 0;
    }

    private static void Destroy(CaptureZoneComponent component)
    {
        SceneObject? sceneObject = component.sceneObject;
        GameWorldRunner.World?.DestroyEntity(component.Entity);
        SceneNodeManager.ObjectDestroy(sceneObject);
    }
}
