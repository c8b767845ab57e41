using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>The installed configuration records.</summary>
[LuaApi]
public static class ConfigAPI
{
    /// <summary>Loads records that were installed since the game started.</summary>
    public static void ReloadConfig() => ConfigManager.Instance.Reload(false);

    /// <summary>The record with this guid, if there is one.</summary>
    public static SerializedGameConfig? GetConfig(string guid) => ConfigManager.Instance.GetConfig<SerializedGameConfig>(guid);

    /// <summary>All records of a kind that are switched on.</summary>
    public static SerializedGameConfig[] GetConfigList(EConfigType type) => [.. ConfigManager.Instance.GetConfigList<SerializedGameConfig>(type)];

    /// <summary>The capture zones of maps.</summary>
    public static CaptureZoneModeConfig[] GetCaptureZoneConfigs() =>
        [.. ConfigManager.Instance.GetConfigList<CaptureZoneModeConfig>(EConfigType.CaptureZone)];

    /// <summary>The war zones of maps.</summary>
    public static WarZoneModeConfig[] GetWarZoneConfigs() => [.. ConfigManager.Instance.GetConfigList<WarZoneModeConfig>(EConfigType.WarZone)];

    /// <summary>Missions against waves of enemies.</summary>
    public static WaveMissionConfig[] GetWaveMissionConfigs() => [.. ConfigManager.Instance.GetConfigList<WaveMissionConfig>(EConfigType.WaveMission)];
}
