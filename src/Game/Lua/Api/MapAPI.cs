namespace Vantrel.Core;

public static class MapAPI
{
    public static MapData? GetMapDataByGuid(string guid) => MapDataManager.Instance.GetMapDataByGuid(guid);
}
