using System.Globalization;

namespace Vantrel.Core;

/// <summary>
/// The texts of the player's language. There is one language at a time; without a table every text shows its key.
/// Look-ups need no manager.
/// </summary>
public sealed class LocalizationManager : IManager<LocalizationManager>
{
    /// <summary>Languages that write something in another way than most.</summary>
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

    /// <summary>Raised after each load of a table: whoever shows texts writes them again.</summary>
    public static StableEvent onLangLoaded { get; } = new();

    public static IReadOnlyDictionary<string, string> LanguageKey { get; private set; } = new Dictionary<string, string>();

    /// <summary>Whose texts these are, as in "DE".</summary>
    public static string lang => _language.Code;

    /// <summary>A table was looked for, with success or not.</summary>
    public static bool Loaded { get; private set; }

    private static LocaleFormat Current => LocaleFormats.GetValueOrDefault(lang, DefaultFormat);

    /// <summary>The text of a key, or the key itself.</summary>
    public static string Get(string? key) => key is null ? "" : LanguageKey.GetValueOrDefault(key, key);

    /// <summary>The text of a key with values in the places that it leaves for them.</summary>
    public static string Format(string? key, params ReadOnlySpan<object?> values) => string.Format(Get(key), values);

    /// <summary>A text that says what the next one is about, as in "Zoom: Realistic".</summary>
    public static string Label(string label, string text) => label + Current.Colon + text;

    /// <summary>As in "Commander, Radio operator".</summary>
    public static string List(IEnumerable<string> items) => string.Join(Current.Comma, items);

    /// <summary>
    /// A large number, as in "1,310". Decimals have a point in every language, so a comma between thousands is only for those that read it that way.
    /// </summary>
    public static string Number<T>(T value, string format = "N0") where T : IFormattable => value.ToString(format, Current.Numbers);

    /// <summary>What the web calls the language, as in "de-DE".</summary>
    public static string GetBcp47() => _language.WebName;

    /// <summary>Our language for a system that speaks the given one; English if we have none.</summary>
    public static ELangOption LanguageOf(PlayerLocale system) =>
        Enum.TryParse(GameLanguage.Find($"{system.Language}-{system.Region}")?.Code, ignoreCase: true, out ELangOption language) ? language : ELangOption.en;

    public static void ChangeLanguage(ELangOption langOption) => Instance.Initialize(langOption);

    public string GetLangString(ELangOption langOption) => Find(langOption).Code;

    /// <summary>Loads the table of a language in place of the one before.</summary>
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

    /// <param name="Face">The family that writes its letters, if the main one does not.</param>
    /// <param name="Thousands">Stands between them; mostly a narrow space that no line breaks at.</param>
    private sealed record LocaleFormat(string? Face = null, string Colon = ": ", string Comma = ", ", string Thousands = "\u202F")
    {
        public NumberFormatInfo Numbers { get; } = new() { NumberGroupSeparator = Thousands };
    }

    /// <summary>Gives the screens their texts.</summary>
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
