using System.Globalization;

namespace Vantrel.Core;

/// <summary>The rules of the battle in words, a line each.</summary>
public static class BattleRulesText
{
    public static string Write()
    {
        var lines = new List<string>
        {
            Rule("RepairTimeCoff", string.Create(CultureInfo.InvariantCulture, $"{GameDataManager.RepairTimeCoff:F1}x")),
            Rule("ShellStrength", GameDataManager.ShellStrength.ToString())
        };
        if (GameDataManager.IsAllowAutoAim)
            lines.Add(LocalizationManager.Get("AllowAutoAim"));
        if (GameDataManager.IsMoonGravity)
            lines.Add(LocalizationManager.Get("MoonGravity"));
        if (GameDataManager.DisplayPenetration)
            lines.Add(LocalizationManager.Get("DisplayPenetration"));
        lines.Add(GameDataManager.DispersionMode
            ? LocalizationManager.Get("DispersionMode")
            : Rule("RangeFinder", GameDataManager.RangeFinder.ToString()));
        lines.Add(Rule("ZoomRatio", GameDataManager.ZoomRatio.ToString()));
        return string.Join('\n', lines);
    }

    /// <summary>Writes a rule's translated name and value. Numbers have no translation, and stay as they are.</summary>
    private static string Rule(string name, string value) => LocalizationManager.Label(LocalizationManager.Get(name), LocalizationManager.Get(value));
}
