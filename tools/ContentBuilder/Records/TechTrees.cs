/*
 * Groups the vehicles by nation and lays out one tree for each, with nations in ordinal order.
 * Node places a vehicle by its rank and its row within that rank, while Links joins it to one
 * vehicle of a lower rank. Both take the port name from PortOf, which is what makes a link meet
 * its node.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Builds the tech tree of each nation: tiers from left to right, vehicles behind those of lower tiers.</summary>
public static class TechTrees
{
    /// <summary>
    /// A vehicle of rank 2 in the first row lands at (600, 300) and costs 2400 experience.
    /// </summary>
    private const int CellSize = 300, ExperiencePerTier = 1200;

    public static BuiltInTechTreeConfig Table(IReadOnlyList<ICatalogued> vehicles, IReadOnlyList<Flag> flags) => new()
    {
        techTreeList = [.. vehicles.GroupBy(vehicle => vehicle.Nation).OrderBy(nation => nation.Key, StringComparer.Ordinal).Select(nation => new TechTreeData
        {
            Name = $"tree-{nation.Key}",
            guid = $"tree-{nation.Key}",
            nationName = TextKey.Of($"NATION_{nation.Key}"),
            nationThumbnail = flags.FirstOrDefault(flag => flag.flagName == nation.Key.ToLowerInvariant())?.icon,
            techTreeNodes = [.. nation.GroupBy(vehicle => vehicle.Rank).SelectMany(tier => tier.OrderBy(vehicle => vehicle.Year).Select(Node))],
            nodeLinks = [.. Links([.. nation.OrderBy(vehicle => vehicle.Rank).ThenBy(vehicle => vehicle.Year)])]
        })]
    };

    /// <summary>
    /// The row restarts at 0 in each rank and follows the year.
    /// </summary>
    private static TechTreeNodeData Node(ICatalogued vehicle, int row) => new()
    {
        nodeGUID = vehicle.Id,
        vehicleIndexType = EVehicleIndexType.Guid,
        vehicleGuid = vehicle.Id,
        vehicleName = vehicle.Name["EN"],
        researchEXP = vehicle.Rank * ExperiencePerTier,
        postion = new Vector2(vehicle.Rank, row + 1) * CellSize,
        outputPortGuids = [PortOf(vehicle)]
    };

    private static IEnumerable<TechTreeNodeLinkData> Links(ICatalogued[] nation)
    {
        foreach (ICatalogued vehicle in nation)
        {
            // Of several predecessors with the same rank, one of the same class is preferred.
            ICatalogued? before = nation.Where(other => other.Rank < vehicle.Rank)
                .OrderByDescending(other => other.Rank).ThenByDescending(other => other.Class == vehicle.Class).FirstOrDefault();
            // The nearest lower rank wins, so rank 3 links straight to rank 1 if rank 2 is empty.
            // Remaining ties go to the earliest year, since the sort is stable. The lowest rank
            // gets no link.
            if (before is not null)
                yield return new TechTreeNodeLinkData { baseNodeGUID = before.Id, basePortName = PortOf(before), targetNodeGUID = vehicle.Id };
        }
    }

    private static string PortOf(ICatalogued vehicle) => $"{vehicle.Id}-next";
}
