namespace Vantrel.Core.GameMode;

/// <summary>Lets everybody appear as far from all others as can be.</summary>
public sealed class FreeForAllSpawnPlugin(FreeForAllGameMode mode) : GameModePlugin
{
    /// <summary>Where units are about to stand that are still being put together.</summary>
    private readonly Dictionary<AbstractBattlePlayer, Vector3> _pending = [];

    /// <summary>Sends a player into the battle. Nothing happens if the map has no place for such a vehicle.</summary>
    public void RequestSpawn(VehicleInfo vehicleInfo, AbstractBattlePlayer player)
    {
        Transform[] places = mode.GetSpawnPoints(vehicleInfo.GetPreferSpawnPointType());
        if (places.Length == 0)
            return;

        Vector3[] taken = [.. _pending.Values, .. GameModeManager.Instance.GetBattlePlayerList().Where(static other => other.IsAlive).Select(static other => other.Vehicle!.GetPosition())];
        Transform place = taken.Length == 0 ? places[0] : places.MaxBy(candidate => taken.Min(other => Vector3.DistanceSquared(candidate.Position, other)))!;
        Vector3 start = _pending[player] = SpawnHeight.For(vehicleInfo, place.Position);
        if (player.CreateVehicle(vehicleInfo, start, place.Rotation, unit => unit.OnVehicleLoaded.AddListener(() => _pending.Remove(player))) is null)
            _pending.Remove(player);
    }

    protected override void OnStart() { }

    protected override void OnStop() => _pending.Clear();
}
