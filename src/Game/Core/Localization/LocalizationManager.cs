using System.Globalization;

namespace Vantrel.Core;

/// <summary>
/// Localization: the texts of the player's language. One language is loaded at a time. A missing text shows its key. The static look-ups
/// work without the manager.
/// </summary>
public sealed class LocalizationManager : IManager<LocalizationManager>
{
    /// <summary>Languages with their own separators or fonts.</summary>
    private static readonly Dictionary<string, LocaleFormat> LocaleFormats = new()
    {
        ["EN"] = new(Thousands: ","),
        ["FR"] = new(Colon: "\u00A0: "),
        ["MS"] = new(Thousands: ","),
        ["JP"] = new("Noto Sans JP", "：", "、", ","),
        ["KO"] = new("Noto Sans KR", Thousands: ","),
        ["CN"] = new("Noto Sans SC", "：", "、", ","),
        ["TRCN"] = new("Noto Sans TC", "：", "、", ",")
    };

    private static readonly LocaleFormat DefaultFormat = new();

    private static GameLanguage _language = GameLanguage.English;

    /// <summary>Raised after the language has been set. Displayed texts must be updated.</summary>
    public static StableEvent onLangLoaded { get; } = new();

    public static IReadOnlyDictionary<string, string> LanguageKey { get; private set; } = new Dictionary<string, string>();

    /// <summary>Code of the current language, as in "DE".</summary>
    public static string lang => _language.Code;

    /// <summary>Whether the game has tried to load a language, successfully or not.</summary>
    public static bool Loaded { get; private set; }

    private static LocaleFormat Current => LocaleFormats.GetValueOrDefault(lang, DefaultFormat);

    /// <summary>The text of a key, or the key itself.</summary>
    public static string Get(string? key) => key is null ? "" : LanguageKey.GetValueOrDefault(key, key);

    /// <summary>The text of a key, formatted with these values.</summary>
    public static string Format(string? key, params ReadOnlySpan<object?> values) => string.Format(Get(key), values);

    /// <summary>A label with its value, as in "Zoom: Realistic".</summary>
    public static string Label(string label, string text) => label + Current.Colon + text;

    /// <summary>Joins items, as in "Commander, Radio operator".</summary>
    public static string List(IEnumerable<string> items) => string.Join(Current.Comma, items);

    /// <summary>
    /// Formats a large number, as in "1,310". Only languages whose readers expect it have a comma between thousands, since decimals have a
    /// point in all languages.
    /// </summary>
    public static string Number<T>(T value, string format = "N0") where T : IFormattable => value.ToString(format, Current.Numbers);

    /// <summary>The language's BCP 47 tag, as in "de-DE".</summary>
    public static string GetBcp47() => _language.WebName;

    /// <summary>The game's language for the system's locale; English if there is none.</summary>
    public static ELangOption LanguageOf(PlayerLocale system) =>
        Enum.TryParse(GameLanguage.Find($"{system.Language}-{system.Region}")?.Code, ignoreCase: true, out ELangOption language) ? language : ELangOption.en;

    public static void ChangeLanguage(ELangOption langOption) => Instance.Initialize(langOption);

    public string GetLangString(ELangOption langOption) => Find(langOption).Code;

    /// <summary>Loads a language, which replaces the previous one.</summary>
    public void Initialize(ELangOption defaultLang)
    {
        _language = Find(defaultLang);
        CjkFonts.SetPreferredFamily(Current.Face);
        string path = Path.Combine(GamePaths.GameData, "data", "lang", $"Lang_{lang}");
        if (File.Exists(path))
        {
            LanguageKey = TextHelper.ReadTable(path);
        }
        else
        {
            LanguageKey = new Dictionary<string, string>();
            GameLog.Error(LogModule.Localization, $"Missing language table Lang_{lang}");
        }

        Loaded = true;
        onLangLoaded.Invoke();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        L10n.Source = new ScreenTexts();
    }

    private static GameLanguage Find(ELangOption option) =>
        GameLanguage.All.FirstOrDefault(language => language.Code.Equals(option.ToString(), StringComparison.OrdinalIgnoreCase), GameLanguage.English);

    /// <param name="Face">Font family for the language's characters, if the main font lacks them.</param>
    /// <param name="Thousands">Separator between thousands; mostly a narrow no-break space.</param>
    private sealed record LocaleFormat(string? Face = null, string Colon = ": ", string Comma = ", ", string Thousands = "\u202F")
    {
        public NumberFormatInfo Numbers { get; } = new() { NumberGroupSeparator = Thousands };
    }

    /// <summary>Provides the texts for the markup of screens.</summary>
    private sealed class ScreenTexts : ITextSource
    {
        public event Action? Loaded
        {
            add => onLangLoaded.AddListener(value!);
            remove => onLangLoaded.RemoveListener(value!);
        }

        public string Get(string key) => LocalizationManager.Get(key);
    }
}
