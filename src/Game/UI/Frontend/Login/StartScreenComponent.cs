/*
 * Connects the start screen's controls to the managers that do the work. OnActivate and
 * AddListeners attach the handlers, and BindL10n fills in the translated texts. Offline login has
 * two triggers, the button and, in the supervised edition before the runtime is loaded, a
 * scheduled call; both end in LogInOffline. Playing raises LoginPlayEvent first and then removes
 * the login panel.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Common parts of the start screen: continuing without an account, the play button, language and tools.</summary>
public sealed class StartScreenComponent : UIChildComponent<LoginPanelCtrl, LoginPanel_ViewBinding>
{
    /// <summary>
    /// Links dropdown positions to options: BindL10n fills the list in this order and
    /// OnLanguageChosen reads it back by index. A position is not the enum's numeric value: with
    /// values 0, 2 and 5, option 5 would be at position 2.
    /// </summary>
    private static readonly ELangOption[] Languages = Enum.GetValues<ELangOption>();

    private static MiscSetting Setting => CommonDataManager.Instance.GetMiscSetting();

    public override void OnActivate()
    {
        view.ModHubButton.Click += static (_, _) => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB);
        view.ScreenshotToggle.Changed += static isOn => ScreenshotModeManager.Instance.SetButtonEnabled(isOn);
        // Set before the handler is attached, so showing the current state cannot call
        // SetDebugLog.
        view.DebugToggle.SetQuietly(GameLog.Enabled);
        view.DebugToggle.Changed += GameLogOverlayCtrl.SetDebugLog;
        OfferPage(view.EulaButton, UrlConst.Eula);
        OfferPage(view.PrivacyButton, UrlConst.Privacy);
        view.CopyRight.IsVisible = !GameDataManager.isSupervisedVersion;

        // The supervised edition has no accounts: continue without asking the player to sign in.
        if (GameDataManager.isSupervisedVersion && !AbstractStartUp.IsRuntimeLoaded)
            view.Root.After(0, LogInOffline);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.OfflineLoginButton.Click += OnOfflineLoginClicked;
        view.PlayButton.Click += OnPlayClicked;
        view.LanguageDropdownField.Changed += OnLanguageChosen;
        view.CleanCacheButton.Click += OnCleanCacheClicked;
        view.CleanHotFixButton.Click += OnCleanHotFixClicked;
    }

    public override void BindL10n()
    {
        view.OfflineLoginButton.Content = LocalizationManager.Get(AccountManager.IsConfigured ? "OfflineMode" : "StartGame");
        view.LanguageDropdownField.SetChoices([.. Languages.Select(language => LocalizationManager.Get(language.ToString()))]);
        // The choices must be set first, as the index refers to them. IndexOf gives -1 if the
        // stored option is not in the array.
        view.LanguageDropdownField.SetQuietly(Array.IndexOf(Languages, Setting.langOption));
    }

    private static void OfferPage(Button link, string address)
    {
        // An empty address hides the link, so a build without that page offers no dead button.
        link.IsVisible = address.Length > 0;
        link.Click += (_, _) => WebViewManager.Instance.OpenURL(address);
    }

    private void OnOfflineLoginClicked(object? sender, RoutedEventArgs e) => LogInOffline();

    private void LogInOffline()
    {
        ctrl.SkipLogin();
        DBManager.Instance.TrackEvent("login_panel_action", "offline_login");
    }

    private static void OnPlayClicked(object? sender, RoutedEventArgs e)
    {
        VtrEventManager.FastDispatchEvent<LoginPlayEvent>();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOGIN_PANEL);
    }

    private static void OnLanguageChosen(int index)
    {
        // A negative index means that nothing is selected; it would be out of range for Languages.
        if (index < 0)
            return;

        // Must precede the other two calls: SaveStorage should include the new option, and GetLang
        // is asked of the same settings.
        Setting.langOption = Languages[index];
        CommonDataManager.Instance.SaveStorage();
        LocalizationManager.ChangeLanguage(Setting.GetLang());
    }

    private void OnCleanCacheClicked(object? sender, RoutedEventArgs e)
    {
        // Null if there is no sign-in form.
        LoginPanelCommonComponent? login = ctrl.Common;
        // The form may be gone by the time this callback runs, so IsAlive is checked before its
        // fields are touched. The message appears either way.
        AbstractStartUp.CleanCache(() =>
        {
            if (login is { IsAlive: true })
            {
                login.RefreshResumeBanner();
                ctrl.AuthView.AccountField.Value = ctrl.AuthView.PassField.Value = "";
            }

            GameDialog.Tell(LocalizationManager.Get("CacheCleaned"));
        });
    }

    private void OnCleanHotFixClicked(object? sender, RoutedEventArgs e) =>
        GameDialog.Ask(LocalizationManager.Get("ResCleanPop"), AssetBundleManager.CleanHotFix, AliveToken);
}
