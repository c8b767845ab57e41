using System.Globalization;

namespace Vantrel.Core;

/// <summary>The rules of the battle in words, a line each.</summary>
public static class BattleRulesText
{
    public static string Write()
    {
        var lines = new List<string>
        {
            string.Create(CultureInfo.InvariantCulture, $"{LocalizationManager.Get("RepairTimeCoff")}: {GameDataManager.RepairTimeCoff:F1}x"),
            $"{LocalizationManager.Get("ShellStrength")}: {LocalizationManager.Get(GameDataManager.ShellStrength.ToString())}"
        };
        if (GameDataManager.IsAllowAutoAim)
            lines.Add(LocalizationManager.Get("AllowAutoAim"));
        if (GameDataManager.IsMoonGravity)
            lines.Add(LocalizationManager.Get("MoonGravity"));
        if (GameDataManager.DisplayPenetration)
            lines.Add(LocalizationManager.Get("DisplayPenetration"));
        lines.Add(GameDataManager.DispersionMode
            ? LocalizationManager.Get("DispersionMode")
            : $"{LocalizationManager.Get("RangeFinder")}: {LocalizationManager.Get(GameDataManager.RangeFinder.ToString())}");
        lines.Add($"{LocalizationManager.Get("ZoomRatio")}: {LocalizationManager.Get(GameDataManager.ZoomRatio.ToString())}");
        return string.Join('\n', lines);
    }
}
