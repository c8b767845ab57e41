namespace Vantrel.Core;

/// <summary>A tech tree: vehicles in the order of their research, mostly of one nation.</summary>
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

/// <summary>How a node refers to its vehicle.</summary>
public enum EVehicleIndexType { Name = 0, Guid = 1 }

/// <summary>A vehicle in a tree.</summary>
public sealed class TechTreeNodeData
{
    public string nodeGUID = "";
    public EVehicleIndexType vehicleIndexType;
    public string vehicleGuid = "";
    public string vehicleName = "";
    public int researchEXP;

    /// <summary>Position in the tree's view.</summary>
    public Vector2 postion;
    public string[] outputPortGuids = [];
}

/// <summary>A link from one vehicle to the next.</summary>
public sealed class TechTreeNodeLinkData
{
    public string baseNodeGUID = "";
    public string basePortName = "";
    public string targetNodeGUID = "";
}
