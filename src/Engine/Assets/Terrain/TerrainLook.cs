namespace Vantrel.Engine;

/// <summary>
/// Textures of a map's ground, blended by a splat map. The whole-map textures reach from the ground's first corner to its last, U along X
/// and V along Z. Of these, only the colours are compressed. The normals must not be, because craters
/// rewrite them.
/// </summary>
[StoredName("TerrainLook")]
public sealed class TerrainLook : RecordAsset
{
    /// <summary>The ground as seen from the air, fields, roads and all. It colours the ground at any distance.</summary>
    public Texture? Colors;

    /// <summary>Normal map: X and Z of the ground's normal, where 0.5 is upright. One texel for each cell of the heights.</summary>
    public Texture? Normals;

    /// <summary>Splat map, the weight of each layer: the first in red, the next in green, blue and alpha.</summary>
    public Texture? Cover;

    /// <summary>
    /// Detail textures for near ground, a slice for each layer. Colours are relative: linear 0.5 leaves <see cref="Colors"/> as it is.
    /// Alpha is the layer's own relief; where two layers meet, the higher one shows.
    /// </summary>
    public Texture? Details;

    /// <summary>Normal maps of the details, encoded like <see cref="Normals"/>.</summary>
    public Texture? DetailNormals;

    /// <summary>
    /// Repeating variation, in size between the colours and the details: slopes in red and green, brightness in blue, dryness in alpha. A
    /// value of 0.5 changes nothing.
    /// </summary>
    public Texture? Mottling;

    public List<TerrainLayer> Layers = [];
}

/// <summary>One kind of ground: grass, soil, crops, rock.</summary>
public sealed class TerrainLayer
{
    public string Name = "";

    /// <summary>Metres after which the detail repeats.</summary>
    public float TileSize = 4;
    public float Roughness = 0.9f;

    /// <summary>Height of the grass on this kind of ground; 0 for bare ground.</summary>
    public float GrassHeight;
}
