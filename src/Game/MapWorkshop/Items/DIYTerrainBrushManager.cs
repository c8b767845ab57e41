namespace Vantrel.Core;

/// <summary>Applies brushes to a terrain.</summary>
public static class DIYTerrainBrushManager
{
    public enum eBrushType { Raiser = 0, Lower = 1, Flatten = 2, Smooth = 3 }

    /// <summary>Applies a brush once. The last row and column of a terrain stay unchanged.</summary>
    /// <param name="terrain">The terrain. Its mesh changes only when <see cref="DIYMapTerrainItemComponent.UpdateMesh"/> is called.</param>
    /// <param name="x">First column of the brush on the grid. May lie outside.</param>
    /// <param name="z">First row of the brush.</param>
    /// <param name="brush">From <see cref="BrushUtil.GenerateBrush"/>.</param>
    /// <param name="type">Type of the brush.</param>
    /// <param name="strength">Factor for the brush's own strength.</param>
    /// <param name="level">The height to which <see cref="eBrushType.Flatten"/> levels the ground.</param>
    public static void Modify(DIYMapTerrainItemComponent terrain, int x, int z, float[,] brush, eBrushType type, float strength, float level)
    {
        int size = brush.GetLength(0), left = Math.Max(x, 0), near = Math.Max(z, 0);
        int width = Math.Min(x + size, terrain.terrainJson.serializedSizeX) - left, depth = Math.Min(z + size, terrain.terrainJson.serializedSizeZ) - near;
        if (width < 1 || depth < 1)
            return;

        float[,] heights = terrain.GetHeights(left, near, width, depth), means = type == eBrushType.Smooth ? ComputeLocalMeans(heights) : heights;
        for (int i = 0; i < width; i++)
        {
            for (int j = 0; j < depth; j++)
            {
                float height = heights[i, j], most = brush[near + j - z, left + i - x] * strength;
                heights[i, j] = type switch
                {
                    eBrushType.Raiser => height + most,
                    eBrushType.Lower => height - most,
                    eBrushType.Flatten => Approach(height, level, most),
                    _ => Approach(height, means[i, j], most)
                };
            }
        }

        terrain.SetHeights(left, near, heights);
    }

    private static float Approach(float height, float goal, float maxStep) => height + Math.Clamp(goal - height, -maxStep, maxStep);

    /// <summary>Mean of each height and its neighbours.</summary>
    private static float[,] ComputeLocalMeans(float[,] heights)
    {
        (int width, int depth) = (heights.GetLength(0), heights.GetLength(1));
        float[,] means = new float[width, depth];
        for (int i = 0; i < width; i++)
        {
            for (int j = 0; j < depth; j++)
            {
                (float sum, int count) = (heights[i, j], 1);
                foreach ((int x, int z) in (ReadOnlySpan<(int, int)>)[(i - 1, j), (i + 1, j), (i, j - 1), (i, j + 1)])
                {
                    if (x >= 0 && x < width && z >= 0 && z < depth)
                        (sum, count) = (sum + heights[x, z], count + 1);
                }

                means[i, j] = sum / count;
            }
        }

        return means;
    }
}
