namespace Vantrel.Core;

/// <summary>Stores for each vehicle whether the player wants its own wheels or the standard set.</summary>
public static class WheelOverrideManager
{
    public const string Group = "WheelOverride";

    public enum WheelOverrideType { NoneOverride = 0, OfficialOverride = 1 }

    public static WheelOverrideType GetOverrideInfo(string vehicleGuid) =>
        (WheelOverrideType)CommonDataManager.Instance.GetPropertyValue(Group, vehicleGuid, 0);

    /// <summary>Stores the player's choice, which takes effect when the vehicle is next assembled.</summary>
    public static void SetOverrideInfo(string vehicleGuid, WheelOverrideType choice)
    {
        CommonDataManager.Instance.SetPropertyValue(Group, vehicleGuid, (int)choice);
        CommonDataManager.Instance.SaveStorage();
    }
}
