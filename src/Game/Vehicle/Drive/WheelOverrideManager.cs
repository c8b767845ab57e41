namespace Vantrel.Core;

/// <summary>Remembers for each vehicle whether the player wants its own wheels or a set that is the same for all.</summary>
public static class WheelOverrideManager
{
    public const string Group = "WheelOverride";

    public enum WheelOverrideType { NoneOverride = 0, OfficialOverride = 1 }

    public static WheelOverrideType GetOverrideInfo(string vehicleGuid) =>
        (WheelOverrideType)CommonDataManager.Instance.GetPropertyValue(Group, vehicleGuid, 0);

    /// <summary>It holds from the next time that the vehicle is put together.</summary>
    public static void SetOverrideInfo(string vehicleGuid, WheelOverrideType choice)
    {
        CommonDataManager.Instance.SetPropertyValue(Group, vehicleGuid, (int)choice);
        CommonDataManager.Instance.SaveStorage();
    }
}
