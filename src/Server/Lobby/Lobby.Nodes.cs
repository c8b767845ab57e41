/*
 * Keeps the battle servers on which rooms can be opened. AddNode checks an offer, answers it and
 * enters the server in _nodes, from which FindNode chooses. LoseNode takes a server out and closes
 * its rooms. ReceiveFromNode hands on what a registered server sends, and FindRoomOf limits room
 * messages to the server's own rooms.
 */
using System.Net;
using System.Security.Cryptography;
using System.Text;
using GServerSharedLibs.Lib;
using Network.Common;
using Network.ServerRpc;

namespace Vantrel.Server;

// Registration and loss of battle servers.
public sealed partial class Lobby
{
    private readonly List<BattleNode> _nodes = [];

    private void AddNode(LobbyPeer peer, CmdAddBattleServer offer)
    {
        // The comparison takes equally long wherever the bytes differ, so its duration does not
        // tell how much of a guess is right.
        bool isSecretRight = CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(offer.RegisterSecret), Encoding.UTF8.GetBytes(_keys.RegisterSecret));
        // The secret comes first, so that a stranger does not learn whether the version or the
        // data would pass.
        ErrorCode refusal = !isSecretRight ? ErrorCode.ErrorCodeInvalidAuthTicket
            : offer.BattleLib != LibVersion.BattleVersion ? ErrorCode.ErrorCodeInvalidVersion
            : offer.BattleServer is null || offer.ContainerGuid.Length == 0 ? ErrorCode.ErrorCodeInvalidParam
            : ErrorCode.ErrorCodeSuccess;
        peer.Send(new RspAddBattleSerer { ErrorCode = refusal });
        if (refusal != ErrorCode.ErrorCodeSuccess)
        {
            // The limit counts each subnet and reason separately, so a server that keeps trying
            // does not fill the log.
            if (_falseNodeLogLimiter.TryConsume((peer.Link.Subnet, refusal)))
                _log.LogWarning("Refused a battle server at {Address}: {Reason}.", peer.Link.Address, refusal);
            peer.Link.CloseGracefully();
            return;
        }

        // Remove the server's old registration first: its connection may be dead without the lobby having noticed.
        if (_nodes.Find(node => node.ContainerGuid == offer.ContainerGuid) is { } before)
            LoseNode(before);

        BattleServer address = offer.BattleServer!;
        // A server may leave its address empty, and then gets the one it connects from. A loopback
        // address is not filled in, as it would lead players to their own computers.
        if (address.Ip.Length == 0 && IPEndPoint.TryParse(peer.Link.Address, out IPEndPoint? from) && !IPAddress.IsLoopback(from.Address))
            address.Ip = from.Address.ToString();
        _nodes.Add(peer.Node = new BattleNode(peer, address, offer.ContainerGuid));
        peer.Link.IsAuthenticated = peer.Link.IsServer = true;
        _log.LogInformation("Battle server {Container} at {Address} is ready, port {Port}.", offer.ContainerGuid, peer.Link.Address, address.Port);
    }

    /// <summary>
    /// A second call for the same server does nothing.
    /// </summary>
    private void LoseNode(BattleNode node)
    {
        if (!_nodes.Remove(node))
            return;

        node.Peer.Node = null;
        // This time lies beyond any deadline, so requests to the lost server need not wait for
        // theirs.
        node.TimeOutRequests(TimeSpan.MaxValue);
        foreach (LobbyRoom room in _rooms.Values.Where(room => room.Node == node).ToArray())
            CloseRoom(room);
        _log.LogInformation("Battle server {Container} is gone; {Count} are left.", node.ContainerGuid, _nodes.Count);
    }

    private void ReceiveFromNode(BattleNode node, WireRecord message)
    {
        // Messages of other types, or about rooms that are not this server's, are ignored.
        switch (message)
        {
            case RspCreateBattleServerRoom answer:
                node.OnRoomOpened(answer);
                break;
            case CmdNotifyBattleServerRoomPlayerNumber count when FindRoomOf(node, count.RoomUid) is { } room:
                room.SetPlayerCount(count.PlayerNumber);
                break;
            case CmdNotifyBattleServerRoomDestroyed end when FindRoomOf(node, end.RoomUid) is { } room:
                CloseRoom(room);
                break;
            case CmdReportGameReplay report:
                Run(AddReportAsync(node, report));
                break;
        }
    }

    private LobbyRoom? FindRoomOf(BattleNode node, uint uid) => _rooms.GetValueOrDefault(uid) is { } room && room.Node == node ? room : null;
}
