namespace Vantrel.Core;

public sealed partial class MiscSetting
{
    /// <summary>The language to use: that of the edition if it has only one, else the player's choice, else that of the system.</summary>
    public ELangOption GetLang()
    {
        if (GameDataManager.isSupervisedVersion)
            return ELangOption.cn;
        if (GameDataManager.isSorrel)
        {
            GameDialog.ShowToast("Due to engine limitations, the language of Sorrel version is forced to English.", durationMs: 5000);
            return ELangOption.en;
        }

        return langOption != ELangOption.system_lang ? langOption : LocalizationManager.LanguageOf(SceneHost.Current.Service<DisplayService>().Display.Locale);
    }
}
