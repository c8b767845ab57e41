namespace Vantrel.Core;

/// <summary>The vehicles that the player does not want to see in the hands of bots.</summary>
public static class BotUsageBan
{
    private static List<string> Banned => CommonDataManager.Instance.GetBPVehicleList();

    public static bool IsBanned(VehicleInfo vehicleInfo) => VehicleInfoManager.IsVehicleBanned(vehicleInfo, Banned);

    /// <summary>What bots cannot use anyway, as it has no gun, is off and stays so.</summary>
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

    /// <summary>How many vehicles bots may use, with the figures in colour.</summary>
    public static string FormatSummary()
    {
        List<VehicleInfo> vehicles = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false);
        return $"{LocalizationManager.Get("BotUsage")}  <color=#D6B86C>{vehicles.Count(IsUsed)}/{vehicles.Count}</color>";
    }

    private static bool IsUsed(VehicleInfo vehicleInfo) => vehicleInfo.isBotDirveable && !IsBanned(vehicleInfo);
}
