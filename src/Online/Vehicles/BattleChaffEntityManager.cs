using Frontend.Runtime.Impl.GameImpl.Extension;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Shows the chaff that the server reports, for its remaining time.</summary>
public sealed class BattleChaffEntityManager
{
    /// <param name="vehicleId">The vehicle that released the chaff. It may be gone.</param>
    /// <param name="position">Position of the cloud.</param>
    /// <param name="velocity">Velocity of the vehicle that released the chaff.</param>
    /// <param name="endTime">Battle time at which the cloud disappears.</param>
    public void CreateClientChaff(uint vehicleId, Network.Battle.Vector3 position, Network.Battle.Vector3 velocity, double endTime)
    {
        if (BattleService.G is not { } battle)
            return;

        var left = (float)(endTime - battle.GetNetworkTime());
        if (!(left > 0))
            return;

        ChaffCloudManager.Instance.Deploy(new CreateChaffParameter
        {
            Vehicle = battle.VehicleEntityManager.GetVehicleEntityFromVehicleId(vehicleId)?.Vehicle,
            Position = position.ToQuelt(),
            Duration = left,
            Velocity = velocity.ToQuelt()
        });
    }
}
