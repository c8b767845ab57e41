namespace Vantrel.Core;

/// <summary>A house, a rock, a tree.</summary>
public sealed class DIYMapPropItemComponent : DIYMapItemComponent<DIYMapPropItemComponentJson>
{
    private const float SnapReach = 100;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(SnapTerrain), "DIY_SnapToTerrain", SnapTerrain)];

    public bool isSnapTerrain() => Json.isSnapTerrain;

    /// <summary>Puts it onto the ground below, and upright on a slope if the player wants that.</summary>
    public void SnapTerrain()
    {
        if (!Physics.Raycast(Transform.Position, -Vector3.UnitY, out RayHit ground, SnapReach, 1 << SceneLayers.TerrainLayer))
            return;

        Transform.Position = ground.Point;
        if (Json.isSnapNormal)
            Transform.Rotation = Turn.FromTo(Vector3.Transform(Vector3.UnitY, Transform.Rotation), ground.Normal) * Transform.Rotation;
    }
}

/// <summary>A model that the workshop shows by an icon.</summary>
public sealed class DIYMapIconPropItemComponent : DIYMapItemComponent<DIYMapIconPropItemComponentJson>
{
    protected override void OnPlaced() => AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
}
