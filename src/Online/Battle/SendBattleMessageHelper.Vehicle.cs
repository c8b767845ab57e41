/*
 * Asks the battle server for a vehicle and describes it from the player's profile.
 * CmdPlayerJoinVehicle starts AskForVehicle and gives its caller no result. AskForVehicle collects
 * looks and equipment, loads the supplies of a ground vehicle, and sends all of it in one message.
 * Whether sending is allowed is checked only at the end, so nothing goes out if the connection is
 * lost while loading.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Helper.Message;

// Requests a vehicle, with its looks and equipment.
public static partial class SendBattleMessageHelper
{
    public static void CmdPlayerJoinVehicle(string vehicleGuid) => AskForVehicle(vehicleGuid).Forget("Asking for a vehicle");

    private static async Task AskForVehicle(string vehicleGuid)
    {
        if (VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicleGuid, checkKey: true) is not { } vehicle)
        {
            GameLog.Error(LogModule.Network, $"Failed to get the vehicle info for {vehicleGuid}");
            return;
        }

        VehicleInfoState state = StateOf(vehicle);
        if (vehicle.type == VehicleInfo.Type.Ground)
            state.TankJoinInfo = await SuppliesOf(vehicle);
        SendBattleMessage(new CmdPlayerJoinVehicle { VehicleInfo = state });
    }

    private static VehicleInfoState StateOf(VehicleInfo vehicle)
    {
        AchievementManager profile = AchievementManager.Instance;
        string guid = vehicle.GetLoadGUID();
        var state = new VehicleInfoState
        {
            VehicleGuid = guid,
            OptVehicleCamouflageState = profile.GetVehicleCamoData(vehicle.GetChoiceKey()).ToBattle()
        };
        // The storage list is not limited to this vehicle. If one piece is mounted on it, one on
        // another vehicle and one on none, only the first is sent.
        state.EquipmentGuids.AddRange(profile.GetEquipmentStorageDataList().Where(owned => owned.mountedVehicleGuid == guid).Select(static owned => owned.equipmentGuid));
        if (profile.TryGetVehicleDecalPlacementData(guid, out VehicleDecalPlacementData? decals))
            state.DecalSlotStates.AddRange(decals.ToBattle());
        if (profile.TryGetVehicleGunMarkData(guid, out VehicleGunMarkData? marks))
            state.OptVehicleGunMarkState = marks.ToBattle();
        return state;
    }

    private static async Task<TankJoinInfo> SuppliesOf(VehicleInfo vehicle)
    {
        TankJoinInfo supplies = TankJoinInfo.MakeUsual();
        if (vehicle is not AbstractDIYVehicleInfo)
        {
            // Missing text data or a missing launcher gives 0 and 0, which replaces the usual
            // values, so no smoke is announced. A launcher with size 6 and interval 2 gives 6 and
            // 2. DIY vehicles skip this and keep the usual values.
            SmokeEmitProfile? launcher = (await VehicleTextDataManager.AsyncLoadCommonVehicleTextData(vehicle))?.PSParameter.smokeEmitProfile;
            (supplies.SmokeCount, supplies.SmokeInterval) = (launcher?.size ?? 0, launcher?.smokeInterval ?? 0);
        }

        return supplies;
    }
}
