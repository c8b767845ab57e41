using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>What packages configure.</summary>
public static class ConfigAPI
{
    public static CaptureZoneModeConfig[] GetCaptureZoneConfigs() =>
        [.. ConfigManager.Instance.GetConfigList<CaptureZoneModeConfig>(EConfigType.CaptureZone)];
}
