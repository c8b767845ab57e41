using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class GlobalChatTests : IDisposable
{
    private readonly TestTown _town = new();

    public void Dispose() => _town.Dispose();

    [Fact]
    public void LatecomersGetTheLinesThatTheyLack()
    {
        _town.Settings.ChatInterval = 0;
        ScriptedPlayer anna = Join("Anna", lastLine: 0);
        for (int i = 1; i <= 60; i++)
            Say(anna, $"line {i}");
        int last = anna.Lobby.TakeAll<RspGlobalChat>()[^1].Uid;
        RspGlobalChat[] missed = Join("Ben", last - 3).Lobby.TakeAll<RspGlobalChat>();
        Assert.Equal(["line 58", "line 59", "line 60"], missed.Select(static line => line.Text));

        // Another lobby has other numbers, and this one has new ones after a restart.
        Assert.Equal(50, Join("Cora", last + 5000).Lobby.TakeAll<RspGlobalChat>().Length);
        _town.Time.Advance(TimeSpan.FromMinutes(2));
        _town.RestartLobby();
        anna = Join("Anna", last);
        for (int i = 1; i <= 100; i++)
            Say(anna, $"new line {i}");
        Assert.Equal(50, Join("Cora", last).Lobby.TakeAll<RspGlobalChat>().Length);
    }

    [Fact]
    public void GuestsMayOnlyPointToRooms()
    {
        ScriptedPlayer anna = Join("Anna", lastLine: 0), guest = _town.Enter("Ben", UserRole.Guest);
        Say(guest, "hello");
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, guest.Lobby.Take<RspGlobalChat>().ErrorCode);

        // What a link says of its room comes from the lobby.
        guest.Open(ScriptedPlayer.NewRoom());
        guest.Tell(new CmdGlobalChat
        {
            ChatType = EGlobalChatType.EGlobalChatTypeMagicLink,
            MagicLinkType = EMagicLinkType.EMagicLinkTypeRoom,
            MagicLinkContent = Wire.Write(new RoomMagicLinkContent { RoomUid = guest.Ticket.RoomUid, RoomMiscInfo = new RoomMiscInfo { RoomName = "anything" } })
        });
        var link = Wire.Read<RoomMagicLinkContent>(anna.Lobby.Take<RspGlobalChat>().MagicLinkContent);
        Assert.Equal((guest.Ticket.RoomUid, guest.Ticket.OneRoom!.RoomInfo!.RoomName), (link.RoomUid, link.RoomMiscInfo!.RoomName));
    }

    [Fact]
    public void NobodyTalksWithoutAPause()
    {
        ScriptedPlayer anna = Join("Anna", lastLine: 0);
        Say(anna, "one");
        Say(anna, "two");
        Assert.Equal([ErrorCode.ErrorCodeSuccess, ErrorCode.ErrorCodeFrequentRequest], anna.Lobby.TakeAll<RspGlobalChat>().Select(static line => line.ErrorCode));
    }

    private ScriptedPlayer Join(string name, int lastLine)
    {
        ScriptedPlayer player = _town.Enter(name);
        player.Tell(new CmdOperateGlobalChat { OperateType = EChatOperateType.EChatOperateTypeJoin, LastRecUid = lastLine });
        return player;
    }

    private static void Say(ScriptedPlayer player, string text) => player.Tell(new CmdGlobalChat { ChatType = EGlobalChatType.EGlobalChatTypeText, Text = text });
}
