using Network.Common;
using Network.ServerRpc;

namespace Vantrel.Server;

/// <summary>A battle server that has registered.</summary>
internal sealed class BattleNode(LobbyPeer peer, BattleServer address, string containerGuid)
{
    /// <summary>How long others come first after it has let somebody wait in vain.</summary>
    private static readonly TimeSpan Backoff = TimeSpan.FromMinutes(1);

    /// <summary>Datagrams on the way between own servers, from which on a long message waits: many at once would end the line.</summary>
    public const int MaxDatagramsInFlight = 32;

    /// <summary>For rooms that are still to be opened, the shortest first: nobody waits for a stranger's long one.</summary>
    private readonly PriorityQueue<(uint Room, PackedMessage Order), int> _orders = new();
    private readonly Dictionary<uint, (TaskCompletionSource<ErrorCode> Answer, TimeSpan Deadline)> _opening = [];

    public BattleServer Address => address;
    public string ContainerGuid => containerGuid;
    public LobbyPeer Peer => peer;

    /// <summary>It did not open a room in time, and may hang.</summary>
    public TimeSpan BackoffUntil { get; private set; }

    public Task<ErrorCode> OpenRoomAsync(CmdCreateBattleServerRoom room, TimeSpan deadline)
    {
        var answer = new TaskCompletionSource<ErrorCode>();
        _opening.Add(room.RoomUid, (answer, deadline));
        var order = new PackedMessage(room);
        _orders.Enqueue((room.RoomUid, order), order.Bytes.Length);
        SendOrders();
        return answer.Task;
    }

    public void Tick(TimeSpan now)
    {
        SendOrders();
        TimeOutRequests(now);
    }

    public void OnRoomOpened(RspCreateBattleServerRoom answer)
    {
        if (_opening.Remove(answer.RoomUid, out (TaskCompletionSource<ErrorCode> Answer, TimeSpan Deadline) waiting))
            waiting.Answer.SetResult(answer.ErrorCode);
    }

    /// <summary>Whoever waits for a room that this server does not open in time gets an answer all the same.</summary>
    public void TimeOutRequests(TimeSpan now)
    {
        foreach ((uint uid, (TaskCompletionSource<ErrorCode> answer, TimeSpan deadline)) in _opening)
        {
            if (now < deadline || !_opening.Remove(uid))
                continue;

            // First: whoever hears of it asks for another server at once.
            BackoffUntil = deadline + Backoff;
            answer.SetResult(ErrorCode.ErrorCodeBattleDown);
        }
    }

    private void SendOrders()
    {
        while (peer.Link.SendBacklog < MaxDatagramsInFlight && _orders.TryDequeue(out (uint Room, PackedMessage Order) next, out _))
        {
            // Nobody waits any more for one that was given up.
            if (_opening.ContainsKey(next.Room))
                peer.Send(next.Order);
        }
    }
}
