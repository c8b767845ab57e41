namespace Vantrel.Core;

/// <summary>The faces for Chinese, Japanese and Korean: those that came with the game, and else the system's.</summary>
public static class CjkFonts
{
    /// <summary>The toolkit keeps a face as long as the process lives.</summary>
    private static bool _areAdded;

    /// <summary>
    /// What Windows has of the families that can come with the game. Asked for a letter alone, systems take a Japanese face,
    /// and another one for what that lacks.
    /// </summary>
    private static readonly Dictionary<string, string> OfWindows = new()
    {
        ["Noto Sans SC"] = "Microsoft YaHei UI",
        ["Noto Sans TC"] = "Microsoft JhengHei UI",
        ["Noto Sans JP"] = "Yu Gothic UI",
        ["Noto Sans KR"] = "Malgun Gothic"
    };

    /// <summary>Makes the letters of all three show, in the forms of the given family where they differ.</summary>
    public static void SetPreferredFamily(string? family)
    {
        if (!_areAdded)
        {
            _areAdded = true;
            AddAll(Path.Combine(GamePaths.GameData, "data", "fonts"));
        }

        if (family is not null && !UiFonts.Prefer(family))
            UiFonts.PreferOfSystem(OperatingSystem.IsWindows() ? OfWindows.GetValueOrDefault(family, family) : family.Replace("Sans", "Sans CJK"));
    }

    private static void AddAll(string folder)
    {
        if (!Directory.Exists(folder))
            return;

        foreach (string path in Directory.EnumerateFiles(folder, "*.ttf").Order(StringComparer.Ordinal))
        {
            if (UiFonts.Add(path) is null)
                GameLog.Error(LogModule.Localization, $"{path} is no font that can be read. Some letters may show as boxes.");
        }
    }
}
