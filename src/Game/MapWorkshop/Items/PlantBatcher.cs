namespace Vantrel.Core;

/// <summary>A plant of a map item. In the workshop its own renderer shows it, with the finest LOD.</summary>
public sealed class MapPlant : SceneComponent
{
    public string kind = "";

    /// <summary>Coarser LODs. The last one is a billboard impostor.</summary>
    public Mesh[] coarser = [];
    public Material? card;

    /// <summary>False for plants that lean, or whose width and height are scaled differently: batches do not support these.</summary>
    internal bool CanBatch
    {
        get
        {
            const float tolerance = 0.001f;
            Matrix4x4 matrix = Transform.Matrix;
            Vector3 up = new(matrix.M21, matrix.M22, matrix.M23), across = new(matrix.M11, matrix.M12, matrix.M13);
            return up.Y > 0 && up.Y * (1 + tolerance) > up.Length() && MathF.Abs(across.Length() - up.Length()) < up.Length() * tolerance;
        }
    }
}

/// <summary>Batches the plants of a player-built map, as built-in maps do: there may be thousands.</summary>
public static class PlantBatcher
{
    /// <summary>
    /// Name of the prefab for the batches: an inactive object with a <see cref="PlantRenderer"/> and <see cref="FallingTrees"/>.
    /// </summary>
    public const string Template = "mapwoods.prefab";

    internal static async Task GatherAsync(IEnumerable<DIYMapPropItemComponent> items)
    {
        var plants = new List<(MapPlant Plant, bool HasLevels)>();
        foreach (DIYMapPropItemComponent item in items)
            plants.AddRange(item.Object.Collect<MapPlant>().Where(static plant => plant.CanBatch).Select(plant => (plant, item.GetJson().enableLOD)));

        if (plants.Count == 0 || await SimpleResourceManager.Instance.InstantiateSceneScopedAsync(Template) is not { } woods)
            return;

        plants.RemoveAll(static plant => !plant.Plant.Exists());
        woods.Get<PlantRenderer>()!.Cover = new PlantCover { Kinds = [.. plants.GroupBy(static plant => (plant.Plant.kind, plant.HasLevels), static plant => plant.Plant).Select(static kind => KindOf([.. kind], kind.Key.HasLevels))] };
        woods.Active = true;
        plants.ForEach(static plant => plant.Plant.Object.Destroy());
    }

    private static PlantKind KindOf(MapPlant[] plants, bool hasLevels)
    {
        MeshRenderer finest = plants[0].Object.Get<MeshRenderer>()!;
        return new PlantKind
        {
            Name = plants[0].kind,
            Levels = [finest.Mesh!, .. hasLevels ? plants[0].coarser : []],
            Material = finest.Material,
            CardMaterial = hasLevels ? plants[0].card : null,
            Places = [.. plants.SelectMany(static plant => new[] { plant.Transform.Position.X, plant.Transform.Position.Y, plant.Transform.Position.Z, plant.Transform.Matrix.M22 })],
            Turns = [.. plants.Select(static plant => Turn.Angles(plant.Transform.Rotation).Y)]
        };
    }
}
