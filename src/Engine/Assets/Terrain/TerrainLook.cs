namespace Vantrel.Engine;

/// <summary>
/// What covers the ground of a map. The whole-map textures reach from the ground's first corner to its last, U along X and V
/// along Z. They are not packed, apart from the colours, so that a crater can rewrite its part of them.
/// </summary>
[StoredName("TerrainLook")]
public sealed class TerrainLook : RecordAsset
{
    /// <summary>The ground as seen from the air, fields, roads and all. This is its colour at any distance.</summary>
    public Texture? Colors;

    /// <summary>The ground's direction: X and Z of its normal, where 0.5 is upright. One texel for each cell of the heights.</summary>
    public Texture? Normals;

    /// <summary>How much of each layer lies at a place: the first in red, the next in green, blue and alpha.</summary>
    public Texture? Cover;

    /// <summary>
    /// What is added nearby, a slice for each layer. Colours are relative: linear 0.5 leaves <see cref="Colors"/> as it is.
    /// Alpha is the layer's own relief; where two layers meet, the higher one shows.
    /// </summary>
    public Texture? Details;

    /// <summary>Small slopes of each layer, in the same way as <see cref="Normals"/>.</summary>
    public Texture? DetailNormals;

    /// <summary>
    /// What lies between the colours and the details in size, and repeats: slopes in red and green, brightness in blue, dryness
    /// in alpha. A half changes nothing.
    /// </summary>
    public Texture? Mottling;

    public List<TerrainLayer> Layers = [];
}

/// <summary>One kind of ground: grass, soil, crops, rock.</summary>
public sealed class TerrainLayer
{
    public string Name = "";

    /// <summary>After so many metres the detail repeats.</summary>
    public float TileSize = 4;
    public float Roughness = 0.9f;

    /// <summary>Of the blades that stand on it; 0 for bare ground.</summary>
    public float GrassHeight;
}
