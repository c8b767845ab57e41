/*
 * Tests the lobby's global chat with scripted players in a test cluster whose clock moves only
 * when a test advances it. Join logs a player in and enters the chat, Say posts a line, and the
 * answers are read from the player's Lobby. Covered are the lines a newcomer has missed, what
 * guests may post, the pause between lines, and the limits on room links from one subnet.
 */
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class GlobalChatTests : IDisposable
{
    private readonly TestCluster _cluster = new();

    public void Dispose() => _cluster.Dispose();

    [Fact]
    public void Players_who_join_get_the_chat_lines_they_have_missed()
    {
        // Without this, the lines below would be refused, as no time passes between them.
        _cluster.Settings.ChatInterval = 0;
        ScriptedPlayer anna = Join("Anna", lastLine: 0);
        for (int i = 1; i <= 60; i++)
            Say(anna, $"line {i}");
        int last = anna.Lobby.TakeAll<RspGlobalChat>()[^1].Uid;
        // Ben claims to have seen everything up to three lines before the end, so he gets exactly
        // the last three.
        RspGlobalChat[] missed = Join("Ben", last - 3).Lobby.TakeAll<RspGlobalChat>();
        Assert.Equal(["line 58", "line 59", "line 60"], missed.Select(static line => line.Text));

        // EndSession also removes the player's lines.
        _cluster.Lobby.EndSession("Anna", isBanned: false);
        // Dora has seen nothing and still gets nothing, because the only speaker's lines went with
        // her session.
        Assert.Empty(Join("Dora", lastLine: 0).Lobby.TakeAll<RspGlobalChat>());
        anna = Join("Anna", last);
        for (int i = 1; i <= 60; i++)
            Say(anna, $"line {i}");
        last = anna.Lobby.TakeAll<RspGlobalChat>()[^1].Uid;

        // Another lobby has other line numbers, and so has this one after a restart.
        Assert.Equal(50, Join("Cora", last + 5000).Lobby.TakeAll<RspGlobalChat>().Length);
        _cluster.Time.Advance(TimeSpan.FromMinutes(2));
        _cluster.RestartLobby();
        anna = Join("Anna", last);
        for (int i = 1; i <= 100; i++)
            Say(anna, $"new line {i}");
        // The number from before the restart must not hide the new lines. Cora is treated as a
        // newcomer and gets 50 of the 100, the most that joining brings.
        Assert.Equal(50, Join("Cora", last).Lobby.TakeAll<RspGlobalChat>().Length);
    }

    [Fact]
    public void Guests_may_only_post_links_to_rooms()
    {
        // Anna is there to receive what the guest posts.
        ScriptedPlayer anna = Join("Anna", lastLine: 0), guest = _cluster.Enter("Ben", UserRole.Guest);
        Say(guest, "hello");
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, guest.Lobby.Take<RspGlobalChat>().ErrorCode);

        // The lobby fills in what a link says about its room.
        guest.Open(ScriptedPlayer.NewRoom());
        guest.Tell(new CmdGlobalChat
        {
            ChatType = EGlobalChatType.EGlobalChatTypeMagicLink,
            MagicLinkType = EMagicLinkType.EMagicLinkTypeRoom,
            MagicLinkContent = Wire.Write(new RoomMagicLinkContent { RoomUid = guest.Ticket.RoomUid, RoomMiscInfo = new RoomMiscInfo { RoomName = "anything" } })
        });
        var link = Wire.Read<RoomMagicLinkContent>(anna.Lobby.Take<RspGlobalChat>().MagicLinkContent);
        // Number and name come from the real room; the name "anything" that the guest sent is
        // lost.
        Assert.Equal((guest.Ticket.RoomUid, guest.Ticket.OneRoom!.RoomInfo!.RoomName), (link.RoomUid, link.RoomMiscInfo!.RoomName));
    }

    [Fact]
    public void Chat_lines_without_a_pause_between_them_are_refused()
    {
        ScriptedPlayer anna = Join("Anna", lastLine: 0);
        // The line break becomes a space, or the second half would look like a line from Ben.
        Say(anna, "one\nBen: one, too");
        Say(anna, "two");
        // The clock has not moved, so the second line is refused, and the refusal does not repeat
        // its text.
        Assert.Equal([(ErrorCode.ErrorCodeSuccess, "one Ben: one, too"), (ErrorCode.ErrorCodeFrequentRequest, "")], anna.Lobby.TakeAll<RspGlobalChat>().Select(static line => (line.ErrorCode, line.Text)));
    }

    [Fact]
    public void Room_links_from_one_subnet_do_not_flood_the_chat()
    {
        // The subnets matter: Anna is alone on 1, the guests share 2, and Ben comes from 3.
        ScriptedPlayer anna = Join("Anna", lastLine: 0, home: 1);
        Say(anna, "hello");
        ScriptedPlayer[] guests = [.. Enumerable.Range(0, 4).Select(number => Join($"Guest {number}", lastLine: 0, home: 2))];
        uint room = guests[0].Open(ScriptedPlayer.NewRoom()).Ticket.RoomUid;
        // The guests try 400 times in 100 seconds, each of them pausing for a second between
        // links.
        for (int second = 0; second < 100; second++)
        {
            foreach (ScriptedPlayer guest in guests)
                guest.Tell(new CmdGlobalChat { ChatType = EGlobalChatType.EGlobalChatTypeMagicLink, MagicLinkType = EMagicLinkType.EMagicLinkTypeRoom, MagicLinkContent = Wire.Write(new RoomMagicLinkContent { RoomUid = room }) });
            _cluster.Time.Advance(TimeSpan.FromSeconds(1));
        }

        // Anna's own "hello" is among these, so between 59 and 74 links got through.
        Assert.InRange(anna.Lobby.TakeAll<RspGlobalChat>().Length, 60, 75);
        // The links must not push the written line out of what a newcomer gets.
        Assert.Equal("hello", Join("Ben", lastLine: 0, home: 3).Lobby.TakeAll<RspGlobalChat>()[0].Text);
    }

    [Fact]
    public void A_whole_class_on_one_subnet_can_chat()
    {
        ScriptedPlayer[] friends = [.. Enumerable.Range(0, 30).Select(number => Join($"Friend {number}", lastLine: 0, home: 1))];
        // Thirty lines at the same moment from one subnet: the limit on links must not apply to
        // text.
        foreach (ScriptedPlayer friend in friends)
            Say(friend, "hello");
        for (int second = 0; second < 90; second++)
        {
            _cluster.Time.Advance(TimeSpan.FromSeconds(1));
            // The friends take turns, so each of them speaks every 30 seconds.
            Say(friends[second % 30], "I am here, too");
        }

        // The 30 greetings and the 90 later lines, with none refused.
        Assert.Equal(120, friends[0].Lobby.TakeAll<RspGlobalChat>().Count(static line => line.ErrorCode == ErrorCode.ErrorCodeSuccess));
    }

    /// <summary>
    /// The subnet is set before the login. lastLine is the Uid of the last line the player claims
    /// to have seen, with 0 for none.
    /// </summary>
    private ScriptedPlayer Join(string name, int lastLine, ulong home = 0)
    {
        var player = new ScriptedPlayer(_cluster, name) { Lobby = { Subnet = home } };
        player.LogIn(_cluster.GiveTicket(name));
        player.Tell(new CmdOperateGlobalChat { OperateType = EChatOperateType.EChatOperateTypeJoin, LastRecUid = lastLine });
        return player;
    }

    /// <summary>
    /// Does not check the outcome: a refusal also arrives as an RspGlobalChat, with an error code.
    /// </summary>
    private static void Say(ScriptedPlayer player, string text) => player.Tell(new CmdGlobalChat { ChatType = EGlobalChatType.EGlobalChatTypeText, Text = text });
}
