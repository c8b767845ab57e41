namespace Vantrel.Core;

/// <summary>Setting rows for battle rules.</summary>
public static class BattleRuleRows
{
    private static GameModeSetting Rules => CommonDataManager.Instance.GetGameModeSetting();

    public static void AddTo(SettingRows rows)
    {
        rows.AddSlider("RepairTime", "RepairTimeCoff", () => ref Rules.repairTimeCoff, 0.1f, 5);
        rows.AddOption("ShellStrength", "ShellStrength", () => ref Rules.shellStrength);
        rows.AddOption("AllowAutoAim", "AllowAutoAim", () => ref Rules.allowAutoAim);
        rows.AddOption("MoonGravity", "MoonGravity", () => ref Rules.isMoonGravity);
        if (!GameDataManager.isNonMultiPlayerLib)
            rows.AddSlider("MaxMultiPlayerCount", "MaxMultiPlayerCount", () => Rules.maxMultiPlayerCount, value => Rules.maxMultiPlayerCount = (int)value, 2, 30, "0");
        rows.AddOption("DisplayPenetration", "DisplayPenetration", () => ref Rules.displayPenetration);
        rows.AddOption("DispersionMode", "DispersionMode", () => ref Rules.dispersionMode);

        // Hide this row in battles with dispersion: players set no range there, so the range finder has no effect.
        rows.AddGroup("RangeFinderRow", () => !Rules.dispersionMode.ToBool(), () => rows.AddOption("RangeFinder", "RangeFinder", () => ref Rules.rangeFinder));
        rows.AddOption("ZoomRatio", "ZoomRatio", () => ref Rules.zoomRatio);
        rows.AddOption("BotSmoke", "BotSmoke", () => ref Rules.botSmoke);
    }

    /// <summary>Applies the rules after a change.</summary>
    public static void Apply() => Rules.ApplyGameModeSetting();
}
