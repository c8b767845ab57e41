namespace Vantrel.Core;

/// <param name="MapUserDefined">Null if there is no map, or if it cannot be built here.</param>
/// <param name="MismatchContents">Contents that are not installed, if the map cannot be built without them.</param>
/// <param name="ErrorReason">Why there is no map, in the player's language; it may be empty.</param>
public readonly record struct ImportMapUserDefineCallback(DIYMapUserDefined? MapUserDefined, List<BridgeSharedContent>? MismatchContents, string? ErrorReason);

/// <summary>Source of shared maps. A list is null if it cannot be loaded.</summary>
public interface IMapShareSource
{
    public Task<List<MapShareBrowseItem>?> GetNewestMapDefines();
    public Task<List<MapShareBrowseItem>?> SearchMapDefinesByName(string definedName);

    /// <param name="shareId">The share code of the map.</param>
    /// <param name="isCheckItems">Whether to refuse the map if an item on it is not installed.</param>
    public Task<ImportMapUserDefineCallback> ImportMapShareCode(string shareId, bool isCheckItems);
}
