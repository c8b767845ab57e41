using Vantrel.Core.FPS;

namespace Vantrel.Core;

// Weapons available to soldiers in this battle.
public abstract partial class BaseGameMode
{
    public static readonly (int Min, int Max) DefaultArmyWeaponRankRange = (VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);

    public virtual (int Min, int Max) GetArmyWeaponRankRange() => DefaultArmyWeaponRankRange;

    public virtual List<WeaponInfo> GetAvailableWeapons() => VehicleInfoManager.Instance.GetWeaponInfos(GetArmyWeaponRankRange());

    /// <summary>The battle's weapons without those that the player has forbidden to bots.</summary>
    public virtual List<WeaponInfo> GetAvailableBotWeapons() =>
        GetAvailableWeapons().FindAll(static weapon => !VehicleInfoManager.IsVehicleBanned(weapon, CommonDataManager.Instance.GetBPVehicleList()));
}
