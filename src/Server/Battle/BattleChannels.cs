using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

internal static class BattleChannels
{
    /// <summary>
    /// Channel of a message: unreliable for frequent ones whose loss does little harm, otherwise reliable. Kills are reliable, since every client
    /// shows them in its list.
    /// </summary>
    public static KcpChannel Of(WireRecord message) => message is RspBroadcastVehicleTransformMove or RspBroadcastPlayerTankMovement
        or RspBroadcastPlayerTurretTransform or RspBroadcastPlayerFire or RspBroadcastPlayerBulletFire or RspHostPlayerBaseState
        or RspHostPlayerBaseFire { BaseFire.FireCallbackType: not EBaseFireCallback.EBaseFireCallbackDestroyed }
        ? KcpChannel.Unreliable
        : KcpChannel.Reliable;

    /// <summary>Whether the report counts as reliable traffic, which fills the send queues of the other players.</summary>
    public static bool IsReliable(WireRecord report) => report is not (CmdHeartBeat or CmdPlayerVehicleTransformMove or CmdPlayerTankMovement
        or CmdPlayerTurretTransform or CmdPlayerFire or CmdPlayerBulletFire or CmdHostPlayerBaseState
        or CmdHostPlayerBaseFire { BaseFire.FireCallbackType: not EBaseFireCallback.EBaseFireCallbackDestroyed });
}
