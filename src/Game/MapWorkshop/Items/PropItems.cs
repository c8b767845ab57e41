namespace Vantrel.Core;

/// <summary>A house, a rock, a tree.</summary>
public sealed class DIYMapPropItemComponent : DIYMapItemComponent<DIYMapPropItemComponentJson>
{
    /// <summary>Above it as well: the ground may have been raised since it was put there.</summary>
    private const float SnapReach = 100;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(SnapTerrain), "DIY_SnapToTerrain", SnapTerrain)];

    public bool isSnapTerrain() => Json.isSnapTerrain;

    /// <summary>Trees of a grove stand on what they were carried to.</summary>
    public override void OnMoved() => SnapPlantsToGround();

    /// <summary>Puts it onto the ground, and upright on a slope if the player wants that.</summary>
    public void SnapTerrain()
    {
        if (!Physics.Raycast(Transform.Position + Vector3.UnitY * SnapReach, -Vector3.UnitY, out RayHit ground, 2 * SnapReach, 1 << SceneLayers.TerrainLayer))
            return;

        Transform.Position = ground.Point;

        // Designs keep angles to a thousandth of a degree. To mend that at each load would turn it a little further every time.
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

    /// <summary>On a slope, each tree of a grove and each bush of a hedge stands on the ground for itself.</summary>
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

/// <summary>A model that the workshop shows by an icon.</summary>
public sealed class DIYMapIconPropItemComponent : DIYMapItemComponent<DIYMapIconPropItemComponentJson>
{
    protected override void OnPlaced() => AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
}
