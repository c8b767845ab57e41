namespace Vantrel.Core;

public sealed partial class MiscSetting
{
    /// <summary>The language to use: the player's choice, or else that of the system.</summary>
    public ELangOption GetLang()
    {
        if (GameDataManager.isSupervisedVersion)
            return ELangOption.cn;
        return langOption != ELangOption.system_lang ? langOption : Of(SceneHost.Current.Service<DisplayService>().Display.Locale);
    }

    private static ELangOption Of(PlayerLocale system) => system.Language switch
    {
        "zh" => system.Region is "TW" or "HK" or "MO" ? ELangOption.trcn : ELangOption.cn,
        "fr" => ELangOption.fr,
        "de" => ELangOption.de,
        "ja" => ELangOption.jp,
        "ko" => ELangOption.ko,
        "ms" => ELangOption.ms,
        "pl" => ELangOption.pl,
        "pt" => ELangOption.pt,
        "ru" => ELangOption.ru,
        "tr" => ELangOption.tr,
        "uk" => ELangOption.ua,
        "vi" => ELangOption.vi,
        _ => ELangOption.en
    };
}
