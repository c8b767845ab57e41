using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>What packages configure.</summary>
[LuaApi]
public static class ConfigAPI
{
    /// <summary>Looks for records that have come since the game began.</summary>
    public static void ReloadConfig() => ConfigManager.Instance.Reload(false);

    /// <summary>The record with this guid, if there is one.</summary>
    public static SerializedGameConfig? GetConfig(string guid) => ConfigManager.Instance.GetConfig<SerializedGameConfig>(guid);

    /// <summary>All records of a kind that are switched on.</summary>
    public static SerializedGameConfig[] GetConfigList(EConfigType type) => [.. ConfigManager.Instance.GetConfigList<SerializedGameConfig>(type)];

    /// <summary>How maps are fought over for their zones.</summary>
    public static CaptureZoneModeConfig[] GetCaptureZoneConfigs() =>
        [.. ConfigManager.Instance.GetConfigList<CaptureZoneModeConfig>(EConfigType.CaptureZone)];

    /// <summary>Where war zones are fought.</summary>
    public static WarZoneModeConfig[] GetWarZoneConfigs() => [.. ConfigManager.Instance.GetConfigList<WarZoneModeConfig>(EConfigType.WarZone)];

    /// <summary>Missions against waves of enemies.</summary>
    public static WaveMissionConfig[] GetWaveMissionConfigs() => [.. ConfigManager.Instance.GetConfigList<WaveMissionConfig>(EConfigType.WaveMission)];
}
