using Network.Common;
using Network.ServerRpc;

namespace Vantrel.Server;

/// <summary>A battle server that has registered.</summary>
internal sealed class BattleNode(LobbyPeer peer, BattleServer address, string containerGuid)
{
    /// <summary>How long other servers are preferred after this one has not opened a room in time.</summary>
    private static readonly TimeSpan Backoff = TimeSpan.FromMinutes(1);

    /// <summary>Number of datagrams in flight between own servers at which further long messages wait: many at once would break the link.</summary>
    public const int MaxDatagramsInFlight = 32;

    /// <summary>
    /// Orders to open a room that have not been sent yet. The shortest comes first, so that short ones do not wait for long ones.
    /// </summary>
    private readonly PriorityQueue<(uint Room, PackedMessage Order), int> _orders = new();
    private readonly Dictionary<uint, (TaskCompletionSource<ErrorCode> Answer, TimeSpan Deadline)> _opening = [];

    public BattleServer Address => address;
    public string ContainerGuid => containerGuid;
    public LobbyPeer Peer => peer;

    /// <summary>Time until which other servers are preferred, since this one did not open a room in time, and may hang.</summary>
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

    /// <summary>Answers the requests for rooms whose deadline is over at the given time.</summary>
    public void TimeOutRequests(TimeSpan now)
    {
        foreach ((uint uid, (TaskCompletionSource<ErrorCode> answer, TimeSpan deadline)) in _opening)
        {
            if (now < deadline || !_opening.Remove(uid))
                continue;

            // Set this before the answer: on the answer, the caller chooses another server at once.
            BackoffUntil = deadline + Backoff;
            answer.SetResult(ErrorCode.ErrorCodeBattleDown);
        }
    }

    private void SendOrders()
    {
        while (peer.Link.SendBacklog < MaxDatagramsInFlight && _orders.TryDequeue(out (uint Room, PackedMessage Order) next, out _))
        {
            // Skip orders that have timed out.
            if (_opening.ContainsKey(next.Room))
                peer.Send(next.Order);
        }
    }
}
