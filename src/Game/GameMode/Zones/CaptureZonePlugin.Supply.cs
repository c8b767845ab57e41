/*
 * Takes each unit from waiting through supplied to cooling down, held as timestamps in two
 * dictionaries. Update calls Supply after any refresh of the occupancy, which decides who can
 * wait. Supply first drops finished cool-downs and interrupted waits, then has Resupply start,
 * continue or finish the others.
 */
namespace Vantrel.Core;

// Supply: units that wait in a zone of their side get ammunition and repairs.
public sealed partial class CaptureZonePlugin
{
    /// <summary>When each unit began to wait, and when it was last supplied.</summary>
    private readonly Dictionary<BaseInitSystem, float> _supplyStarts = [], _supplyCoolDowns = [];

    private void Supply()
    {
        // A Dictionary permits Remove while it is enumerated, but not adding.
        foreach ((BaseInitSystem vehicle, float servedAt) in _supplyCoolDowns)
        {
            if (!IsThere(vehicle) || GameTime.Now - servedAt > supplyCoolDown)
                _supplyCoolDowns.Remove(vehicle);
        }

        foreach (BaseInitSystem vehicle in _supplyStarts.Keys)
        {
            // Leaving the zone, or its side no longer holding all of it, forfeits the time already
            // waited.
            if (_occupancy.Exists(occupant => occupant.Vehicle == vehicle && IsAtHome(occupant)))
                continue;

            _supplyStarts.Remove(vehicle);
            if (IsThere(vehicle))
                Notify(vehicle, SupplyState.Exit, 0);
        }

        foreach (Occupant occupant in _occupancy)
        {
            if (IsAtHome(occupant) && !_supplyCoolDowns.ContainsKey(occupant.Vehicle))
                Resupply(occupant.Vehicle);
        }
    }

    private void Resupply(BaseInitSystem vehicle)
    {
        _supplyStarts.TryAdd(vehicle, GameTime.Now);
        // With a supplyTime of 5, a unit that began 2 seconds ago has 3 left.
        float remaining = supplyTime - (GameTime.Now - _supplyStarts[vehicle]);
        if (remaining > 0)
        {
            Notify(vehicle, SupplyState.Preparing, remaining);
            return;
        }

        // Without this, leaving later would send Exit after Complete.
        _supplyStarts.Remove(vehicle);
        _supplyCoolDowns[vehicle] = GameTime.Now;
        Notify(vehicle, SupplyState.Complete, 0);
    }

    private static bool IsAtHome(Occupant occupant) =>
        IsThere(occupant.Vehicle) && CaptureZoneManager.Instance.GetCaptureZone(occupant.ZoneId)?.IsHeldBy(occupant.Vehicle.OwnerTeam) == true;

    private static void Notify(BaseInitSystem vehicle, SupplyState state, float seconds)
    {
        var pawn = vehicle.basePawn as ISupplyable;
        pawn?.SupplyAmmunition(state, seconds);
        pawn?.SupplyHP(state, seconds);
    }
}
