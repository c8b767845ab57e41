using Frontend.Runtime.Impl.GameImpl.Extension;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Shows the chaff of other players for its remaining time.</summary>
public sealed class BattleChaffEntityManager
{
    /// <param name="vehicleId">The vehicle that released it, which may be gone.</param>
    /// <param name="position">Where it hangs.</param>
    /// <param name="velocity">Of the vehicle.</param>
    /// <param name="endTime">In the battle's time.</param>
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
