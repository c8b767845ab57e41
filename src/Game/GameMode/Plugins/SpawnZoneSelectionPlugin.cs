namespace Vantrel.Core;

/// <summary>The player has pointed at the area of the map in which the next vehicle is to appear.</summary>
public sealed class SpawnZoneSelectedEvent : IVtrEvent
{
    public SpawnZone? Zone;
}

/// <summary>Lets a vehicle appear in the area that the player has chosen for it, or else wherever its side starts.</summary>
public class SpawnZoneSelectionPlugin : GameModePlugin
{
    /// <summary>It holds for one vehicle.</summary>
    private SpawnZone? _preSelectedZone;

    /// <summary>Sends a player into the battle as soon as a place is free.</summary>
    public void RequestSpawn(VehicleInfo vehicleInfo, AbstractBattlePlayer player) =>
        RequestSpawn(vehicleInfo, player, (vehicle, point) => player.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, point), point.Rotation));

    /// <summary>Only finds the place.</summary>
    public virtual void RequestSpawn(VehicleInfo vehicleInfo, AbstractBattlePlayer player, Action<VehicleInfo, Transform> onSpawn)
    {
        ESpawnPointType kind = vehicleInfo.GetPreferSpawnPointType();

        // A boat that was sent to a field would wait for ever.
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
