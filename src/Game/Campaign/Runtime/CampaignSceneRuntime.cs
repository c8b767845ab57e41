/*
 * Builds the trigger volumes and capture zones of a plan, and passes their events on with the
 * scene object's index in that plan. Start creates an entity for each trigger area and a capture
 * zone for each objective point, and skips other object types. Captures arrive through the
 * plugin's event, while a trigger volume gets the reporter itself. Stop takes everything down
 * again, and Start calls it first, so a restart does not add to the previous campaign's objects.
 */
namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Creates and removes the trigger areas and objective points of a campaign.</summary>
public sealed class CampaignSceneRuntime(CaptureZonePlugin capturePlugin, ICampaignWorldReporter reporter)
{
    private const float MinCaptureRadius = 1;

    private readonly List<GameEntity> _areas = [];
    private readonly List<SceneObject> _rings = [];

    /// <summary>Index of each objective point in the campaign's plan, by the ID of its capture zone.</summary>
    private readonly Dictionary<long, int> _objectivePoints = [];
    private bool _isRunning;

    public void Start(CampaignRuntimePlan plan)
    {
        Stop();
        capturePlugin.OnZoneCaptured += OnZoneCaptured;
        _isRunning = true;
        try
        {
            foreach (CampaignSceneObjectPlan sceneObject in plan.SceneObjects)
            {
                if (sceneObject.ObjectType == CampaignSceneObjectType.TriggerArea)
                    AddArea(sceneObject);
                else if (sceneObject.ObjectType == CampaignSceneObjectType.ObjectivePoint)
                    AddObjectivePoint(sceneObject);
            }
        }
        catch
        {
            // If creation fails halfway, remove what was already recorded; the caller still gets
            // the exception.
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
            // Read the scene object first, since it is reached through the entity that the next
            // line destroys.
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
        // Captures of zones that this campaign did not add are ignored.
        if (_objectivePoints.TryGetValue(zone.GetIndex(), out int index))
            reporter.ReportCaptureCompleted(index, team);
    }

    private void AddArea(CampaignSceneObjectPlan sceneObject)
    {
        SceneObject area = Scene.Create($"CampaignTrigger_{sceneObject.ObjectId}");
        GameEntity entity = GameWorldRunner.World!.CreateEntity(area.Transform);
        // Recorded before its setup, so that Stop also finds an area whose component throws.
        _areas.Add(entity);
        entity.Add<CampaignTriggerVolumeComponent, CampaignTriggerVolumeConfig>(
            new() { SceneObjectData = sceneObject.Data, SceneObjectIndex = sceneObject.Index, Reporter = reporter });
        entity.Activate();
    }

    private void AddObjectivePoint(CampaignSceneObjectPlan sceneObject)
    {
        Vector3 middle = SpawnPosition.SnapToSurface(sceneObject.Data.position.ToVector3());
        // A radius of 0.4 or -3 becomes 1, while 25 stays 25. Zone and ring share the result.
        float radius = MathF.Max(sceneObject.Data.radius, MinCaptureRadius);
        long zone = CaptureZoneManager.Instance.AddCaptureZone(sceneObject.Data.displayName, middle, radius);
        _objectivePoints.Add(zone, sceneObject.Index);
        if (ZoneBoundaryRenderer.AddRing(middle, radius) is { } ring)
            _rings.Add(ring);
        // Armed last, when the zone's index can already be looked up for a capture.
        capturePlugin.ArmZoneDetection(zone);
    }
}
