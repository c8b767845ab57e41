namespace Vantrel.Core.Data;

/// <summary>Summary of a design for lists, which need not read the design itself.</summary>
public abstract class AbstractDIYVehicleInfoMeta
{
    public string definedName = "";
    public string guid = "";
    public int rank;
    public NationType isoNationType;
    public bool isSupportModule;

    /// <summary>GUIDs of the parts, without duplicates.</summary>
    public List<string> itemGuids = [];
    public List<ItemExtraInfo> extraInfos = [];
    public string description = "";
    public ESpawnPointType preferSpawnPointType;
    public bool isArtillery;
}

/// <summary>Summary of a design in a package.</summary>
public sealed class BinaryDIYVehicleInfoMeta : AbstractDIYVehicleInfoMeta
{
    public uint binaryHash;
    public string binaryFileName = "";
    public string thumbnailFileName = "";
}

/// <summary>Summary of a design in the player's folder.</summary>
public sealed class YamlDIYVehicleInfoMeta : AbstractDIYVehicleInfoMeta
{
    /// <summary>Version of the summaries. Older ones lack data and are created anew.</summary>
    public const int Version = 2;

    public uint yamlHash;
    public int version;

    /// <summary>The highest rank of its parts, and whether one is a howitzer's turret. Updated packages may change both.</summary>
    public int partsRank;
    public bool isOfArtillery;
}
