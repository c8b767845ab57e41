namespace Vantrel.Core;

/// <summary>The ground in one cell.</summary>
public sealed class WorldTerrainInfo
{
    public int i, j;

    /// <summary>Position of the cell's ground. Misspelt, since files contain this name.</summary>
    public Vector3 postion;
    public Vector3 normal;

    /// <summary>In degrees.</summary>
    public float slope;
}

/// <summary>Procedural placement of objects on the ground of the scene.</summary>
[StoredName("WorldAssetDistributionData")]
public sealed class WorldAssetDistributionData : RecordAsset
{
    private const int Ground = 1 << SceneLayers.TerrainLayer;
    private const float RayLift = 50, RayLength = 100_000;

    public List<WorldAsset> worldAssets = [];

    /// <summary>The corner of the area with the smallest X and Z.</summary>
    public Vector3 startPoint;
    public Vector3 worldSize = new(500, 15, 500);

    /// <summary>Length of a cell's side in metres.</summary>
    public int blockInterval = 5;

    // The cells that SampleGround has sampled, row by row.
    public int xCount, yCount;
    public List<WorldTerrainInfo> worldTerrainInfos = [];

    public WorldTerrainInfo GetWorldTerrainInfo(int x, int y) => worldTerrainInfos[x + y * xCount];

    /// <summary>Samples the ground in each cell by a ray from above. Cells without ground count as too steep for anything.</summary>
    public void SampleGround()
    {
        (xCount, yCount) = ((int)(worldSize.X / blockInterval), (int)(worldSize.Z / blockInterval));
        worldTerrainInfos = [.. Enumerable.Range(0, xCount * yCount).Select(cell =>
        {
            (int j, int i) = Math.DivRem(cell, xCount);
            Vector3 above = startPoint + new Vector3((i + 0.5f) * blockInterval, worldSize.Y, (j + 0.5f) * blockInterval);
            return Probe(above, out RayHit hit)
                ? new WorldTerrainInfo { i = i, j = j, postion = hit.Point, normal = hit.Normal, slope = SlopeOf(hit) }
                : new WorldTerrainInfo { i = i, j = j, postion = above, slope = 180 };
        })];
    }

    /// <returns>The parent of all placed objects.</returns>
    public SceneObject PlaceAssets(Rand? random = null)
    {
        random ??= Rand.Game;
        WorldTerrainInfo[] cells = [.. worldTerrainInfos.OrderBy(_ => random.Value())];
        SceneObject holder = Scene.Create("Procedural Holder");
        foreach (WorldAsset asset in worldAssets.Where(static asset => asset.isRuleActive))
        {
            WorldAssetCondition condition = asset.worldAssetCondition;
            var places = new List<Vector3>();
            foreach (WorldTerrainInfo cell in cells.TakeWhile(_ => places.Count < asset.maxCount))
            {
                float x = (float)cell.i / xCount, y = (float)cell.j / yCount;
                if (!condition.isSatisfyCondition(x, y, cell.slope, cell.postion.Y) || !Probe(cell.postion + asset.randomPositionRange * random.Value(), out RayHit hit))
                    continue;

                Vector3 position = hit.Point;
                if (!condition.isSatisfyCondition(x, y, SlopeOf(hit), position.Y) || places.Exists(other => Vector3.Distance(other, position) < condition.minDistance))
                    continue;

                places.Add(position);
                Put(asset, hit, holder.Transform, random);
            }
        }

        return holder;
    }

    private static bool Probe(Vector3 position, out RayHit hit) => Physics.Raycast(position + Vector3.UnitY * RayLift, -Vector3.UnitY, out hit, RayLength, Ground);

    private static float SlopeOf(in RayHit hit) => Turn.Between(hit.Normal, Vector3.UnitY);

    private static void Put(WorldAsset asset, in RayHit ground, Transform holder, Rand random)
    {
        if (asset.prefabs.Count == 0)
            return;

        Vector3 angles = Vector3.Zero;
        if (asset.isRandomRotate)
            angles[(int)asset.rotateAxis] = random.Range(0f, 360f);
        Quaternion tilt = asset.isOnTerrainNormal ? Turn.FromTo(Vector3.UnitY, ground.Normal) : Quaternion.Identity;
        SceneObject prefab = random.Pick(asset.prefabs), placed = Scene.Instantiate(prefab, ground.Point, tilt * Turn.Euler(angles), holder);
        placed.Name = prefab.Name;
        placed.Transform.LocalScale *= asset.scale + random.Range(-asset.scaleRange, asset.scaleRange);
    }
}
