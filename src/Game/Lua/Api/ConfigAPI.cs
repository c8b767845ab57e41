using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>What packages configure.</summary>
public static class ConfigAPI
{
    public static CaptureZoneModeConfig[] GetCaptureZoneConfigs() =>
        [.. ConfigManager.Instance.GetConfigList<CaptureZoneModeConfig>(EConfigType.CaptureZone)];

    public static WarZoneModeConfig[] GetWarZoneConfigs() => [.. ConfigManager.Instance.GetConfigList<WarZoneModeConfig>(EConfigType.WarZone)];

    /// <summary>Those whose map is there, as forms list them: the most demanding first, then through the year, so that a newcomer begins in spring.</summary>
    internal static T[] WithMaps<T>(T[] configs, Func<T, string> mapGuidOf) =>
    [
        .. from config in configs
           let map = MapAPI.GetMapDataByGuid(mapGuidOf(config))
           where map is not null
           orderby map.isForPractice, map.mapQuality descending, map.GetMapSeason()
           select config
    ];
}
