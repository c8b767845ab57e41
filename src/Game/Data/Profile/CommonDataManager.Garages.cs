namespace Vantrel.Core;

// The garages that the player has set up.
public sealed partial class CommonDataManager
{
    /// <summary>Garages of maps that were uninstalled are forgotten, but only when it is sure that they are gone.</summary>
    public List<CommonData.GarageMapInfo> GetGarageMapInfoList()
    {
        List<CommonData.GarageMapInfo> garages = _file.Record.garageMapInfoList_v2;
        if (MapDataManager.Instance.KnowsAllMaps)
            garages.RemoveAll(garage => MapDataManager.Instance.GetMapDataByGuid(garage.mapGuid) is null);
        return garages;
    }
}
