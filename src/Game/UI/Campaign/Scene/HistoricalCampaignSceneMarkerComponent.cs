using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

public struct CampaignSceneMarkerConfig
{
    public CampaignSceneObjectDefinition Definition;
}

/// <summary>Ties a marker on the map to the place of the campaign that it stands for.</summary>
public sealed class HistoricalCampaignSceneMarkerComponent : GameComponent<CampaignSceneMarkerConfig>
{
    /// <summary>In metres, or parts of a turn: what a click on a handle may leave over.</summary>
    private const float Tolerance = 1e-3f;

    /// <summary>What the marker looks like.</summary>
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

    /// <summary>Team and shape make another marker.</summary>
    public bool NeedsRebuild() => Definition.data.ownerTeam != _builtData.ownerTeam || Definition.data.areaShape != _builtData.areaShape;

    /// <summary>Shows what the campaign says.</summary>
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

    /// <summary>Tells the campaign what the player has done to the marker. The rest stays as it is: angles would come back as others that mean the same.</summary>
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
