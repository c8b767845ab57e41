namespace Vantrel.Core;

/// <summary>The rules of battles without a network, as rows of settings. Every change holds at once.</summary>
public static class BattleRuleRows
{
    /// <param name="refill">Called when a change makes other rows come or go.</param>
    public static void AddTo(SettingRows rows, Action refill)
    {
        GameModeSetting rules = CommonDataManager.Instance.GetGameModeSetting();
        rows.AddSlider("RepairTimeCoff", rules.repairTimeCoff, 0.1f, 5, value => rules.repairTimeCoff = value);
        rows.AddOption("ShellStrength", rules.shellStrength, value => rules.shellStrength = value);
        rows.AddOption("AllowAutoAim", rules.allowAutoAim, value => rules.allowAutoAim = value);
        rows.AddOption("MoonGravity", rules.isMoonGravity, value => rules.isMoonGravity = value);
        if (!GameDataManager.isNonMultiPlayerLib)
            rows.AddSlider("MaxMultiPlayerCount", rules.maxMultiPlayerCount, 2, 30, value => rules.maxMultiPlayerCount = (int)value, "0");
        rows.AddOption("DisplayPenetration", rules.displayPenetration, value => rules.displayPenetration = value);
        rows.AddOption("DispersionMode", rules.dispersionMode, value =>
        {
            rules.dispersionMode = value;
            refill();
        });

        // Where shots scatter there are no other ways to measure the range.
        if (!rules.dispersionMode.ToBool())
            rows.AddOption("RangeFinder", rules.rangeFinder, value => rules.rangeFinder = value);
        rows.AddOption("ZoomRatio", rules.zoomRatio, value => rules.zoomRatio = value);
        rows.AddOption("BotSmoke", rules.botSmoke, value => rules.botSmoke = value);
    }

    /// <summary>What rows that show the rules do after a change.</summary>
    public static void Save()
    {
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        CommonDataManager.Instance.SaveStorage();
    }
}
