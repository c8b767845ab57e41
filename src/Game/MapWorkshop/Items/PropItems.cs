namespace Vantrel.Core;

/// <summary>An item with a model: a building, a rock, a tree.</summary>
public sealed class DIYMapPropItemComponent : DIYMapItemComponent<DIYMapPropItemComponentJson>
{
    /// <summary>
    /// In metres: how far above and below an item the ground is searched. It may be above, since the terrain may have been raised.
    /// </summary>
    private const float SnapReach = 100;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(SnapTerrain), "DIY_SnapToTerrain", SnapTerrain)];

    public bool isSnapTerrain() => Json.isSnapTerrain;

    /// <summary>Moves the plants of a grove or hedge onto the ground at the new position.</summary>
    public override void OnMoved() => SnapPlantsToGround();

    /// <summary>Moves the item onto the ground, and aligns it with the slope if the player has chosen that.</summary>
    public void SnapTerrain()
    {
        if (!Physics.Raycast(Transform.Position + Vector3.UnitY * SnapReach, -Vector3.UnitY, out RayHit ground, 2 * SnapReach, 1 << SceneLayers.TerrainLayer))
            return;

        Transform.Position = ground.Point;

        // Do not correct the rounding of stored angles, which have three decimals: the corrections would add up with each load.
        const float upright = 1e-4f;
        Vector3 up = Vector3.Transform(Vector3.UnitY, Transform.Rotation);
        if (Json.isSnapNormal && Vector3.Distance(up, ground.Normal) > upright)
            Transform.Rotation = Turn.FromTo(up, ground.Normal) * Transform.Rotation;
    }

    public override void OnSceneLoaded()
    {
        base.OnSceneLoaded();
        SnapPlantsToGround();
    }

    protected override void OnPlaced()
    {
        if (!runtimeMode)
            SnapPlantsToGround();
    }

    /// <summary>Moves each tree of a grove and each bush of a hedge onto the ground separately, since the ground may slope.</summary>
    private void SnapPlantsToGround()
    {
        const float reach = 12, depth = 0.1f;
        List<MapPlant> plants = Object.Collect<MapPlant>();
        foreach (MapPlant plant in plants.Count > 1 ? plants : [])
        {
            if (Physics.Raycast(plant.Transform.Position + Vector3.UnitY * reach, -Vector3.UnitY, out RayHit ground, 2 * reach, 1 << SceneLayers.TerrainLayer))
                plant.Transform.Position = ground.Point - Vector3.UnitY * depth;
        }
    }
}

/// <summary>A model that the workshop marks with an icon.</summary>
public sealed class DIYMapIconPropItemComponent : DIYMapItemComponent<DIYMapIconPropItemComponentJson>
{
    protected override void OnPlaced() => AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
}
