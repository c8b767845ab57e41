using System.Diagnostics;
using GServerSharedLibs.Interface;
using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Message.Battle;

/// <summary>
/// Dispatches the battle server's messages to the running battle. The answer to the join starts the battle; earlier messages are queued
/// until then.
/// </summary>
public sealed partial class BattleMessageHandler : MainThreadMessageImplGameHandler
{
    private readonly Queue<(Route Route, WireRecord Message)> _battleModeMessages = new();

    /// <summary>In seconds. A full battle needs far less. This limits how much of each frame a flood of messages can take.</summary>
    protected override double MaxTickSeconds => 0.02;

    public BattleMessageHandler() => AddRoutes();

    private static AbstractNetBattleGameMode G => BattleService.G!;

    public override void TickOnMainThread()
    {
        base.TickOnMainThread();
        long start = Stopwatch.GetTimestamp();
        while (BattleService.G is not null && Stopwatch.GetElapsedTime(start).TotalSeconds < MaxTickSeconds && _battleModeMessages.TryDequeue(out (Route Route, WireRecord Message) next))
        {
            try
            {
                next.Route.Handle(next.Message);
            }
            catch (Exception e)
            {
                GameLog.Error(LogModule.Network, $"Failed to consume battle message: {next.Route.Id}", e);
            }
        }
    }

    /// <summary>Drops the queue, so that messages of one battle do not reach the next one.</summary>
    public void ClearQueuedMessages() => _battleModeMessages.Clear();

    protected override void HandleMessageOnMainThread(int connectionId, uint messageId, object message)
    {
        if (message is RspJoinBattleRoom answer)
            Join(answer);
        else
            _battleModeMessages.Enqueue((RouteOf(messageId), (WireRecord)message));
    }

    /// <summary>
    /// Starts the battle. After an error, tells the player and closes the connection: the battle service then returns the player to the garage, once.
    /// </summary>
    private static void Join(RspJoinBattleRoom answer)
    {
        ErrorCode result = answer.ErrorCode;
        try
        {
            if (result == ErrorCode.ErrorCodeSuccess)
            {
                OneRoom room = BattleService.OneRoom!;
                IService<BattleService>.Instance.StartBattleMode(room.BattleModeSetting!);
                G.SetGameMode(room);
                G.SetSnapshot(answer.BattleSnapshot!);
                return;
            }
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Network, $"The battle in room {BattleService.RoomUid} cannot begin: {e}");
            result = ErrorCode.ErrorCodeInvalidData;
        }

        // If the ticket is invalid, say that the room's ticket has expired: the usual text for this error speaks of the player's sign-in.
        GameErrorCodeHelper.Handle(result, result == ErrorCode.ErrorCodeInvalidAuthTicket ? "JoinTicketExpired" : null);
        BattleKcpClientManager.Instance.DisConnect();
    }
}
