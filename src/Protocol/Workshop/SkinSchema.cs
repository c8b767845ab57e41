namespace Vantrel.Core;

/// <summary>Describes the textures in the folder where it lies.</summary>
public sealed class SkinSchema
{
    public const string FileName = "skin_schema.json";

    /// <summary>Games put it beside a skin that they have from the skin centre.</summary>
    public const string InstalledFileName = "skin_center.json";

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
