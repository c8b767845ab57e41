namespace Vantrel.Core;

/// <summary>A tech tree of vehicles from packages, or of players' designs: a column for each tier, without links.</summary>
[StoredName("ModTechTreeData")]
public sealed class ModTechTreeData : TechTreeData
{
    private const float CellSize = 300;

    /// <summary>Whether the tree shows designs of players instead of vehicles from packages.</summary>
    public bool isDIY;

    public override List<TechTreeNodeData> GetTechtreeNodes() =>
    [
        .. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true)
            .Where(info => info.isExtraFile && info is AbstractDIYVehicleInfo == isDIY)
            .GroupBy(info => info.GetRank())
            .SelectMany(tier => tier.Select((info, row) => new TechTreeNodeData
            {
                nodeGUID = Guid.NewGuid().ToString(),
                vehicleName = info.GetVehicleName(),
                postion = new Vector2(tier.Key, row + 1) * CellSize
            }))
    ];
}
