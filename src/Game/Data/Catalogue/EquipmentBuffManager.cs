/*
 * Looks up equipment by GUID in the global configuration and matches the player's stored items
 * against it, keeping no copy, so each call asks the configuration again.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>The catalogue of equipment.</summary>
public sealed class EquipmentBuffManager : IManager<EquipmentBuffManager>
{
    public List<EquipmentBuffData> GetEquipmentBuffDataList() => GameRoot.GlobalCoreConfig.builtInBuffConfig.GetEquipmentBuffList();

    /// <summary>
    /// Scans linearly; if GUIDs repeat, the first entry wins.
    /// </summary>
    public bool TryGetEquipmentByGuid(string guid, [NotNullWhen(true)] out EquipmentBuffData? data) =>
        (data = GetEquipmentBuffDataList().Find(item => item.GetGuid() == guid)) is not null;

    /// <summary>The equipment that the player has mounted on a vehicle. Unknown items are skipped.</summary>
    public IEnumerable<EquipmentBuffData> GetMountedEquipment(string vehicleGuid)
    {
        // Runs only while the caller enumerates, and afresh each time.
        foreach (EquipmentStorageData owned in AchievementManager.Instance.GetEquipmentStorageDataList())
        {
            // Two stored records of one GUID on this vehicle yield its data twice.
            if (owned.mountedVehicleGuid == vehicleGuid && TryGetEquipmentByGuid(owned.equipmentGuid, out EquipmentBuffData? item))
                yield return item;
        }
    }
}
