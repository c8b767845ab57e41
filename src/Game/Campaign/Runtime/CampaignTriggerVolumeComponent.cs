namespace Vantrel.Core.GameMode.Campaign;

public struct CampaignTriggerVolumeConfig
{
    public CampaignSceneObjectData SceneObjectData;
    public int SceneObjectIndex;
    public ICampaignWorldReporter Reporter;
}

/// <summary>Reports when units enter and leave an area of the map.</summary>
public sealed class CampaignTriggerVolumeComponent : GameComponent<CampaignTriggerVolumeConfig>
{
    private readonly Dictionary<BaseInitSystem, Occupant> _occupants = [];
    private TriggerProxy? _proxy;

    /// <summary>
    /// Mesh of an area with a side length or diameter of 1. The editor displays the same mesh, so the author sees the exact shape.
    /// </summary>
    public static Mesh BuildShape(CampaignAreaShape shape) => shape switch
    {
        CampaignAreaShape.Sphere => GizmoMeshUtil.BuildBall(),
        CampaignAreaShape.Cylinder => GizmoMeshUtil.BuildCylinder(0.5f, 1, 32),
        _ => GizmoMeshUtil.BuildCube(1)
    };

    public override void OnActivate()
    {
        CampaignSceneObjectData area = Config.SceneObjectData;
        transform!.SetPose(area.position.ToVector3(), Turn.Euler(area.eulerAngles.ToVector3()));
        transform.LocalScale = area.scale.ToVector3();

        // The map may have changed since the campaign was written, so raise an area that is below the surface.
        Vector3 surface = SpawnPosition.SnapToSurface(transform.Position);
        if (Bounds.FromCenter(Vector3.Zero, Vector3.One).Transformed(transform.Matrix).Max.Y < surface.Y)
            transform.Position = surface;
        sceneObject!.Add<MeshCollider>(volume => (volume.Mesh, volume.Convex, volume.IsTrigger) = (BuildShape(area.areaShape), true, true));
        _proxy = sceneObject.Add<TriggerProxy>();
    }

    public override void AddListeners()
    {
        _proxy!.triggerEnterAction += OnEnter;
        _proxy.triggerExitAction += OnExit;
    }

    public override void RemoveListeners()
    {
        _proxy!.triggerEnterAction -= OnEnter;
        _proxy.triggerExitAction -= OnExit;
        foreach ((BaseInitSystem unit, Occupant occupant) in _occupants)
            StopListening(unit, occupant);
        _occupants.Clear();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _proxy = null;
    }

    /// <summary>Counts the colliders of each unit, since a unit is inside while any of its colliders is.</summary>
    private void OnEnter(Collider other)
    {
        if (other.Object.GetAbove<BaseInitSystem>() is not { IsDestroyed: false } unit)
            return;

        if (_occupants.TryGetValue(unit, out Occupant? known))
        {
            known.ColliderCount++;
            return;
        }

        // A destroyed or removed unit no longer counts, even if its colliders have not left the area.
        var occupant = new Occupant(unit.OwnerTeam, () => Remove(unit)) { ColliderCount = 1 };
        _occupants.Add(unit, occupant);
        unit.OnVehicleDestroyed.AddListener(occupant.OnLost);
        unit.OnSceneNodeDestroyed.AddListener(occupant.OnLost);
        Config.Reporter.ReportAreaEntered(Config.SceneObjectIndex, occupant.Team);
    }

    private void OnExit(Collider other)
    {
        if (other.Object.GetAbove<BaseInitSystem>() is { } unit && _occupants.TryGetValue(unit, out Occupant? occupant) && --occupant.ColliderCount <= 0)
            Remove(unit);
    }

    private void Remove(BaseInitSystem unit)
    {
        if (!_occupants.Remove(unit, out Occupant? occupant))
            return;

        StopListening(unit, occupant);
        Config.Reporter.ReportAreaExited(Config.SceneObjectIndex, occupant.Team);
    }

    private static void StopListening(BaseInitSystem unit, Occupant occupant)
    {
        unit.OnVehicleDestroyed.RemoveListener(occupant.OnLost);
        unit.OnSceneNodeDestroyed.RemoveListener(occupant.OnLost);
    }

    /// <param name="team">The unit's team when it entered. In this area, it counts for this team.</param>
    /// <param name="onLost">Listener for the unit's loss.</param>
    private sealed class Occupant(TeamManager.Team team, Action onLost)
    {
        public TeamManager.Team Team => team;
        public Action OnLost => onLost;
        public int ColliderCount { get; set; }
    }
}
