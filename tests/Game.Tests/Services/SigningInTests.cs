/*
 * Tests sign-in, stored sessions and consent with whole games against a real server, which
 * OnlineHome runs. Each using block with a game is one launch; tokens, the last account and the
 * consent outlive it, so the order of the blocks tells a story. LogIn fills in the login card and
 * waits for a result, which the caller then checks. Tests about what is sent, or about a late
 * failure, point the game at a ScriptedServer instead.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Core.Delegate;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Services;

/// <summary>Signing in to a server, and the player's consent to it.</summary>
public sealed class SigningInTests : IDisposable
{
    /// <summary>
    /// Created before the constructor body runs, so the server is up when the player registers.
    /// xUnit makes a new instance for each test, and with it a new server and account.
    /// </summary>
    private readonly OnlineHome _home = new();
    private readonly TestPlayer _player;

    public SigningInTests() => _player = _home.Register("Ana");

    /// <summary>
    /// Looked up on each use, because each launch builds its own login panel.
    /// </summary>
    private static LoginCard_ViewBinding Card => ((LoginPanelCtrl)PlayerHands.Part<LoginPanelCommonComponent>().RootUI).AuthView;

    public void Dispose() => _home.Dispose();

    [Fact]
    public void A_password_leads_in_and_next_time_a_click_does()
    {
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            // Nothing is stored yet, so there is no session to resume.
            Assert.False(game.IsSeen(Card.ResumeButton));
            LogIn(game, "wrong horse");
            Assert.Equal(LocalizationManager.Get("ErrorCodeAccountOrPasswordError"), game.View<GameDialog_ViewBinding>().MessageLabel.Text);
            // A failed attempt remembers whose account it was, but keeps neither the password nor
            // a token.
            Assert.Equal((null, null, _player.Email), (TokenStorage.Password, TokenStorage.AccessToken, KeyValueStore.Shared.GetString(AccountManager.LastAccountKey)));
            // The dialog has to be closed first: LogIn stops waiting as soon as a dialog is shown,
            // and would take this one for the next answer.
            game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);

            LogIn(game, TestServer.Password);
            Assert.Equal(("Ana", _player.Email, true), (AccountManager.Instance.SessionDisplayName.Get(), AccountManager.Instance.SessionEmail.Get(), AccountManager.IsHttpLoginSucceed));
            Assert.True(game.IsSeen(game.View<LoginPanel_ViewBinding>().PlayButton));
            // The mistyped password must not leak into the error log.
            Assert.DoesNotContain(game.Errors, static line => line.Contains("horse"));
        }

        // An outage of the server must not end the session.
        _home.StopServer();
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            game.Run(1);
            // Without an answer from the server no session is offered, but the player can still go
            // on offline. The stored token must survive this launch, since the next one depends on
            // it.
            Assert.False(game.IsSeen(Card.ResumeButton));
            game.Click(game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
            game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        }

        // The same address and data are needed here: the stored token belongs to this server, and
        // its accounts must still be known.
        _home.RestartServer();
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            game.RunUntil(() => game.IsSeen(Card.ResumeButton), atMostSeconds: 20);
            Assert.Contains("Ana", Card.ResumeAccountLabel.Text);

            // A wrong password must not open the existing session.
            for (int guess = 0; guess < 5; guess++)
            {
                LogIn(game, "wrong horse");
                // The session of the earlier launch is still stored, so a game that fell back on
                // it would let a wrong password in.
                Assert.False(AccountManager.IsHttpLoginSucceed);
                game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);
            }

            // The five wrong guesses have locked the account, so now even the right password is
            // refused. With fewer guesses this could still succeed.
            LogIn(game, TestServer.Password);
            Assert.Equal(LocalizationManager.Get("WebLockedOut"), game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        }
    }

    [Fact]
    public void The_session_of_last_time_takes_one_click_unless_the_account_is_banned()
    {
        // The access token is useless but the refresh token is real, so the session can only be
        // resumed by fetching a new access token. The check after the click proves that this
        // happened.
        TokenStorage.SetTokens("expired", _player.Tokens.refreshToken);
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            game.RunUntil(() => game.IsSeen(Card.ResumeButton), atMostSeconds: 20);
            game.Click(Card.ResumeButton);
            game.RunUntil(() => AccountManager.IsHttpLoginSucceed, atMostSeconds: 20);
            Assert.NotEqual("expired", TokenStorage.AccessToken);
            // Presence follows the sign-in with a delay, hence the wait.
            game.RunUntil(IsSeenByFriends, atMostSeconds: 20);
        }

        // Checked without waiting: once the game is disposed, the player must already be offline.
        Assert.False(IsSeenByFriends());

        _home.Ban(_player);
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            // The game finds out about the ban by itself at the start and drops the token, before
            // the player clicks anything.
            game.RunUntil(() => !TokenStorage.HasRefreshToken, atMostSeconds: 20);
            Assert.False(game.IsSeen(Card.ResumeButton));
            // Signing in with the password tells the player why the session is gone.
            LogIn(game, TestServer.Password);
            Assert.Equal(LocalizationManager.Get("ErrorCodeBanUser"), game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        }

        // Asks the server's own service in this process, not the game, so the test sees what other
        // players would.
        bool IsSeenByFriends() => _home.Server.App.Services.GetRequiredService<Presence>().Of(_player.Id).online;
    }

    [Fact]
    public void Whose_session_the_server_ends_is_a_guest_again()
    {
        using HeadlessGame game = _home.Start(_player);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        Assert.True(AccountManager.IsHttpLoginSucceed);
        // The ban comes while the player is signed in. The game learns of it with its next
        // request, here the one for a lobby ticket.
        _home.Ban(_player);
        Assert.Equal(ELoginResult.Banned, game.ResultOf(AccountManager.Instance.GetLobbyTicketAsync()).Result);
        Assert.Equal(LocalizationManager.Get("ErrorCodeBanUser"), game.View<GameDialog_ViewBinding>().ToastLabel.Text);
        Assert.False(AccountManager.IsHttpLoginSucceed);
        Assert.False(TokenStorage.HasRefreshToken);
        // The name has to go too, or the guest would still appear under the account's name.
        Assert.NotEqual("Ana", AccountManager.Instance.SessionDisplayName.Get());
    }

    [Fact]
    public void Cleaning_the_cache_forgets_the_session_too()
    {
        TokenStorage.SetTokens(_player.Tokens.accessToken, _player.Tokens.refreshToken);
        using HeadlessGame game = _home.StartAsPlayer();
        game.RunUntil(() => game.IsSeen(Card.ResumeButton), atMostSeconds: 20);
        // The first cleaning happens on the login screen, where a session is offered but not yet
        // used. The second one below ends a session in use.
        CleanCache();
        Assert.False(game.IsSeen(Card.ResumeButton));

        LogIn(game, TestServer.Password);
        Assert.Equal((true, _player.Email), (AccountManager.IsHttpLoginSucceed, AccountManager.Email));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        // Groups that hold the player's own work and must survive the cleaning. "Minimap" is added
        // as a counterexample that must be gone afterwards.
        string[] work = ["ffa_presets", "skirmish_queue__1", ArmyWeaponLoadoutManager.Group, ArmyWeaponSlotOverrideManager.Group, VehicleDIYSettingKeys.Group, FlightInitSystem.ConvergenceProperty, GameSettingGraphicXmlComponent.OwnValuesGroup];
        foreach (string group in work.Append("Minimap"))
            StorageAPI.SetStringValue(group, "clean", "kept");
        // This setting lies in another store than the groups above, and must survive as well.
        KeyValueStore.Shared.Set(GameStart.WindowModeKey, "Borderless");
        CleanCache();
        Assert.Equal("Borderless", KeyValueStore.Shared.GetString(GameStart.WindowModeKey));
        // Looks into the files themselves, including others whose names begin with values.json,
        // since a value could be gone from memory and still be on disk.
        Assert.All(Directory.GetFiles(GamePaths.User, "values.json*"), static path => Assert.DoesNotContain("tarnhold.", File.ReadAllText(path)));
        Assert.Equal((false, ""), (AccountManager.IsHttpLoginSucceed, AccountManager.Email));
        // Compares the order too, and fails if "Minimap" is still there.
        Assert.Equal(work, CommonDataManager.Instance.GetCustomProperties<string>().Where(static property => property.key == "clean").Select(static property => property.group));

        // Works on the login panel and takes two clicks in the same dialog: the first agrees to
        // the cleaning, the second closes the notice that it is done.
        void CleanCache()
        {
            // Wait until the buttons of the next step have appeared, since they move the button that is clicked next.
            game.Run(0.3f);
            game.Click(game.View<LoginPanel_ViewBinding>().CleanCacheButton);
            game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 20);
            GameDialog_ViewBinding dialog = game.View<GameDialog_ViewBinding>();
            Assert.Equal(LocalizationManager.Get("ConfirmCacheClean"), dialog.MessageLabel.Text);
            game.Click(dialog.ConfirmButton);
            Assert.Equal(LocalizationManager.Get("CacheCleaned"), dialog.MessageLabel.Text);
            game.Click(dialog.ConfirmButton);
        }
    }

    [Fact]
    public void A_guest_signs_in_without_leaving_the_game()
    {
        using HeadlessGame game = HeadlessGame.Start(1, isPaced: true);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        // The panel opens on the tab that holds the account's login button.
        UDocUIManager.Instance.ShowGameComponentUI<SocialPanelCtrl>(UDocUIEnum.SOCIAL_PANEL, static panel => panel.SetActiveTab(3));
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL), atMostSeconds: 20);
        game.Run(0.2f);
        SocialPanel_ViewBinding view = game.View<SocialPanel_ViewBinding>();
        game.Click(view.AccountLoginButton);
        // Escape must close the popup alone. If it also reached the panel behind, the player would
        // lose his place.
        game.Press(Key.Escape);
        Assert.Equal((false, true), (game.IsSeen(view.LoginPopup), UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL)));

        game.Click(view.AccountLoginButton);
        game.Run(0.1f);
        // This card belongs to a panel inside the running game, not to the login panel that Card
        // and LogIn use, so the fields are filled in here.
        LoginCard_ViewBinding card = PlayerHands.Part<RuntimeLoginPanelComponent>().AuthView;
        card.AccountField.Value = _player.Email;
        card.PassField.Value = TestServer.Password;
        // The click gives the field the focus, so that Enter reaches it and submits the form.
        game.Click(card.PassField);
        game.Press(Key.Enter);
        game.RunUntil(() => AccountManager.IsHttpLoginSucceed, atMostSeconds: 20);
        Assert.False(game.IsSeen(view.LoginPopup));
    }

    [Fact]
    public void Nothing_is_sent_before_the_player_agrees_and_he_is_asked_until_then()
    {
        // Answers with an empty success and records each request, so an empty list proves that
        // nothing was sent.
        using var server = new ScriptedServer(static _ => Task.CompletedTask);
        Servers.Configure(["--server", server.Address]);
        // OnlineHome has already agreed for the player. Without this the game would not ask.
        KeyValueStore.Shared.Delete("EULA_ACCEPT");
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            game.Click(game.View<Privacy_ViewBinding>().Decline);
            game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL), atMostSeconds: 60);
            // Leaves time for a stray request to arrive before the list is checked.
            game.Run(1);
            // The player who declined is told so when he wants to go online, and nothing is sent
            // for that either.
            Assert.False(Servers.CheckReachable());
            Assert.Equal(LocalizationManager.Get("ServerDeclined"), GameDialog.Question);
            Assert.Empty(server.Requests);
        }

        Servers.Configure(["--server", server.Address]);
        using (HeadlessGame game = _home.StartAsPlayer())
        {
            game.Run(1);
            // The question is open again, because a refusal is not remembered as an answer. Until
            // it is answered, the server must hear nothing.
            Assert.Empty(server.Requests);
            game.Click(game.View<Privacy_ViewBinding>().Accept);
            game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL), atMostSeconds: 60);
            Assert.Contains($"GET /{WebPaths.Region}", server.Requests);
        }

        // The consent of the last launch still applies, so there is no question this time.
        using (_home.StartAsPlayer())
            Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.PRIVACY_PANEL));

        // The player's consent applies to one server only.
        Servers.Configure(["--server", "https://another.example"]);
        using (_home.StartAsPlayer())
            Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.PRIVACY_PANEL));
    }

    [Fact]
    public void Another_server_is_only_chosen_with_a_yes_to_it()
    {
        string file = Path.Combine(GamePaths.User, Servers.FileName);
        // The first server is one the player has not agreed to; the second is the one that
        // OnlineHome agreed to.
        File.WriteAllText(file, RecordJson.Write(new Servers.ServerList { servers = [new ServerEntry { web = "https://another.example" }, new ServerEntry { web = _home.Server.Address }] }));
        try
        {
            // Without a server in the arguments, the list in the file applies.
            Servers.Configure([]);
            using HeadlessGame game = _home.StartAsPlayer();
            game.Click(game.View<Privacy_ViewBinding>().Decline);
            game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL), atMostSeconds: 60);
            game.LetSettle();
            // After the refusal of the first server, the game falls back on the second, which
            // needs no question.
            Assert.Equal(Servers.All[1], Servers.Current);
            // First the player says no and must stay where he is, then yes, which switches to the
            // first server.
            foreach (bool isAccepted in new[] { false, true })
            {
                game.Click(Card.SingaporeButton);
                game.Run(1);
                GameDialog_ViewBinding dialog = game.View<GameDialog_ViewBinding>();
                Assert.StartsWith(LocalizationManager.Format("PrivacyPromptTitle", "another.example"), dialog.MessageLabel.Text);
                game.Click(isAccepted ? dialog.ConfirmButton : dialog.CancelButton);
                game.Run(1);
                Assert.Equal(isAccepted, Servers.Current == Servers.All[0]);
            }

            // The way back needs no dialog, since the consent for the second server still exists.
            game.Click(Card.HongkongButton);
            Assert.Equal((Servers.All[1], false), (Servers.Current, game.IsSeen(game.View<GameDialog_ViewBinding>().ConfirmButton)));
        }
        finally
        {
            // Later games in this process would read the list, so it has to go even if the test
            // fails.
            File.Delete(file);
        }
    }

    [Fact]
    public void A_server_that_fails_late_does_not_hide_why_the_game_does_not_start()
    {
        // The server's handler continues on another thread, so that SetResult does not run it
        // inside the test's own call.
        var late = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        using var server = new ScriptedServer(async request =>
        {
            await late.Task;
            request.Response.StatusCode = 503;
        });
        Servers.Configure(["--server", server.Address]);
        // The question holds up the start, which gives the test time to break the entry name
        // before the game goes on.
        KeyValueStore.Shared.Delete("EULA_ACCEPT");
        using HeadlessGame game = _home.StartAsPlayer();
        GamePreLoadRoot.Instance.entryName = "nowhere";
        game.Click(game.View<Privacy_ViewBinding>().Accept);
        // The reason must appear while the server is still silent, so the start does not depend on
        // its answer.
        game.RunUntil(SaysWhy, atMostSeconds: 60);
        late.SetResult();
        // Makes sure that the late failure has reached the game. Otherwise the last check could
        // pass before anything was there to hide the reason.
        game.RunUntil(() => game.Errors.Any(static error => error.Contains(WebPaths.Region)), atMostSeconds: 20);
        game.Run(0.1f);
        Assert.True(SaysWhy());

        // Searches the text on screen, since what matters is that the player can read the reason.
        bool SaysWhy() => game.Host.Service<UiService>().Ui.Documents.GetLogicalDescendants().OfType<TextBlock>().Any(static text => text.Text?.Contains("nowhere") == true);
    }

    /// <summary>
    /// Ends when the player is signed in or a dialog is shown, and does not tell which. An earlier
    /// dialog must be closed before the call.
    /// </summary>
    private void LogIn(HeadlessGame game, string password)
    {
        game.LetSettle();
        // A sign-in that the game began by itself at the start has to finish first, or the click
        // could meet a busy card.
        game.RunUntil(() => !AccountManager.IsLoginFlowBusy, atMostSeconds: 20);
        Card.AccountField.Value = _player.Email;
        Card.PassField.Value = password;
        game.Click(Card.LoginButton);
        game.RunUntil(() => AccountManager.IsHttpLoginSucceed || UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 20);
        // The button is enabled again once the attempt is over. Without this wait, the next step
        // could begin while the card is still busy.
        game.RunUntil(() => Card.LoginButton.IsEnabled, atMostSeconds: 20);
        game.Run(0.1f);
    }
}
