/*
 * Keeps vehicles in order of addition and indexes them by load GUID and by name; AddVehicle fills
 * all three collections together, so lookups, their fallback to the first vehicle and the weapon
 * filter draw on the same content.
 */
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>A small catalogue that replaces the whole one, as in an online battle.</summary>
public sealed class VehicleInfoListProvider : IDisposable
{
    private readonly List<VehicleInfo> _all = [];
    private readonly Dictionary<string, VehicleInfo> _byGuid = [], _byName = [];

    public VehicleInfoListProvider() { }

    public VehicleInfoListProvider(IEnumerable<VehicleInfo> vehicles)
    {
        foreach (VehicleInfo vehicle in vehicles)
            AddVehicle(vehicle);
    }

    public void AddVehicle(VehicleInfo? vehicle)
    {
        if (vehicle is null)
        {
            GameLog.Error(LogModule.Vehicle, "Failed to add a null vehicle info to the provider");
            return;
        }

        _all.Add(vehicle);
        // A later vehicle with the same key replaces the earlier one in the index, but both stay
        // in the list.
        _byGuid[vehicle.GetLoadGUID()] = vehicle;
        _byName[vehicle.GetVehicleName()] = vehicle;
    }

    /// <param name="checkKey">Whether an unknown name returns null. If false, it returns the first vehicle.</param>
    public VehicleInfo? GetVehicleInfoByName(string name, bool checkKey) =>
        _byName.GetValueOrDefault(name) ?? (checkKey ? null : _all.FirstOrDefault());

    /// <inheritdoc cref="GetVehicleInfoByName"/>
    public VehicleInfo? GetVehicleInfoByGuid(string guid, bool checkKey) =>
        _byGuid.GetValueOrDefault(guid) ?? (checkKey ? null : _all.FirstOrDefault());

    /// <summary>
    /// Returns the live list: adding to it would bypass the indexes, and Dispose empties it for its
    /// holders too.
    /// </summary>
    public List<VehicleInfo> GetAllDriveableVehicleList() => _all;

    public List<WeaponInfo> GetWeaponInfos((int Min, int Max) rankRange) => [.. _all.OfType<WeaponInfo>().Where(weapon => weapon.SupportsRanks(rankRange))];

    public void Dispose()
    {
        _all.Clear();
        _byGuid.Clear();
        _byName.Clear();
    }
}
