using System.Text;
using Slot = Vantrel.Core.CommonData.AmmunitionConfigure.AmmunitionSlotInfo;

namespace Vantrel.Core;

/// <summary>The player's choice of shells for each gun, and the order of their use.</summary>
public static class AmmunitionUtil
{
    /// <summary>The stored choice for a vehicle, or null.</summary>
    public static CommonData.AmmunitionConfigure? FindConfig(string vehicleName) =>
        CommonDataManager.Instance.GetAmmunitions().Find(config => config.vehicleName == vehicleName);

    /// <summary>The player's choice for a gun. A stored choice that no longer fits the gun's shells is reset.</summary>
    public static Slot ResolveSlotInfo(TankFireParameter gun, CommonData.AmmunitionConfigure? config)
    {
        string key = gun.GetUUID();
        if (config?.slotInfoList.Find(slot => slot.uuid == key) is not { } known)
            return new Slot { uuid = key, bulletArray = BuildDefaultCounts(gun) };

        if (known.bulletArray.Length != gun.bulletData.Count)
            known.bulletArray = BuildDefaultCounts(gun);
        return known;
    }

    /// <summary>
    /// Fills the gun with the same number of shells of each kind, but no more than the limit of that kind. The
    /// first kinds also share the remainder, so that the racks are full if no kind has reached its limit.
    /// </summary>
    public static int[] BuildDefaultCounts(TankFireParameter gun)
    {
        (int shellsPerType, int rest) = gun.bulletData.Count == 0 ? default : Math.DivRem(gun.AmmoCount, gun.bulletData.Count);
        return [.. gun.bulletData.Select((shell, i) => shell.GetMaxCapability(i < rest ? shellsPerType + 1 : shellsPerType))];
    }

    /// <summary>Indices of the shells: first those that the player has put in order, then all others.</summary>
    public static int[] ResolveDisplayOrder(TankFireParameter gun, Slot? slot)
    {
        var order = new List<int>();
        foreach (string name in slot?.bulletOrder ?? [])
        {
            // By index, not by shell: a gun may list one shell twice.
            int kind = Enumerable.Range(0, gun.bulletData.Count).Except(order).FirstOrDefault(index => gun.bulletData[index].Name == name, -1);
            if (kind >= 0)
                order.Add(kind);
        }

        return [.. order, .. Enumerable.Range(0, gun.bulletData.Count).Except(order)];
    }

    /// <summary>The ammunition of a vehicle, gun by gun, in the player's order of use. Some kinds may have none.</summary>
    public static IEnumerable<(string Gun, int Kind, BulletData Shell, int Count)> LoadedShells(IEnumerable<(string Key, TankFireParameter Gun)> guns, VehicleInfo vehicle)
    {
        CommonData.AmmunitionConfigure? config = FindConfig(vehicle.GetChoiceKey());
        foreach ((string key, TankFireParameter gun) in guns)
        {
            Slot slot = ResolveSlotInfo(gun, config);
            foreach (int kind in ResolveDisplayOrder(gun, slot))
                yield return (key, kind, gun.bulletData[kind], slot.bulletArray[kind]);
        }
    }

    /// <summary>All guns of a vehicle with their keys; none for aircraft. Guns with the same ammunition are listed once.</summary>
    public static async Task<List<(string Key, TankFireParameter Gun)>> LoadTankFireParams(VehicleInfo vehicleInfo)
    {
        IEnumerable<TankFireParameter> guns = vehicleInfo switch
        {
            AbstractDIYVehicleInfo design => await GetCustomGuns(design),
            { type: VehicleInfo.Type.Ground } => (await VehicleTextDataManager.AsyncLoadCommonVehicleTextData(vehicleInfo))?.Guns.Select(static gun => gun.GetTankFireParam()) ?? [],
            _ => []
        };
        return [.. guns.Select(static gun => (Key: gun.GetUUID(), gun)).DistinctBy(static entry => entry.Key)];
    }

    /// <summary>The guns of a design with its custom values.</summary>
    public static async Task<IEnumerable<TankFireParameter>> GetCustomGuns(AbstractDIYVehicleInfo vehicleInfo) =>
        await vehicleInfo.AsyncGetUserDefined() is { } design
            ? DIYCreateVehicleUtil.GetDataListFromUserDefined<DIYGunData>(design).Select(static part => part.Value.GetCustomTankFireParameter(part.Key))
            : [];

    /// <summary>The groups of weapons of an aircraft; empty for all other vehicles.</summary>
    public static async Task<IReadOnlyList<FlightFireData>> LoadFlightWeapons(VehicleInfo vehicleInfo) =>
        vehicleInfo.type == VehicleInfo.Type.Aviation && await VehicleTextDataManager.AsyncLoadCommonFlightTextData(vehicleInfo) is { } data ? data.flightFireDatas : [];

    /// <summary>Identifies a gun by its ammunition, so that a choice outlives a new version of the vehicle.</summary>
    public static string GetUUID(this TankFireParameter gun)
    {
        var key = new StringBuilder($"{gun.AmmoCount};{gun.bulletData.Count};");
        foreach (BulletData shell in gun.bulletData)
            key.Append(shell.Name).Append(';');
        return key.ToString();
    }
}
