using CustomAttributes;

namespace Vantrel.Core;

/// <summary>The tiles of a map's picture.</summary>
[StoredName("MiniMapData")]
[ObjectCreation(typeof(MiniMapData))]
public sealed class MiniMapData : RecordAsset
{
    public string filePrefix = "template";

    /// <summary>Pixels along the side of a tile.</summary>
    public int resolution = 512;
    public int baseHeight;
    public int maxHeight = 300;

    /// <summary>Metres along the side of a tile.</summary>
    public float batchSize = 512;

    public MiniMapBatch[] batchs = [];
    public Texture?[] miniMapTextures = [];

    public Texture? GetTexture(int index) => index >= 0 && index < miniMapTextures.Length ? miniMapTextures[index] : null;
}

public struct MiniMapBatch
{
    /// <summary>Position on the map of the tile's corner with the lowest X and Z.</summary>
    public Vector3 startPoint;
}
