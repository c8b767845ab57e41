namespace Vantrel.Core;

/// <summary>Describes the textures of a skin, which are in the same folder as this description.</summary>
public sealed class SkinSchema
{
    public const string FileName = "skin_schema.json";

    /// <summary>File that games put beside a skin from the skin centre.</summary>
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
    /// <summary>Index of the material.</summary>
    public int index;
    public string textureName = "";
}
