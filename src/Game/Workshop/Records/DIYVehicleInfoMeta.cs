namespace Vantrel.Core.Data;

/// <summary>What lists show of a design, so that they need not read it.</summary>
public abstract class AbstractDIYVehicleInfoMeta
{
    public string definedName = "";
    public string guid = "";
    public int rank;
    public NationType isoNationType;
    public bool isSupportModule;

    /// <summary>Each kind of part once.</summary>
    public List<string> itemGuids = [];
    public List<ItemExtraInfo> extraInfos = [];
    public string description = "";
    public ESpawnPointType preferSpawnPointType;
    public bool isArtillery;
}

/// <summary>For a design in a package.</summary>
public sealed class BinaryDIYVehicleInfoMeta : AbstractDIYVehicleInfoMeta
{
    public uint binaryHash;
    public string binaryFileName = "";
    public string thumbnailFileName = "";
}

/// <summary>For a design that the player has saved.</summary>
public sealed class YamlDIYVehicleInfoMeta : AbstractDIYVehicleInfoMeta
{
    /// <summary>Summaries of an older one lack something, and are made anew.</summary>
    public const int Version = 2;

    public uint yamlHash;
    public int version;

    /// <summary>The highest of its parts, and whether one of them is the turret of a howitzer. Their packages may change that.</summary>
    public int partsRank;
    public bool isOfArtillery;
}
