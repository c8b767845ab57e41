/*
 * Closes the lobby to players when the maintenance window begins or the server stops.
 * CheckMaintenance calls Close only on the change from open to closed. BeginShutdown calls it
 * directly and sets _isStopping, which keeps IsMaintained true, and with it the refusal of logins.
 */
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

// Maintenance. Games leave on any message about maintenance, so the message is sent only when the lobby closes.
public sealed partial class Lobby
{
    private bool _isClosed, _isStopping;

    /// <summary>Closes the lobby because the server is about to stop.</summary>
    public void BeginShutdown()
    {
        _isStopping = true;
        DateTimeOffset now = _time.GetUtcNow();
        Close(now, now.AddMinutes(Settings.RestartMinutes));
        // Close reaches only players; this also ends links without a session, but spares battle
        // servers.
        foreach (LobbyPeer stranger in _peers.Values.Where(static peer => peer.Node is null))
            stranger.Link.CloseGracefully();
    }

    /// <summary>
    /// Comparisons with null are false: without a start there is no maintenance, and without an end
    /// it goes on.
    /// </summary>
    private bool IsMaintained(DateTimeOffset now) => _isStopping || now >= Settings.MaintenanceStart && !(now >= Settings.MaintenanceEnd);

    private void CheckMaintenance(DateTimeOffset now)
    {
        bool wasClosed = _isClosed;
        _isClosed = IsMaintained(now);
        if (_isClosed && !wasClosed && !_isStopping)
            Close(Settings.MaintenanceStart!.Value, Settings.MaintenanceEnd ?? now.AddMinutes(Settings.RestartMinutes));
    }

    private void Close(DateTimeOffset start, DateTimeOffset end)
    {
        var notice = new PackedMessage(new RspBroadcastServerMaintain
        {
            IsMaintain = true,
            MaintainStartTime = start.ToUnixTimeSeconds(),
            MaintainEndTime = end.ToUnixTimeSeconds(),
            MaintainContent = Settings.MaintenanceText
        });
        // Iterate over a copy, as LogOut removes players from the lobby meanwhile.
        foreach (LobbyPeer player in Players.ToArray())
        {
            LogOut(player);
            player.Send(notice);
            player.Link.CloseGracefully();
        }

        foreach (LobbyRoom room in _rooms.Values)
            room.Node.Peer.Send(new CmdForceBattleRoomEnd { RoomUid = room.Uid });
        _log.LogInformation("The lobby is closed to players until {End}.", end);
    }
}
