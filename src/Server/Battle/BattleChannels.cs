using Network.Battle;

namespace Vantrel.Server;

internal static class BattleChannels
{
    /// <summary>What the next message of its kind makes worthless is sent once; everything else until it has arrived.</summary>
    public static KcpChannel Of(WireRecord message) => message is RspBroadcastVehicleTransformMove or RspBroadcastPlayerTankMovement
        or RspBroadcastPlayerTurretTransform or RspBroadcastPlayerFire or RspBroadcastPlayerBulletFire or RspHostPlayerBaseFire or RspHostPlayerBaseState
        ? KcpChannel.Unreliable
        : KcpChannel.Reliable;
}
