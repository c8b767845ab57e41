namespace Vantrel.Core;

/// <summary>Vehicles in the order in which they are researched, mostly those of a nation.</summary>
[StoredName("TechTreeData")]
public class TechTreeData : RecordAsset
{
    public LocalizedName nationName = new();
    public Texture? nationThumbnail;
    public string guid = "";
    public List<TechTreeNodeData> techTreeNodes = [];
    public List<TechTreeNodeLinkData> nodeLinks = [];

    public virtual List<TechTreeNodeData> GetTechtreeNodes() => techTreeNodes;
}

/// <summary>Whether a node names its vehicle by name or by load GUID.</summary>
public enum EVehicleIndexType { Name = 0, Guid = 1 }

/// <summary>A vehicle in a tree.</summary>
public sealed class TechTreeNodeData
{
    public string nodeGUID = "";
    public EVehicleIndexType vehicleIndexType;
    public string vehicleGuid = "";
    public string vehicleName = "";
    public int researchEXP;

    /// <summary>Its place in the picture.</summary>
    public Vector2 postion;
    public string[] outputPortGuids = [];
}

/// <summary>A line from one vehicle to the next.</summary>
public sealed class TechTreeNodeLinkData
{
    public string baseNodeGUID = "";
    public string basePortName = "";
    public string targetNodeGUID = "";
}
