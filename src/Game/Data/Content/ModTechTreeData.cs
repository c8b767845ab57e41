namespace Vantrel.Core;

/// <summary>The tree of all vehicles that came from packages: a column for each tier, without lines between them.</summary>
[StoredName("ModTechTreeData")]
public sealed class ModTechTreeData : TechTreeData
{
    private const float CellSize = 300;

    /// <summary>It shows what players have built, not what packages bring.</summary>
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
