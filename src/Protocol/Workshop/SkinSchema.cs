namespace Vantrel.Core;

/// <summary>Describes the textures in a folder: "skin_schema.json".</summary>
public sealed class SkinSchema
{
    public int schemaVersion = 1;
    public string skinGuid = "";
    public string skinName = "";
    public string vehicleName = "";
    public string vehicleGuid = "";
    public long exportedTime;
    public string exportedGameVersion = "";
    public SkinTextureEntry[] textures = [];
}

public sealed class SkinTextureEntry
{
    /// <summary>The material.</summary>
    public int index;
    public string textureName = "";
}
