/*
 * Drives the battle HUD, the spawn bar of a standard war and the replay report panel in a headless
 * game, with events from the tests in place of messages from a battle server. The constructor
 * waits for the runtime to load and switches offline mode off. A screen test calls Open,
 * dispatches events or clicks, then reads the view binding or the events the screen sent back.
 * Listeners sit on the static VtrEventManager, so each test that adds one removes it at its end.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Network;

public sealed class OnlineBattleScreenTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1);

    public OnlineBattleScreenTests()
    {
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        GameDataManager.OfflineMode.Set(false);
    }

    private GameModePanel_ViewBinding Hud => _game.View<GameModePanel_ViewBinding>();
    /// <summary>
    /// Reads the texts anew on each access, in tree order, so the first entry is the topmost line
    /// of the container.
    /// </summary>
    private string?[] ChatLines => [.. Hud.ChatMessageContainer.GetLogicalDescendants().OfType<TextBlock>().Select(static line => line.Text)];

    public void Dispose()
    {
        // The mode is static and outlives this game, so it has to be set back for tests that run
        // later in the process.
        GameDataManager.OfflineMode.Set(true);
        _game.EndWithoutErrors(_game);
    }

    [Fact]
    public void The_chat_keeps_its_newest_lines_for_a_while()
    {
        Open(UDocUIEnum.GAME_MODE_PANEL);
        for (int i = 1; i <= 6; i++)
            VtrEventManager.DispatchEvent(new BattleChatReceiveEvent { Message = $"line {i}" });
        Assert.Equal(["line 6", "line 5", "line 4", "line 3", "line 2"], ChatLines);
        _game.Run(4);
        VtrEventManager.DispatchEvent(new BattleChatReceiveEvent { Message = "<b>late</b>" });
        _game.Run(1.5f);
        // By now the first lines are 4 + 1.5 = 5.5 old and gone, while the late one has lasted
        // only 1.5. Its tags must appear as plain characters, not as formatting.
        Assert.Equal(["<b>late</b>"], ChatLines);
    }

    [Fact]
    public void Only_who_has_signed_in_writes_and_blanks_are_nothing()
    {
        // Collects what the chat sends during the whole test, so the count at the end also proves
        // that Escape, a click beside the field and the result screen sent nothing.
        var sent = new List<(string, bool)>();
        void Note(BattleChatSendEvent chat) => sent.Add((chat.Message, chat.IsTeamOnly));
        VtrEventManager.AddListener<BattleChatSendEvent>(Note);
        Open(UDocUIEnum.GAME_MODE_PANEL);

        // Nobody has signed in yet, so this click must not open the input bar.
        _game.Click(Hud.ChatOpenButton);
        Assert.False(Hud.ChatInputBar.IsVisible);
        AccountManager.Instance.ApplyLoginSession("ann@example.org", null, isHttpSession: false);
        _game.Click(Hud.ChatOpenButton);
        _game.Type("  ");
        _game.Press(Key.Enter);
        // Enter on two blanks sends nothing and leaves the bar open with the blanks still in the
        // field.
        Assert.True(Hud.ChatInputBar.IsVisible);

        _game.Click(Hud.ChatInputField);
        _game.Type("on my way ");
        _game.Press(Key.Enter);
        // The two blanks from before are still in front: "  " + "on my way " goes out untrimmed,
        // and to the team only, as no other choice was made.
        Assert.Equal([("  on my way ", true)], sent);
        Assert.False(Hud.ChatInputBar.IsVisible);

        _game.Click(Hud.ChatOpenButton);
        _game.Type("never mind");
        _game.Press(Key.Escape);
        Assert.False(Hud.ChatInputBar.IsVisible);

        // A click beside the input field closes the field, and the text stays.
        _game.Click(Hud.ChatOpenButton);
        _game.Type("no");
        _game.Click(Hud.ChatInputBar);
        Assert.False(Hud.ChatInputBar.IsVisible);

        // After the result the chat is closed.
        _game.Click(Hud.ChatOpenButton);
        GameModeManager.Instance.ShowVictoryOrDefault(true);
        // Both have to be gone: with the button still there, the player could open the chat again.
        Assert.False(Hud.ChatInputBar.IsVisible || Hud.ChatOpenButton.IsVisible);
        Assert.Single(sent);
        VtrEventManager.RemoveListener<BattleChatSendEvent>(Note);
    }

    /// <summary>
    /// The scale is 1 nearby, 0.75 at 27.5 metres and 0.5 at 80. The last argument of Assert.Equal
    /// compares to three decimals.
    /// </summary>
    [Theory]
    [InlineData(3, 1)]
    [InlineData(27.5f, 0.75f)]
    [InlineData(80, 0.5f)]
    public void Texts_over_far_places_are_small(float metres, float scale) => Assert.Equal(scale, GameModeChatXmlComponent.ScaleAt(metres), 3);

    [Fact]
    public void A_standard_war_offers_the_vehicles_that_are_left_and_the_one_from_the_garage_first()
    {
        // The test needs three different vehicles, as it indexes up to tanks[2].
        VehicleInfo[] tanks = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Take(3)];
        var asked = new List<VehicleInfo?>();
        void Note(StandardWarSpawnRequestEvent request) => asked.Add(request.VehicleInfo);
        VtrEventManager.AddListener<StandardWarSpawnRequestEvent>(Note);
        Open(UDocUIEnum.STANDARD_WAR_PANEL);
        StandardWarPanel_ViewBinding view = _game.View<StandardWarPanel_ViewBinding>();

        // An empty list outweighs IsVisible = true, because there is nothing to pick.
        VtrEventManager.DispatchEvent(new StandardWarPickBarEvent { IsVisible = true, VehicleList = [] });
        Assert.False(view.PickBar.IsVisible);
        // The garage holds the last of the three, so its name in the bar cannot come from the
        // order of the list.
        PlayerGameData.SelectedVehicleInfo = tanks[2];
        VtrEventManager.DispatchEvent(new StandardWarPickBarEvent { IsVisible = true, VehicleList = [.. tanks] });
        Assert.Equal(tanks[2].GetDisplayName(), view.PickVehicleName.Text);
        VehiclePickEvent.Raise(tanks[1]);
        // The picked tanks[1] is still in this list and stays picked. The next list lacks it, so
        // the choice falls to tanks[2], and the two clicks ask for tanks[1] and then tanks[2].
        VtrEventManager.DispatchEvent(new StandardWarAvailableVehiclesChangedEvent { VehicleList = [tanks[1], tanks[2]] });
        _game.Click(view.SpawnButton);
        VtrEventManager.DispatchEvent(new StandardWarAvailableVehiclesChangedEvent { VehicleList = [tanks[2]] });
        _game.Click(view.SpawnButton);
        Assert.Equal([tanks[1], tanks[2]], asked);
        Assert.Equal(tanks[2].GetDisplayName(), view.PickVehicleName.Text);

        VtrEventManager.DispatchEvent(new StandardWarAvailableVehiclesChangedEvent { VehicleList = [] });
        Assert.False(view.PickBar.IsVisible);
        VtrEventManager.RemoveListener<StandardWarSpawnRequestEvent>(Note);
    }

    [Fact]
    public void A_verdict_counts_once_it_is_confirmed_and_not_every_reviewer_may_ban()
    {
        int bans = 0, agreed = 0;
        void Ban(NetReportReplayBanEvent verdict) => bans++;
        void Agree(NetReportReplayAgreeBanEvent verdict) => agreed++;
        VtrEventManager.AddListener<NetReportReplayBanEvent>(Ban);
        VtrEventManager.AddListener<NetReportReplayAgreeBanEvent>(Agree);
        Open(UDocUIEnum.NET_REPORT_REPLAY_PANEL);
        NetReportReplayPanel_ViewBinding view = _game.View<NetReportReplayPanel_ViewBinding>();
        // Banning stays hidden until data arrives that allows it with IsShowBan.
        Assert.False(view.BanButton.IsVisible);

        VtrEventManager.DispatchEvent(new NetReportReplaySetDataEvent { NickName = "Eve", IsShowBan = true });
        // Each verdict opens a dialog first. The ban is cancelled and the agreement confirmed,
        // which gives the counts 0 and 1.
        _game.Click(view.BanButton);
        _game.Click(_game.View<GameDialog_ViewBinding>().CancelButton);
        _game.Click(view.AgreeBanButton);
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.Equal((0, 1), (bans, agreed));
        Assert.Equal("Eve", view.NickNameLabel.Text);
        VtrEventManager.RemoveListener<NetReportReplayBanEvent>(Ban);
        VtrEventManager.RemoveListener<NetReportReplayAgreeBanEvent>(Agree);
    }

    /// <summary>
    /// Showing a screen may take some frames, so this waits until the manager reports it, then runs
    /// a little longer before the caller reads or clicks.
    /// </summary>
    private void Open(UDocUIEnum screen)
    {
        UDocUIManager.Instance.ShowGameComponentUI(screen);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(screen), atMostSeconds: 5);
        _game.Run(0.1f);
    }
}
