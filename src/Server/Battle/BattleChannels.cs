using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

internal static class BattleChannels
{
    /// <summary>What the next message of its kind makes worthless is sent once; everything else until it has arrived: kills too, which stand in everybody's list.</summary>
    public static KcpChannel Of(WireRecord message) => message is RspBroadcastVehicleTransformMove or RspBroadcastPlayerTankMovement
        or RspBroadcastPlayerTurretTransform or RspBroadcastPlayerFire or RspBroadcastPlayerBulletFire or RspHostPlayerBaseState
        or RspHostPlayerBaseFire { BaseFire.FireCallbackType: not EBaseFireCallback.EBaseFireCallbackDestroyed }
        ? KcpChannel.Unreliable
        : KcpChannel.Reliable;

    /// <summary>A report that goes on to others until it has arrived, and so fills their lines.</summary>
    public static bool IsReliable(WireRecord report) => report is not (CmdHeartBeat or CmdPlayerVehicleTransformMove or CmdPlayerTankMovement
        or CmdPlayerTurretTransform or CmdPlayerFire or CmdPlayerBulletFire or CmdHostPlayerBaseState
        or CmdHostPlayerBaseFire { BaseFire.FireCallbackType: not EBaseFireCallback.EBaseFireCallbackDestroyed });
}
