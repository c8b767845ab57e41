/*
 * Tests friends, chat, clans, daily check-in and token shop in the social panel, with a headless
 * game on one side and a running server on the other. A second player, where needed, acts directly
 * on the server, and the panel has to pick up the result. Open shows the panel and chooses a tab;
 * ClickIn, Rows and Texts then work on its virtualized lists. Since answers come over the network,
 * steps wait with RunUntil for a text or state before the next click.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Frontend.Runtime.Impl.GameImpl.Event;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.WorkshopOnline;
using Xunit;

namespace Vantrel.Tests.UI.Network;

/// <summary>The social panel, connected to a real server.</summary>
public sealed class SocialPanelTests : IDisposable
{
    /// <summary>The game reads the workshop's list when it starts, so the shop's package has to exist before.</summary>
    private readonly SignedInGame _player = new(prepare: static server => SignedInGame.RunSync(async () =>
    {
        // The archive is written into the server's data folder and published there. Its id "p" is
        // the one that the shop offer names in the token test.
        string archive = Path.Combine(server.Data, "upload");
        await File.WriteAllBytesAsync(archive, TinyPackages.Make("p"));
        await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
        return await scope.ServiceProvider.GetRequiredService<Publisher>().PublishAsync(null, archive, "Universal_p.modpack", new PublishForm());
    }));

    private HeadlessGame Game => _player.Game;
    private SocialPanel_ViewBinding View => Game.View<SocialPanel_ViewBinding>();

    public void Dispose()
    {
        // On a busy machine, the chat may need a second attempt, so the error of the first is ignored.
        string[] errors = [.. Game.Errors.Where(static line => !line.Contains("Socket.IO connect failed"))];
        // The errors were copied before this, as the game ends here. They are asserted last, so a
        // failure cannot skip the removal of the installed packages.
        _player.Dispose();
        RetryingFile.DeleteFolder(WorkshopPackageInstaller.InstallRoot);
        Assert.Empty(errors);
    }

    [Fact]
    public void Two_become_friends_and_talk()
    {
        TestPlayer bob = _player.Register("Bob");
        // Bob sends the request over the web interface, so the player finds it waiting when the
        // panel opens.
        SignedInGame.RunSync(() => bob.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = _player.Me.Id }));
        Open(View => View.FriendsTab);
        // An open request does not make a friend: the friend list must still say that it is empty.
        Game.RunUntil(() => View.FriendsHintLabel is { IsVisible: true, Text: { } text } && text == LocalizationManager.Get("FriendsEmpty"), 60);
        Game.Click(View.FriendRequestsSubTab);
        ClickIn(View.FriendList, "friend-action-btn");
        // Accepting removes the request, so the emptied list shows that the server has taken the
        // answer.
        Game.RunUntil(() => View.FriendsHintLabel.Text == LocalizationManager.Get("FriendRequestsEmpty"), 60);

        Game.Click(View.FriendListSubTab);
        ClickIn(View.FriendList, "friend-chat-btn");
        Game.RunUntil(() => View.FriendChatHintLabel.Text == LocalizationManager.Get("ChatEmpty"), 60);
        Game.Click(View.FriendChatInputField);
        Game.Type("hello");
        Game.Press(Key.Enter);
        Game.RunUntil(() => Texts(View.FriendChatMessageList, "dm-text") is ["hello"], 60);
        // The style class sets the player's own lines apart from the friend's.
        Assert.Contains("sp-dm-mine", Rows(View.FriendChatMessageList, "sp-dm").Single().Classes);

        // The chat loses its connection for a moment.
        Game.Click(View.FriendChatInputField);
        Game.Type("wait");
        _player.Server.App.Services.GetRequiredService<ChatSockets>().Drop(_player.Me.Id);
        // The server has dropped the socket, but the game needs a moment to notice. Enter before
        // that would test a connection that still seems open.
        Game.RunUntil(() => !SocketIOManager.IsConnected, 60);
        Game.Press(Key.Enter);
        // A line that cannot be sent stays in the field, so the player loses nothing.
        Assert.Equal("wait", View.FriendChatInputField.Value);
        // After reconnecting, "hello" stands there once: history is not doubled, and "wait" was
        // not sent behind the player's back.
        Game.RunUntil(() => SocketIOManager.IsConnected && Texts(View.FriendChatMessageList, "dm-text") is ["hello"], 60);

        // The first press ends the typing, the second closes the panel on any tab.
        Game.Press(Key.Escape);
        Game.Press(Key.Escape);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL));
    }

    [Fact]
    public void Who_asks_for_friendship_twice_hears_that_the_first_request_still_stands()
    {
        _player.Register("Bob");
        Open(View => View.FriendsTab);
        Game.Click(View.FriendSearchField);
        Game.Type("Bob");
        Game.Press(Key.Enter);
        // The same button is pressed twice: the first answer confirms the request, the second says
        // that it exists. Each dialog is confirmed before the next round, as it would lie over the
        // list.
        foreach (string answer in new[] { "FriendRequestSent", "FriendRequestExists" })
        {
            ClickIn(View.FriendList, "friend-action-btn");
            Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG) && Game.View<GameDialog_ViewBinding>().MessageLabel.Text == LocalizationManager.Get(answer), 20);
            Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        }
    }

    [Fact]
    public void A_player_finds_a_clan_joins_and_leaves_it()
    {
        TestPlayer bob = _player.Register("Bob");
        // Bob founds the clan on the server and is its first member, which is why two are expected
        // after the player joins.
        SignedInGame.RunSync(async () =>
        {
            await using AsyncServiceScope scope = _player.Server.App.Services.CreateAsyncScope();
            return await scope.ServiceProvider.GetRequiredService<Clans>().FoundAsync(bob.Id, "Wolves", "We howl.", "#336699");
        });

        Open(View => View.ClanTab);
        ClickIn(View.ClanList, "clan-item-action");
        Game.Press(Key.Escape);
        // Escape refuses the question. The pause gives a wrongly sent request time to show the
        // clan before the check.
        Game.Run(0.5f);
        Assert.False(View.ClanInfoHeader.IsVisible);

        ClickIn(View.ClanList, "clan-item-action");
        Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Game.RunUntil(() => View.ClanInfoHeader.IsVisible && Texts(View.ClanList, "clan-member-nick").Length == 2, 60);
        Assert.Equal(("Wolves", "1 / 1"), (View.ClanNameLabel.Text, View.ClanPageLabel.Text));
        // Joining ends with another dialog, which has to be closed before the tabs can be clicked.
        Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Game.Click(View.ClanChatSubTab);
        Game.RunUntil(() => View.ClanChatHintLabel.Text == LocalizationManager.Get("ChatEmpty"), 60);
        Game.Click(View.ClanMembersSubTab);

        Game.Click(View.ClanLeaveButton);
        Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        // Bob is still a member, so the clan outlives the player's leaving and is found in the
        // search again.
        Game.RunUntil(() => View.ClanSearchBar.IsVisible && Texts(View.ClanList, "clan-item-name") is ["Wolves"], 60);
    }

    [Fact]
    public void Looking_in_is_paid_once_a_day()
    {
        Open(View => View.SocialAccountTab);
        Game.RunUntil(() => View.CheckInButton.IsEnabled, 60);
        Game.Click(View.CheckInButton);
        Game.RunUntil(() => Equals(View.CheckInButton.Content, LocalizationManager.Get("CheckInDoneToday")), 60);
        Assert.False(View.CheckInButton.IsEnabled);
        Assert.NotEqual("0", View.CheckInBalanceLabel.Text);
        // Seven boxes, of which only the first is done: a new player is on the first day.
        Assert.Equal([true, false, false, false, false, false, false],
            View.CheckInStrip.GetLogicalDescendants().OfType<Border>().Select(static box => box.Classes.Contains("sp-checkin-box-done")));
    }

    [Fact]
    public void Tokens_buy_what_the_shop_offers_as_long_as_they_last()
    {
        IServiceProvider services = _player.Server.App.Services;
        // The check-in below brings 0.1 tokens and the offer costs 0.05, so there is enough for
        // two purchases: 0.1, then 0.05, then 0. The third must be refused.
        services.GetRequiredService<SiteContent>().Set(new SiteFile { shop = [new ShopOffer { _id = "tank", name = "Tank", modPackUid = "p", tokenCost = 0.05f, expireDurationInHours = 1 }] });
        SignedInGame.RunSync(async () =>
        {
            await using AsyncServiceScope scope = services.CreateAsyncScope();
            return await scope.ServiceProvider.GetRequiredService<Rewards>().CheckInAsync(_player.Me.Id);
        });

        Open(View => View.SocialAccountTab);
        Game.RunUntil(() => View.CheckInBalanceLabel.Text == "0.1", 60);
        Buy(LocalizationManager.Format("TokenShopBoughtFmt", "Tank"));
        // The package must be in the game before the second purchase, which expects the answer for
        // an installed one.
        Game.RunUntil(static () => TinyPackages.InGame.Contains("p"), 60);
        Buy(LocalizationManager.Format("TokenShopInstalledFmt", "Tank"));
        // Wait for the new balance, so that the third attempt starts from zero.
        Game.RunUntil(() => View.CheckInBalanceLabel.Text == "0", 60);
        Buy(LocalizationManager.Get("TokenShopNotEnough"));

        // Each purchase has to be confirmed in a dialog, and the answer then comes as a toast.
        // Waiting for the exact text skips a toast left from the purchase before.
        void Buy(string answer)
        {
            ClickIn(View.TokenShopList, "shop-item-buy");
            Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG), 20);
            Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
            Game.RunUntil(() => Game.View<GameDialog_ViewBinding>().ToastLabel.Text == answer, 60);
        }
    }

    [Fact]
    public void The_panel_makes_way_when_a_battle_begins()
    {
        Open(View => View.FriendsTab);
        VtrEventManager.FastDispatchEvent<NetworkRoomJoinedEvent>();
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL));
        // The panel is closed but not locked: the player can open it again after joining.
        PlayerHands.Part<NetworkOverlapXmlComponent>().ShowSocialPanel();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL), 5);
    }

    /// <summary>
    /// Lists only rows that are realized, sorted by index. A row without the part is left out, so
    /// the result can be shorter than the list.
    /// </summary>
    private static Control[] Rows(VirtualizedList list, string part) =>
        [.. list.GetRealizedContainers().OrderBy(list.IndexFromContainer).Select(row => UDocUIUtil.FindElement<Control>(row, part)).OfType<Control>()];

    /// <summary>
    /// The part must be a TextBlock in each row; the cast throws for any other control.
    /// </summary>
    private static string?[] Texts(VirtualizedList list, string part) => [.. Rows(list, part).Select(static label => ((TextBlock)label).Text)];

    private void Open(Func<SocialPanel_ViewBinding, Button> tab)
    {
        PlayerHands.Part<NetworkOverlapXmlComponent>().ShowSocialPanel();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL), 5);
        Game.Click(tab(View));
    }

    /// <summary>
    /// Waits until a row offers the button, then clicks the middle of the first one. With several
    /// rows, the topmost is meant.
    /// </summary>
    private void ClickIn(VirtualizedList list, string button)
    {
        Game.RunUntil(() => Rows(list, button).Length > 0, 60);
        Game.Click(Game.MiddleOf(Rows(list, button)[0]));
    }
}
