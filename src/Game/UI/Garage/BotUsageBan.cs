namespace Vantrel.Core;

/// <summary>Vehicles that the player has banned for bots.</summary>
public static class BotUsageBan
{
    private static List<string> Banned => CommonDataManager.Instance.GetBPVehicleList();

    public static bool IsBanned(VehicleInfo vehicleInfo) => VehicleInfoManager.IsVehicleBanned(vehicleInfo, Banned);

    /// <summary>Shows whether bots may use a vehicle. The toggle is off and disabled if they cannot, as with a vehicle without a gun.</summary>
    public static void ShowOn(Toggle toggle, VehicleInfo vehicleInfo)
    {
        toggle.IsEnabled = vehicleInfo.isBotDirveable;
        toggle.SetQuietly(IsUsed(vehicleInfo));
    }

    public static void SetAllowed(VehicleInfo vehicleInfo, bool allowed)
    {
        if (allowed != IsBanned(vehicleInfo))
            return;

        if (allowed)
            VehicleInfoManager.Unban(vehicleInfo, Banned);
        else
            Banned.Add(vehicleInfo.GetLoadGUID());
        CommonDataManager.Instance.SaveStorage();
        GameDialog.ShowToast(LocalizationManager.Get(allowed ? "EnableBotUsage" : "DisableBotUsage"));
    }

    /// <summary>Text with the number of vehicles that bots may use, as rich text.</summary>
    public static string FormatSummary()
    {
        List<VehicleInfo> vehicles = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false);
        return $"{LocalizationManager.Get("BotUsage")}  <color=#D6B86C>{vehicles.Count(IsUsed)}/{vehicles.Count}</color>";
    }

    private static bool IsUsed(VehicleInfo vehicleInfo) => vehicleInfo.isBotDirveable && !IsBanned(vehicleInfo);
}
