namespace Vantrel.Core;

/// <summary>Sets the map area in which the player's next vehicle spawns; null for any.</summary>
public sealed class SpawnZoneSelectedEvent : IVtrEvent
{
    public SpawnZone? Zone;
}

/// <summary>Spawns a vehicle in the area that the player has selected, or else at any start point for its side.</summary>
public class SpawnZoneSelectionPlugin : GameModePlugin
{
    /// <summary>The area that the player has selected. It applies only to the next vehicle.</summary>
    private SpawnZone? _preSelectedZone;

    /// <summary>Spawns the player's vehicle as soon as a start point is free.</summary>
    public void RequestSpawn(VehicleInfo vehicleInfo, AbstractBattlePlayer player) =>
        RequestSpawn(vehicleInfo, player, (vehicle, point) => player.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, point), point.Rotation));

    /// <summary>Finds a free start point for the vehicle, and passes it to the callback.</summary>
    public virtual void RequestSpawn(VehicleInfo vehicleInfo, AbstractBattlePlayer player, Action<VehicleInfo, Transform> onSpawn)
    {
        ESpawnPointType kind = vehicleInfo.GetPreferSpawnPointType();

        // Ignore an area without start points for this kind: a boat sent to a field would wait for ever.
        if (_preSelectedZone is { } zone && PointManager.Instance.PlacesFor(kind, zone.Points).Length > 0)
            PointManager.Instance.AsyncSpawnGivenPoints(kind, zone.Points.Select(static point => point.Transform), point => onSpawn(vehicleInfo, point), player);
        else
            SpawnFallback(vehicleInfo, player, onSpawn);
        _preSelectedZone = null;
    }

    protected virtual void SpawnFallback(VehicleInfo vehicleInfo, AbstractBattlePlayer player, Action<VehicleInfo, Transform> onSpawn) =>
        PointManager.Instance.AsyncSpawn(vehicleInfo.GetPreferSpawnPointType(), player.GetTeam(), point => onSpawn(vehicleInfo, point), player);

    protected override void OnStart() => Listen<SpawnZoneSelectedEvent>(OnZoneSelected);

    protected override void OnStop()
    {
        _preSelectedZone = null;
    }

    private void OnZoneSelected(SpawnZoneSelectedEvent choice) => _preSelectedZone = choice.Zone;
}
