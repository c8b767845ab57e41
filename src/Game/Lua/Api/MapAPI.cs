namespace Vantrel.Core;

/// <summary>The maps of packages, and those that the player has built.</summary>
[LuaApi]
public static class MapAPI
{
    /// <summary>The map with this GUID, if there is one.</summary>
    public static MapData? GetMapDataByGuid(string guid) => MapDataManager.Instance.GetMapDataByGuid(guid);
}
