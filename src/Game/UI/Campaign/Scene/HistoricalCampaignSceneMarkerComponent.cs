using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

public struct CampaignSceneMarkerConfig
{
    public CampaignSceneObjectDefinition Definition;
}

/// <summary>Connects a marker on the map to its scene object in the campaign.</summary>
public sealed class HistoricalCampaignSceneMarkerComponent : GameComponent<CampaignSceneMarkerConfig>
{
    /// <summary>In metres, or in components of a quaternion. Smaller differences are rounding errors of the gizmo after a click.</summary>
    private const float Tolerance = 1e-3f;

    /// <summary>State of the scene object when the marker was built, with the radius that the marker shows.</summary>
    private CampaignSceneObjectData _builtData;

    public CampaignSceneObjectDefinition Definition => Config.Definition;

    public override void OnActivate()
    {
        _builtData = Definition.data;
        ReadTransform();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _builtData = default;
    }

    /// <summary>Whether the team or shape has changed, which requires a new marker.</summary>
    public bool NeedsRebuild() => Definition.data.ownerTeam != _builtData.ownerTeam || Definition.data.areaShape != _builtData.areaShape;

    /// <summary>Moves the marker to the scene object's transform.</summary>
    public void ReadTransform()
    {
        CampaignSceneObjectData data = Definition.data;
        transform!.SetPose(data.position.ToVector3(), Turn.Euler(data.eulerAngles.ToVector3()));
        if (Definition.objectType == CampaignSceneObjectType.TriggerArea)
            transform.LocalScale = data.scale.ToVector3();
        if (Definition.objectType == CampaignSceneObjectType.ObjectivePoint && data.radius != _builtData.radius)
        {
            _builtData.radius = data.radius;
            HistoricalCampaignSceneGizmoFactory.UpdateStationRadius(sceneObject!, data.radius);
        }
    }

    /// <summary>
    /// Writes the marker's transform to the scene object, except for unchanged values: the angles that are calculated from the rotation
    /// may be equivalent to the stored ones, but different.
    /// </summary>
    public void WriteTransform()
    {
        ref CampaignSceneObjectData data = ref Definition.data;
        if (HasChanged(transform!.Position - data.position.ToVector3()))
            data.position = new SerializeVector3(transform.Position);
        if (Definition.objectType != CampaignSceneObjectType.ObjectivePoint && (transform.Rotation - Turn.Euler(data.eulerAngles.ToVector3())).LengthSquared() > Tolerance * Tolerance)
            data.eulerAngles = new SerializeVector3(Turn.Angles(transform.Rotation));
        if (Definition.objectType == CampaignSceneObjectType.TriggerArea && HasChanged(transform.LocalScale - data.scale.ToVector3()))
            data.scale = CampaignDocumentUtility.ClampAreaSize(Vector3.Abs(transform.LocalScale));

        static bool HasChanged(Vector3 delta) => delta.LengthSquared() > Tolerance * Tolerance;
    }
}
