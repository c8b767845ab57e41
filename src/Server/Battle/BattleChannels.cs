using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

internal static class BattleChannels
{
    /// <summary>What the next message of its kind makes worthless is sent once; everything else until it has arrived.</summary>
    public static KcpChannel Of(WireRecord message) => message is RspBroadcastVehicleTransformMove or RspBroadcastPlayerTankMovement
        or RspBroadcastPlayerTurretTransform or RspBroadcastPlayerFire or RspBroadcastPlayerBulletFire or RspHostPlayerBaseFire or RspHostPlayerBaseState
        ? KcpChannel.Unreliable
        : KcpChannel.Reliable;

    /// <summary>A report that goes on to others until it has arrived, and so fills their lines.</summary>
    public static bool IsLasting(WireRecord report) => report is not (CmdHeartBeat or CmdPlayerVehicleTransformMove or CmdPlayerTankMovement
        or CmdPlayerTurretTransform or CmdPlayerFire or CmdPlayerBulletFire or CmdHostPlayerBaseFire or CmdHostPlayerBaseState);
}
