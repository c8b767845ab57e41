/*
 * Tests the login screen without loading the game behind it. The constructor adds the managers
 * that the sample game is given for this screen, listens to the three login events and then opens
 * the panel. The handlers write each event into one list, so a test can compare the exact order
 * and would also notice an unexpected "login". Further tests cover what the debug inspector
 * reveals, the choice of language and the opening of web pages.
 */
using Vantrel.Core;
using Vantrel.Core.DebugServer;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Frontend;

public sealed class StartScreenTests : IDisposable
{
    private readonly HeadlessGame _game = SampleScreens.Start();
    private readonly List<string> _events = [];

    public StartScreenTests()
    {
        SceneObject managers = Scene.Create("More managers");
        managers.Add<LocalizationManager>().Initialize(ELangOption.en);
        managers.Add<AntiAddictionManager>();
        managers.Add<DBManager>();
        managers.Add<WebViewManager>();
        // Subscribed before the panel opens and removed in Dispose, because VtrEventManager is
        // static and would otherwise keep calling this instance after its test.
        VtrEventManager.AddListener<LoginEvent>(OnLogin);
        VtrEventManager.AddListener<LoginSkipEvent>(OnSkip);
        VtrEventManager.AddListener<LoginPlayEvent>(OnPlay);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOGIN_PANEL);
    }

    private LoginPanel_ViewBinding View => _game.View<LoginPanel_ViewBinding>();

    public void Dispose()
    {
        VtrEventManager.RemoveListener<LoginEvent>(OnLogin);
        VtrEventManager.RemoveListener<LoginSkipEvent>(OnSkip);
        VtrEventManager.RemoveListener<LoginPlayEvent>(OnPlay);
        _game.Dispose();
    }

    [Fact]
    public void Two_clicks_in_the_same_place_lead_into_the_game()
    {
        _game.Click(View.OfflineLoginButton);
        Assert.Equal(["skip"], _events);
        Assert.False(_game.IsSeen(View.OfflineLoginButton));
        _game.Run(0.1f);
        // The play button has to take the exact place of the login button, so that a second click
        // without moving the mouse goes on into the game.
        Assert.Equal(_game.MiddleOf(View.OfflineLoginButton), _game.MiddleOf(View.PlayButton));

        _game.Click(View.PlayButton);
        Assert.Equal(["skip", "play"], _events);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whoever_looks_into_the_running_game_learns_no_password()
    {
        var field = new TextField { PasswordChar = '•', Value = "correct horse" };
        // Hangs the field on a control that can be reached from UDocUIManager, so that the path at
        // the end of the test really leads to it.
        View.OfflineLoginButton.Tag = field;
        Assert.Contains("Text {get}: <hidden>", InspectFormatter.FormatResult(field, typeof(TextField)));
        Assert.DoesNotContain("correct horse", InspectFormatter.FormatResult(field, typeof(TextField)));
        // The presenter and the plain text of the element are two more ways to the password, and
        // both have to give null.
        Assert.Null(InspectPathResolver.ResolveField(field, "_presenter"));
        Assert.Null(UIToolkitHandler.GetElementText(field));

        // The inspector must not let anyone make the field show the password.
        Assert.Equal("Field 'PasswordChar' not found on TextField",
            InspectPathResolver.ResolveParent(["UDocUIManager", "Screens", "LOGIN_PANEL", "_view", "OfflineLoginButton", "Tag", "PasswordChar"]).Error);
    }

    [Fact]
    public void After_a_failed_start_the_player_can_try_again()
    {
        LoginPanelCtrl screen = null!;
        // Shows the panel again just to get hold of its controller through the callback.
        UDocUIManager.Instance.ShowGameComponentUI<LoginPanelCtrl>(UDocUIEnum.LOGIN_PANEL, open => screen = open);
        _game.Click(View.OfflineLoginButton);
        screen.ReturnToLogin();

        // Imitate content that fails to load during the click itself.
        VtrEventManager.AddListener<LoginSkipEvent>(FailAtOnce);
        // ReturnToLogin now runs inside the event, before the click has been dealt with
        // completely. The rest of the click must not switch to the play button afterwards, or the
        // player would be stuck with a start that had failed.
        _game.Click(View.OfflineLoginButton);
        VtrEventManager.RemoveListener<LoginSkipEvent>(FailAtOnce);
        Assert.False(_game.IsSeen(View.PlayButton));
        _game.Click(View.OfflineLoginButton);
        // One entry for each of the three clicks: the login button worked again after both
        // failures.
        Assert.Equal(["skip", "skip", "skip"], _events);

        void FailAtOnce(LoginSkipEvent skip) => screen.ReturnToLogin();
    }

    [Fact]
    public void Another_language_is_shown_at_once_and_remembered()
    {
        string english = (string)View.OfflineLoginButton.Content!;
        View.LanguageDropdownField.Value = (int)ELangOption.de;
        _game.Run(0.1f);
        Assert.NotEqual(english, View.OfflineLoginButton.Content);
        Assert.Equal((ELangOption.de, (int)ELangOption.de), (CommonDataManager.Instance.GetMiscSetting().langOption, View.LanguageDropdownField.Value));
        // Expects the system language of the test environment to lead to the same text as the
        // English set in the constructor.
        View.LanguageDropdownField.Value = (int)ELangOption.system_lang;
        Assert.Equal(english, View.OfflineLoginButton.Content);
    }

    /// <summary>
    /// Of these addresses only the absolute https one is opened, with its space escaped as %20. A
    /// local file, another scheme, a bare host name and something that looks like a command line
    /// option are refused, and each refusal is recorded as one error.
    /// </summary>
    [Theory]
    [InlineData("https://example.org/terms?a=b c", "https://example.org/terms?a=b%20c")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("game://run/1", null)]
    [InlineData("example.org", null)]
    [InlineData("--help", null)]
    public void Only_pages_of_the_web_are_handed_to_the_system(string address, string? opened)
    {
        WebViewManager.Instance.OpenURL(address);
        var display = (HeadlessDisplay)_game.Host.Service<DisplayService>().Display;
        Assert.Equal(opened, display.OpenedPage?.AbsoluteUri);
        Assert.Equal(opened is null ? 1 : 0, _game.Errors.Count);
    }

    [Fact]
    public void Who_has_no_browser_is_told_the_address()
    {
        ((HeadlessDisplay)_game.Host.Service<DisplayService>().Display).HasBrowser = false;
        // With no browser the address has to appear in the toast, where the player can read it.
        WebViewManager.Instance.OpenURL("https://example.org/terms");
        Assert.Contains("https://example.org/terms", _game.View<GameDialog_ViewBinding>().ToastLabel.Text);
    }

    private void OnLogin(LoginEvent login) => _events.Add("login");
    private void OnSkip(LoginSkipEvent skip) => _events.Add("skip");
    private void OnPlay(LoginPlayEvent play) => _events.Add("play");
}
