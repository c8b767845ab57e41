namespace Vantrel.Core;

/// <summary>Fallback fonts for Chinese, Japanese and Korean: those that come with the game, else the system's.</summary>
public static class CjkFonts
{
    /// <summary>Whether the fonts have been added. Once is enough: the UI toolkit keeps them as long as the process lives.</summary>
    private static bool _areAdded;

    /// <summary>
    /// The Windows font for each preferred family. It must be requested by name: if only asked for a character, systems choose a Japanese
    /// font, and yet another font for characters that the Japanese one lacks.
    /// </summary>
    private static readonly Dictionary<string, string> OfWindows = new()
    {
        ["Noto Sans SC"] = "Microsoft YaHei UI",
        ["Noto Sans TC"] = "Microsoft JhengHei UI",
        ["Noto Sans JP"] = "Yu Gothic UI",
        ["Noto Sans KR"] = "Malgun Gothic"
    };

    /// <summary>Loads the game's fonts once. The given family decides the form of characters that differ between languages.</summary>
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
