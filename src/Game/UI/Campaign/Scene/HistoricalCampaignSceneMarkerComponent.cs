using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

public struct CampaignSceneMarkerConfig
{
    public CampaignSceneObjectDefinition Definition;
}

/// <summary>Ties a marker on the map to the place of the campaign that it stands for.</summary>
public sealed class HistoricalCampaignSceneMarkerComponent : GameComponent<CampaignSceneMarkerConfig>
{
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

    /// <summary>Tells the campaign where the player has moved the marker.</summary>
    public void WriteTransform()
    {
        Definition.data.position = new SerializeVector3(transform!.Position);
        if (Definition.objectType != CampaignSceneObjectType.ObjectivePoint)
            Definition.data.eulerAngles = new SerializeVector3(Turn.Angles(transform.Rotation));
        if (Definition.objectType == CampaignSceneObjectType.TriggerArea)
            Definition.data.scale = new SerializeVector3(transform.LocalScale);
    }
}
