using Network.Battle;
using Network.Common;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>An online battle in which players choose a vehicle of the room for each life.</summary>
public abstract class AbstractPickNetGameMode : AbstractNetBattleGameMode
{
    public override void SetSnapshot(BattleSnapshot snapshot)
    {
        base.SetSnapshot(snapshot);
        MainPlayer!.OnVehicleLoaded.AddListener(static () => UDocUIManager.Instance.RemoveUI(UDocUIEnum.VEHICLE_PICK_PANEL));
        MainPlayer.OnSceneNodeDestroyed.AddListener(ShowRespawnPickUI);
        GameModeManager.ShowPickVehicleUI(isForcePick: true);
    }

    public override void HandleUnsuccessfulJoinVehicle(ErrorCode errorCode)
    {
        if (IsErrorCodeReshowPick(errorCode))
            GameModeManager.ShowPickVehicleUI(isForcePick: true);
    }

    protected override void OnVehiclePicked(VehicleInfo vehicle) => PickVehicle(vehicle.GetLoadGUID());
}
