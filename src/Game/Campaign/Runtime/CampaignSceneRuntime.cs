namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Puts the areas and objective points of a campaign onto the battlefield, and takes them away again.</summary>
public sealed class CampaignSceneRuntime(CaptureZonePlugin capturePlugin, ICampaignWorldReporter reporter)
{
    private const float LeastCaptureRadius = 1;

    private readonly List<GameEntity> _areas = [];
    private readonly List<SceneObject> _rings = [];

    /// <summary>By the ids of their capture zones.</summary>
    private readonly Dictionary<long, int> _objectivePoints = [];
    private bool _isRunning;

    public void Start(CampaignRuntimePlan plan)
    {
        Stop();
        capturePlugin.OnZoneCaptured += OnZoneCaptured;
        _isRunning = true;
        try
        {
            foreach (CampaignSceneObjectPlan place in plan.SceneObjects)
            {
                if (place.ObjectType == CampaignSceneObjectType.TriggerArea)
                    AddArea(place);
                else if (place.ObjectType == CampaignSceneObjectType.ObjectivePoint)
                    AddObjectivePoint(place);
            }
        }
        catch
        {
            Stop();
            throw;
        }
    }

    public void Stop()
    {
        if (_isRunning)
            capturePlugin.OnZoneCaptured -= OnZoneCaptured;
        _isRunning = false;

        for (int i = _areas.Count - 1; i >= 0; i--)
        {
            SceneObject? area = _areas[i].Root?.Object;
            GameWorldRunner.World?.DestroyEntity(_areas[i]);
            SceneNodeManager.ObjectDestroy(area);
        }

        _areas.Clear();
        _rings.ForEach(SceneNodeManager.ObjectDestroy);
        _rings.Clear();
        foreach (long zone in _objectivePoints.Keys)
            CaptureZoneManager.Instance.RemoveCaptureZone(zone);
        _objectivePoints.Clear();
    }

    private void OnZoneCaptured(CaptureZoneInfo zone, TeamManager.Team team)
    {
        if (_objectivePoints.TryGetValue(zone.GetIndex(), out int place))
            reporter.ReportCaptureCompleted(place, team);
    }

    private void AddArea(CampaignSceneObjectPlan place)
    {
        SceneObject area = Scene.Create($"CampaignTrigger_{place.ObjectId}");
        GameEntity entity = GameWorldRunner.World!.CreateEntity(area.Transform);
        _areas.Add(entity);
        entity.Add<CampaignTriggerVolumeComponent, CampaignTriggerVolumeConfig>(
            new() { SceneObjectData = place.Data, SceneObjectIndex = place.Index, Reporter = reporter });
        entity.Activate();
    }

    private void AddObjectivePoint(CampaignSceneObjectPlan place)
    {
        Vector3 middle = SpawnHeight.AboveSurface(place.Data.position.ToVector3());
        float radius = MathF.Max(place.Data.radius, LeastCaptureRadius);
        long zone = CaptureZoneManager.Instance.AddCaptureZone(place.Data.displayName, middle, radius);
        _objectivePoints.Add(zone, place.Index);
        if (ZoneWalls.AddRing(middle, radius) is { } ring)
            _rings.Add(ring);
        capturePlugin.ArmZoneDetection(zone);
    }
}
