using GServerSharedLibs.Security;
using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

/// <summary>Plays the recording of a battle to a reviewer, who judges a player in it and only watches.</summary>
internal sealed class ReviewRoom(uint uid, string recording, BattleSettings settings, TimeProvider time) : IBattle
{
    /// <summary>The reviewer's ID, which no player in the battle has.</summary>
    private const uint ReviewerId = BattleSnapshot.NoLogicHost - 1;

    private readonly long _start = time.GetTimestamp();
    private IPeer? _reviewer;
    private IEnumerator<ReplayRecordMessage>? _messages;
    private double _offset;

    public uint Uid => uid;
    public bool IsOver { get; private set; }
    public int PeopleCount => _reviewer is null ? 0 : 1;

    private double Now => time.GetElapsedTime(_start).TotalSeconds;

    public bool Join(IPeer link, JoinTicketPayload ticket, AvatarInfo avatar)
    {
        _reviewer?.CloseGracefully();
        _reviewer = link;
        _messages?.Dispose();
        _messages = BattleRecorder.Read(recording).GetEnumerator();
        double begin = _messages.MoveNext() ? _messages.Current.NetworkTime : 0;
        _offset = begin - Now;
        link.Send(new RspJoinBattleRoom
        {
            ErrorCode = ErrorCode.ErrorCodeSuccess,
            BattleSnapshot = new BattleSnapshot
            {
                NetworkTime = begin,
                LogicHostPlayerId = BattleSnapshot.NoLogicHost,
                MainPlayerState = new MainPlayerState { SelfPlayerId = ReviewerId, SelfUserToken = ticket.UserToken, VehicleQueue = new UserVehicleQueue() },
                GameModeState = new GameModeState { BaseGameModeState = new BaseGameModeState { Score = new GameModeScore() } }
            }
        });
        return true;
    }

    public void Receive(IPeer link, WireRecord message, int length) { }

    public void Leave(IPeer link)
    {
        if (link == _reviewer)
            Close();
    }

    public void Tick()
    {
        if (_reviewer is null)
        {
            IsOver |= Now >= settings.EmptyRoomLife;
            return;
        }

        // After the last message the battlefield stays, as the reviewer still has to decide.
        while (_messages?.Current is { } next && next.NetworkTime <= Now + _offset)
        {
            WireRecord message = MessageCodec.Unpack(next.Body);
            _reviewer.Send(message, BattleChannels.Of(message));
            if (_messages.MoveNext())
                continue;
            _messages.Dispose();
            _messages = null;
        }
    }

    public void Close()
    {
        IsOver = true;
        _reviewer?.CloseGracefully();
        _messages?.Dispose();
        _messages = null;
    }
}
