namespace Vantrel.Core.GameMode;

/// <summary>Lets everybody appear as far from all others as can be.</summary>
public sealed class FreeForAllSpawnPlugin(FreeForAllGameMode mode) : GameModePlugin
{
    /// <summary>Sends a player into the battle. Nothing happens if the map has no place for such a vehicle.</summary>
    public void RequestSpawn(VehicleInfo vehicleInfo, AbstractBattlePlayer player)
    {
        Transform[] places = mode.GetSpawnPoints(vehicleInfo.GetPreferSpawnPointType());
        if (places.Length == 0)
            return;

        // Also where units are about to stand that are still being put together.
        Vector3[] taken = [.. GameModeManager.Instance.GetBattlePlayerList().Select(static other => other.Vehicle).OfType<BaseInitSystem>()
            .Where(static unit => !unit.IsDestroyed).Select(static unit => unit.IsLoaded ? unit.GetPosition() : unit.Anchor.Position)];
        Transform place = taken.Length == 0 ? places[0] : places.MaxBy(candidate => taken.Min(other => Vector3.DistanceSquared(candidate.Position, other)))!;
        player.CreateVehicle(vehicleInfo, SpawnHeight.For(vehicleInfo, place.Position), place.Rotation);
    }

    protected override void OnStart() { }
}
