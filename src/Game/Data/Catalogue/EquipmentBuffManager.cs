using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>All equipment that there is.</summary>
public sealed class EquipmentBuffManager : IManager<EquipmentBuffManager>
{
    public List<EquipmentBuffData> GetEquipmentBuffDataList() => GameRoot.GlobalCoreConfig.builtInBuffConfig.GetEquipmentBuffList();

    public bool TryGetEquipmentByGuid(string guid, [NotNullWhen(true)] out EquipmentBuffData? data) =>
        (data = GetEquipmentBuffDataList().Find(item => item.GetGuid() == guid)) is not null;

    /// <summary>What the player has fitted to a vehicle. What the game does not know is passed over.</summary>
    public IEnumerable<EquipmentBuffData> GetMountedEquipment(string vehicleGuid)
    {
        foreach (EquipmentStorageData owned in AchievementManager.Instance.GetEquipmentStorageDataList())
        {
            if (owned.mountedVehicleGuid == vehicleGuid && TryGetEquipmentByGuid(owned.equipmentGuid, out EquipmentBuffData? item))
                yield return item;
        }
    }
}
